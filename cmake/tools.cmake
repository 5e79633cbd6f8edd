# The tools for developers and tests: each is the files of its folder in tools/.

function(tool name)
    file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/${name}/*.cpp)
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE ${ARGN})
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tools)
    add_dependencies(application_tests ${name})
endfunction()

target_compile_definitions(application_tests PRIVATE TOOLS_FOLDER="${CMAKE_BINARY_DIR}/tools")
tool(show application desktop)
tool(run-script application)
tool(page-viewer print desktop) # this one is installed, as "emf.exe" in the folder of macros
