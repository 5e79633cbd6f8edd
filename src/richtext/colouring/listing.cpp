#include "core/text/text_printf.hpp"
#include "drawing/interface_style.hpp"
#include "richtext/colouring/syntaxes.hpp"
#include "richtext/rtf.hpp"

namespace richtext {

namespace {

constexpr int code_font = 4;
constexpr std::string_view colour_table =
    "{\\colortbl "
    ";\\red255\\green0\\blue0;\\red0\\green128\\blue0;\\red0\\green0\\blue255;\\red128\\green0\\blue128;}";

// For each kind of token.
constexpr std::string_view colour_words[] = {"", "", "\\cf2 ", "\\cf1 ", "\\cf1 ", "\\cf3 ", "\\cf3 "};
constexpr std::string_view no_colour = "\\cf0 ";

std::string opening()
{
    const drawing::Cdibfon& font = drawing::interface_font(code_font);
    return core::text_printf("{\\rtf1\\ansi\\ansicpg1252\\deff0\\deflang3082\\deftab720{\\fonttbl%s}%s"
                             "\\viewkind4\\uc1\\pard\\cf1\\f0\\fs%d ",
                             rtf_font_entry(font, 0), colour_table, font.record.size / 5);
}

} // namespace

std::string code_to_rtf(std::string_view code, Listing listing)
{
    const std::string text = rtf_to_text(code);
    if (text.empty())
        return text;
    std::string rtf = opening();
    ScanState state;
    for (std::size_t start = 0, end = 0; end != text.npos; start = end + 1) {
        end = text.find('\n', start);
        bool ends_in_comment = false;
        for (const Piece& piece :
             scan_line(std::string_view{text}.substr(start, end - start), listing_syntax(listing), state))
        {
            const std::string_view colour = colour_words[static_cast<int>(piece.token)];
            rtf.append(piece.opens ? colour : "").append(rtf_escaped(piece.text));
            rtf += piece.closes && !colour.empty() ? no_colour : "";
            ends_in_comment = piece.token == Token::comment && !piece.closes && !state.in_comment;
        }
        if (end != text.npos)
            rtf.append(ends_in_comment ? no_colour : "").append("\n\\par ");
    }
    return rtf + "}";
}

bool is_sql_keyword(std::string_view word)
{
    return listing_syntax(Listing::sql).keywords.contains(word);
}

bool is_jscript_keyword(std::string_view word)
{
    return listing_syntax(Listing::script).keywords.contains(word);
}

bool is_host_name(std::string_view word)
{
    return listing_syntax(Listing::script).host_names.contains(word);
}

} // namespace richtext
