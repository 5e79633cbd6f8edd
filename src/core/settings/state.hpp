#pragma once

#include "core/settings/settings_store.hpp"

#include <array>

namespace core {

// What the program remembers for its user: preferences, last choices, places of windows. The
// keys in the store are a section, "_" and a key.
Cini& state_store();

std::string state_get(std::string_view section, std::string_view key, std::string_view missing = {});
int state_get_int(std::string_view section, std::string_view key, int missing = 0);
void state_set(std::string_view section, std::string_view key, std::string_view value);
void state_set_int(std::string_view section, std::string_view key, int value);

// Plain bytes, stored as a list of numbers.
std::string state_get_bytes(std::string_view key);
void state_set_bytes(std::string_view key, std::string_view bytes);

// The columns of a list with their widths.
void state_get_pairs(std::string_view list, std::vector<std::string>& columns, std::vector<int>& widths);
void state_set_header_pairs(std::string_view list, std::span<const std::string> columns,
                            std::span<const int> widths);

using WindowRect = std::array<std::int32_t, 4>; // left, top, right, bottom
bool state_get_window_rect(std::string_view window, WindowRect& rect);
void state_set_window_rect(std::string_view window, const WindowRect& rect);

} // namespace core
