#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "drawing/dxf/dxf.hpp"
#include "drawing/images/image.hpp"
#include "drawing/picture_file.hpp"
#include "options.hpp"

namespace show {

using namespace drawing;

int draw_sheet(const Options& options, const std::function<int(Cdibdc&)>& draw)
{
    if (std::optional<std::string> path = options.find("out"))
        return save_picture(*path, options.size, draw);
    Cdibdc context;
    return context.bitmap(options.size.width, options.size.height) != 0 || draw(context) < 0 ? -1 : 0;
}

int picture(const Options& options)
{
    Cimagen image;
    if (image.open(options.words[0]) != 0)
        return -1;
    if (!image.is_open())
        return core::error_printf("No picture (%s)", options.words[0]);
    if (draw_sheet(options, [&](Cdibdc& context) {
            return image.draw(context, image.extents(), Rect::at({}, options.size));
        }) != 0)
        return -1;
    print_line(core::text_printf(R"({"type":%d,"width":%d,"height":%d})", static_cast<int>(image.type()),
                                 image.width(), image.height()));
    return 0;
}

int plan(const Options& options)
{
    Cdxf plan;
    if (plan.load(options.words[0]) != 0)
        return -1;
    WorldRect world = plan.extents();
    if (std::optional<std::string> given = options.find("world")) {
        const std::vector<std::string> numbers = core::split_to_list(*given, ',');
        if (numbers.size() != 4)
            return core::error_text("--world X1,Y1,X2,Y2");
        auto number = [&](int i) { return core::text_to_double_plain(numbers[i]); };
        world = {number(0), number(1), number(2), number(3)};
    }
    if (draw_sheet(options, [&](Cdibdc& context) {
            return plan.draw(context, world, Rect::at({}, options.size));
        }) != 0)
        return -1;
    const auto [x1, y1, x2, y2] = plan.extents();
    print_line(core::text_printf(R"({"extents":[%.15g,%.15g,%.15g,%.15g]})", x1, y1, x2, y2));
    return 0;
}

} // namespace show
