#pragma once

#include <string>
#include <string_view>

namespace exchange {

// Signing and checking by the administration's Java libraries, which an installation brings itself.

struct JavaPlace {
    std::string machine; // the file libjvm.so
    std::string folder;  // with the classes in "bin", the archives in "lib", the schemas in "Schemas"
};

// The setting "face_jvm" of usuarios.ini, and "bin/Facturae" beside the program.
JavaPlace configured_java();

// 0, or 1 with a recorded error.
int sign_with_java(std::string_view file, std::string_view output, std::string_view serial_number,
                   const JavaPlace& place = configured_java());

// 0, or with a recorded error: the code of the libraries, -2 when only the schema of the file's
// version refuses it, -1 when it is no XML, 1 when the libraries could not be asked.
int verify_with_java(std::string_view file, const JavaPlace& place = configured_java());

} // namespace exchange
