set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Two configurations: `Play` for players, `Test` for ./test. Battles must compute identical results in both and on every
# machine: no fused multiply-add, no fast maths, no code for specific processors, and integers wrap on overflow.
set(CMAKE_CXX_FLAGS_PLAY "-O2 -g1")
set(CMAKE_CXX_FLAGS_TEST "-O0 -g0")
# Warnings fail the tests' build, but not the players', and not with compilers that may warn about more than the one we know.
if(CMAKE_CXX_COMPILER_VERSION MATCHES "^19\\.")
  string(APPEND CMAKE_CXX_FLAGS_TEST " -Werror")
endif()
if(TW_SANITIZERS)
  # The checks left out would make the code half as large again, and the address sanitizer finds nearly all that they find.
  string(APPEND CMAKE_CXX_FLAGS_TEST " -g1 -fsanitize=address,undefined -fno-sanitize-recover=undefined"
                                     " -fno-sanitize=null,alignment,vptr,object-size,function")
endif()
include(cmake/shared_headers.cmake)
set(CMAKE_C_FLAGS_PLAY "${CMAKE_CXX_FLAGS_PLAY}")
set(CMAKE_C_FLAGS_TEST "${CMAKE_CXX_FLAGS_TEST}")
# Designated initializers of records leave out members on purpose. What counts as deprecated differs between versions of
# the libraries.
add_compile_options(-Wall -Wextra -Wno-missing-field-initializers -Wno-deprecated-declarations -fwrapv
                    -ffp-contract=off)
add_compile_definitions(_GLIBCXX_ASSERTIONS)
add_link_options(-fuse-ld=mold)
add_link_options($<$<CONFIG:Play>:-Wl,--compress-debug-sections=zlib>)  # halves the size of programs
# Without position-independent code, test programs start in half the time; each test starts its program.
add_link_options($<$<NOT:$<CONFIG:Play>>:-no-pie>)
# Thin archives refer to object files, instead of copying them after each change.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcsT <TARGET> <LINK_FLAGS> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_FINISH "")
include_directories(${CMAKE_SOURCE_DIR})

# Checkouts in different folders share one compiler cache, so its keys must not contain absolute paths. Sources that
# aren't cached are compiled without a separate preprocessor run.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_INODECACHE=1 CCACHE_IGNOREOPTIONS=-Werror
      CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${CMAKE_CXX_COMPILER_LAUNCHER})
endif()
