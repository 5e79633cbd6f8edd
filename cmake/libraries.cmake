# The outside libraries of the rooms beside the service: the second section of packages.txt.

find_package(CURL REQUIRED)
find_package(Cups REQUIRED)
pkg_check_modules(Pango REQUIRED IMPORTED_TARGET pangocairo)
pkg_check_modules(GraphicsMagick REQUIRED IMPORTED_TARGET GraphicsMagick)
pkg_check_modules(PolyClipping REQUIRED IMPORTED_TARGET polyclipping)
pkg_check_modules(WebKit REQUIRED IMPORTED_TARGET webkit2gtk-4.1 gtk+-unix-print-3.0)
pkg_check_modules(SpiderMonkey REQUIRED IMPORTED_TARGET mozjs-102)
pkg_check_modules(GMime REQUIRED IMPORTED_TARGET gmime-3.0)
# Its macro for large files means nothing with 64 bits, and would put the precompiled headers out of use.
set_property(TARGET PkgConfig::GMime PROPERTY INTERFACE_COMPILE_OPTIONS "")
find_library(ZINT_LIBRARY zint REQUIRED)
find_library(STORM_LIBRARY storm REQUIRED)

# Only Java's header is built in: an installation that signs with Java names its own machine.
find_program(JAVA_COMPILER javac REQUIRED)
file(REAL_PATH ${JAVA_COMPILER} java_compiler_file)
string(REGEX REPLACE "/bin/javac$" "" JAVA_HOME ${java_compiler_file})
find_package(JNI REQUIRED COMPONENTS JVM)
