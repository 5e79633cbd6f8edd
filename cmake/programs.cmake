# What the build leaves behind: the module that a host loads, the host and the administration tool.

add_library(module MODULE src/module/exports.cpp)
set_target_properties(module PROPERTIES PREFIX "" OUTPUT_NAME vtws-varerozur
    LINK_DEPENDS ${CMAKE_SOURCE_DIR}/src/module/exports.map)
target_precompile_headers(module REUSE_FROM standard_headers)
target_link_libraries(module PRIVATE commands upgrade)
target_link_options(module PRIVATE -Wl,--no-undefined
    -Wl,--version-script=${CMAKE_SOURCE_DIR}/src/module/exports.map)

# The host knows the module by its exports alone: it links none of the rooms.
pkg_check_modules(HttpLib REQUIRED IMPORTED_TARGET cpp-httplib)
file(GLOB host_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/host/server/*.cpp)
add_executable(vtws-host ${host_sources})
target_include_directories(vtws-host PRIVATE src)
target_link_libraries(vtws-host PRIVATE PkgConfig::HttpLib Threads::Threads ${CMAKE_DL_LIBS})
add_dependencies(vtws-host module)
file(GLOB admin_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/host/admin/*.cpp)
add_executable(vtws-admin ${admin_sources})
target_link_libraries(vtws-admin PRIVATE service upgrade)

# Tests of the whole: the real host with the real module.
add_library(host_fixtures STATIC tests/host/demo_company.cpp tests/host/running_host.cpp)
target_include_directories(host_fixtures PUBLIC tests)
target_compile_definitions(host_fixtures PUBLIC
    VTWS_HOST="$<TARGET_FILE:vtws-host>" VTWS_MODULE="$<TARGET_FILE:module>")
target_link_libraries(host_fixtures PUBLIC service PkgConfig::HttpLib GTest::gtest)
add_dependencies(host_fixtures vtws-host)
file(GLOB host_tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/host/*_test.cpp)
add_executable(host_tests ${host_tests})
target_link_libraries(host_tests PRIVATE host_fixtures GTest::gtest_main)
set_target_properties(host_tests PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
add_test(NAME host COMMAND host_tests --gtest_brief=1 WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
add_test(NAME host_threads COMMAND host_tests --gtest_brief=1 --gtest_filter=*Threads.*
         WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
set_tests_properties(host_threads PROPERTIES LABELS threads)
