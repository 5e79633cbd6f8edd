#include "chart/chart_data.hpp"
#include "core/error_record.hpp"
#include "core/settings/state.hpp"
#include "core/temporarily.hpp"
#include "core/text/characters.hpp"
#include "core/text/digits.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "drawing/geometry.hpp"
#include "drawing/text_measures.hpp"
#include "print/documents.hpp"
#include "report/devices/devices.hpp"
#include "report/devices/file_device.hpp"
#include "report/devices/lines.hpp"
#include "report/host.hpp"
#include "richtext/rtf.hpp"
#include "script/services.hpp"
#include "window/desktop.hpp"

#include <utility>

namespace report {

using canvas::Colour;
using canvas::rgb;
using core::text_printf;

namespace {

constexpr Colour palette[] = {rgb(0, 0, 0),       rgb(128, 0, 0),   rgb(0, 128, 0),   rgb(128, 128, 0),
                              rgb(0, 0, 128),     rgb(128, 0, 128), rgb(0, 128, 128), rgb(192, 192, 192),
                              rgb(128, 128, 128), rgb(255, 0, 0),   rgb(0, 255, 0),   rgb(255, 255, 0),
                              rgb(0, 0, 255),     rgb(255, 0, 255), rgb(0, 255, 255), rgb(255, 255, 255)};
constexpr int bold_weight = 700;

// Word processors end each header and each table with a paragraph of their own; this one hardly shows.
constexpr std::string_view smallest_paragraph = "\\pard\\sl-20\\fs2 ";

// Of the nearest colour, from 1.
int palette_index(Colour colour)
{
    auto distance = [&](Colour other) {
        return 30 * std::abs(canvas::red_of(colour) - canvas::red_of(other)) +
               59 * std::abs(canvas::green_of(colour) - canvas::green_of(other)) +
               11 * std::abs(canvas::blue_of(colour) - canvas::blue_of(other));
    };
    return static_cast<int>(std::ranges::min_element(palette, {}, distance) - palette) + 1;
}

// The words of a cell, which differ in a table inside another.
struct Nesting {
    int level = 1;

    bool is_inner() const { return level > 1; }
    std::string in_table() const { return richtext::rtf_table_words(level); }
    std::string_view cell_end() const { return is_inner() ? "\\nestcell" : "\\cell"; }
};

// The margins of a cell are the spaces around its paragraph, and belong only around several.
std::string plain_value(std::string_view value, int space_before, int space_after)
{
    const std::string rtf = richtext::rtf_escaped(value);
    if (core::state_get_int("rtf", "explin") != 0)
        return core::str_replace(rtf, "\n", "\\line\r\n");
    const std::size_t last_break = rtf.rfind("\r\n");
    if (last_break == rtf.npos)
        return rtf;
    const std::size_t last_line = last_break + 2;
    const std::string first_lines = core::str_replace(rtf.substr(0, last_line), "\r\n",
                                                      space_before != 0 ? "\\par\r\n\\sb0 " : "\\par\r\n");
    return space_after == 0
               ? first_lines + rtf.substr(last_line)
               : text_printf("\\sa0 %s\\sa%d %s", first_lines, space_after, rtf.substr(last_line));
}

// Every row is a row of a table. The word processor makes the pages, with the header and footer of the first.
class CimpRTF : public FileDevice {
public:
    using FileDevice::FileDevice;

    int inicia() override
    {
        if (begin_file("rtf") != 0)
            return -1;
        write("{\\rtf1\\ansi\\ansicpg1252\\deff0\\deflang1034\r\n{\\fonttbl\r\n");
        for (int font = 0; font < std::ssize(job_.fonts); ++font)
            write(richtext::rtf_font_entry(job_.fonts[font], font + 1) + "\r\n");
        write("}\r\n{\\colortbl;");
        for (Colour colour : palette)
            print("\\red%d\\green%d\\blue%d;", canvas::red_of(colour), canvas::green_of(colour),
                  canvas::blue_of(colour));
        const Rect paper = job_.page();
        print("}\r\n\\uc1\\pard\\ulnone\r\n\\paperw%d\\paperh%d\r\n", to_twips(paper.right),
              to_twips(paper.bottom));
        const int top = to_twips(area.top), bottom = to_twips(paper.bottom - area.bottom);
        print("\\margl%d\\margr%d\\margt%d\\margb%d\\headery%d\\footery%d\r\n\r\n", to_twips(area.left),
              to_twips(paper.right - area.right), top, bottom, top, bottom);
        set_band_widths(std::abs(area.width()));
        return 0;
    }

