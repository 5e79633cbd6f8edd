# Tests of the whole service: the real host with the real module.

pkg_check_modules(HttpLib REQUIRED IMPORTED_TARGET cpp-httplib)
add_library(host_fixtures STATIC tests/host/demo_company.cpp tests/host/running_host.cpp
            tests/host/writers.cpp)
target_include_directories(host_fixtures PUBLIC tests)
target_compile_definitions(host_fixtures PUBLIC
    VTWS_ADMIN="$<TARGET_FILE:vtws-admin>" VTWS_HOST="$<TARGET_FILE:vtws-host>" VTWS_MODULE="$<TARGET_FILE:module>")
target_link_libraries(host_fixtures PUBLIC service engine_fixtures PkgConfig::HttpLib GTest::gtest)
add_dependencies(host_fixtures vtws-host vtws-admin)
file(GLOB host_tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/host/*_test.cpp)
add_executable(host_tests ${host_tests})
target_link_libraries(host_tests PRIVATE host_fixtures commands GTest::gtest_main)
set_target_properties(host_tests PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
add_test(NAME host COMMAND host_tests --gtest_brief=1 WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
add_test(NAME host_threads COMMAND host_tests --gtest_brief=1 --gtest_filter=*Threads.*
         WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
set_tests_properties(host_threads PROPERTIES LABELS threads)

# Starts a cluster of database servers: see tests/cluster.sh.
file(GLOB cluster_tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/cluster/*.cpp)
add_executable(cluster_tests ${cluster_tests})
target_link_libraries(cluster_tests PRIVATE host_fixtures GTest::gtest_main)
set_target_properties(cluster_tests PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
