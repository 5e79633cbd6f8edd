#include "richtext/editor.hpp"

#include "core/text/collation.hpp"

namespace richtext {

namespace {

constexpr std::string_view sign_faces[] = {"Symbol", "Webdings", "Wingdings", "Wingdings 2", "Wingdings 3"};

bool is_of_signs(std::string_view face)
{
    return std::ranges::any_of(sign_faces, [&](auto signs) { return core::same_in_any_case(face, signs); });
}

int indent_of(int twips)
{
    return std::clamp(twips, 0, longest_length);
}

} // namespace

CharacterFormat RichEditor::character_format() const
{
    if (next_format_)
        return *next_format_;
    const Position from = selection().from;
    const int before = anchor_ == caret_ ? past_unseen(from, -1).character - 1 : -1;
    return document_.paragraphs[from.paragraph].format_at(before >= 0 ? before
                                                                      : past_unseen(from, 1).character);
}

// Text that is written behind a sign is none: other word processors would show "mm" as "μμ".
CharacterFormat RichEditor::typed_format() const
{
    CharacterFormat format = character_format();
    const Paragraph& paragraph = document_.paragraphs[selection().from.paragraph];
    if (next_format_ || is_typing_ || paragraph.empty() || !is_of_signs(format.face))
        return format;
    const auto text =
        std::ranges::find_if(paragraph.runs, [](const Run& run) { return !is_of_signs(run.format.face); });
    format.face = text == paragraph.runs.end() ? CharacterFormat{}.face : text->format.face;
    return format;
}

const ParagraphFormat& RichEditor::paragraph_format() const
{
    return document_.paragraphs[selection().from.paragraph].format;
}

std::vector<Paragraph> RichEditor::paragraphs_of(Range range) const
{
    const auto all = document_.paragraphs.begin();
    return {all + range.from.paragraph, all + range.to.paragraph + 1};
}

void RichEditor::change_characters(const std::function<void(CharacterFormat&)>& change)
{
    Range range = selection();
    if (Range word = word_at(caret_); range.empty() && word.from < caret_ && caret_ < word.to)
        range = word;
    if (range.empty() && !document_.paragraphs[caret_.paragraph].empty()) {
        next_format_ = typed_format();
        return change(*next_format_);
    }
    std::vector<Paragraph> paragraphs = paragraphs_of(range);
    for (Paragraph& paragraph : paragraphs) {
        if (paragraph.empty()) { // what is typed there follows its only run
            change(paragraph.runs.front().format);
            continue;
        }
        const int first = &paragraph == &paragraphs.front() ? range.from.character : 0;
        const int end = &paragraph == &paragraphs.back() ? range.to.character : INT32_MAX;
        const Paragraph old{std::exchange(paragraph.runs, {Run{}})};
        Paragraph inside{{{"", old.format_at(first)}}};
        inside.append(old, first, end);
        paragraph.append(old, 0, first);
        for (Run& run : inside.runs) {
            change(run.format);
            paragraph.append(run);
        }
        paragraph.append(old, end, INT32_MAX);
    }
    const int count = static_cast<int>(paragraphs.size());
    edit(range.from.paragraph, count, std::move(paragraphs));
}

void RichEditor::change_paragraphs(const std::function<void(ParagraphFormat&)>& change)
{
    Range range = selection();
    if (range.to.character == 0 && range.to.paragraph > range.from.paragraph)
        --range.to.paragraph; // nothing of it is selected
    std::vector<Paragraph> paragraphs = paragraphs_of(range);
    for (Paragraph& paragraph : paragraphs)
        change(paragraph.format);
    const int count = static_cast<int>(paragraphs.size());
    edit(range.from.paragraph, count, std::move(paragraphs));
}

void RichEditor::toggle_char_effect(bool CharacterFormat::*effect)
{
    const bool wanted = !(character_format().*effect);
    change_characters([&](CharacterFormat& format) { format.*effect = wanted; });
}

void RichEditor::toggle_char_offset(int offset)
{
    const int wanted = character_format().offset == 0 ? offset : 0;
    change_characters([&](CharacterFormat& format) { format.offset = wanted; });
}

void RichEditor::toggle_para_bullets(int indent)
{
    const bool wanted = !paragraph_format().bullet;
    change_paragraphs([&](ParagraphFormat& format) {
        const int start = format.left_indent + format.first_line_indent;
        format.bullet = wanted;
        format.first_line_indent = wanted ? -indent : 0;
        format.left_indent = indent_of(start - format.first_line_indent);
    });
}

void RichEditor::shift_first_line(int amount)
{
    change_paragraphs([&](ParagraphFormat& format) {
        format.first_line_indent =
            indent_of(format.left_indent + format.first_line_indent + amount) - format.left_indent;
    });
}

void RichEditor::shift_paragraph(int amount)
{
    change_paragraphs([&](ParagraphFormat& format) {
        format.left_indent = indent_of(std::max(format.left_indent + amount, -format.first_line_indent));
    });
}

} // namespace richtext
