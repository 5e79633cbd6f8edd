#include "richtext/rtf/writer.hpp"

#include "core/text/characters.hpp"
#include "core/text/digits.hpp"
#include "core/text/encoding.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text_printf.hpp"
#include "drawing/font.hpp"
#include "richtext/rtf.hpp"
#include "richtext/rtf/code_pages.hpp"

#include <algorithm>
#include <map>

namespace richtext {

namespace {

using core::text_printf;

// In the order of their enumerations.
constexpr std::string_view alignment_words[] = {"", "\\qc", "\\qr", "\\qj"};
constexpr std::string_view tab_words[] = {"", "\\tqc", "\\tqr", "\\tqdec"};
constexpr std::string_view leader_words[] = {"", "\\tldot", "\\tlhyph", "\\tlul"};
constexpr std::string_view anchor_words[] = {"", "\\clvertalc", "\\clvertalb"};
constexpr std::string_view border_words[] = {"\\brdrs",    "\\brdrdash", "\\brdrdot",
                                             "\\brdrdash", "\\brdrdash", "\\brdrnone"};
constexpr std::string_view picture_words[] = {"",          "\\pngblip",   "\\jpegblip", "\\dibitmap0",
                                              "\\emfblip", "\\wmetafile8"};
constexpr std::string_view ending_words[] = {"\\par\r\n", "\\cell\r\n", "\\cell\\row\r\n"};
constexpr std::string_view family_words[] = {"fnil", "froman", "fswiss", "fmodern", "fscript", "fdecorative"};

constexpr std::string_view bullet_words =
    "{\\pntext\\bullet\\tab}{\\*\\pn\\pnlvlblt\\pnindent0{\\pntxtb\\bullet}}";

template <typename Choice>
std::string_view word_of(Choice choice, std::span<const std::string_view> words)
{
    return words[static_cast<std::size_t>(choice)];
}

void append_escaped(std::string& rtf, char32_t character, int code_page)
{
    if (character == '\\' || character == '{' || character == '}')
        rtf += '\\';
    if (character < 0x80) {
        rtf += static_cast<char>(character);
    } else if (int byte = core::ansi_byte(character); byte >= 0 && code_page == western_code_page) {
        core::append_hexadecimal(rtf += "\\'", byte);
    } else {
        std::string text;
        core::append_character(text, character);
        for (char16_t unit : core::utf8_to_wide(text))
            rtf += text_printf("\\u%d?", static_cast<std::int16_t>(unit));
    }
}

class Writer {
public:
    explicit Writer(const RichDocument& document, const RtfSurroundings* surroundings = nullptr)
        : document_(document)
        , surroundings_(surroundings)
        , fonts_(document.kept.fonts)
        , colours_(document.kept.colours)
    {
        for (const auto& [number, font] : fonts_)
            if (font.character_set == 0) // what is written here is written for no other
                face_numbers_.emplace(font.face, number);
        if (colours_.empty())
            colours_.emplace_back();
        for (int number = 0; number < std::ssize(colours_); ++number)
            colour_numbers_.emplace(colours_[number], number);
    }

    std::string write()
    {
        bool row_is_open = false;
        for (const Paragraph& paragraph : document_.paragraphs) {
            if (paragraph.row && !row_is_open)
                write_row(*paragraph.row);
            write_paragraph(paragraph);
            row_is_open = paragraph.row && paragraph.ending != Ending::row;
        }
        // Only now are the tables complete.
        const std::string body = std::exchange(rtf_, {});
        write_tables();
        return rtf_ + document_.kept.groups + "\r\n" + body + "}\r\n";
    }

    std::string write_paragraphs()
    {
        int widest_row = 1;
        for (const Paragraph& paragraph : document_.paragraphs)
            if (paragraph.row)
                widest_row = std::max(widest_row, paragraph.row->cells.back().right_edge);
        table_scale_ = std::min(1.0, 1.0 * surroundings_->width / widest_row);
        for (const Paragraph& paragraph : document_.paragraphs) {
            write_content(paragraph);
            if (paragraph.ending != Ending::paragraph)
                rtf_ += "\\nestcell\r\n";
            else if (&paragraph != &document_.paragraphs.back())
                rtf_ += "\\par\r\n";
            if (paragraph.ending == Ending::row)
                write_inner_row(*paragraph.row);
        }
        return rtf_;
    }

private:
    void word(std::string_view name, int value) { rtf_.append(name).append(std::to_string(value)); }
    void word_unless_zero(std::string_view name, int value)
    {
        if (value != 0)
            word(name, value);
    }
    void word_if(bool wanted, std::string_view name) { rtf_ += wanted ? name : ""; }

