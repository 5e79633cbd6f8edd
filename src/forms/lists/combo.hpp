#pragma once

#include "forms/lists/list_control.hpp"
#include "forms/lists/row_drawing.hpp"
#include "window/stock/drop_down.hpp"

namespace forms {

// Type code C: a choice among texts or records, reported at once as a `value` with its row.
class CvenC : public ListControl {
public:
    CvenC(Cvencon& parent, int id, std::string_view options, std::string_view caption);

    Role role() const override { return Role::choice; }
    bool chooses_by_letter() const override { return true; }
    int select(int row, int = select_mode::only) override { return box_.select(row); }
    int get_selection() override { return box_.selection(); }
    void when_closed(std::function<void()> action) { box_.on_close_up = std::move(action); }
    int count() override { return static_cast<int>(box_.texts().size()); }
    int select_previous(bool = false) override;
    int select_next(bool = false) override;
    std::string get_text(int row) override;
    int set_records(std::span<const ListRecord> records, int row) override;
    int set_record_list(std::span<const ListRecord> records, int row) override;
    int set_items(std::span<const std::string> texts, int row) override;
    int select_key(std::string_view key) override;
    std::string current_key() override;

    void measure() override;

protected:
    int handle_message(EventMessage& event) override;

private:
    enum KeyColumn { no_keys, before_the_text, cut_in_the_field };

    int option(char letter) const;
    void apply_style() override;
    std::vector<int> fill(std::span<const std::string> texts, int row);
    const ListRecord* record_of(int row) const;
    void draw_row(DrawItem item);
    void draw_record(const DrawItem& item, const ListRecord& record);

    std::string options_;
    window::DropDown& box_;
    const drawing::Cdibfon& font_;
    std::vector<ListRecord> records_;
    std::vector<int> record_of_row_; // empty when the rows are plain texts
    bool has_images_ = false;
    bool is_measured_ = false;
    int key_width_ = 0;
    int greyed_record_ = -1;
};

} // namespace forms
