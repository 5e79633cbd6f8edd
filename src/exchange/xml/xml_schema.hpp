#pragma once

#include "core/verdict.hpp"

#include <string_view>

namespace exchange {

// Checks an XML file against a schema; when one of the two is missing, nothing speaks against it.
// Schemas that one imports are looked for beside it.
core::Verdict validate_xml_schema(std::string_view xml_file, std::string_view schema_file);

} // namespace exchange
