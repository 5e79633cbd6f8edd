#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace grid {

struct SortEntry {
    std::string name; // in order texts
    std::string caption = {};
    int order = 0; // its place in the order, from 1; 0 outside
    bool descending = false;
    int field = 0; // from 1, in entries that were made from fields
};

enum class OrderForm {
    order_by, // "cod DESC, fec "
    settings, // "cod DESC fec "
};

// The columns by which a list can be sorted, and the order that the user has chosen among them.
class SortOrder {
public:
    std::vector<SortEntry> entries; // those in the order first
    std::string default_text;       // for when none is in the order
    bool changed = false;           // by the user, when the dialog was last open

    // "cod,'Código' fec": names, each perhaps with a caption. They take the saved order, or the initial one
    // while none of them is in that.
    void set_columns(std::string_view text);
    void set_saved_text(std::string_view text);
    void set_initial_text(std::string_view text);
    void apply_text(std::string_view text); // in the form of the settings
    void renumber();
    void keep_choice();               // as the saved order
    std::string text_to_save() const; // empty for the initial order, which the window may change
    // The extra text is a last term.
    std::string text(std::string_view extra = {}, OrderForm form = OrderForm::order_by) const;

    // A grid that sorts itself knows its columns by number: from 1, negative when descending.
    void from_fields(std::span<const std::string> captions, std::span<const int> order);
    std::vector<int> field_order() const;

private:
    bool has_order() const { return !entries.empty() && entries.front().order > 0; }
    void restore();

    std::string saved_text_;
    std::string initial_text_;
};

} // namespace grid
