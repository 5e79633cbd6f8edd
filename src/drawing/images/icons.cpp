/*
 * Builds whole strips of icons by name, as one bitmap whose cells are found by column and row.
 * Most strips come from a table that gives each cell either a PNG file or a painter function; the
 * clock, the arrows and, where available, the installed type icons have ways of their own.
 * make_icon_strip chooses the way, sizes the bitmap to the furthest cell and draws each cell with
 * the origin moved to its corner. Painters can therefore use coordinates that start at 0.
 */
#include "drawing/images/icons.hpp"

#include "canvas/images/image_file.hpp"
#include "core/text/characters.hpp"
#include "drawing/context.hpp"
#include "drawing/geometry.hpp"
#include "drawing/images/type_icons.hpp"
#include "platform/file.hpp"

#include <variant>

namespace drawing {

using canvas::rgb;

namespace {

constexpr std::string_view icon_folder = "/usr/share/icons/silk/16x16/";
constexpr Colour ink = rgb(60, 60, 60);

using Painter = void (*)(Cdibdc&);

// Pen and brush get the same colour, so the outline belongs to the shape. Both stay set in the
// context afterwards.
void solid(Cdibdc& context, std::initializer_list<Point> corners, Colour colour = ink)
{
    context.pen.alta(PenStyle::solid, 1, colour);
    context.brush.alta(colour);
    context.polygon(corners);
}

// One pair of numbers serves both directions, which makes the box square. Only the pen is set
// here; the brush is left as the context has it.
void box(Cdibdc& context, int first, int last)
{
    context.pen.alta(PenStyle::solid, 1, system_colour::grey_text);
    context.rectangle(first, first, last, last);
}

void check_mark(Cdibdc& context)
{
    solid(context, {{4, 7}, {6, 9}, {11, 4}, {11, 6}, {6, 11}, {4, 9}});
}

void empty_box(Cdibdc& context)
{
    box(context, 1, 14);
}

void ticked_box(Cdibdc& context)
{
    // The box goes first, since the tick has to lie on top of it.
    empty_box(context);
    check_mark(context);
}

void minus(Cdibdc& context)
{
    box(context, 4, 12);
    context.fill({6, 8, 11, 9}, ink);
}

void plus(Cdibdc& context)
{
    // The bar of the minus covers x from 6 to 10 at y 8, and the upright covers y from 6 to 10 at
    // x 8, so they cross in the middle pixel of both.
    minus(context);
    context.fill({8, 6, 9, 11}, ink);
}

void ascending(Cdibdc& context)
{
    solid(context, {{3, 10}, {8, 5}, {13, 10}});
}

void descending(Cdibdc& context)
{
    solid(context, {{3, 5}, {8, 10}, {13, 5}});
}

void three_dots(Cdibdc& context)
{
    for (int x : {3, 7, 11})
        context.fill(Rect::at({x, 8}, {2, 2}), ink);
}

// These are for cells of 10 × 10.

void arrow_left(Cdibdc& context)
{
    solid(context, {{6, 1}, {2, 5}, {6, 9}});
}

void arrow_right(Cdibdc& context)
{
    solid(context, {{3, 1}, {7, 5}, {3, 9}});
}

void funnel(Cdibdc& context)
{
    solid(context, {{0, 1}, {9, 1}, {5, 5}, {5, 9}, {4, 8}, {4, 5}}, system_colour::highlight);
}

void dot(Cdibdc& context)
{
    context.pen.alta_stock(StockPen::white);
    context.brush.alta(rgb(200, 30, 30));
    context.ellipse(0, 0, 7, 7);
}

void table(Cdibdc& context)
{
    context.pen.alta(PenStyle::solid, 1, rgb(30, 115, 70));
    // Rectangles that share the top left corner and end at 9, 6 and 3, first in one direction and
    // then in the other, leave a grid of three by three.
    for (int edge : {9, 6, 3}) {
        context.rectangle(0, 0, edge, 9, FrameMode::sides);
        context.rectangle(0, 0, 9, edge, FrameMode::sides);
    }
}

// Its hand has gone so far round.
void clock_face(Cdibdc& context, double turn)
{
    context.pen.alta(PenStyle::solid, 1, ink);
    context.ellipse(1, 1, 15, 15);
    // A whole turn is 360 degrees, counted from -90: a turn of 0.25 gives an angle of 0. The tip
    // lies 6 from the centre, inside the circle's radius of 7.
    const Point tip = canvas::rounded(Arc{{8, 8}, 6}.point_at(360 * turn - 90));
    context.line(8, 8, tip.x, tip.y);
}

// One cell of a strip. Column and row count cells from 0, not pixels. The name of the strip must
// be in capitals, because it is compared exactly with a name that make_icon_strip has put in
// capitals.
struct Icon {
    std::string_view strip;
    int column;
    int row;
    // The type held here decides how the cell is drawn: text is looked up as a file name without
    // folder or extension, a function is called with a context.
    std::variant<const char*, Painter> picture; // a file of the package famfamfam-silk, or drawn here
};

// Every cell that the code names. Cells are 16 × 16, but 10 × 10 in BAR10.
// clang-format off
constexpr Icon icons[] = {
    {"BAR1", 0, 0, "folder"},
    {"BAR1", 1, 0, "page_white"},
    {"BAR1", 2, 0, "page_white_go"},
    {"BAR1", 3, 0, "page_copy"},
    {"BAR1", 4, 0, "delete"},
    {"BAR1", 5, 0, "find"},
    {"BAR1", 8, 0, "folder_explore"},
    {"BAR1", 9, 0, "printer_empty"},
    {"BAR1", 10, 0, "printer"},
    {"BAR1", 11, 0, "wrench"},
    {"BAR1", 12, 0, "page_white_stack"},
    {"BAR1", 14, 0, "disk"},
    {"BAR1", 15, 0, "page_white_put"},
    {"BAR1", 16, 0, "page_white_get"},
    {"BAR1", 18, 0, "arrow_branch"},
    {"BAR1", 24, 0, "arrow_refresh"},
    {"BAR1", 26, 0, "table_delete"},
    {"BAR1", 28, 0, "cross"},
    {"BAR2", 0, 0, "resultset_previous"},
    {"BAR2", 1, 0, "resultset_next"},
    {"BAR2", 2, 0, "arrow_up"},
    {"BAR2", 3, 0, "arrow_down"},
    {"BAR2", 12, 0, "accept"},
    {"BAR2", 13, 0, "cancel"},
    {"BAR2", 14, 0, "help"},
    {"BAR2", 15, 0, "arrow_undo"},
    {"BAR2", 18, 0, "cut"},
    {"BAR2", 19, 0, "page_white_copy"},
    {"BAR2", 20, 0, "paste_plain"},
    {"BAR2", 21, 0, "folder_page"},
    {"BAR2", 22, 0, "page_white_error"},
    {"BAR2", 23, 0, "cross"},
    {"BAR2", 24, 0, "resultset_first"},
    {"BAR2", 25, 0, "resultset_last"},
    {"BAR3", 1, 0, "calculator"},
    {"BAR3", 5, 3, "eye"},
    {"BAR3", 6, 0, ticked_box},
    {"BAR3", 6, 1, empty_box},
    {"BAR3", 7, 0, check_mark},
    {"BAR3", 8, 0, "cross"},
    {"BAR3", 8, 2, "error"},
    {"BAR3", 10, 2, "sum"},
    {"BAR3", 11, 0, ascending},
    {"BAR3", 11, 1, descending},
    {"BAR3", 13, 2, "application_form_edit"},
    {"BAR10", 0, 0, dot},
    {"BAR10", 0, 1, table},
    {"BAR10", 2, 3, arrow_left},
    {"BAR10", 3, 3, arrow_right},
    {"BAR10", 4, 0, funnel},
    {"BAR10", 5, 0, table},
    {"BARRTF", 0, 0, "text_bold"},
    {"BARRTF", 1, 0, "text_italic"},
    {"BARRTF", 2, 0, "text_underline"},
    {"BARRTF", 3, 0, "text_subscript"},
    {"BARRTF", 4, 0, "text_superscript"},
    {"BARRTF", 7, 0, "font"},
    {"BARRTF", 0, 1, "text_align_left"},
    {"BARRTF", 1, 1, "text_align_center"},
    {"BARRTF", 2, 1, "text_align_right"},
    {"BARRTF", 3, 1, "text_list_bullets"},
    {"BARRTF", 4, 1, "text_padding_right"},
    {"BARRTF", 5, 1, "text_padding_left"},
    {"BARRTF", 6, 1, "text_indent_remove"},
    {"BARRTF", 7, 1, "text_indent"},
    {"ACAD", 0, 0, "arrow_out"},
    {"ACAD", 1, 0, "arrow_undo"},
    {"ACAD", 2, 0, "zoom_in"},
    {"ACAD", 3, 0, "zoom_out"},
    {"ACAD", 4, 0, "zoom"},
    {"ACAD", 6, 1, three_dots},
    {"ARCHIVOS", 0, 0, "page_white_word"},
    {"ARCHIVOS", 1, 0, "page_white_excel"},
    {"ARCHIVOS", 9, 1, "error"},
    {"ARCHIVOS", 12, 1, "page_white_acrobat"},
    {"CUBO", 0, 2, "table"},
    {"CUBO", 1, 0, "arrow_switch"},
    {"CUBO", 2, 0, "arrow_out"},
    {"CUBO", 3, 0, "arrow_in"},
    {"CUBO", 3, 2, "chart_curve"},
    {"CUBO", 4, 1, "chart_bar"},
    {"CUBO", 4, 2, "table_save"},
    {"CUBO", 5, 2, "folder_table"},
    {"DIBU", 0, 1, "arrow_out"},
    {"DIBU", 1, 0, "shape_handles"},
    {"DIBU", 1, 1, "shape_align_middle"},
    {"DIBU", 2, 1, "shape_align_center"},
    {"DIBU", 3, 1, "zoom"},
    {"DISCOS", 0, 1, "page_white_world"},
    {"DISCOS", 1, 1, "printer"},
    {"EXPLORER", 0, 1, plus},
    {"EXPLORER", 1, 1, minus},
    {"ICONOS16", 5, 8, "flag_green"},
    {"ICONOS16", 6, 8, "flag_blue"},
    {"ICONOS16", 7, 8, "flag_yellow"},
    {"ICONOS16", 8, 8, "flag_orange"},
    {"ICONOS16", 9, 8, "flag_red"},
    {"ICONOS16", 7, 9, "flag_purple"},
    {"ICONOS16", 20, 4, "picture"},
    {"ICONOS16", 23, 4, "email"},
    {"ICONOS16", 24, 4, "link"},
    {"ICONOS16", 27, 3, "attach"},
    {"ICONOS16", 29, 6, "calendar"},
    {"LIBROS", 0, 4, "magnifier"},
    {"LIBROS", 2, 0, "folder_page"},
    {"LIBROS", 2, 5, "email_open"},
    {"LIBROS", 3, 0, "application_view_list"},
    {"LIBROS", 8, 0, "link"},
    {"LIBROS", 8, 1, "link_break"},
    {"LIBROS", 8, 4, "find"},
    {"ORDSIG", 0, 0, "table_sort"},
    {"ORDSIG", 1, 0, "font"},
    {"ORDSIG", 2, 0, "paintcan"},
    {"ORDSIG", 3, 0, "application_view_columns"},
    {"BOLITA", 0, 0, "bullet_blue"},
    {"BOLITAU", 0, 0, "bullet_orange"},
    {"IDB_ORDERED", 0, 0, "text_list_numbers"},
};
// clang-format on

// In the strip of the types of concept, each has two rows, which look alike here.
std::vector<Icon> icons_of(const std::string& strip)
{
    std::vector<Icon> found;
    std::ranges::copy_if(icons, std::back_inserter(found),
                         [&](const Icon& icon) { return icon.strip == strip; });
    // The strip has 36 columns and 16 rows. Cell 100 is column 28 of row 2, and cell 136 is the
    // same column of row 3; both give 100 / 72 * 36 + 28 = 64, and so the same icon. The strip's
    // name is left empty, as nothing reads it after the selection above.
    if (strip == "TIPOS16")
        for (int cell = 0; cell < 36 * 16; ++cell)
            found.push_back({{}, cell % 36, cell / 36, type_icon_name(cell / 72 * 36 + cell % 36)});
    return found;
}

Bitmap icon_file(std::string_view name)
{
    // A file that can't be read or decoded gives an empty bitmap. draw_bitmap draws nothing for
    // that, so the cell stays blank and the rest of the strip is still made.
    std::optional<std::string> bytes = platform::read_file(std::string{icon_folder}.append(name) + ".png");
    return (bytes ? canvas::decode_image(*bytes) : std::nullopt).value_or(canvas::DecodedImage{}).bitmap;
}

Bitmap clock_strip()
{
    constexpr int frames = 20;
    Bitmap bitmap{{16 * frames, 16}};
    const std::unique_ptr<Canvas> canvas = canvas::bitmap_canvas(bitmap);
    Cdibdc context{*canvas};
    // The moves of the origin add up, so each frame is drawn with the same coordinates but 16
    // further right. Frame 5 of 20 shows a quarter turn and the last one 0.95, so that a repeating
    // strip doesn't show the start twice.
    for (int frame = 0; frame < frames; ++frame, canvas->move_origin({16, 0}))
        clock_face(context, 1.0 * frame / frames);
    return bitmap;
}

// To the first, the previous, the next and the last.
Bitmap arrow_strip()
{
    constexpr int cells = 4, size = 7;
    Bitmap bitmap{{cells * size, size}};
    const std::unique_ptr<Canvas> canvas = canvas::bitmap_canvas(bitmap);
    for (int cell = 0; cell < cells; ++cell) {
        // The first two cells point left and the other two right.
        const int direction = cell < cells / 2 ? -1 : 1;
        auto upright = [&](int x, int reach) {
            // The place x counts from the middle of the cell in the arrow's direction, and reach
            // is how far the line extends above and below the middle row.
            const Point top{cell * size + size / 2 + direction * x, size / 2 - reach};
            canvas->fill(Rect::at(top, {1, 2 * reach + 1}), system_colour::grey_text);
        };
        // Four lines form the triangle, from a tip of one pixel at 1 to a base of seven pixels at
        // -2. In the first cell these are columns 2 to 5.
        for (int reach = 0; reach <= size / 2; ++reach)
            upright(1 - reach, reach);
        // Only the outer cells get the bar that the tip points at: column 0 in the first cell,
        // column 27 of the strip in the last.
        if (cell == 0 || cell == cells - 1)
            upright(size / 2, size / 2);
    }
    return bitmap;
}

} // namespace

Bitmap make_icon_strip(std::string_view name)
{
    // Makes the name match in capitals or small letters.
    const std::string strip = core::str_upper(name);
    if (strip == "RELOJES16")
        return clock_strip();
    if (strip == "TSDIR")
        return arrow_strip();
    // Without installed bitmaps this strip goes on below, where icons_of fills it with named
    // files.
    if (strip == "TIPOS16" && type_icon_bitmaps_available())
        return installed_type_icons();
    const int size = strip == "BAR10" ? 10 : 16;
    const std::vector<Icon> cells = icons_of(strip);
    // Grows to hold the furthest cell in each direction: BAR10 reaches column 5 and row 3, so it
    // becomes 60 × 40. A name that has no cells leaves the extent as it began.
    Size extent;
    for (const Icon& icon : cells)
        extent = {std::max(extent.width, (icon.column + 1) * size),
                  std::max(extent.height, (icon.row + 1) * size)};

    Bitmap bitmap{extent};
    const std::unique_ptr<Canvas> canvas = canvas::bitmap_canvas(bitmap);
    // Keeps each file for the cells that repeat it, as the paired rows of TIPOS16 do. A file that
    // failed is kept as an empty bitmap and isn't tried again for this strip.
    std::map<std::string_view, Bitmap> files;
    for (const Icon& icon : cells) {
        // Puts the origin back after each cell; otherwise the moves would add up and later cells
        // would land in the wrong place.
        canvas::SavedState saved{*canvas};
        canvas->move_origin({icon.column * size, icon.row * size});
        // A new context for each cell keeps the pen and brush of one painter from reaching the
        // next.
        Cdibdc context{*canvas};
        if (auto file = std::get_if<const char*>(&icon.picture))
            context.draw_bitmap(files.contains(*file) ? files[*file] : files[*file] = icon_file(*file), {});
        else
            std::get<Painter>(icon.picture)(context);
    }
    return bitmap;
}

} // namespace drawing
