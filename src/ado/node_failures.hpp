#pragma once

#include "ado/error.hpp"

#include <string>

namespace ado {

// A node that hangs costs whoever connects to it ten seconds: one that failed is asked last for a while.
// Nodes are known by their connection texts.
void note_failure(const std::string& node);
void forget_failure(const std::string& node);
bool has_failed_lately(const std::string& node);

// The server has given all its connections away, or all that one user may have. In a moment this may be
// otherwise.
bool is_out_of_connections(const Error& error);

} // namespace ado
