#include "forms/controls/static.hpp"

#include "core/files/path.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/text.hpp"
#include "drawing/images/image.hpp"
#include "drawing/images/image_reference.hpp"
#include "drawing/interface_style.hpp"
#include "drawing/text_measures.hpp"
#include "forms/backgrounds.hpp"
#include "forms/layout/axes.hpp"
#include "forms/layout/options.hpp"
#include "forms/requests.hpp"
#include "forms/utilities.hpp"

namespace forms {

using namespace core;
using namespace drawing;

namespace {

constexpr int icon_size = 32;
constexpr int text_margin = 2;
constexpr int at_the_left = 0;

struct StockIcon {
    std::string_view name, sign;
    Colour colour;
};
constexpr StockIcon stock_icons[] = {{stock_icon::information, "i", look::accent},
                                     {stock_icon::warning, "!", canvas::rgb(232, 160, 16)},
                                     {stock_icon::question, "?", look::accent},
                                     {stock_icon::error, "×", canvas::rgb(212, 52, 44)}};

void draw_icon(Cdibdc& context, Point corner, std::string_view name)
{
    const StockIcon* icon = std::ranges::find(stock_icons, name, &StockIcon::name);
    if (icon == std::end(stock_icons)) {
        context.draw_icon(name, corner.x, corner.y);
        return;
    }
    context.draw_bitmap(smooth_disc(icon_size, icon->colour), corner);
    const canvas::Font font{.face = "Arial", .height = -22, .weight = 700};
    const Point inset{(icon_size - text_width(font, icon->sign)) / 2,
                      (icon_size - font_metrics(font).height()) / 2};
    context.canvas()->text(corner + inset, icon->sign, font, canvas::white);
}

// One of the two is given, and the other keeps the picture's proportions.
void complete(int& width, int& height, Size picture)
{
    if (height == unset && width != unset)
        height = limited_size(std::int64_t{picture.height} * width / picture.width);
    else if (width == unset && height != unset)
        width = limited_size(std::int64_t{picture.width} * height / picture.height);
}

int grown(int size, int by)
{
    return size == 0 ? 0 : limited_size(size < 0 ? std::int64_t{size} - by : std::int64_t{size} + by);
}

constexpr OptionLetter letters[] = {
    {'l', 1, 2, 0, 5, "interface font"},
    {'b', 0, 2, -256, 255,
     "frame around it: 0 none, 1 to 6 a style"
     "; of a rule H, -1 makes it thinner"},
    {'m', 0, 4, 0, 255, "margin inside, in pixels"},
    {'j', 0, 1, 0, 2, "text at the left 0, centred 1, at the right 2"},
    {'e', 0, 1, 0, 1, "as wide as its text, and without room when it has none"},
    {'c', 0, 1, 0, 0xFFFFFF,
     "text colour: 1 to 5 that of an interface font, else RRGGBB as a decimal number"},
    {'d', 0, 1, 0, 1, "is disabled with its container"},
    {'o', 0, 1, 0, 1, "B: the form is asked to draw it"},
    {'r', 0, 1, 0, 1, "a grip that resizes the form"},
    {'B', 0, 1, 0, 1, "a link: the pointer is a hand"},
    {'n', 0, 1, 0, 1, "bold"},
};

} // namespace

CvenS::CvenS(Cvencon& parent, int id, std::string_view options, std::string_view caption)
    : Captioned(parent, id, 'S', at_the_left)
{
    kind = take_kind(options, "TMHVBICG", 'T');
    const OptionReader option{letters, options};
    margin_ = option('m');
    follows_text_ = option('e');
    can_be_disabled_ = option('d');
    is_drawn_by_form_ = option('o');
    is_grip_ = option('r');
    is_bold_ = option('n');
    if (const int colour = option('c'); colour != 0)
        text_colour = colour <= 5 ? interface_font(colour - 1).record.colour : colour_from_number(colour);
    create_window().store_text(caption_text(caption));
    window().wants_double_clicks = false;
    read_options(option);
}

CvenS::~CvenS() = default;

void CvenS::read_options(const OptionReader& option)
{
    Captioned::read_options(option);
    border = option.changed('b', border);
    is_link_ = option.changed('B', is_link_);
    window().cursor = is_link_ ? Cursor::hand : is_grip_ ? Cursor::size_diagonal : Cursor::arrow;
}

OptionLetters CvenS::option_letters() const
{
    return letters;
}

void CvenS::enable(bool enabled)
{
    if (can_be_disabled_)
        window().enable(enabled);
}

void CvenS::measure()
{
    const Size natural = natural_size();
    int width = grown(natural.width, 2 * margin_ + (kind == 'T' ? 2 * text_margin : 0));
    if (follows_text_) {
        width = window().text().empty() ? 2 : std::abs(width);
        window().show(!window().text().empty());
    }
    set_inner_size(width, grown(natural.height, 2 * margin_));
}

Size CvenS::natural_size()
{
    const std::string caption = window().text();
    switch (kind) {
    case 'T': {
        const Size label = caption_size(text_font());
        return {-label.width, label.height};
    }
    case 'H':
        return {-1, border == -1 ? 1 : 2};
    case 'V':
        return {2, -1};
    case 'B':
        return caption.empty() ? Size{-16, -16} : image_reference_size(caption);
    case 'G':
        return measure_image_file();
    case 'M':
        return {-1, -1};
    default:
        return {icon_size, icon_size};
    }
}

Size CvenS::measure_image_file()
{
    if (window().text().empty())
        return {};
    image_ = std::make_unique<Cimagen>();
    if (image_->open(path_combine(library_environment().program_folder, window().text())) != 0 ||
        !image_->is_open())
    {
        image_.reset();
        return {};
    }
    const Size size{image_->width(), image_->height()};
    if (size.width > 0 && size.height > 0) {
        complete(size_w, size_h, size);
        complete(inner_w, inner_h, size);
    }
    return size;
}

int CvenS::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::paint:
        if (tell_parent(event) != handled)
            paint();
        return 0;
    case message::set_text:
        default_processing(event);
        if (follows_text_)
            follow_text();
        return 0;
    case message::set_icon:
        icon_ = event.text();
        invalidate();
        return 0;
    default:
        if (event.message >= message::mouse_move && event.message <= message::right_up) {
            if (is_grip_)
                drag_window(window(), event);
            tell_parent(event);
        }
        return Captioned::handle_message(event);
    }
}

