#include "forms/tooltip.hpp"

#include "core/text/splitting.hpp"
#include "forms/utilities.hpp"

namespace forms {

namespace {

constexpr int lowest_line = 18;
constexpr char bold_mark = '\b';

std::string without_mark(std::string line)
{
    std::erase(line, bold_mark);
    return line;
}

} // namespace

std::string with_long_lines_broken(std::string_view text, int longest_line)
{
    std::string broken{text};
    int count = 0;
    for (char& c : broken) {
        if (c == ' ' && count >= longest_line)
            c = '\n';
        count = c == '\n' ? 0 : count + ((c & 0xC0) != 0x80);
    }
    return broken;
}

std::shared_ptr<CvenTIP> CvenTIP::create(Window& owner, Colour background, Placement placement)
{
    std::shared_ptr<CvenTIP> tip = create_top<CvenTIP>(window::popup_frame, owner);
    tip->background_ = background;
    tip->placement_ = placement;
    tip->set_border(true);
    tip->enable(false); // the pointer goes through it to what it explains
    return tip;
}

const canvas::Font& CvenTIP::font_of(std::string_view line) const
{
    static const canvas::Font bold{.face = "Arial", .height = -10, .weight = 600};
    return line.find(bold_mark) != line.npos ? bold : font_;
}

void CvenTIP::show_text(std::string_view text, std::optional<Point> on_screen, const drawing::Cdibfon* font)
{
    point_ = on_screen.value_or(point_);
    if (font)
        font_ = font->value();
    store_text(std::string{text});
    const std::string plain = with_long_lines_broken(core::str_replace(text, "\r", " ") + " ");
    lines_ = core::split_to_list(core::str_replace(plain, "\t", "    "), '\n');
    int width = 0;
    for (const std::string& line : lines_)
        width = std::max(width, std::min(text_width(font_of(line), without_mark(line)), screen_width()) + 4);
    line_height_ = std::max(font_metrics(font_).line_height(), lowest_line);
    const int wanted = point_.x - (placement_ == Placement::ends_at_the_point ? width : 0);
    const int height = std::min<int>(lines_.size(), screen_height() / line_height_) * line_height_ + 2;
    move(Rect::at({std::min(std::max(wanted, 0), screen_width() - width), point_.y}, {width, height}));
    show();
    invalidate();
}

int CvenTIP::handle(EventMessage& event)
{
    if (event.message != message::paint)
        return Window::handle(event);
    canvas().fill(client(), background_);
    for (int y = 2; const std::string& line : lines_) {
        canvas().text({1, y}, without_mark(line), font_of(line), canvas::black);
        y += line_height_;
    }
    return 0;
}

} // namespace forms
