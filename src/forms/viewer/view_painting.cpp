/*
 * Draws the world on the window, into a bitmap or on the printer with one routine, `paint_world`.
 * It draws into `dc()`, which `print_on` redirects through `other_context_`; the form's drawing
 * follows, as it is asked for after the paper and before the grid. While printing, `client_`,
 * `device_` and `is_printing_` hold other values, which their guards put back at the end of their
 * scope. `invert_band` keeps to the window's canvas, wherever `dc()` leads.
 */
#include "core/error_record.hpp"
#include "core/temporarily.hpp"
#include "core/text/numbers.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/requests.hpp"
#include "forms/upper_rooms.hpp"
#include "forms/viewer/viewer.hpp"

#include <cmath>

namespace forms {

using namespace core;
using namespace drawing;

namespace {

constexpr int most_real_grid_lines = 100;

// The multiples of a step between two edges; none when there would be too many.
std::vector<double> grid_lines(double first, double last, double step, double most)
{
    std::vector<double> lines;
    // A step of 0, the initial one, means no grid. The tests are negated so that values that are
    // not numbers give no lines either.
    if (!(step > 0) || !((last - first) / step < most))
        return lines;
    // The first multiple inside: from 12 with step 5, 17 / 5 gives 3 and the lines are 15, 20, 25;
    // from -12, truncation gives -2 and they start at -10. Each line is multiplied out anew, so
    // rounding errors do not add up.
    const double start = std::trunc((first > 0 ? first + step : first) / step);
    for (int i = 0; i <= most && (start + i) * step <= last; ++i)
        lines.push_back((start + i) * step);
    return lines;
}

std::string icon_button(std::string_view text, std::string_view icon)
{
    return "#B," + label(text) + ":" + quote_caption(icon);
}

} // namespace

void DrawingView::paint()
{
    paint_world();
    // The painting has covered the band, so it is put back; otherwise the next inversion in
    // `zoom_with_band` would draw it instead of erasing it.
    invert_band();
    if (owner_.focus_mode_ != 0 && owner_.window().has_focus())
        screen_.focus_frame(client_);
    owner_.show_in(owner_.scale_id_, scale() == 0 ? "" : "1 : " + int_to_text_grouped(scale()));
}

void DrawingView::paint_world()
{
    Cdibdc& context = dc();
    if (is_printing_)
        context.fill(client_, canvas::white);
    else if (owner_.gradient_end && is_whole_)
        context.gradient(client_, owner_.back_colour, *owner_.gradient_end);
    else
        context.fill(client_, owner_.back_colour);
    if (!is_valid_)
        return;
    context.fill(device_.normalised().intersected(client_), owner_.text_colour);
    // The form starts each painting with a black pen, no brush and black text, whatever was left
    // in the context before.
    context.pen.alta_stock(StockPen::black);
    context.brush.alta_stock(StockBrush::none);
    context.text_colour = canvas::black;
    owner_.report(is_printing_);
    paint_grid();
}

void DrawingView::paint_grid()
{
    const WorldRect sheet = paper();
    const double left = std::max(view_.left, sheet.left), right = std::min(view_.right, sheet.right);
    // Top may be above or below bottom in world coordinates, so both are sorted before the view is
    // cut to the sheet.
    const double low = std::max(std::min(view_.top, view_.bottom), std::min(sheet.top, sheet.bottom));
    const double high = std::min(std::max(view_.top, view_.bottom), std::max(sheet.top, sheet.bottom));
    const Rect covered = to_device_rect({left, low, right, high}).normalised();
    dc().pen.alta(PenStyle::solid, 1, is_printing_ ? canvas::black : owner_.back_colour);
    // A grid too fine is left out whole: 1000 units at step 5 make 200 lines, too many for a real
    // world, while a whole world draws them if they cover more than 200 pixels.
    auto most_lines = [&](int pixels) {
        return is_whole_ ? pixels : std::min<int>(pixels, most_real_grid_lines);
    };
    for (double x : grid_lines(left, right, grid_.x, most_lines(covered.width())))
        dc().line(to_device_x(x), covered.top, to_device_x(x), covered.bottom);
    for (double y : grid_lines(low, high, grid_.y, most_lines(covered.height())))
        dc().line(covered.left, to_device_y(y), covered.right, to_device_y(y));
}

void DrawingView::invert_band()
{
    if (!band_ || band_->empty())
        return;
    Canvas& target = owner_.window().canvas();
    canvas::SavedState saved{target};
    target.set_inverting(true);
    target.shape({.box = *band_}, {}, canvas::no_brush);
}

int DrawingView::draw_rect(WorldRect area, bool as_line)
{
    const Rect corners = to_device_rect(area);
    // A line keeps the order of its corners, since normalising them would turn a rising diagonal
    // into a falling one.
    if (as_line)
        return dc().line(corners.left, corners.top, corners.right, corners.bottom);
    const Rect box = corners.normalised();
    return box.bottom < 0 ? 0 : dc().rectangle(box.left, std::max(box.top, 0), box.right, box.bottom);
}

int DrawingView::draw_text(WorldRect area, std::string_view text, int horizontal, int vertical, int format)
{
    format |= horizontal == 1 ? text_format::centre : horizontal == 2 ? text_format::right : 0;
    format |= vertical == 1 ? text_format::vertical_centre : vertical == 2 ? text_format::bottom : 0;
    // The system aligns text to the middle or the bottom only when it is a single line. Another
    // `vertical`, such as -1, does not force one.
    format |= vertical >= 0 && vertical <= 2 ? text_format::single_line : 0;
    return dc().draw_text(to_device_rect(area).normalised(), text, format);
}

int DrawingView::print(Print how)
{
    // In the order of the buttons given to `ask_question`.
    enum Answer { as_dump, as_drawing, set_up };
    window::HandlerRunning running{owner_.window()};
    // Configuring the printer leads back to the question; an answer that is none of the three ends
    // without printing and counts as no error.
    while (how == Print::ask) {
        const int answer = ask_question(
            owner_.window(), translate("Imprime"), translate("¿Quiere imprimir el gráfico actual?"),
            {icon_button("Volcado", "¡90BAR1"), icon_button("Dibujado", "¡:0BAR1"),
             icon_button("Configura", "¡;0BAR1"), "#PCA"});
        if (answer == set_up)
            configure_printer();
        else if (answer == as_dump || answer == as_drawing)
            how = answer == as_dump ? Print::dump : Print::drawing;
        else
            return 0;
    }
    if (!upper_rooms().print_page)
        return error_text(translate("Al acceder a la impresora"));
    return upper_rooms().print_page([&](Cdibdc& printer, Rect margins) {
        return print_on(printer, is_whole_ ? printer.printable() : margins, how);
    });
}

int DrawingView::print_on(Cdibdc& printer, Rect area, Print how)
{
    Cdibdc dump;
    if (how == Print::dump) {
        if (dump.bitmap(client_.width(), client_.height()) != 0)
            return -1;
        // Painted before `is_printing_` is set, so the dump keeps the screen's colours and the
        // form is told 0. This redirection ends with the block.
        Temporarily redirected{other_context_, &dump};
        paint_world();
    }
    Temporarily redirected{other_context_, &printer};
    Temporarily printing{is_printing_, true};
    owner_.notify(notification::print_start, how == Print::dump);
    // The order matters: the bitmap above needs the window's own `client_`, and `paper_on_client`
    // is asked once the printed rectangle has taken its place.
    Temporarily client{client_, fit_rect_aspect(area, client_, drawing::Fit::shrink)};
    Temporarily device{device_, paper_on_client()};
    if (how == Print::dump) {
        printer.stretch_bitmap(dump.picture(), client_.corner(), client_.size());
    } else {
        // The clipping ends with this block, before the frame is drawn around the same rectangle.
        canvas::SavedState saved{*printer.canvas()};
        printer.canvas()->clip(client_);
        paint_world();
    }
    printer.canvas()->shape({.box = client_}, {}, canvas::no_brush);
    return 0;
}

void DrawingView::configure_printer()
{
    PrintConfigurationForm form{.title = translate("Configuración impresora"), .help_topic = "LEAME"};
    for (std::string_view suffix : {"0", "1*", "2", "3", "4"})
        form.font_captions.push_back(translate("Letra", suffix));
    if (upper_rooms().edit_print_configuration)
        upper_rooms().edit_print_configuration(form);
}

} // namespace forms
