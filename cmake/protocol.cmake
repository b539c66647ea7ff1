# Generates a header and a source from each file of protocol/schema, included as "protocol/PROTO_TEAM.h". The generator
# doesn't rewrite unchanged files, so a changed schema file only recompiles what includes it.
find_package(Python3 REQUIRED COMPONENTS Interpreter)
file(GLOB schema CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/protocol/schema/*.proto)
set(generated protocol/areas.cpp)
set(generated_headers "")
foreach(path ${schema})
  cmake_path(GET path STEM area)
  list(APPEND generated protocol/${area}.cpp)
  list(APPEND generated_headers protocol/${area}.h)
endforeach()
add_custom_command(
  OUTPUT ${generated} ${generated_headers} protocol/meanings.cpp
  COMMAND ${Python3_EXECUTABLE} ${CMAKE_SOURCE_DIR}/protocol/generate.py ${CMAKE_SOURCE_DIR}/protocol/schema protocol
  DEPENDS ${schema} ${CMAKE_SOURCE_DIR}/protocol/schema/commands.tsv ${CMAKE_SOURCE_DIR}/protocol/generate.py
          ${CMAKE_SOURCE_DIR}/tables/tables.schema ${CMAKE_SOURCE_DIR}/tools/tablegen.py
  COMMENT "Generating protocol records" VERBATIM)
tw_together(generated)
list(APPEND generated protocol/meanings.cpp)  # alone, so that only tests contain it
target_sources(protocol PRIVATE ${generated} ${generated_headers})
target_include_directories(protocol PUBLIC ${CMAKE_BINARY_DIR})
# Field tables and constructors don't need more optimisation, and compile in half the time; the code that interprets the
# tables does need it.
target_compile_options(protocol PRIVATE $<$<CONFIG:Play>:-O1>)
set_source_files_properties(protocol/access.cpp protocol/codec.cpp PROPERTIES COMPILE_OPTIONS "$<$<CONFIG:Play>:-O2>")
