# What the build leaves behind: the module that a host loads, the host and the administration tool.

add_library(module MODULE src/module/exports.cpp)
set_target_properties(module PROPERTIES PREFIX "" OUTPUT_NAME vtws-varerozur
    LINK_DEPENDS ${CMAKE_SOURCE_DIR}/src/module/exports.map)
target_precompile_headers(module REUSE_FROM standard_headers)
target_link_libraries(module PRIVATE commands upgrade)
target_link_options(module PRIVATE -Wl,--no-undefined
    -Wl,--version-script=${CMAKE_SOURCE_DIR}/src/module/exports.map)

# The host knows the module by its exports alone: it links none of the rooms.
pkg_check_modules(MicroHttpd REQUIRED IMPORTED_TARGET libmicrohttpd)
file(GLOB host_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/host/server/*.cpp)
add_executable(vtws-host ${host_sources})
target_include_directories(vtws-host PRIVATE src)
target_link_libraries(vtws-host PRIVATE PkgConfig::MicroHttpd Threads::Threads ${CMAKE_DL_LIBS})
add_dependencies(vtws-host module)
file(GLOB admin_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/host/admin/*.cpp)
add_executable(vtws-admin ${admin_sources})
target_link_libraries(vtws-admin PRIVATE service upgrade)
