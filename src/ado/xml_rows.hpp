#pragma once

#include "ado/row_buffer.hpp"

#include <string>

namespace ado {

// The rows of a file in which a recordset was saved: a schema with the types of the columns and
// one element for each row, its values in attributes. Throws an Error.
RowBuffer read_xml_rows(const std::string& path);

} // namespace ado