    int termina() override
    {
        if (pagtermina() != 0)
            return -1;
        print("%s\\par}", smallest_paragraph);
        if (end_file() != 0)
            return -1;
        if (window::control_held() && window::shift_held() && script::rtf_services().show)
            script::rtf_services().show(path_);
        else
            print::open_document(path_);
        return 0;
    }

    int pagina() override
    {
        if (print_waiting_rows() != 0)
            return -1;
        break_waits_ |= page_open_;
        return pagtermina();
    }

private:
    int paginicia() override
    {
        if (std::exchange(page_open_, true))
            return 0;
        // Between paragraphs of its own, or some lose it in front of a row with an inner table.
        if (std::exchange(break_waits_, false))
            print("{%s\\par\\page\\par\\par}\r\n", smallest_paragraph);
        area = job_.print_area;
        if (!is_first_page_)
            return 0;
        highest_row_ = job_.print_area.height();
        if (reserve_footer() != 0 || write_margin("header", [&] { return cabecera(); }) != 0)
            return -1;
        highest_row_ -= header_height + footer_height + to_pixels(6, style.scale);
        return 0;
    }

    int pagtermina() override
    {
        if (!std::exchange(page_open_, false))
            return 0;
        if (std::exchange(is_first_page_, false) && script_goes_on() &&
            write_margin("footer", [&] { return print_footer(); }) != 0)
            return -1;
        return core::progress_printf("%s %d", core::translate("Página"), ++pages_ended) == 0
                   ? 0
                   : core::error_text(core::translate("Proceso cancelado"));
    }

    // An empty one would take room from each page.
    int write_margin(std::string_view name, const std::function<int()>& write_rows)
    {
        core::Temporarily text_of_its_own{has_rows_, false};
        core::Temporarily begins{before_first_row_, text_printf("{\\%s\r\n", name)};
        const int result = write_rows();
        if (has_rows_)
            print("%s}\r\n", smallest_paragraph);
        return result;
    }

    int to_twips(double pixels) const { return core::double_to_int(pixels / style.scale * 144 / 2.54); }

    int tabla(int x, int, BandRow& row) override
    {
        write_row(row.box.x.value_or(x) - job_.print_area.left, row, {});
        return 0;
    }

    // Word processors wrap differently, so a row is at least that high. It stays in one piece, unless no page
    // holds it: it would lose what stands at its bottom. Inner rows go with their outer one: kept in one
    // piece, they would lose what the page cuts off.
    std::string height_words(const BandRow& row, Nesting nesting) const
    {
        return row.box.height > highest_row_ ? ""
                                             : text_printf("%s\\trrh%d", nesting.is_inner() ? "" : "\\trkeep",
                                                           to_twips(std::max<int>(0, row.box.height)));
    }

    // The line is the upper border of the middle one; they hardly have a height. A line with a y of its own
    // is left out, as the word processor makes the pages.
    static std::vector<BandCell> cells_of_line(const BandRow& row)
    {
        if (row.positions.size() > 2 && row.positions[2] != 0)
            return {};
        const int width = row.box.width;
        const auto [start, end] = ends_of_horizontal_lines(row);
        const int left = std::clamp(std::min(start, end), 0, width);
        const int right = std::clamp(std::max(start, end), 0, width);
        std::vector<BandCell> cells(3);
        cells[0].box.width = left;
        cells[1].box.width = right - left;
        cells[2].box.width = width - right;
        for (BandCell& cell : cells)
            cell.box.font_size = 10;
        BoxModifiers& line = cells[1].box;
        line.border_top = std::max<int>(1, row.box.border_left);
        line.border_width = row.box.border_width;
        line.border_colour = row.box.border_colour;
        return cells;
    }

