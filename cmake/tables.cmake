# Generates the row classes: for each [group] of the schema a header, and a source with its column tables.
set(tables_schema ${CMAKE_SOURCE_DIR}/tables/tables.schema)
set(tables_out ${CMAKE_BINARY_DIR}/generated/tables)
set_property(DIRECTORY ${CMAKE_SOURCE_DIR} APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${tables_schema})
file(STRINGS ${tables_schema} headings REGEX "^\\[")
set(rows ${tables_out}/rows.cpp)
foreach(heading ${headings})
  string(REGEX REPLACE "^.(.*).$" "${tables_out}/rows_\\1" file ${heading})
  list(APPEND rows ${file}.h ${file}.cpp)
endforeach()
add_custom_command(
  OUTPUT ${rows}
  COMMAND python3 ${CMAKE_SOURCE_DIR}/tools/tablegen.py ${tables_schema} ${tables_out}
  DEPENDS ${tables_schema} ${CMAKE_SOURCE_DIR}/tools/tablegen.py
  COMMENT "Row classes" VERBATIM)
tw_together(rows)
target_sources(tables PRIVATE ${rows})
target_include_directories(tables PUBLIC ${CMAKE_BINARY_DIR}/generated PRIVATE ${CMAKE_BINARY_DIR})
