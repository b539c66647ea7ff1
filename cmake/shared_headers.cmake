# For the preset `quick`: standard headers, JSON and the test framework, precompiled once for all checkouts on this
# machine. The file's name is a hash of everything that it depends on, so it never becomes outdated.
set(tw_headers "")
foreach(header algorithm array atomic charconv chrono cmath concepts condition_variable cstdint cstring deque filesystem
        fstream functional future iostream limits list map memory mutex numbers numeric optional random ranges regex set
        span sstream string string_view thread tuple type_traits unordered_map unordered_set utility variant vector
        nlohmann/json.hpp gmock/gmock.h gtest/gtest.h)
  string(APPEND tw_headers "#include <${header}>\n")
endforeach()
set(tw_flags ${CMAKE_CXX_FLAGS_TEST})
separate_arguments(tw_flags)
list(APPEND tw_flags -std=c++20 -fwrapv -ffp-contract=off -D_GLIBCXX_ASSERTIONS -DGTEST_HAS_PTHREAD=1)
execute_process(COMMAND ${CMAKE_CXX_COMPILER} --version OUTPUT_VARIABLE tw_version)
string(MD5 tw_key "${tw_version}${tw_flags}${tw_headers}")
set(tw_pch $ENV{HOME}/.cache/tarskwar/${tw_key}.h)
if(NOT EXISTS ${tw_pch}.pch)
  file(WRITE ${tw_pch} "${tw_headers}")
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${tw_flags} -fpch-instantiate-templates -x c++-header ${tw_pch}
                          -o ${tw_pch}.new.pch COMMAND_ERROR_IS_FATAL ANY)
  file(RENAME ${tw_pch}.new.pch ${tw_pch}.pch)  # two checkouts may be configured at the same time
endif()
set(tw_shared_headers "$<$<COMPILE_LANGUAGE:CXX>:SHELL:-include-pch ${tw_pch}.pch>")
