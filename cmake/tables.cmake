# tables(NAME ROOT HEADERS...): the tables by which data, events, messages and saves reach the classes of these headers.
# One run reads them all (1.1 s for 900 of them, 0.8 s for one) when one has changed; tables that stay the same are not
# built again. Those of one folder are compiled as one, so a new header builds its folder's alone. Headers in a folder
# called "inside" are of no concern to data, nor are these:
set(no_tables "/inside/|platform/platform.h|platform/log.h|platform/reflection/|platform/time/|platform/math/(math|random|text).h|platform/scene/(ref|scene|listSnapshot).h|/testScene.h")

function(tables name root)
  string(REPLACE ";${root}/" ";" headers ";${ARGN}")
  list(FILTER headers EXCLUDE REGEX "${no_tables}")
  set(out ${CMAKE_BINARY_DIR}/tables/${name})
  file(MAKE_DIRECTORY ${out})
  foreach(header ${headers})
    string(REPLACE "/" "_" table ${header})
    string(REGEX REPLACE "\\.h$" ".table.cpp" table ${table})
    list(APPEND tables ${out}/${table})
    get_filename_component(folder ${header} DIRECTORY)
    string(REPLACE "/" "_" folder "${folder}")
    set_source_files_properties(${out}/${table} PROPERTIES UNITY_GROUP ${folder})
  endforeach()
  file(GLOB_RECURSE others CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/*.h)  # a base class or a record elsewhere may change too
  add_custom_command(OUTPUT ${tables} COMMAND reflector ${out} ${headers} -- -I${root} -I${CMAKE_SOURCE_DIR}/src
    DEPENDS reflector ${ARGN} ${others} COMMENT "Reading the headers for ${name}" VERBATIM)
  add_library(${name} OBJECT ${tables})
  target_include_directories(${name} PRIVATE ${root} ${CMAKE_SOURCE_DIR}/src)
  target_compile_options(${name} PRIVATE -Wno-invalid-offsetof $<$<CONFIG:Release>:-O1>)
  target_precompile_headers(${name} REUSE_FROM platform)
  set_target_properties(${name} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)  # most of a table's time is reading the common header
endfunction()