    int face_number(const std::string& face)
    {
        if (surroundings_)
            return surroundings_->font(face);
        auto [entry, is_new] = face_numbers_.try_emplace(face);
        if (is_new) {
            while (!fonts_.try_emplace(next_face_number_, KeptRtf::Font{face}).second)
                ++next_face_number_;
            entry->second = next_face_number_;
        }
        return entry->second;
    }

    int colour_number(Colour colour)
    {
        if (surroundings_)
            return surroundings_->colour(colour);
        auto [entry, is_new] = colour_numbers_.try_emplace(colour, colours_.size());
        if (is_new)
            colours_.emplace_back(colour);
        return entry->second;
    }

    void write_tables()
    {
        rtf_ += text_printf("{\\rtf1\\ansi\\ansicpg%d\\deff0\\uc1{\\fonttbl", document_.kept.code_page);
        for (const auto& [number, font] : fonts_) {
            rtf_ += text_printf("{\\f%d\\fnil", number);
            word_unless_zero("\\fcharset", font.character_set);
            rtf_ += ' ';
            write_text(font.face);
            rtf_ += ";}";
        }
        rtf_ += "}\r\n{\\colortbl ";
        for (std::optional<Colour> colour : colours_) {
            if (colour)
                rtf_ += text_printf("\\red%d\\green%d\\blue%d", canvas::red_of(*colour),
                                    canvas::green_of(*colour), canvas::blue_of(*colour));
            rtf_ += ';';
        }
        rtf_ += "}\r\n";
    }

    void write_border(std::string_view side, const Border& border)
    {
        if (border == Border{})
            return;
        rtf_.append(side).append(word_of(border.style, border_words));
        word("\\brdrw", border.width);
        word("\\brdrcf", colour_number(border.colour));
    }

    void write_row(const TableRow& row)
    {
        rtf_ += "\\trowd";
        word_unless_zero("\\trgaph", row.padding);
        word_unless_zero("\\trleft", core::double_to_int(row.left_edge * table_scale_));
        word_unless_zero("\\trrh", row.height);
        word_if(row.is_heading, "\\trhdr");
        for (const TableCell& cell : row.cells) {
            rtf_ += word_of(cell.anchor, anchor_words);
            write_border("\\clbrdrt", cell.top);
            write_border("\\clbrdrl", cell.left);
            write_border("\\clbrdrb", cell.bottom);
            write_border("\\clbrdrr", cell.right);
            if (cell.shading)
                word("\\clcbpat", colour_number(*cell.shading));
            word("\\cellx", core::double_to_int(cell.right_edge * table_scale_));
        }
        rtf_ += "\r\n";
    }

    // Behind its cells. Readers that know no tables inside others get a line end.
    void write_inner_row(const TableRow& row)
    {
        rtf_ += "{\\*\\nesttableprops";
        write_row(row);
        rtf_ += "\\nestrow}{\\nonesttables\\par}\r\n";
    }

    void write_paragraph(const Paragraph& paragraph)
    {
        write_content(paragraph);
        rtf_ += word_of(paragraph.ending, ending_words);
    }

    void write_content(const Paragraph& paragraph)
    {
        const ParagraphFormat& format = paragraph.format;
        rtf_ += "\\pard";
        if (const int level = (surroundings_ ? surroundings_->table_level : 0) + (paragraph.row ? 1 : 0))
            rtf_ += rtf_table_words(level);
        word_if(format.bullet, bullet_words);
        word_if(format.begins_page && !surroundings_, "\\pagebb");
        rtf_ += word_of(format.alignment, alignment_words);
        word_unless_zero("\\fi", format.first_line_indent);
        word_unless_zero("\\li", format.left_indent);
        word_unless_zero("\\ri", format.right_indent);
        word_unless_zero("\\sb", format.space_before);
        word_unless_zero("\\sa", format.space_after);
        word_unless_zero("\\sl", format.line_spacing);
        word_if(format.spacing_is_multiple, "\\slmult1");
        if (format.shading)
            word("\\cbpat", colour_number(*format.shading));
        for (const Tab& tab : format.tabs) {
            rtf_.append(word_of(tab.kind, tab_words)).append(word_of(tab.leader, leader_words));
            word("\\tx", tab.position);
        }
        for (const Run& run : paragraph.runs) {
            write_format(run.format);
            run.picture ? write_picture(*run.picture) : write_text(run.text);
        }
    }

