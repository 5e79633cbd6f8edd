#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "editor/find_dialog.hpp"
#include "editor/fonts.hpp"
#include "editor/pictures.hpp"
#include "editor/printing.hpp"
#include "editor/rich_text_control.hpp"
#include "forms/dialogs.hpp"
#include "richtext/rtf.hpp"

namespace editor {

using namespace forms;
using core::translate;
using richtext::Alignment;
using richtext::CharacterFormat;
using richtext::twips_per_point;

namespace {

constexpr int indent_amount = 360;
constexpr int offset_amount = 50;
constexpr int font_sizes[] = {8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72};
constexpr std::string_view text_files = "Archivo RTF|*.rtf|Archivo TXT|*.txt|Todos los archivos|*.*|";
constexpr int rtf_filter = 1;
constexpr int txt_filter = 2;
constexpr std::string_view picture_files =
    "Imágenes|*.png;*.jpg;*.jpeg;*.gif;*.bmp;*.tif;*.emf;*.wmf|Todos los archivos|*.*|";

constexpr bool is_formatting(int number)
{
    return number >= command::face && number <= command::paragraph_in;
}

constexpr bool needs_editing(int number)
{
    return is_formatting(number) || core::is_one_of(number, command::load, command::insert_file,
                                                    command::insert_object, command::replace);
}

std::vector<std::string> font_size_texts()
{
    std::vector<std::string> texts;
    for (int size : font_sizes)
        texts.push_back(std::to_string(size));
    return texts;
}

// The first that is not smaller.
int font_size_row(int twips)
{
    return static_cast<int>(
        std::ranges::lower_bound(font_sizes, std::min(twips / twips_per_point, std::end(font_sizes)[-1])) -
        font_sizes);
}

// A source keeps any extension. In the name of a letter a dot may begin anything ("Carta Sr. López").
std::string path_to_save(std::string_view typed, int filter, bool is_source)
{
    const std::string extension = core::str_lower(core::path_extension(typed));
    if (is_source ? !extension.empty() : core::is_one_of(extension, "rtf", "txt"))
        return std::string{typed};
    return filter == rtf_filter ? core::text_printf("%s.rtf", typed)
                                : with_extension(typed, filter == txt_filter ? "txt" : "rtf");
}

} // namespace

int read_editor_file(std::string_view path, std::string& text)
{
    if (core::file_read(path, text) != 0)
        return -1;
    if (!richtext::is_rtf(text))
        text = core::as_utf8(std::move(text));
    return 0;
}

void CvenR::run_command(int number, int row, std::string_view text)
{
    if (needs_editing(number) && text_->read_only)
        return;
    const int edits = text_->editor.edits();
    if (carry_out(number, row, text) < 0)
        show_last_error(window());
    if (edits != text_->editor.edits() || number == command::select_all)
        text_->refresh();
    if (is_formatting(number) || number == command::list_fonts)
        refresh_toolbar();
}

// Answers -1 after an error.
int CvenR::carry_out(int number, int row, std::string_view text)
{
    const richtext::RichDocument& document = text_->editor.document();
    switch (number) {
    case command::load:
        return load_file(Extent::whole);
    case command::insert_file:
        return load_file(Extent::selection);
    case command::save:
        return save_file(Extent::whole);
    case command::save_selection:
        return save_file(Extent::selection);
    case command::print:
        return print_document(document);
    case command::export_pdf:
        return choose_and_export_pdf(window(), document);
    case command::export_pdf_to:
        return export_pdf(document, text);
    case command::undo:
        return window().send(message::undo);
    case command::cut:
        return window().send(message::cut);
    case command::copy:
        return window().send(message::copy);
    case command::paste:
    case command::paste_special:
        return window().send(message::paste);
    case command::erase:
        return window().send(message::key_down, key::del);
    case command::select_all:
        text_->editor.select({}, document.end());
        break;
    case command::find:
    case command::replace:
        if (!find_dialog_)
            find_dialog_ =
                open_find_dialog(*text_, number == command::find ? Searching::find : Searching::replace);
        break;
    case command::open_include:
        notify(forms::notification::open_include, 0, include_path_);
        break;
    case command::insert_object:
        if (takes_objects(*this))
            return choose_picture();
        break;
    case command::trace:
        if (control_held() && shift_held())
            core::trace_text(write_rtf(document));
        break;
    case command::list_fonts:
        faces_ = offered_faces();
        if (parent) {
            parent->set_list_items(command::face, faces_);
            parent->set_list_items(command::size, font_size_texts());
        }
        break;
    default:
        if (!text_->style().is_source)
            format_text(number, row);
    }
    return 0;
}

void CvenR::format_text(int number, int row)
{
    richtext::RichEditor& editor = text_->editor;
    switch (number) {
    case command::face:
        if (row >= 0 && row < std::ssize(faces_))
            editor.change_characters([&](CharacterFormat& format) { format.face = faces_[row]; });
        return;
    case command::size:
        if (row >= 0 && row < std::ssize(font_sizes))
            editor.change_characters(
                [&](CharacterFormat& format) { format.size = font_sizes[row] * twips_per_point; });
        return;
    case command::bold:
        return editor.toggle_char_effect(&CharacterFormat::bold);
    case command::italic:
        return editor.toggle_char_effect(&CharacterFormat::italic);
    case command::underline:
        return editor.toggle_char_effect(&CharacterFormat::underline);
    case command::subscript:
        return editor.toggle_char_offset(-offset_amount);
    case command::superscript:
        return editor.toggle_char_offset(offset_amount);
    case command::choose_font:
        return choose_font();
    case command::align_left:
    case command::align_centre:
    case command::align_right:
        return editor.change_paragraphs([&](richtext::ParagraphFormat& format) {
            format.alignment = static_cast<Alignment>(number - command::align_left);
        });
    case command::bullets:
        return editor.toggle_para_bullets(indent_amount);
    case command::first_line_out:
        return editor.shift_first_line(-indent_amount);
    case command::first_line_in:
        return editor.shift_first_line(indent_amount);
    case command::paragraph_out:
        return editor.shift_paragraph(-indent_amount);
    case command::paragraph_in:
        return editor.shift_paragraph(indent_amount);
    }
}

void CvenR::choose_font()
{
    drawing::FontRecord font = record_of(text_->editor.character_format());
    if (forms::choose_font(window(), font) != 0)
        return;
    text_->editor.change_characters([&](CharacterFormat& format) {
        const CharacterFormat old = std::exchange(format, format_of(font));
        format.marker = old.marker;
        format.offset = old.offset;
        format.capitals = old.capitals;
    });
}

void CvenR::refresh_toolbar()
{
    if (!parent)
        return;
    const CharacterFormat characters = text_->editor.character_format();
    const richtext::ParagraphFormat& paragraph = text_->editor.paragraph_format();
    if (!faces_.empty()) {
        auto face = std::ranges::find(faces_, characters.face);
        parent->select_list_item(command::face,
                                 face == faces_.end() ? -1 : static_cast<int>(face - faces_.begin()));
        parent->select_list_item(command::size, font_size_row(characters.size));
    }
    const std::pair<int, bool> checks[] = {
        {command::bold, characters.bold},
        {command::italic, characters.italic},
        {command::underline, characters.underline},
        {command::subscript, characters.offset < 0},
        {command::superscript, characters.offset > 0},
        {command::align_left, paragraph.alignment == Alignment::left},
        {command::align_centre, paragraph.alignment == Alignment::centre},
        {command::align_right, paragraph.alignment == Alignment::right},
        {command::bullets, paragraph.bullet},
    };
    for (auto [button, is_checked] : checks)
        parent->set_child_check(button, is_checked);
}

int CvenR::load_file(Extent extent)
{
    std::string path, text;
    if (int answer = choose_file_to_open({window(), translate("Lee"), translate(text_files)}, path))
        return answer;
    if (read_editor_file(path, text) != 0)
        return -1;
    auto document = text_->document_of(text_->style().is_source ? richtext::rtf_to_text(text) : text);
    if (!document)
        return -1;
    if (extent == Extent::selection) {
        text_->editor.replace_selection(std::move(*document));
    } else {
        text_->set_document(std::move(*document));
        text_->editor.modified = true; // the form has yet to hear of it
        tell_first_change();
        refresh_toolbar();
    }
    return 0;
}

int CvenR::save_file(Extent extent)
{
    std::string path;
    FileQuestion question{window(), translate("Graba como"), translate(text_files)};
    question.complete = [&](std::string_view typed, int filter) {
        return path_to_save(typed, filter, text_->style().is_source);
    };
    if (int answer = choose_file_to_save(question, path))
        return answer;
    const richtext::RichDocument document =
        extent == Extent::whole ? text_->editor.document() : text_->editor.selected();
    return core::file_write(path, core::is_rtf_file_name(path) ? write_rtf(document)
                                                               : text_->plain_text_of(document));
}

int CvenR::choose_picture()
{
    std::string path;
    if (int answer =
            choose_file_to_open({window(), translate("Insertar objeto"), translate(picture_files)}, path))
        return answer;
    return insert_picture(path);
}

void CvenR::take_dropped_file(const EventMessage& event)
{
    if (text_->read_only || !takes_objects(*this))
        return;
    text_->set_focus(); // so that it is reported when the user goes on
    const richtext::Position place = text_->position_at(event.point);
    text_->editor.select(place, place);
    if (insert_picture(event.text()) != 0)
        show_last_error(window());
    text_->refresh();
}

int CvenR::insert_picture(std::string_view path)
{
    std::string bytes;
    if (core::file_read(path, bytes) != 0)
        return -1;
    auto picture =
        picture_document(std::move(bytes), core::path_extension(path), text_->editor.character_format());
    if (!picture)
        return -1;
    text_->editor.replace_selection(std::move(*picture));
    return 0;
}

} // namespace editor
