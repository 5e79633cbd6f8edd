#pragma once

#include "report/layout/modifiers.hpp"

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

namespace chart {
class Cdibgrf;
}
namespace drawing {
class Cimagen;
}

namespace report {

class Cbanda;
struct RichPart;

// Of a length that is a sum of others: one such and a few plain ones still fit an int.
int bounded(std::int64_t length);

struct BandCell {
    // An external picture belongs to an object of another program, and is left blank.
    enum class Kind { text, number, picture, external_picture, chart, table };

    Kind kind = Kind::text;
    BoxModifiers box = {};
    std::string text = {}; // the value, or the name of a picture
    std::shared_ptr<const chart::Cdibgrf> chart = {};
    std::shared_ptr<Cbanda> table = {};

    // What measuring leaves, so that a long value is set in lines once, whatever pages it takes.
    int lines = 0;              // of the text, once it is wrapped
    std::size_t first_byte = 0; // earlier pages have what lies before
    std::shared_ptr<const RichPart> rich = {};
    std::shared_ptr<const drawing::Cimagen> picture = {};

    bool has_value() const { return kind == Kind::text || kind == Kind::number; }
    std::string_view remaining_text() const { return std::string_view{text}.substr(first_byte); }
};

struct BandRow {
    enum class Kind { cells, horizontal_lines, vertical_lines };

    Kind kind = Kind::cells;
    BoxModifiers box = {};
    std::vector<BandCell> cells = {};
    std::vector<int> positions = {}; // of lines
    int frame_indent_left = 0;       // the widths of the columns outside its frame
    int frame_indent_right = 0;
    bool is_measured = false;
};

// What all bands of a document share.
struct BandStyle {
    double scale = 1; // pixels for a millimetre
    BoxModifiers defaults;
};

// Rows that wait to be drawn, and the columns that their cells line up with. Operations answer 0, or -1
// with the reason.
class Cbanda {
public:
    static constexpr int body_level = 0;
    static constexpr int margin_level = 1; // headers and footers; tables inside cells count on from there

    const int level;
    int width = 0;
    std::deque<BandRow> rows;

    Cbanda(const BandStyle& style, int level)
        : level(level)
        , style_(style)
    {
    }

    [[nodiscard]] int set_columns(std::string_view columns, std::string_view defaults = {});
    [[nodiscard]] int add_cell(BandCell&& cell, std::string_view modifiers = {});
    std::shared_ptr<Cbanda> add_subtable(std::string_view columns, std::string_view defaults,
                                         std::string_view modifiers); // null after an error
    [[nodiscard]] int end_row(std::string_view modifiers = {});
    [[nodiscard]] int add_line_row(BandRow::Kind kind, std::vector<int> positions,
                                   std::string_view modifiers);
    [[nodiscard]] int add_column_lines(int top, std::string_view columns, std::string_view modifiers);

    bool is_nested() const { return level > margin_level; }
    bool is_building_row() const { return !building_.empty(); }
    int height() const;                      // of its measured rows
    std::shared_ptr<Cbanda> sibling() const; // an empty one of the same level and width
    void release();                          // its rows and columns

private:
    int read_columns(std::string_view text, std::vector<BoxModifiers>& columns) const;
    int columns_width(int first, int count) const;
    void line_up(std::vector<BandCell>& cells) const;
    void append(BandRow row);
    void shrink(int most); // with all that its rows hold

    const BandStyle& style_;
    std::vector<BoxModifiers> columns_;
    std::vector<BandCell> building_;
};

} // namespace report
