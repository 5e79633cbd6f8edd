#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <string_view>

namespace canvas {

// An EPS file as a PNM picture of one pixel for each point. PostScript is a program: there is nothing when
// it fails, claims more pixels than a bitmap holds, or has not ended in time.
std::optional<std::string> render_postscript(std::string_view file,
                                             std::chrono::milliseconds patience = std::chrono::seconds{10});

// The image library takes what such a record of a WPG file holds for a file of any kind, and runs it.
bool wpg_holds_postscript(std::string_view file);

} // namespace canvas
