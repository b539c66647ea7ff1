# The standard headers, precompiled once for all targets. Don't add our own headers: each change of them would rebuild
# everything.
file(WRITE ${CMAKE_BINARY_DIR}/pch.cpp.new "")
file(COPY_FILE ${CMAKE_BINARY_DIR}/pch.cpp.new ${CMAKE_BINARY_DIR}/pch.cpp ONLY_IF_DIFFERENT)
add_library(pch STATIC ${CMAKE_BINARY_DIR}/pch.cpp)
target_precompile_headers(pch PRIVATE
  <algorithm> <array> <chrono> <cmath> <concepts> <cstdint> <cstring> <deque> <filesystem> <functional> <map> <memory>
  <numeric> <optional> <ranges> <set> <span> <sstream> <string> <string_view> <tuple> <type_traits> <unordered_map>
  <utility> <variant> <vector>)
# Players build only once, so their build also precompiles the headers that nearly every file of the game includes.
if(CMAKE_BUILD_TYPE STREQUAL Play)
  target_precompile_headers(pch PRIVATE
    "<engine/engine.h>" "<engine/ui/widget.h>" "<base/Param.h>" "<protocol/record.h>")  # relative for the compiler cache
endif()
target_compile_options(pch PRIVATE -fpch-preprocess)

function(tw_compile target)
  # the other targets are compiled with other options
  if(TW_QUICK AND target MATCHES "^(game|localserver|rules|wire|app|test_.*)$")
    target_compile_options(${target} PRIVATE ${tw_shared_headers})
  endif()
  target_compile_options(${target} PRIVATE -fpch-preprocess)
  target_precompile_headers(${target} REUSE_FROM pch)
endfunction()

# Unity builds: most of the compile time goes into templates and inline functions that the next source needs too, so up
# to eight sources of a folder are compiled together. tw_together(LIST) replaces them with a generated source that
# includes them. cmake/alone.txt lists the sources that are compiled separately.
file(STRINGS ${CMAKE_SOURCE_DIR}/cmake/alone.txt tw_alone REGEX "^[^#]")
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/cmake/alone.txt)
function(tw_together list)
  set(result "")
  set(groups "")
  foreach(source ${${list}})
    string(REPLACE ${CMAKE_BINARY_DIR}/ "" name ${source})
    string(REPLACE ${CMAKE_SOURCE_DIR}/ "" name ${name})  # relative, so that other checkouts find it in the cache
    if(NOT name MATCHES "\\.cpp$")
      list(APPEND result ${source})
      continue()
    endif()
    cmake_path(GET name PARENT_PATH folder)
    list(LENGTH in_${folder} count)
    list(APPEND in_${folder} ${name})
    math(EXPR number "${count} / 8")
    if(name IN_LIST tw_alone)
      list(APPEND result ${source})
    else()
      list(APPEND groups ${folder}/${number})
      string(APPEND text_${folder}/${number} "#include \"${name}\"\n")
    endif()
  endforeach()
  list(REMOVE_DUPLICATES groups)
  foreach(group ${groups})
    file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/together/${group}.cpp CONTENT "${text_${group}}")
    list(APPEND result ${CMAKE_BINARY_DIR}/together/${group}.cpp)
  endforeach()
  set(${list} ${result} PARENT_SCOPE)
endfunction()

# A library of all sources in the given folders, by default the folder of its own name. New files are found
# automatically. EXCEPT: regular expressions of paths to leave out.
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
  tw_together(sources)
  add_library(${name} STATIC ${sources})
  tw_compile(${name})
  set_property(GLOBAL APPEND PROPERTY tw_libraries ${name})
endfunction()

# tw_gather(TARGET LIST TYPE HEADER ENDING FOLDERS… [EXCEPT ending]): registers features by file name. Each source in
# FOLDERS whose name ends with ENDING defines a function with the file's name and the type TYPE; LIST(), declared in
# HEADER, returns all of them. So a new feature only needs a new file.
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
      file(STRINGS ${file} defined REGEX "(^|[^A-Za-z0-9_])${name}\\(")
      if(NOT defined)
        message(FATAL_ERROR "${file} needs a function ${name}(), since its name ends with ${ending}: "
                            "see \"File names that the build knows\" in ARCHITECTURE.md, or rename it")
      endif()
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

# Registers the screens that the table lists: one generated source for each folder of their headers.
function(tw_screens target table)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${table})
  file(STRINGS ${CMAKE_SOURCE_DIR}/${table} lines)
  list(POP_FRONT lines)  # the heading
  set(folders "")
  foreach(line ${lines})
    if(NOT line MATCHES "^([A-Za-z0-9_:]+)\t([A-Za-z0-9_/]+)\t(([a-z_]+)/[A-Za-z0-9_/]+\\.h)(\twait)?$")
      message(FATAL_ERROR "${table}: \"${line}\" isn't a class, a template, a header and maybe \"wait\"")
    endif()
    set(folder ${CMAKE_MATCH_4})
    set(waits "")
    if(CMAKE_MATCH_5)
      set(waits ", true")
    endif()
    list(APPEND folders ${folder})
    string(APPEND includes_${folder} "#include \"${CMAKE_MATCH_3}\"\n")
    string(APPEND adds_${folder} "  all.Add(Add<${CMAKE_MATCH_1}>(), \"${CMAKE_MATCH_2}\"${waits});\n")
  endforeach()
  list(REMOVE_DUPLICATES folders)
  set(declarations "")
  set(calls "")
  foreach(folder ${folders})
    set(function "void AddScreensOf_${folder}(ScreenTable& all)")
    set(source ${CMAKE_BINARY_DIR}/gathered/screens/${folder}.cpp)
    file(CONFIGURE OUTPUT ${source} CONTENT
      "#include \"ui/ScreenTable.h\"\n${includes_${folder}}\n${function} {\n${adds_${folder}}}\n")
    target_sources(${target} PRIVATE ${source})
    string(APPEND declarations "${function};\n")
    string(APPEND calls "  AddScreensOf_${folder}(ScreenTable::Ins());\n")
  endforeach()
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/gathered/screens.cpp CONTENT
    "#include \"ui/ScreenTable.h\"\n\n${declarations}\nvoid RegisterUILogic() {\n${calls}}\n")
  target_sources(${target} PRIVATE ${CMAKE_BINARY_DIR}/gathered/screens.cpp)
endfunction()

# A program of all sources in one folder, linked with the given libraries.
function(tw_program name folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
  add_executable(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${ARGN})
  tw_compile(${name})
endfunction()

# Embeds the target's shaders in the program, so that it finds them wherever it is started.
function(tw_shaders target)
  file(GLOB shaders CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${target}/shaders/*.glsl)
  string(REPLACE ";" "|" joined "${shaders}")
  set(out ${CMAKE_BINARY_DIR}/${target}_shaders.cpp)
  add_custom_command(OUTPUT ${out} DEPENDS ${shaders} ${CMAKE_SOURCE_DIR}/cmake/embed.cmake VERBATIM
    COMMAND ${CMAKE_COMMAND} -DOUT=${out} "-DFILES=${joined}" -P ${CMAKE_SOURCE_DIR}/cmake/embed.cmake)
  target_sources(${target} PRIVATE ${out})
endfunction()
