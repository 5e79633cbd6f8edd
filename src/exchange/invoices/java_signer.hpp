#pragma once

#include "core/verdict.hpp"

#include <string>
#include <string_view>

namespace exchange {

// Signing and checking by two Java classes: ours (java/), or the administration's in their place.

struct JavaPlace {
    std::string machine; // the file libjvm.so
    std::string folder;  // with the classes in "bin", the archives in "lib", the schemas in "Schemas"
};

// The setting "face_jvm" of usuarios.ini, and "bin/Facturae" beside the program.
JavaPlace configured_java();

// 0, or 1 with a recorded error.
[[nodiscard]] int sign_with_java(std::string_view file, std::string_view output,
                                 std::string_view serial_number, const JavaPlace& place = configured_java());

// The schema of the file's version and the signature; a refusal tells what each of them found.
core::Verdict verify_with_java(std::string_view file, const JavaPlace& place = configured_java());

} // namespace exchange