    // An inner row is defined behind its cells. That takes the place of the outer row's definition, which
    // must be given again. Places count from the margin, or from the edge of the outer cell.
    void write_row(int x, BandRow& row, Nesting nesting)
    {
        if (row.box.width == 0)
            return;
        if (row.kind == BandRow::Kind::horizontal_lines)
            row.cells = cells_of_line(row);
        for (BandCell& cell : row.cells)
            if (cell.box.width < 0) // wide columns have left nothing to share, and edges must not go back
                cell.box.width = to_pixels(1, style.scale);
        std::string definition;
        auto define = [&](const std::string& words) {
            definition += words;
            write(nesting.is_inner() ? "" : words);
        };
        // Some give a whole inner table the width that its last row names.
        const int table_width = nesting.is_inner() ? int{row.box.width} : job_.print_area.width() - x;
        if (!std::exchange(has_rows_, true)) {
            write(before_first_row_);
            if (std::ranges::any_of(row.cells, has_table))
                print("{%s\\par}\r\n", smallest_paragraph); // or the first text of the inner table is lost
        }
        write("{\r\n");
        define(text_printf("\\trowd\\trftsWidth3%s\\trwWidth%d\r\n", height_words(row, nesting),
                           to_twips(table_width)));
        if (std::ranges::none_of(row.cells, is_written)) { // without one, nobody could open the file
            define(text_printf("\\cellx%d", to_twips(table_width)));
            print("%s%s{%s}", smallest_paragraph, nesting.in_table(), nesting.cell_end());
        }
        for (BandCell& cell : row.cells) {
            const BoxModifiers& box = cell.box;
            if (is_written(cell)) {
                const bool has_own_place = box.x.is_set() && !nesting.is_inner();
                if (quarter_turns(cell) % 2 != 0)
                    fit_upright(cell, row.box.height);
                define(cell_definition(has_own_place ? box.x - job_.print_area.left : x, cell, table_width));
                if (cell.chart)
                    cell.box.height = std::max<int>(row.box.height, box.height);
                draw_cell(cell, nesting);
            }
            x = bounded(1LL * x + box.width);
        }
        if (nesting.is_inner())
            print("{\\*\\nesttableprops%s\\nestrow}{\\nonesttables\\par}\r\n}\r\n", definition);
        else
            print("%s{\\row}\r\n}\r\n", std::ranges::any_of(row.cells, has_table) ? definition : "");
    }

    static bool is_written(const BandCell& cell) { return cell.box.width != 0; }

    // To the left. A cell cannot turn its words by less.
    static int quarter_turns(const BandCell& cell)
    {
        return cell.has_value() ? (cell.box.angle + 360 + 45) / 90 % 4 : 0;
    }

    // As on paper its words stand at the left, from the bottom upwards or from the top down. Those that find
    // no room are left out: they would be broken into single letters.
    void fit_upright(BandCell& cell, int row_height)
    {
        cell.box.horizontal = 0;
        cell.box.vertical = quarter_turns(cell) == 1 ? 0 : 2;
        select_cell_font(cell.box, job_);
        if (drawing::text_block_size(job_, richtext::rtf_to_text(cell.text)).width > row_height)
            cell.text.clear();
    }

    static bool has_table(const BandCell& cell)
    {
        return cell.table || (cell.has_value() && richtext::is_rtf(cell.text) &&
                              cell.text.find("\\cell") != cell.text.npos);
    }

    void draw_cell(BandCell& cell, Nesting nesting)
    {
        const BoxModifiers& box = cell.box;
        if (cell.table)
            for (BandRow& row : cell.table->rows)
                write_row(0, row, {cell.table->level});
        const int points =
            (box.font_size != 0 ? int{box.font_size} : job_.fonts[box.font_number()].record.size) / 10;
        print("\\pard\\f%d\\fs%d\\li%d\\ri%d\\sb%d\\sa%d\\sl-%d", box.font_number() + 1, 2 * points,
              to_twips(box.inner_left), to_twips(box.inner_right), to_twips(box.inner_top),
              to_twips(box.inner_bottom), 20 * points);
        if (const std::string picture = picture_group(cell); !picture.empty())
            print("\\pard\\q%s%s\r\n%s{%s}\r\n", alignment_letter(box), nesting.in_table(), picture,
                  nesting.cell_end());
        else if (!cell.has_value() || cell.text.empty())
            print("%s\r\n{%s}\r\n", nesting.in_table(), nesting.cell_end());
        else
            write_value(cell, nesting);
    }

