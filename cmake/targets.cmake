# Headers that are compiled once for many targets: the standard ones. Nothing of ours belongs here: a change would
# rebuild the world. Only players, who build once, get what nearly every file includes, and for the game's own library
# (pch_game) what most of its files do.
set(standard_headers
  <algorithm> <array> <chrono> <cmath> <concepts> <cstdint> <cstring> <deque> <filesystem> <functional> <map> <memory>
  <numeric> <optional> <ranges> <set> <span> <sstream> <string> <string_view> <tuple> <type_traits> <unordered_map>
  <utility> <variant> <vector>)
file(WRITE ${CMAKE_BINARY_DIR}/pch.cpp.new "")
file(COPY_FILE ${CMAKE_BINARY_DIR}/pch.cpp.new ${CMAKE_BINARY_DIR}/pch.cpp ONLY_IF_DIFFERENT)
function(tw_headers name)
  add_library(${name} STATIC ${CMAKE_BINARY_DIR}/pch.cpp)
  target_precompile_headers(${name} PRIVATE ${standard_headers} ${ARGN})
  target_compile_options(${name} PRIVATE -fpch-preprocess)
endfunction()
if(CMAKE_BUILD_TYPE STREQUAL Play)
  set(engine_headers "engine/engine.h" "engine/ui/widget.h" "base/Param.h" "protocol/record.h")
  tw_headers(pch ${engine_headers})
  tw_headers(pch_game ${engine_headers} "battle/vehicle/VehicleBase.h" "ui/uibase.h")
else()
  tw_headers(pch)
endif()

function(tw_compile target)
  set(headers pch)
  if(TARGET pch_game AND target MATCHES "^(game|app)$")
    set(headers pch_game)
  endif()
  target_compile_options(${target} PRIVATE -fpch-preprocess)
  target_precompile_headers(${target} REUSE_FROM ${headers})
endfunction()

# A library made of all sources below its folders (by default the folder of its own name). Adding a file needs no edit
# here: the build looks again by itself. EXCEPT takes patterns of paths to leave out.
function(tw_library name)
  cmake_parse_arguments(PARSE_ARGV 1 tw "" "" "EXCEPT")
  set(folders ${tw_UNPARSED_ARGUMENTS})
  if(NOT folders)
    set(folders ${name})
  endif()
  set(sources "")
  foreach(folder ${folders})
    file(GLOB_RECURSE found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
    list(APPEND sources ${found})
  endforeach()
  foreach(pattern ${tw_EXCEPT})
    list(FILTER sources EXCLUDE REGEX ${pattern})
  endforeach()
  if(NOT sources)
    set(sources ${CMAKE_BINARY_DIR}/pch.cpp)
  endif()
  add_library(${name} STATIC ${sources})
  tw_compile(${name})
endfunction()

# tw_gather(TARGET LIST TYPE HEADER ENDING FOLDERS… [EXCEPT ending]): each file of the folders that has that ending defines a
# function of its own name and of the given type; LIST(), which HEADER declares, gives all of them. So a feature plugs
# itself in by a new file alone.
function(tw_gather target list type header ending)
  cmake_parse_arguments(PARSE_ARGV 5 tw "" "EXCEPT" "")
  set(names "")
  foreach(folder ${tw_UNPARSED_ARGUMENTS})
    file(GLOB_RECURSE found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*${ending}.cpp)
    if(tw_EXCEPT)
      list(FILTER found EXCLUDE REGEX ${tw_EXCEPT}.cpp$)
    endif()
    foreach(file ${found})
      cmake_path(GET file STEM name)
      list(APPEND names ${name})
    endforeach()
  endforeach()
  list(SORT names)
  list(JOIN names ", " joined)
  set(declarations "")
  foreach(name ${names})
    string(APPEND declarations "${type} ${name};\n")
  endforeach()
  set(body "return {};")
  if(names)
    set(body "static constexpr ${type}* kAll[] = {${joined}};\n  return kAll;")
  endif()
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/gathered/${list}.cpp @ONLY CONTENT
    "#include \"${header}\"\n\n${declarations}\nstd::span<${type}* const> ${list}() {\n  ${body}\n}\n")
  target_sources(${target} PRIVATE ${CMAKE_BINARY_DIR}/gathered/${list}.cpp)
endfunction()

# A program of all sources in one folder, linked with the given libraries.
function(tw_program name folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
  add_executable(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${ARGN})
  tw_compile(${name})
endfunction()

# Builds the texts of the target's shaders into it, so that the program finds them wherever it is started.
function(tw_shaders target)
  file(GLOB shaders CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${target}/shaders/*.glsl)
  string(REPLACE ";" "|" joined "${shaders}")
  set(out ${CMAKE_BINARY_DIR}/${target}_shaders.cpp)
  add_custom_command(OUTPUT ${out} DEPENDS ${shaders} ${CMAKE_SOURCE_DIR}/cmake/embed.cmake VERBATIM
    COMMAND ${CMAKE_COMMAND} -DOUT=${out} "-DFILES=${joined}" -P ${CMAKE_SOURCE_DIR}/cmake/embed.cmake)
  target_sources(${target} PRIVATE ${out})
endfunction()
