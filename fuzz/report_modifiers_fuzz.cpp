#include "report/layout/band.hpp"

// Three lines: the columns, the modifiers of a cell, and those of its row.
extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    std::string_view rest{data, size};
    auto next_line = [&] {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(rest.size(), line.size() + 1));
        return line;
    };
    const report::BandStyle style{.scale = 600 / 25.4, .defaults = {}};
    report::Cbanda band{style, report::Cbanda::body_level};
    band.width = 4000;
    if (band.set_columns(next_line()) == 0 && band.add_subtable("-1 -2", {}, next_line()))
        (void)band.end_row(next_line());
    return 0;
}
