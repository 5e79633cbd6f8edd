#pragma once

#include <string_view>

namespace exchange {

// Checks an XML file against a schema: 0 when it conforms or one of the files is missing, else -1
// with the reason recorded. Schemas that one imports are looked for beside it.
int validate_xml_schema(std::string_view xml_file, std::string_view schema_file);

} // namespace exchange
