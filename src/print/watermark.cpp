#include "print/watermark.hpp"

#include "core/settings/settings_store.hpp"
#include "core/text/numbers.hpp"
#include "core/text/tokens.hpp"

#include <cmath>

namespace print {

void draw_page_watermark(drawing::Cdibdc& page)
{
    constexpr double zero = 1e-5;
    const std::string dots = core::users_store().get("imp_marca_agua");
    auto pixels = [&](double millimetres) {
        return core::double_to_int(std::trunc(millimetres * page.pixels_per_millimetre()));
    };
    for (std::string_view rest = dots; auto dot = core::str_token(rest, '|');) {
        const std::size_t comma = dot->find(',');
        if (comma == dot->npos)
            continue;
        const double x = core::text_to_double_plain(dot->substr(0, comma));
        const double y = core::text_to_double_plain(dot->substr(comma + 1));
        if (std::abs(x) >= zero && std::abs(y) >= zero)
            page.fill(canvas::Rect::at({pixels(x), pixels(y)}, {2, 2}), canvas::black);
    }
}

} // namespace print
