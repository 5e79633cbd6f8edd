#pragma once

#include "forms/control.hpp"
#include "forms/requests.hpp"

#include <array>

namespace forms {

struct OutlineRow {
    int index = 0; // of a shown row: its place among all
    std::string text = {};
    int level = 0; // 1 at the top; 0 is drawn without lines
    bool expanded = false;
    bool has_children = false;
    bool hidden = false;

    // The owner's.
    std::string code = {};
    std::array<int, 8> numbers = {};
    std::array<double, 2> values = {};
};

// Shows rows with levels as a tree in a list. It is no control: its form hands it the list's events.
class TreeOutline {
public:
    // What `fill` shows, in place of the children of one row.
    static constexpr int all_rows = -1, first_level = -2, two_levels = -3;
    enum class Refresh { list, nothing };

    bool draws_texts = false; // else the list does
    int list_id = 2;
    int column = 0;
    int offset = 0; // of the list, sideways
    std::vector<OutlineRow> shown;

    explicit TreeOutline(Cveni& owner)
        : owner_(owner)
    {
    }
    virtual ~TreeOutline() = default;

    int fill(std::span<const OutlineRow> rows, int row, Refresh refresh = Refresh::list);
    void clear() { shown.clear(); }
    const OutlineRow& row_at(int index) const; // wraps around
    int draw_row(CellRequest& request);

    virtual int max_level() const;
    virtual int remove_level(int level);
    virtual int draw_extra(CellRequest&, int /*x*/) { return 0; } // its width; below 0 the row has no text
    virtual int give_cell(CellRequest& request) { return draw_row(request); }
    virtual int cell_edited(CellReport&) { return 0; }
    virtual int handle_event(EventMessage& event); // -1 for one of another control
    virtual int toggle_row(int row, Refresh refresh = Refresh::list);
    virtual void expand_all(bool expand, int level_limit = INT32_MAX);
    virtual void expand_subtree(int row, bool expand);
    virtual int expand_row(int /*row*/, Refresh) { return 0; }
    virtual bool can_expand(int /*row*/) const { return true; }
    virtual std::string row_icon(int row) const; // two may be separated by the character 1
    virtual void reset();

protected:
    Cveni& owner_;

private:
    int count() const { return static_cast<int>(shown.size()); }
    bool has_row(int row) const { return row >= 0 && row < count(); }
    int subtree_end(int row) const;
    bool continues_below(int row, int level) const;
    int click(const EventMessage& event);
    void toggle_rows(int first, int last, bool expand, int level_limit);
};

// One that also holds all its rows.
class OwningTreeOutline : public TreeOutline {
public:
    std::vector<OutlineRow> rows;

    using TreeOutline::TreeOutline;
    int expand_row(int row, Refresh refresh) override { return fill(rows, row, refresh); }
    bool can_expand(int row) const override { return row_at(row).has_children; }
    void reset() override;
};

} // namespace forms
