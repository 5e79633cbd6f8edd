# company.schema, checked and compiled into the constant arrays of a library of its own.

add_library(schema_text STATIC tools/schema/schema_text.cpp)
target_include_directories(schema_text PUBLIC tools/schema)
add_executable(schema_compiler tools/schema/schema_compiler.cpp)
target_link_libraries(schema_compiler PRIVATE schema_text)
set_target_properties(schema_compiler PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tools)

set(company_tables ${CMAKE_BINARY_DIR}/generated/company_tables.cpp)
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/generated)
add_custom_command(OUTPUT ${company_tables}
    COMMAND schema_compiler src/dictionary/company.schema ${company_tables}
    DEPENDS schema_compiler ${CMAKE_SOURCE_DIR}/src/dictionary/company.schema
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMENT "Compiling company.schema" VERBATIM)
add_library(company_tables STATIC ${company_tables})
target_include_directories(company_tables PRIVATE ${CMAKE_SOURCE_DIR}/src)
