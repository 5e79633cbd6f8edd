/*
 * Builds the context menu of the text editor from fixed tables: the editing commands, then a
 * submenu of formats and one of files. Once the items stand, a list of states enables or disables
 * the commands that depend on the text, its selection or the clipboard. Where includes are
 * offered, the line at the given point is searched for an incluir call, and the script that it
 * names is kept in include_path_ and shown on the item that opens it.
 */
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "core/translation/translation.hpp"
#include "editor/rich_text_control.hpp"
#include "forms/menu.hpp"
#include "script/files/script_files.hpp"

namespace editor {

using namespace forms;
using core::translate;

namespace {

// Text and suffix go to translate as separate arguments, so one phrase can serve several items:
// Indenta stands in four of them with different suffixes. The shortcut in a suffix is only shown;
// nothing here binds the key.
struct Entry {
    int command = 0; // none for a separator
    std::string_view text = {};
    std::string_view suffix = {};
};

// The closing separator parts these items from the submenus that show_context_menu adds below
// them.
constexpr Entry editing_entries[] = {
    {command::undo, "Deshacer", "\tCtrl+Z"},
    {},
    {command::cut, "Cortar", "\tCtrl+X"},
    {command::copy, "Copiar", "\tCtrl+C"},
    {command::paste, "Pegar", "\tCtrl+V"},
    {command::select_all, "Seleccionar todo", "\tCtrl+A"},
    {},
    {command::find, "Buscar", "...\tCtrl+B"},
    {command::replace, "Reemplazar", "...\tCtrl+R"},
    {},
};

constexpr Entry format_entries[] = {
    {command::bold, "Negrita", "\tCtrl+N"},
    {command::italic, "Cursiva", "\tCtrl+K"},
    {command::underline, "Subrayado", "\tCtrl+S"},
    {command::choose_font, "Fuente", "...\tCtrl+F"},
    {},
    {command::align_left, "Izquierda", "\tCtrl+8"},
    {command::align_centre, "Centro", "\tCtrl+7"},
    {command::align_right, "Derecha", "\tCtrl+9"},
    {command::bullets, "Viñetas", "\tCtrl+T"},
    {},
    {command::first_line_out, "Indenta", " 1ª -\tCtrl+Cmb+1"},
    {command::first_line_in, "Indenta", " 1ª +\tCtrl+1"},
    {command::paragraph_out, "Indenta", " -\tCtrl+Cmb+2"},
    {command::paragraph_in, "Indenta", " +\tCtrl+2"},
};

constexpr Entry file_entries[] = {
    {command::insert_object, "Inserta objeto", "..."},   {command::insert_file, "Inserta archivo", "..."},
    {command::load, "Lee archivo", "...\tCtrl+L"},       {command::open_include, "Abrir archivo"},
    {command::save_selection, "Graba selección", "..."}, {command::save, "Graba", "...\tCtrl+G"},
};

// Answers the menu it was given, so that a caller can fill a new submenu and go on with it in the
// same expression.
Cmenu& fill(Cmenu& menu, std::span<const Entry> entries)
{
    for (const Entry& entry : entries) {
        if (entry.command == 0)
            menu.add_separator();
        else
            menu.add_item(entry.command, translate(entry.text, entry.suffix));
    }
    return menu;
}

// The argument of `incluir` in a line of a script.
std::string included_name(std::string_view line)
{
    constexpr std::string_view call = "incluir";
    const std::size_t start = line.find(call);
    const std::string_view rest = start == line.npos ? "" : core::trim_view(line.substr(start + call.size()));
    // For incluir("a.txt") the rest is ("a.txt"); with its closing parenthesis at 8, the seven
    // characters from 1 on are the argument, quotes included, which str_unwrap then gets. Without
    // a parenthesis after the word, or without its partner, the name is empty.
    const std::size_t end = rest.starts_with('(') ? core::strcie(rest, core::Nesting::all_kinds) : rest.npos;
    return end == rest.npos ? "" : core::str_unwrap(rest.substr(1, end - 1));
}

} // namespace

std::string CvenR::included_script_at(Point point)
{
    // Lives until the function returns, so it spans both the resolving of the path and the test
    // for the file.
    core::Cerror_mute only_asking;
    const std::string name =
        included_name(text_->editor.document().paragraphs[text_->position_at(point).paragraph].text());
    if (name.empty())
        return {};
    std::string folder;
    // The receiver writes the folder through this pointer. If it writes none, the name is resolved
    // against an empty folder.
    notify(forms::notification::script_folder, 0, &folder);
    const std::string path = script::resolve_script_path(folder, name);
    return core::file_exists(path) ? path : "";
}

void CvenR::show_context_menu(Point point)
{
    window().set_focus();
    const bool editable = is_editable(), is_source = text_->style().is_source;
    const bool has_selection = !text_->editor.selection().empty();
    // Found before the menu is built, because both the caption and the state of the open_include
    // item depend on it.
    include_path_ = offers_includes_ ? included_script_at(point) : "";

    Cmenu menu;
    fill(menu, editing_entries);
    fill(menu.add_submenu(0, translate("Formato")), format_entries).enable_item(editable && !is_source);
    Cmenu& files = fill(menu.add_submenu(0, translate("Leer && Grabar")), file_entries);
    if (!offers_includes_)
        files.delete_item(command::open_include);
    else if (!include_path_.empty())
        files.find_command(command::open_include)->text += " '" + core::path_relative(include_path_) + "'";

    // In a source, copy and save_selection are enabled even with nothing selected; other texts
    // need a selection for them.
    const std::pair<int, bool> states[] = {
        {command::undo, editable && text_->editor.can_undo()},
        {command::cut, editable && has_selection},
        {command::copy, has_selection || is_source},
        {command::save_selection, has_selection || is_source},
        {command::paste, text_->can_paste()},
        {command::replace, editable},
        {command::insert_file, editable},
        {command::load, editable},
        {command::insert_object, editable && takes_objects(*this)},
        {command::open_include, !include_path_.empty()},
    };
    for (auto [item, is_enabled] : states)
        menu.enable_command(item, is_enabled);
    menu.track_popup(window(), window(), point);
}

} // namespace editor