    static std::string_view alignment_letter(const BoxModifiers& box)
    {
        return std::string_view{"lcr"}.substr(box.horizontal, 1);
    }

    std::string cell_definition(int x, const BandCell& cell, int table_width) const
    {
        constexpr std::string_view vertical_words[] = {"t", "c", "b"};
        constexpr std::string_view border_words[] = {"none", "s", "dot", "dash"};
        constexpr std::string_view direction_words[] = {"", "\\cltxbtlr", "", "\\cltxtbrl"};
        const BoxModifiers& box = cell.box;
        std::string words;
        if (const int space = to_twips(box.outer_left); box.outer_left != 0)
            words = text_printf("\\trspdl%d\\trspdt%d\\trspdb%d\\trspdr%d", space, space, space, space) +
                    "\\trspdfl3\\trspdft3\\trspdfb3\\trspdfr3\r\n";
        words += text_printf("\\clvertal%s%s\r\n", vertical_words[box.vertical],
                             direction_words[quarter_turns(cell)]);
        for (auto [side, line] : {std::pair{"t", box.border_top},
                                  {"l", box.border_left},
                                  {"b", box.border_bottom},
                                  {"r", box.border_right}})
        {
            words += text_printf("\\clbrdr%s\\brdr%s", side, border_words[line]);
            if (line != 0)
                words += text_printf("\\brdrw%d\\brdrcf%d", std::max(1, to_twips(box.border_width)),
                                     palette_index(box.border_colour));
            words += ' ';
        }
        words += "\r\n";
        if (const Setting ground = box.inner_fill.is_set() ? box.inner_fill : box.outer_fill; ground.is_set())
            words += text_printf("\\clcbpat%d", palette_index(ground));
        if (const int whole = to_twips(table_width); whole != 0) // in fiftieths of a percent
            words += text_printf("\\clftsWidth2\\clwWidth%d ", bounded(5000LL * to_twips(box.width) / whole));
        return words + text_printf("\\cellx%d\r\n", to_twips(1.0 * x + box.width));
    }

    int draw(drawing::Cdibdc& context, const BandCell& cell, Rect frame)
    {
        if (!cell.chart)
            return draw_picture(context, cell, frame);
        context.canvas()->shape({.box = frame}, canvas::no_pen, canvas::no_brush); // its margins belong to it
        select_cell_font(cell.box, job_);
        context.font = job_.font;
        cell.chart->draw(context, frame);
        return 0;
    }

    // Empty for what is neither a picture nor a chart, and for a picture that cannot be loaded.
    std::string picture_group(BandCell& cell)
    {
        const BoxModifiers& box = cell.box;
        core::Cerror_mute the_cell_stays_empty;
        if (measurer_.pictures.load(cell) != 0 || box.height <= 0 || box.width <= 0)
            return {};
        const Rect whole{0, 0, box.width, box.height}, natural = Rect::at({}, natural_size(cell));
        if (!cell.chart && natural.empty())
            return {};
        const Rect frame =
            cell.chart ? whole
                       : Rect::at({}, drawing::fit_rect_aspect(whole, natural, drawing::Fit::shrink).size());
        drawing::Cdibwmf metafile;
        drawing::Cdibdc recording{metafile.create({frame, frame, job_.device().dots_per_inch, true})};
        if (draw(recording, cell, frame) != 0 || metafile.cierra() != 0)
            return {};
        auto hundredths = [&](int pixels) {
            return std::max(1, to_pixels(pixels, 1 / style.scale) - 1) * 100;
        };
        std::string group = text_printf("{\\pict\\picw%d\\pich%d\\wmetafile8 ",
                                        hundredths(frame.width() - 4 * (box.outer_left + box.outer_right)),
                                        hundredths(frame.height()));
        for (unsigned char byte : metafile.bits())
            core::append_hexadecimal(group, byte);
        return group + "}";
    }