    void write_format(const CharacterFormat& format)
    {
        constexpr int half_point = twips_per_point / 2;
        word("\\plain\\f", face_number(format.face));
        word("\\fs", format.size / half_point);
        if (format.colour)
            word("\\cf", colour_number(*format.colour));
        if (format.marker)
            word("\\highlight", colour_number(*format.marker));
        word_unless_zero(format.offset > 0 ? "\\up" : "\\dn", std::abs(format.offset) / half_point);
        word_if(format.bold, "\\b");
        word_if(format.italic, "\\i");
        word_if(format.underline, "\\ul");
        word_if(format.strike_out, "\\strike");
        word_if(format.capitals, "\\caps");
        rtf_ += ' ';
    }

    void write_text(std::string text)
    {
        if (surroundings_) // a new page would break up the table
            std::ranges::replace(text, page_break, line_break);
        rtf_ += rtf_of_text(text, document_.kept.code_page);
    }

    void write_picture(const Picture& picture)
    {
        if (!picture.object.empty()) {
            rtf_ += picture.object;
            return;
        }
        constexpr std::size_t bytes_in_a_line = 64;
        const int units_per_inch = picture.units_per_inch();
        const auto [width, height] = picture.size;
        rtf_ += text_printf("{\\pict%s\\picw%d\\pich%d\\picwgoal%d\\pichgoal%d",
                            word_of(picture.kind, picture_words), width * units_per_inch / twips_per_inch,
                            height * units_per_inch / twips_per_inch, width, height);
        for (std::size_t index = 0; index < picture.bytes.size(); ++index) {
            word_if(index % bytes_in_a_line == 0, "\r\n");
            core::append_hexadecimal(rtf_, picture.bytes[index]);
        }
        rtf_ += '}';
    }

    const RichDocument& document_;
    const RtfSurroundings* const surroundings_;
    std::map<int, KeptRtf::Font> fonts_;
    std::map<std::string, int> face_numbers_;
    double table_scale_ = 1;
    int next_face_number_ = 0;
    std::vector<std::optional<Colour>> colours_;
    std::map<std::optional<Colour>, int> colour_numbers_;
    std::string rtf_;
};

} // namespace

std::string rtf_of_text(std::string_view text, int code_page)
{
    std::string rtf;
    for (std::size_t position = 0; position < text.size();) {
        const char32_t character = core::next_character(text, position);
        if (character == '\t')
            rtf += "\\tab ";
        else if (character == line_break)
            rtf += "\\line ";
        else if (character == page_break)
            rtf += "\\page ";
        else if (character < ' ')
            core::append_hexadecimal(rtf += "\\'", static_cast<int>(character));
        else
            append_escaped(rtf, character, code_page);
    }
    return rtf;
}

std::string write_rtf(const RichDocument& document)
{
    return Writer{document}.write();
}

std::string write_rtf_paragraphs(const RichDocument& document, const RtfSurroundings& surroundings)
{
    return Writer{document, &surroundings}.write_paragraphs();
}

std::string rtf_table_words(int level)
{
    return level > 1 ? text_printf("\\intbl\\itap%d", level) : "\\intbl";
}

std::string rtf_escaped(std::string_view text)
{
    std::string rtf;
    for (std::size_t position = 0; position < text.size();)
        append_escaped(rtf, core::next_character(text, position), western_code_page);
    return rtf;
}

std::string rtf_font_entry(const drawing::Cdibfon& font, int number)
{
    const std::size_t family = font.record.pitch_and_family >> 4;
    return text_printf("{\\f%d\\%s\\fcharset0 %s;}", number,
                       family_words[family < std::size(family_words) ? family : 0],
                       rtf_escaped(font.record.face));
}

} // namespace richtext
