# ccache, shared by all work trees of a machine: paths count from the top of the tree, in the cache as in debug information.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/tools/cached ${CMAKE_SOURCE_DIR})
  add_compile_options(-fpch-preprocess -fdebug-prefix-map=${CMAKE_SOURCE_DIR}=.)
endif()
