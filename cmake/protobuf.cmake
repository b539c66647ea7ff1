# The standard protocol buffers library verifies our codec in tests and benchmarks; the game doesn't need it.
set(schema_folder ${CMAKE_SOURCE_DIR}/protocol/schema)
file(GLOB schema CONFIGURE_DEPENDS ${schema_folder}/*.proto)

# The tests read the whole schema at run time.
set(schema_set ${CMAKE_BINARY_DIR}/protocol/schema.pb)
add_custom_command(OUTPUT ${schema_set} DEPENDS ${schema}
                   COMMAND protoc --include_imports -I${schema_folder} -o${schema_set} ${schema})
target_sources(test_protocol PRIVATE ${schema_set})
file(RELATIVE_PATH schema_set_name ${CMAKE_SOURCE_DIR} ${schema_set})
target_compile_definitions(test_protocol PRIVATE SCHEMA_SET="${schema_set_name}")

# The benchmark uses the library's generated classes of some areas, in a namespace of their own, because they would
# clash with ours.
set(copies ${CMAKE_BINARY_DIR}/protobuf)
file(MAKE_DIRECTORY ${copies})
foreach(area PROTO_ARENA_LOGIC PROTO_FRAME_SyncAction PROTO_ITEMPACK PROTO_ROLEABSTRACT PROTO_TEAM)
  add_custom_command(
    OUTPUT ${copies}/${area}.pb.cc ${copies}/${area}.pb.h DEPENDS ${schema_folder}/${area}.proto
    COMMAND sed "s/^package /package library./" ${schema_folder}/${area}.proto > ${copies}/${area}.proto
    COMMAND protoc -I${copies} --cpp_out=${copies} ${copies}/${area}.proto)
  target_sources(bench_codec PRIVATE ${copies}/${area}.pb.cc)
endforeach()
