#pragma once

#include "core/variable.hpp"
#include "grid/numbering.hpp"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace grid {

// The texts of a column whose cells are their numbers. Most columns have none, and show the cell itself.
struct ValueList {
    std::vector<std::string> texts = {};

    bool empty() const { return texts.empty(); }
    // A cell that holds nothing has no text, as none was chosen for it.
    static bool has_nothing(const core::Cvar& cell);
    int index_of(const core::Cvar& cell) const; // -1 when none was chosen
    std::string text_of(const core::Cvar& cell) const;
    std::optional<std::string> value_of(std::string_view text) const; // nothing for a text that is not listed
};

struct Column {
    FieldId field;
    std::string caption = {};
    int width = 1;          // 0: not shown
    std::string group = {}; // the heading above its own
    std::string name = {};  // by which the window may know it too
    ValueList items = {};
};

// The numbers are those that windows answer.
enum class CellAlignment { by_value = -1, left, centre, right };

struct Cell {
    core::Cvar value = {};
    CellAlignment alignment = CellAlignment::by_value;

    bool is_typed_number() const;
    bool is_number() const { return is_typed_number() || alignment == CellAlignment::right; }
};

enum class Purpose { showing, totals };

// What sorting, filters, search, totals, the calculator and the exports see of a list. Its window answers
// for it, and may meanwhile change its rows or close: `rows` is asked anew after every cell.
class Cells {
public:
    virtual ~Cells() = default;

    virtual int rows() const = 0;                    // without the appending line; 0 once it is closed
    virtual std::vector<Column> columns() const = 0; // by position, hidden ones too
    virtual std::optional<Cell> value(ViewRow row, const Column& column, Purpose purpose) = 0;
    virtual int report(ViewRow row, const Column& column, std::string_view text) = 0; // the window's answer

    bool has(ViewRow row) const { return row.is_among(rows()); }
    // An empty one where the window gives none.
    Cell cell(ViewRow row, const Column& column);
    std::string text(ViewRow row, const Column& column) { return cell(row, column).value.format(); }
    std::string shown_text(ViewRow row, const Column& column)
    {
        return column.items.text_of(cell(row, column).value);
    }
};

// Behind this mark a cell's text names an icon, and behind a second one goes on at the right.
constexpr char icon_mark = '\1';

constexpr std::string_view before_icon(std::string_view text)
{
    return text.substr(0, text.find(icon_mark));
}

// Shows "done / total" at every so many steps of long work, and answers whether the user interrupts it.
bool is_interrupted(int done, int total, int interval = 1000);

} // namespace grid
