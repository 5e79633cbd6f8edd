#include "core/error_record.hpp"
#include "core/settings/state.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "drawing/geometry.hpp"
#include "print/documents.hpp"
#include "report/devices/devices.hpp"
#include "report/devices/file_device.hpp"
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

// A value that is RTF keeps its control words.
std::string rtf_of_value(std::string_view value)
{
    std::string rtf;
    if (richtext::is_rtf(value)) {
        for (std::size_t start = 0, end = 0; start < value.size(); start = end)
            rtf += core::next_character(value, end) < 0x80
                       ? std::string(1, value[start])
                       : richtext::rtf_escaped(value.substr(start, end - start));
        return rtf;
    }
    const bool as_lines = core::state_get_int("rtf", "explin") != 0;
    const std::string_view line_end = as_lines ? "\n" : "\r\n";
    rtf = richtext::rtf_escaped(value);
    std::string marked;
    std::size_t start = 0;
    for (std::size_t end; (end = rtf.find(line_end, start)) != rtf.npos; start = end + line_end.size())
        marked.append(rtf, start, end - start).append(as_lines ? "\\line\r\n" : "\\par\r\n");
    return marked.append(rtf, start);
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
        print("\\margl%d\\margr%d\\margt%d\\margb%d\r\n\r\n", to_twips(area.left),
              to_twips(paper.right - area.right), to_twips(area.top), to_twips(paper.bottom - area.bottom));
        set_band_widths(std::abs(area.width()));
        return 0;
    }

    int termina() override
    {
        if (pagtermina() != 0)
            return -1;
        write("}");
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
        if (!body_.rows.empty() && linea() != 0)
            return -1;
        write("\\page\\par");
        return pagtermina();
    }