    // With a fill character, tabs with leaders do the aligning.
    std::string paragraph_words(const BoxModifiers& box) const
    {
        if (box.fill_character == 0)
            return box.justification == 1   ? "\\qj"
                   : box.justification == 2 ? "\\qd"
                                            : text_printf("\\q%s", alignment_letter(box));
        const std::string_view leader = box.fill_character == '-'   ? "hyph"
                                        : box.fill_character == '_' ? "ul"
                                                                    : "dot";
        const int room =
            box.width - 2 * (box.outer_left + box.outer_right) - box.inner_left - box.inner_right;
        if (box.horizontal == 1)
            return text_printf("\\tqc\\tl%s\\tx%d\\tqr\\tl%s\\tx%d", leader, to_twips(room / 2), leader,
                               to_twips(room + box.inner_left));
        return text_printf("%s\\tl%s\\tx%d", box.horizontal == 0 ? "\\ql\\tql" : "\\tqr", leader,
                           to_twips(room));
    }

    // With its own letters and spaces, and the fonts and colours that are nearest in this file.
    void write_rich_value(const BandCell& cell, Nesting nesting)
    {
        const BoxModifiers& box = cell.box;
        richtext::RichDocument value = richtext::read_rtf(cell.text);
        for (richtext::Paragraph& paragraph : value.paragraphs) {
            paragraph.format.left_indent += to_twips(box.inner_left);
            paragraph.format.right_indent += to_twips(box.inner_right);
        }
        value.paragraphs.front().format.space_before += to_twips(box.inner_top);
        value.paragraphs.back().format.space_after += to_twips(box.inner_bottom);
        auto font = [&](std::string_view face) {
            const auto same =
                std::ranges::find(job_.fonts, face, [](const auto& font) { return font.record.face; });
            return same == std::end(job_.fonts) ? box.font_number() + 1
                                                : static_cast<int>(same - std::begin(job_.fonts)) + 1;
        };
        const richtext::RtfSurroundings surroundings{font, palette_index, nesting.level, to_twips(box.width)};
        // What follows the group is in the table too, or a row of rich values alone would end it.
        print("%s{%s%s}\r\n", nesting.in_table(), richtext::write_rtf_paragraphs(value, surroundings),
              nesting.cell_end());
    }

    void write_value(const BandCell& cell, Nesting nesting)
    {
        if (richtext::is_rtf(cell.text))
            return write_rich_value(cell, nesting);
        const BoxModifiers& box = cell.box;
        const drawing::Cdibfon& font = job_.fonts[box.font_number()];
        write(paragraph_words(box) + nesting.in_table() + "\r\n{");
        if (box.character_width != 0)
            print("\\charscalex%d ", drawing::mul_div(box.character_width, 100, font.average_width()));
        if (box.text_colour != 0)
            print("\\cf%d ", palette_index(box.text_colour));
        for (auto [word, on] : {std::pair{"\\b ", box.bold != 0 || font.record.weight == bold_weight},
                                {"\\i ", box.italic != 0 || font.record.italic},
                                {"\\ul ", box.underline != 0 || font.record.underline},
                                {"\\strike ", box.strike_out != 0 || font.record.strike_out}})
            if (on)
                write(word);
        const bool has_leaders = box.fill_character != 0;
        write(has_leaders && box.horizontal != 0 ? "\\tab " : "");
        write(plain_value(cell.text, to_twips(box.inner_top), to_twips(box.inner_bottom)));
        print("%s%s}\r\n", has_leaders && box.horizontal != 2 ? "\\tab" : "", nesting.cell_end());
    }

    int highest_row_ = 0; // that surely finds room on a page
    bool is_first_page_ = true;
    bool break_waits_ = false; // for the next row, or the last page would be empty
    std::string before_first_row_;
    bool has_rows_ = false;
};

} // namespace

std::unique_ptr<Cimp> new_rtf_device(Cimppag& host, const DocumentOptions& options)
{
    return std::make_unique<CimpRTF>(host, options);
}

} // namespace report
