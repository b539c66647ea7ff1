# The game's version depends on the project's history: git notes each commit and each switch to another one in this file.
execute_process(COMMAND git rev-parse --path-format=absolute --git-path logs/HEAD WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
                OUTPUT_VARIABLE history OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
if(NOT EXISTS "${history}")
  set(history "")
endif()
set(out ${CMAKE_BINARY_DIR}/generated/GameVersion.cpp)
add_custom_command(OUTPUT ${out} COMMAND python3 ${CMAKE_SOURCE_DIR}/tools/version.py ${out}
                   DEPENDS ${CMAKE_SOURCE_DIR}/tools/version.py ${history} COMMENT "Version")
target_sources(rules PRIVATE ${out})
