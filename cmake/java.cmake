# The two classes of the Java signer, where the programs of this build look for them.

set(java_folder ${CMAKE_BINARY_DIR}/bin/Facturae)
file(GLOB java_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/exchange/invoices/java/*.java)
add_custom_command(OUTPUT ${java_folder}/bin/xades/EjemploXADESFirma.class
    COMMAND ${JAVA_COMPILER} -encoding UTF-8 -d ${java_folder}/bin ${java_sources}
    DEPENDS ${java_sources} COMMENT "Compiling the Java signer" VERBATIM)
add_custom_target(java_signer ALL DEPENDS ${java_folder}/bin/xades/EjemploXADESFirma.class)

add_dependencies(exchange_tests java_signer)
set_source_files_properties(tests/exchange/invoices/java_signer_test.cpp tests/exchange/invoices/signature_routes_test.cpp
    PROPERTIES COMPILE_DEFINITIONS
    "JAVA_COMPILER=\"${JAVA_COMPILER}\";JAVA_MACHINE=\"${JAVA_JVM_LIBRARY}\";JAVA_FOLDER=\"${java_folder}\"")