void CvenS::paint()
{
    Cdibdc context{window()};
    paint_control_background(*this, context);
    const Rect client = window().client();
    const Rect area = client.grown(-margin_, -margin_);
    if (follows_text_ && client.width() <= 2)
        return;
    if (kind == 'H' || kind == 'V') {
        context.fill(client, system_colour::button_highlight);
        context.fill(kind == 'H' ? Rect{0, 0, client.right, 1} : Rect{0, 0, 1, client.bottom}, look::outline);
    } else if (kind == 'B') {
        CellRequest request{.field = id, .context = &context, .cell = area};
        if (!is_drawn_by_form_ || notify(notification::cell_request, 0, &request) != handled)
            context.draw_icon_in_rect(area, window().text());
    } else if (kind == 'I' || kind == 'C') {
        draw_icon(context, area.corner(), kind == 'I' && !icon_.empty() ? icon_ : window().text());
    } else if (kind != 'G') {
        paint_text(context, area.grown(-text_margin, 0));
    } else if (image_) {
        image_->draw(context, image_->extents(), area);
    }
}

void CvenS::paint_text(Cdibdc& context, Rect area)
{
    const bool is_on_dark = back_colour != 0 && canvas::grey_of(back_colour) <= 127;
    context.text_colour = text_colour == 0 && is_on_dark ? canvas::white : text_colour;
    context.font = text_font();
    const std::string text =
        kind == 'T' ? text_fit_width(context, window().text(), area.width()) : window().text();
    const std::string letters = "h" + std::to_string(alignment()) + (window().is_enabled() ? "" : "f4");
    context.text_in_rect(area, text, letters, text_format::plain);
}

ControlType label_type()
{
    return {make_control<CvenS>,
            "a label of one line (T) or several (M), a rule (H, V), an image reference (B), an icon (I), a "
            "cursor (C) or an image file (G)",
            letters};
}

} // namespace forms
