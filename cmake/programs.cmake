# What the build leaves behind: the module that a host loads, the host and the administration tool.

file(GLOB admin_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/host/admin/*.cpp)
add_executable(vtws-admin ${admin_sources})
target_link_libraries(vtws-admin PRIVATE dictionary)
