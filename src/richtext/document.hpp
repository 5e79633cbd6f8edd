#pragma once

#include "canvas/types.hpp"

#include <compare>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace richtext {

using canvas::Colour;

// Lengths are twips, twentieths of a point.
constexpr int twips_per_point = 20;
constexpr int twips_per_inch = 1440;
constexpr int longest_length = 100'000;
constexpr int largest_font_size = 1638 * twips_per_point;

// Characters of a text that stand for something else.
constexpr char line_break = '\n';
constexpr char page_break = '\f';
constexpr std::string_view picture_character = "\uFFFC";

// How a page break is shown.
constexpr std::string_view page_marker = "----------- salto pagina -----------";

// A constant that copies share, or nothing. Compares by its value.
template <typename Value>
struct Shared : std::shared_ptr<const Value> {
    Shared() = default;
    Shared(Value value)
        : std::shared_ptr<const Value>(std::make_shared<const Value>(std::move(value)))
    {
    }
    bool operator==(const Shared& other) const
    {
        return this->get() == other.get() || (this->get() && other.get() && **this == *other);
    }
};

struct CharacterFormat {
    std::string face = "Arial";
    int size = 10 * twips_per_point;
    std::optional<Colour> colour = {}; // without one, that of whoever draws it
    std::optional<Colour> marker = {}; // behind the letters
    int offset = 0;                    // above the baseline
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strike_out = false;
    bool capitals = false; // shown as such, whatever was typed

    bool operator==(const CharacterFormat&) const = default;
    bool needs_ground() const // or nobody can read it on white paper
    {
        constexpr int darkest = 200;
        return colour && !marker && canvas::grey_of(*colour) > darkest;
    }
};

struct Picture {
    // What is unseen, a footnote or a hidden text, takes no room and is only there to be written back.
    enum class Kind { unknown, png, jpeg, dib, emf, wmf, unseen };

    Kind kind = Kind::unknown;
    std::string bytes = {};
    canvas::Size size = {};  // as it is shown
    std::string object = {}; // the RTF of the embedded object that it stands for, never looked into

    bool operator==(const Picture&) const = default;
    bool is_metafile() const { return kind == Kind::emf || kind == Kind::wmf; }
    int units_per_inch() const { return is_metafile() ? 2540 : 96; } // in which RTF gives its own size
};

struct Run {
    std::string text; // of a picture, the picture character
    CharacterFormat format = {};
    Shared<Picture> picture = {};

    bool operator==(const Run&) const = default;
    bool is_unseen() const { return picture && picture->kind == Picture::Kind::unseen; }
};

enum class Alignment { left, centre, right, justified };

struct Tab {
    enum class Kind { left, centre, right, decimal };
    enum class Leader { none, dots, hyphens, line };

    int position = 0;
    Kind kind = Kind::left;
    Leader leader = Leader::none;

    bool operator==(const Tab&) const = default;
};

struct ParagraphFormat {
    Alignment alignment = Alignment::left;
    int left_indent = 0;
    int right_indent = 0;
    int first_line_indent = 0; // from the left indent
    int space_before = 0;
    int space_after = 0;
    int line_spacing = 0;             // the least height of a line; negative for an exact one
    bool spacing_is_multiple = false; // then it counts 240ths of the line's own height
    bool bullet = false;
    bool begins_page = false;
    std::optional<Colour> shading = {}; // behind its lines, from indent to indent
    std::vector<Tab> tabs = {};         // from left to right

    bool operator==(const ParagraphFormat&) const = default;
};

struct Border {
    canvas::PenStyle style = canvas::PenStyle::none;
    int width = 0;
    Colour colour = canvas::black;

    bool operator==(const Border&) const = default;
};

struct TableCell {
    enum class Anchor { top, centre, bottom };

    int right_edge = 0;
    Anchor anchor = Anchor::top;
    std::optional<Colour> shading = {};
    Border top = {}, left = {}, bottom = {}, right = {};

    bool operator==(const TableCell&) const = default;
};

struct TableRow {
    int left_edge = 0;
    int padding = 0; // at both sides of a cell's text
    int height = 0;  // the least; negative when a row without text is exactly that high
    std::vector<TableCell> cells = {};
    bool is_heading = false; // other word processors repeat it on each page

    bool operator==(const TableRow&) const = default;
};

// What a paragraph is the last of.
enum class Ending { paragraph, cell, row };

struct Paragraph {
    // Never none. Neighbours differ, and only an empty paragraph has an empty run, for its format.
    std::vector<Run> runs = {Run{}};
    ParagraphFormat format = {};
    Shared<TableRow> row = {}; // in which it stands
    Ending ending = Ending::paragraph;

    bool operator==(const Paragraph&) const = default;

    bool empty() const { return runs.front().text.empty(); }
    int length() const;
    std::string text() const;
    const Run& run_at(int character) const; // the last one, behind the end
    const CharacterFormat& format_at(int character) const { return run_at(character).format; }

    void append(std::string_view text, const CharacterFormat& format);
    void append(const Run& run);
    void append(const Paragraph& source, int first, int end); // those characters of it
};

// What a file held that is not shown, and is written back as it came.
struct KeptRtf {
    struct Font {
        std::string face;
        int character_set = 0;
    };

    std::string groups = {}; // paper, margins, headers and footers
    int code_page = 1252;

    // The tables to which headers, footers and objects refer by number.
    std::map<int, Font> fonts = {};
    std::vector<std::optional<Colour>> colours = {};
};

// Before a character of a paragraph, or at its end.
struct Position {
    int paragraph = 0;
    int character = 0;

    auto operator<=>(const Position&) const = default;
};

struct Range {
    Position from;
    Position to;

    bool operator==(const Range&) const = default;
    bool empty() const { return from == to; }
};

// Paragraphs that took the place of others.
struct Change {
    int first = 0;
    int removed = 0;
    int added = 0;
};

// Keeps a vector that has an item for each paragraph in step. Those of the new ones are yet to be set.
template <typename Item>
void make_room(std::vector<Item>& items, Change change)
{
    const auto first = items.begin() + change.first;
    if (change.added > change.removed)
        items.insert(first, change.added - change.removed, Item{});
    else
        items.erase(first, first + (change.removed - change.added));
}

struct RichDocument {
    std::vector<Paragraph> paragraphs = {Paragraph{}}; // never none, and the last is in no table
    KeptRtf kept = {};

    int count() const { return static_cast<int>(paragraphs.size()); }
    bool empty() const { return count() == 1 && paragraphs.front().empty(); }
    Position end() const { return {count() - 1, paragraphs.back().length()}; }
    Range all() const { return {{}, end()}; }
};

// A paragraph for each line, whatever ends it.
RichDocument plain_document(std::string_view text, const CharacterFormat& format = {});

enum class PageBreakText { line_end, marker_line, form_feed };

// Tabs separate the cells of a row; pictures give nothing.
std::string plain_text(const RichDocument& document, PageBreakText page_breaks = PageBreakText::line_end,
                       std::string_view line_end = "\r\n");

// Markers that were typed or stored as text become page breaks.
void read_page_markers(Paragraph& paragraph);

} // namespace richtext