private:
    int paginicia() override
    {
        if (std::exchange(page_open_, true))
            return 0;
        area = job_.print_area;
        if (!is_first_page_)
            return 0;
        write("{\\header\r\n");
        const int result = cabecera();
        margin_.release();
        write("}\r\n");
        return result;
    }

    int pagtermina() override
    {
        if (!std::exchange(page_open_, false))
            return 0;
        ++pages_ended;
        if (!std::exchange(is_first_page_, false))
            return core::progress_printf("%s %d", core::translate("Página"), pages_ended) == 0
                       ? 0
                       : core::error_text(core::translate("Proceso cancelado"));
        if (!script_goes_on())
            return 0;
        write("{\\footer\r\n");
        const int result = print_footer();
        write("}\r\n");
        return result;
    }

    int to_twips(double pixels) const { return core::double_to_int(pixels / style.scale * 144 / 2.54); }

    int tabla(int x, int, BandRow& row) override
    {
        write_row(x, row, Cbanda::body_level);
        return 0;
    }

    void write_row(int x, BandRow& row, int level)
    {
        if (row.box.width == 0)
            return;
        x = row.box.x.value_or(x);
        int table_width = level == Cbanda::body_level || row.cells.empty() ? job_.print_area.right - x : 0;
        if (level != Cbanda::body_level)
            for (const BandCell& cell : row.cells)
                table_width = bounded(1LL * table_width + cell.box.width);
        print("{\r\n\\trowd\\trftsWidth3\\trrh-%d\\trwWidth%d\r\n", std::max(0, to_twips(row.box.height)),
              to_twips(table_width));
        if (row.cells.empty())
            print("\\cellx%d\\pard\\intbl{\\cell}", to_twips(table_width));
        for (BandCell& cell : row.cells) {
            if (cell.box.width != 0)
                draw_cell(cell.box.x.value_or(x), cell, table_width, level);
            x = bounded(1LL * x + cell.box.width);
        }
        write("{\\row}\r\n}\r\n");
    }

    void draw_cell(int x, BandCell& cell, int table_width, int level)
    {
        const BoxModifiers& box = cell.box;
        if (cell.table)
            for (BandRow& row : cell.table->rows)
                write_row(x, row, cell.table->level);
        if (box.angle != 0)
            return;
        write_cell_definition(x, box, table_width);
        const int points =
            (box.font_size != 0 ? int{box.font_size} : job_.fonts[box.font_number()].record.size) / 10;
        print("\\pard\\f%d\\fs%d\\li%d\\ri%d\\sb%d\\sa%d\\sl-%d", box.font_number() + 1, 2 * points,
              to_twips(box.inner_left), to_twips(box.inner_right), to_twips(box.inner_top),
              to_twips(box.inner_bottom), 20 * points);
        const std::string in_table =
            level == Cbanda::body_level ? "\\intbl\r\n" : text_printf("\\intbl\\itap%d\r\n", level);
        if (const std::string picture = picture_group(cell); !picture.empty())
            print("\\pard\\q%s%s%s{\\cell}\r\n", alignment_letter(box), in_table, picture);
        else if (!cell.has_value() || cell.text.empty())
            write(in_table + "{\\cell}\r\n");
        else
            write_value(cell, in_table);
    }

    static std::string_view alignment_letter(const BoxModifiers& box)
    {
        return std::string_view{"lcr"}.substr(box.horizontal, 1);
    }

    void write_cell_definition(int x, const BoxModifiers& box, int table_width)
    {
        constexpr std::string_view vertical_words[] = {"t", "c", "b"};
        constexpr std::string_view border_words[] = {"none", "s", "dot", "dash"};
        if (const int space = to_twips(box.outer_left); box.outer_left != 0)
            print("\\trspdl%d\\trspdt%d\\trspdb%d\\trspdr%d\\trspdfl3\\trspdft3\\trspdfb3\\trspdfr3\r\n",
                  space, space, space, space);
        print("\\clvertal%s\r\n", vertical_words[box.vertical]);
        for (auto [side, line] : {std::pair{"t", box.border_top},
                                  {"l", box.border_left},
                                  {"b", box.border_bottom},
                                  {"r", box.border_right}})
        {
            print("\\clbrdr%s\\brdr%s", side, border_words[line]);
            if (line != 0)
                print("\\brdrw%d\\brdrcf%d", std::max(1, to_twips(box.border_width)),
                      palette_index(box.border_colour));
            write(" ");
        }
        write("\r\n");
        if (box.inner_fill.is_set())
            print("\\clcbpat%d", palette_index(box.inner_fill));
        if (const int whole = to_twips(table_width); whole != 0)
            print("\\clftsWidth2\\clwWidth%d ",
                  bounded(5000LL * to_twips(box.width) / whole)); // fiftieths of a percent
        print("\\cellx%d\r\n", to_twips(1.0 * x + box.width - job_.print_area.left));
    }

    // Empty for what is no picture, or one that cannot be loaded.
    std::string picture_group(BandCell& cell)
    {
        const BoxModifiers& box = cell.box;
        core::Cerror_mute the_cell_stays_empty;
        if (measurer_.pictures.load(cell) != 0 || !cell.picture || box.height <= 0 || box.width <= 0)
            return {};
        const Rect fitted = drawing::fit_rect_aspect({0, 0, box.width, box.height},
                                                     Rect::at({}, natural_size(cell)), drawing::Fit::shrink);
        const Rect frame = Rect::at({}, fitted.size());
        drawing::Cdibwmf metafile;
        drawing::Cdibdc recording{metafile.create({frame, frame, job_.device().dots_per_inch, true})};
        if (draw_picture(recording, cell, frame) != 0 || metafile.cierra() != 0)
            return {};
        auto hundredths = [&](int pixels) {
            return std::max(1, to_pixels(pixels, 1 / style.scale) - 1) * 100;
        };
        std::string group = text_printf("{\\pict\\picw%d\\pich%d\\wmetafile8 ",
                                        hundredths(frame.width() - 4 * (box.outer_left + box.outer_right)),
                                        hundredths(frame.height()));
        constexpr std::string_view digits = "0123456789abcdef";
        for (unsigned char byte : metafile.bits())
            group.append({digits[byte >> 4], digits[byte & 15]});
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

    void write_value(const BandCell& cell, const std::string& in_table)
    {
        const BoxModifiers& box = cell.box;
        const drawing::Cdibfon& font = job_.fonts[box.font_number()];
        write(paragraph_words(box) + in_table + "{");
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
        write(rtf_of_value(cell.text));
        write(has_leaders && box.horizontal != 2 ? "\\tab\\cell}\r\n" : "\\cell}\r\n");
    }

    bool is_first_page_ = true;
};

} // namespace

std::unique_ptr<Cimp> new_rtf_device(Cimppag& host, const DocumentOptions& options)
{
    return std::make_unique<CimpRTF>(host, options);
}

} // namespace report
