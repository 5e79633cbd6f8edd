#include "grid/list/columns.hpp"

#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/tokens.hpp"
#include "core/translation/translation.hpp"
#include "forms/control.hpp"
#include "forms/layout/options.hpp"
#include "grid/definition_text.hpp"

#include <algorithm>

namespace grid {

namespace {

using core::text_printf;

struct WidthMarks {
    bool hidden = false;
    bool editable = true;
    int expansion = 0; // of its field: 1 to several lines, 2 to rich text
    bool secret = false;
    std::string field_options;
    int width = 0;
};

WidthMarks read_width(std::string text)
{
    WidthMarks marks;
    marks.hidden = take_mark(text, hidden_mark);
    marks.expansion = take_mark(text, ">") ? 1 : 0;
    marks.editable = !take_mark(text, "-");
    marks.secret = take_mark(text, "K") || take_mark(text, "k");
    if (take_mark(text, "L") || take_mark(text, "l"))
        marks.field_options += "L1";
    if (take_mark(text, "R") || take_mark(text, "r"))
        marks.expansion = 2;
    if (take_mark(text, "J"))
        marks.field_options += "J1";
    marks.width = std::clamp(core::text_to_int_plain(text), 0, Headings::widest);
    return marks;
}

constexpr forms::OptionLetter editor_letters[] = {
    {'b', 0, 1, 0, 2, "a button in place of the field: 1 with a picture, 2 with a caption"},
    {'j', 0, 1, 0, 2, "caption of that at the left 0, centred 1, at the right 2"},
    {'e', 0, 1, 0, 2, "it is as wide as its caption"},
    {'c', 0, 0, 0, 255, "most characters of the field"},
    {'i', 0, 1, 0, 1, "the field can only be read"},
};

int option(std::string_view letters, char letter)
{
    return forms::OptionReader{editor_letters, letters}(letter);
}

EditorKind editor_kind(const WidthMarks& marks, std::string_view letters, bool has_items)
{
    int button = option(letters, 'b');
    if (!marks.editable && letters.starts_with('S'))
        return EditorKind::separator;
    if (!marks.editable)
        return button != 0 ? EditorKind::image_button : EditorKind::none;
    if (has_items)
        return EditorKind::choice;
    return button == 2   ? EditorKind::captioned_button
           : button == 1 ? EditorKind::image_button
                         : EditorKind::field;
}

std::string field_code(const GridColumn& column, const WidthMarks& marks)
{
    std::string code = (column.secret ? "EV1k1" : "EV1") + marks.field_options;
    if (marks.expansion != 0)
        code += text_printf("x%d", marks.expansion);
    if (column.most_characters != 0)
        code += text_printf("c%d", column.most_characters);
    return column.read_only ? code + "a0" : code;
}

std::string editor_item(const GridColumn& column, EditorKind kind, const WidthMarks& marks,
                        std::string_view letters, std::string_view items)
{
    std::string button_options = text_printf("f0j%de%d", option(letters, 'j'), option(letters, 'e'));
    switch (kind) {
    case EditorKind::choice:
        return "C," + forms::quote_caption(items);
    case EditorKind::captioned_button:
        return "Bb1" + button_options + "," + forms::quote_caption(editor_button_caption());
    case EditorKind::image_button:
        return "Bb3" + button_options + ",:'¡61ACAD'";
    case EditorKind::separator:
        return "Sb3";
    default:
        return field_code(column, marks);
    }
}

void add_column(ColumnLayout& layout, std::string_view specification, int id)
{
    std::size_t colon = core::str_find_char(specification, ':', core::CompareMode::exact, core::Skip::groups);
    bool has_items = colon != specification.npos;
    std::string items = has_items ? forms::caption_text(specification.substr(colon + 1)) : "";
    std::string_view parts = specification.substr(0, colon);

    GridColumn& column = layout.columns.emplace_back();
    std::string caption = next_part(parts);
    if (std::size_t bar = caption.rfind('|'); bar != caption.npos) {
        column.name = caption.substr(bar + 1);
        caption.resize(bar);
    }
    WidthMarks marks = read_width(next_part(parts));
    std::string letters = next_part(parts);
    int field = core::text_to_int_plain(next_part(parts));
    column.field = FieldId{field != 0 ? field : id};
    if (!items.empty())
        column.items.texts = core::split_to_list(items, '|');
    const ColumnEditor& editor = layout.editors.emplace_back(editor_kind(marks, letters, has_items));
    const bool is_field = editor.kind == EditorKind::field;
    column.secret = marks.secret;
    column.most_characters = is_field ? option(letters, 'c') : 0;
    column.read_only =
        !marks.editable || (is_field && column.most_characters == 0 && option(letters, 'i') != 0);
    if (editor.shown)
        layout.editor_items +=
            text_printf("%d:%s ", id, editor_item(column, editor.kind, marks, letters, items));

    HeaderColumn& heading = layout.headings.emplace_back();
    heading.set_caption_and_icon(caption);
    heading.initially_hidden = marks.hidden;
    heading.expandable = marks.expansion != 0;
    heading.weight = marks.width;
}

} // namespace

ColumnLayout::ColumnLayout(std::string_view text, int grid_id)
{
    for (int id = grid_id + 1; auto specification = core::str_token_quoted_trim(text, 0); ++id)
        add_column(*this, *specification, id);
}

std::string editor_button_caption()
{
    return core::translate("Modificar", "...");
}

forms::OptionLetters column_letters()
{
    return editor_letters;
}

} // namespace grid
