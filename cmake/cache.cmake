# ccache, shared by all work trees of a machine: paths count from the top of the tree, in the cache as in debug information.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER /usr/bin/env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
      CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
  add_compile_options(-fpch-preprocess -fdebug-prefix-map=${CMAKE_SOURCE_DIR}=.)
endif()
