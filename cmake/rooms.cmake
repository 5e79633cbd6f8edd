# A room is a folder of src/ with its tests in the folder of the same name in tests/.
# Adding a file needs no change here: folders are read anew when their files change.

add_library(standard_headers OBJECT ${CMAKE_CURRENT_LIST_DIR}/empty.cpp)
target_precompile_headers(standard_headers PRIVATE
    <algorithm> <array> <charconv> <chrono> <cstdint> <cstring> <functional> <map> <memory> <mutex>
    <optional> <span> <string> <string_view> <tuple> <utility> <variant> <vector>)

if(NOT SERVICE_ONLY)
    find_package(GTest REQUIRED)
    add_library(test_headers OBJECT ${CMAKE_CURRENT_LIST_DIR}/empty.cpp)
    target_link_libraries(test_headers PRIVATE GTest::gtest)
    target_precompile_headers(test_headers PRIVATE <gtest/gtest.h> <map> <string> <vector>)
    set_target_properties(test_headers PROPERTIES POSITION_INDEPENDENT_CODE OFF)

    # The databases of the tests of all rooms that stand on `ado`.
    add_library(engine_fixtures STATIC
        tests/engines.cpp tests/mariadb_server.cpp tests/pretended_engine.cpp)
    target_include_directories(engine_fixtures PUBLIC ${CMAKE_SOURCE_DIR}/tests)
    target_link_libraries(engine_fixtures PUBLIC ado PRIVATE GTest::gtest SQLite::SQLite3)
endif()

# room(NAME LINKS lower rooms USES outside libraries TEST_PARTS count)
# The headers of an outside library are seen by the room, its tests and its benchmark alone.
# Long tests are run in parts, side by side.
function(room name)
    cmake_parse_arguments(ROOM "" "TEST_PARTS" "LINKS;USES" ${ARGN})
    if(NOT ROOM_TEST_PARTS)
        set(ROOM_TEST_PARTS 1)
    endif()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.cpp)
    file(GLOB_RECURSE headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.hpp)
    if(sources)
        add_library(${name} STATIC ${sources})
        target_precompile_headers(${name} REUSE_FROM standard_headers)
        target_link_libraries(${name} PRIVATE ${ROOM_USES})
        set(visibility PUBLIC)
    else()
        add_library(${name} INTERFACE)
        set(visibility INTERFACE)
    endif()
    target_include_directories(${name} ${visibility} ${CMAKE_SOURCE_DIR}/src)
    target_link_libraries(${name} ${visibility} ${ROOM_LINKS})
    set_property(GLOBAL PROPERTY libraries_of_${name} ${ROOM_USES})

    # The rooms that this one may include: itself, its links and theirs.
    set(allowed ${name})
    foreach(link IN LISTS ROOM_LINKS)
        get_property(below GLOBAL PROPERTY room_${link})
        list(APPEND allowed ${below})
    endforeach()
    list(REMOVE_DUPLICATES allowed)
    set_property(GLOBAL PROPERTY room_${name} ${allowed})
    check_includes(${name} "${allowed}" "${sources};${headers}")

    file(GLOB_RECURSE tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${name}/*_test.cpp)
    if(tests AND NOT SERVICE_ONLY)
        add_room_test(${name} "${tests}" ${ROOM_TEST_PARTS})
        target_link_libraries(${name}_tests PRIVATE ${ROOM_USES})
        if(ado IN_LIST allowed)
            target_link_libraries(${name}_tests PRIVATE engine_fixtures)
        endif()
    endif()
endfunction()

# One program with all tests of a room. Suites whose name ends in "Threads" also run
# under the thread sanitizer.
function(add_room_test name tests parts)
    add_executable(${name}_tests ${tests})
    target_precompile_headers(${name}_tests REUSE_FROM test_headers)
    target_include_directories(${name}_tests PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    target_link_libraries(${name}_tests PRIVATE ${name} GTest::gtest GTest::gtest_main Threads::Threads)
    set_target_properties(${name}_tests PROPERTIES
        RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests POSITION_INDEPENDENT_CODE OFF)
    set(test ${name})
    foreach(part RANGE 1 ${parts})
        math(EXPR index "${part} - 1")
        if(index GREATER 0)
            set(test ${name}_${part})
        endif()
        add_test(NAME ${test} COMMAND ${name}_tests --gtest_brief=1 WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
        set_tests_properties(${test} PROPERTIES
            ENVIRONMENT "GTEST_TOTAL_SHARDS=${parts};GTEST_SHARD_INDEX=${index}")
    endforeach()
    add_test(NAME ${name}_threads COMMAND ${name}_tests --gtest_brief=1 --gtest_filter=*Threads.*
             WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_tests_properties(${name}_threads PROPERTIES LABELS threads)
endfunction()

# Stops the build when a file includes a room that its own does not link.
function(check_includes name allowed files)
    set(stamp ${CMAKE_BINARY_DIR}/includes/${name})
    list(JOIN allowed "|" allowed)
    set(list_file ${CMAKE_BINARY_DIR}/includes/${name}.files)
    file(GENERATE OUTPUT ${list_file} CONTENT "${files}")
    add_custom_command(OUTPUT ${stamp}
        COMMAND ${CMAKE_COMMAND} -DFILES=${list_file} "-DALLOWED=${allowed}" -DSTAMP=${stamp}
                -P ${CMAKE_SOURCE_DIR}/cmake/check_includes.cmake
        DEPENDS ${files} ${CMAKE_SOURCE_DIR}/cmake/check_includes.cmake VERBATIM)
    add_custom_target(${name}_includes DEPENDS ${stamp})
    add_dependencies(${name} ${name}_includes)
endfunction()
