set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Two builds: `Play` for players, `Test` for ./test. Battles must compute the same in both and on every machine: no fused
# multiply-add, no fast maths, no code for one processor, and integers that wrap around.
set(CMAKE_CXX_FLAGS_PLAY "-O2 -g1")
set(CMAKE_CXX_FLAGS_TEST "-O0 -g1 -fsanitize=address,undefined -fno-sanitize-recover=undefined")
# The checks left out would be half of the code; the address sanitizer finds nearly all of what they do. The preset `strict`
# has them.
if(NOT TW_STRICT)
  string(APPEND CMAKE_CXX_FLAGS_TEST " -fno-sanitize=null,alignment,vptr,object-size")
endif()
# While much is being written: a third of the time to compile and to run. ./test has the last word.
if(TW_QUICK)
  set(CMAKE_CXX_FLAGS_TEST "-O0 -g0 -w -Wno-unknown-warning-option")
  # All checkouts share what is compiled, so they also share one precompiled header, outside of them.
  set(CMAKE_DISABLE_PRECOMPILE_HEADERS ON)
  include(cmake/shared_headers.cmake)
endif()
set(CMAKE_C_FLAGS_PLAY "${CMAKE_CXX_FLAGS_PLAY}")
set(CMAKE_C_FLAGS_TEST "${CMAKE_CXX_FLAGS_TEST}")
# Records are made by naming the members that matter: the others are left out on purpose.
add_compile_options(-Wall -Wextra -Wno-missing-field-initializers -Wno-subobject-linkage -fwrapv -ffp-contract=off)
add_compile_definitions(_GLIBCXX_ASSERTIONS)
add_link_options(-fuse-ld=mold)
add_link_options($<$<CONFIG:Play>:-Wl,--compress-debug-sections=zlib>)  # half of the size of a program
# At a fixed address test programs start in half the time, and each test is a start.
add_link_options($<$<NOT:$<CONFIG:Play>>:-no-pie>)
# Libraries only name their objects: nothing is copied after each change.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcsT <TARGET> <LINK_FLAGS> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_FINISH "")
include_directories(${CMAKE_SOURCE_DIR})

# Checkouts in different folders share one compiler cache: no absolute path reaches its keys. What isn't in the cache is
# compiled at once, without being preprocessed first.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_INODECACHE=1
      CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${CMAKE_CXX_COMPILER_LAUNCHER})
endif()
