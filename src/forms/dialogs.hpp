#pragma once

#include "core/progress.hpp"
#include "forms/types.hpp"

// The dialogs that every room may open; they are made in dialogs/. Without an owner, the active window is
// meant. Callers translate the texts. Progress is shown through core/progress.hpp.
namespace forms {

Window* owner_window(WindowRef window = {}); // the open form that holds or owns it

// Up to four; "#PAC" is a standard button. None gives the dialog's usual ones.
using Buttons = std::vector<std::string>;

struct MessageDialog {
    WindowRef owner = {};
    std::string options = {}; // its kind (I, !, ?, E, R) and letters
    std::string title = {};
    std::string upper_text = {};
    std::string text = {};
    Buttons buttons = {};
    std::string help_topic = {};
    std::string* entry = nullptr;   // the text of a field, which it then has
    std::string entry_options = {}; // more letters of that field
};

// These answer the button's number from 0, or a `modal_answer`; without windows, the answer word.
int message_dialog(const MessageDialog& dialog);
int ask_question(WindowRef owner, std::string_view title, std::string_view text, Buttons buttons = {},
                 std::string_view help_topic = {});
int show_information(WindowRef owner, std::string_view title, std::string_view text, Buttons buttons = {},
                     std::string_view help_topic = {});
int show_warning(WindowRef owner, std::string_view title, std::string_view text, Buttons buttons = {});
int ask_text(WindowRef owner, std::string_view title, std::string_view text, std::string& entry,
             Buttons buttons = {}, std::string_view help_topic = {});
int ask_text_plain(WindowRef owner, std::string_view title, std::string_view text, std::string& entry,
                   Buttons buttons = {}, std::string_view help_topic = {}); // the entry is not selected
int ask_multiline_text(std::string_view title, std::string& entry);
int show_long_text(WindowRef owner, std::string_view title, std::string_view text,
                   std::string_view long_text);
int edit_text_dialog(std::string_view title, bool editable, std::string& text,
                     std::string_view field_options = {});
int edit_rich_text_dialog(std::string_view title, bool editable, std::string& rtf);

// Both answer -1, so that a failing function returns their result.
int show_error(WindowRef owner, std::string_view text);
int show_last_error(WindowRef owner = {});

struct FileQuestion {
    WindowRef owner = {};
    std::string title = {};
    std::string filter = {};                 // "Ficheros PDF (*.pdf)|*.pdf|"
    std::optional<std::string> comment = {}; // the title without one
    std::string help_topic = {};
    std::string folder = {};

    // The file to save that a path stands for which was typed with that filter, from 1. Without this it gets
    // the extension of the only filter.
    std::function<std::string(std::string_view path, int filter)> complete = {};
};

// The choosers answer 0, 1 when cancelled, or -1 after an error. The path brings a proposal.
int choose_file_to_open(const FileQuestion& question, std::string& path);
int choose_file_to_save(const FileQuestion& question, std::string& path, int* filter_index = nullptr);
// A typed path with that extension, unless it has one: "Oferta 14.03.2027" and "Carta Sr. López" have none.
std::string with_extension(std::string_view path, std::string_view extension);
int choose_folder(WindowRef owner, std::string_view title, std::string& folder);
int choose_font(WindowRef owner, drawing::FontRecord& font, std::string_view title = {},
                std::string_view help_topic = {});
int choose_colour(WindowRef owner, Colour& colour);
int choose_printer(std::string& printer, std::string& devmode);

// The index of the text chosen, or a `modal_answer`. With a selection, several may be marked.
int choose_from_list(std::string_view title, std::span<const std::string> texts,
                     std::span<const std::string> icons = {}, std::vector<int>* selection = nullptr,
                     bool* accepted = nullptr);
int choose_date(); // yyyymmdd, or 0

} // namespace forms
