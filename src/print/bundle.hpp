#pragma once

#include "print/page_store.hpp"

#include <vector>

// A bundle holds the compressed pages of a report: alone in an ".emv" file, or behind the program that
// shows them. Both answer 0, or -1 with the reason.
namespace print {

[[nodiscard]] int append_bundle(const PageStore& pages, std::string& bytes);

// Finds it behind whatever comes before it.
[[nodiscard]] int read_bundle(std::string_view bytes, std::vector<std::string>& pages);

} // namespace print
