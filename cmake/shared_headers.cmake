# Standard headers, JSON and the test framework, precompiled once for all checkouts on this machine, which also share the
# compiler cache. The file's name is a hash of the compiler, its options and the headers' text, so it is never outdated.
# Don't add our own headers: each change of them would rebuild everything.
set(tw_headers "")
foreach(header algorithm array atomic charconv chrono cmath concepts condition_variable cstdint cstring deque filesystem
        fstream functional future iostream limits list map memory mutex numbers numeric optional random ranges regex set
        span sstream string string_view thread tuple type_traits unordered_map unordered_set utility variant vector
        nlohmann/json.hpp gmock/gmock.h gtest/gtest.h)
  string(APPEND tw_headers "#include <${header}>\n")
endforeach()
string(TOUPPER "${CMAKE_BUILD_TYPE}" tw_type)
set(tw_flags ${CMAKE_CXX_FLAGS_${tw_type}})
separate_arguments(tw_flags)
list(APPEND tw_flags -std=c++20 -fwrapv -ffp-contract=off -D_GLIBCXX_ASSERTIONS -DGTEST_HAS_PTHREAD=1)
file(WRITE ${CMAKE_BINARY_DIR}/headers.h "${tw_headers}")
execute_process(COMMAND ${CMAKE_CXX_COMPILER} --version OUTPUT_VARIABLE tw_version)
execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${tw_flags} -E -P -x c++ ${CMAKE_BINARY_DIR}/headers.h OUTPUT_VARIABLE tw_text
                COMMAND_ERROR_IS_FATAL ANY)
string(MD5 tw_key "${tw_version}${tw_flags}${tw_text}")
set(tw_pch $ENV{HOME}/.cache/tarskwar/${tw_key}.h)
if(NOT EXISTS ${tw_pch}.pch)
  file(WRITE ${tw_pch} "${tw_headers}")
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${tw_flags} -fpch-instantiate-templates -x c++-header ${tw_pch}
                          -o ${tw_pch}.new.pch COMMAND_ERROR_IS_FATAL ANY)
  file(RENAME ${tw_pch}.new.pch ${tw_pch}.pch)  # two checkouts may be configured at the same time
endif()
