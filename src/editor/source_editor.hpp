#pragma once

#include "editor/text_window.hpp"
#include "forms/control.hpp"
#include "forms/edit/field_keys.hpp"
#include "forms/layout/options.hpp"
#include "forms/requests.hpp"

namespace editor {

// What an editor can be told by a command; the controls of a toolbar have the same numbers.
namespace command {
enum : int {
    face = 8000, // lparam: the row of the toolbar's list
    size,        // the same
    bold,
    italic,
    underline,
    subscript,
    superscript,
    choose_font,
    align_left = 8010,
    align_centre,
    align_right,
    bullets,
    first_line_out,
    first_line_in,
    paragraph_out,
    paragraph_in,
    toolbar_object = 8020,
    load = 8101,
    save,
    print,
    open_include,
    export_pdf,
    export_pdf_to, // text: the file
    undo = 8200,
    cut = 8210,
    copy,
    paste,
    paste_special,
    erase,
    select_all,
    find = 8220,
    replace,
    insert_object = 8230,
    insert_file,
    save_selection = 8240,
    trace = 8500,
    list_fonts = 8800,
};
} // namespace command

// Type code R: an editor of rich text or, with a syntax, of source code. When it loses the focus after an
// edit, it reports the whole text: RTF, or the source as it is.
//
// Options: M several lines or S one; then b border, l font, h no wrapping, t Tab is typed, a access (0 read
// only, 1 always editable, 2 as the form enables it), c the control that shows line and column, s syntax,
// i offers to open included scripts, m0 forbids the clipboard.
class CvenR : public forms::Cveni, public forms::EditorInterface {
public:
    CvenR(forms::Cvencon& parent, int id, std::string_view options, std::string_view caption);
    ~CvenR() override;

    std::string get_text(Format format = Format::plain) override;
    int set_text(std::string_view text, Replace replace = Replace::all) override;
    std::string get_selected_text() override;
    int set_language(int syntax) override;
    void set_editable(bool editable) override;
    bool is_editable() override { return !text_->read_only; }

    forms::Role role() const override { return forms::Role::field; }
    std::optional<std::string> kept_value() const override { return window().text(); }
    void enable(bool enabled) override;
    void measure() override;
    void commit_pending() override { notify_modified(); }
    int notify_modified();

    void run_command(int number, int row = 0, std::string_view text = {}); // commands.cpp

protected:
    int handle_message(forms::EventMessage& event) override;

private:
    enum class Access { read_only, editable, as_enabled };
    enum class Extent { whole, selection };

    // source_editor.cpp
    void apply_colours();
    void tell_first_change();
    void show_position();
    bool takes_key(forms::EventMessage& event);
    bool drops_character(forms::EventMessage& event);

    // commands.cpp
    int carry_out(int number, int row, std::string_view text);
    void format_text(int number, int row);
    void choose_font();
    int load_file(Extent extent);
    int save_file(Extent extent);
    int choose_picture();
    int insert_picture(std::string_view path);
    void take_dropped_file(const forms::EventMessage& event);
    void refresh_toolbar();

    // context_menu.cpp
    void show_context_menu(canvas::Point point);
    std::string included_script_at(canvas::Point point);

    TextWindow* text_ = nullptr;
    int font_ = 1;
    int syntax_ = 0;
    int status_id_ = 0;
    Access access_ = Access::as_enabled;
    forms::FieldLines lines_ = forms::FieldLines::one;
    bool offers_includes_ = false;
    bool allows_clipboard_ = true;

    bool has_room_for_bars_ = false; // in its inner size
    bool change_is_told_ = false;
    bool decimal_key_is_down_ = false;
    std::vector<std::string> faces_; // in the toolbar's list
    std::string include_path_;
    forms::WindowRef find_dialog_;
};

// The text of a file as an editor takes it: RTF as it is, any other as UTF-8. Answers 0, or -1 with the
// reason.
int read_editor_file(std::string_view path, std::string& text);

forms::ControlType source_editor_type();

} // namespace editor
