# Standard headers, JSON and the test framework, precompiled once for all checkouts on this machine, which also share the
# compiler cache. The file's name is a hash of the compiler, its options and the headers, so it is never outdated.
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
execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${tw_flags} -M -x c++ - INPUT_FILE ${CMAKE_BINARY_DIR}/headers.h
                OUTPUT_VARIABLE tw_files COMMAND_ERROR_IS_FATAL ANY)
string(REGEX MATCHALL "/[^ \n]+" tw_files "${tw_files}")
set(tw_sums "")
foreach(file ${tw_files})
  file(MD5 ${file} sum)
  string(APPEND tw_sums ${sum})
endforeach()
string(MD5 tw_key "${tw_version}${tw_flags}${tw_sums}")
set(tw_cache $ENV{HOME}/.cache/tarskwar)
set(tw_pch ${tw_cache}/${tw_key}.pch)
if(NOT EXISTS ${tw_pch})
  file(MAKE_DIRECTORY ${tw_cache})
  # Without the headers' dates: the compiler would refuse those of an updated package, even if nothing else has changed.
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${tw_flags} -fpch-instantiate-templates -Xclang -fno-pch-timestamp
                          -x c++-header - -o ${tw_pch}
                  INPUT_FILE ${CMAKE_BINARY_DIR}/headers.h WORKING_DIRECTORY ${tw_cache} COMMAND_ERROR_IS_FATAL ANY)
endif()
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${tw_pch})  # somebody may empty the cache
