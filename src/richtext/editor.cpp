#include "richtext/editor.hpp"

#include "core/text/characters.hpp"
#include "richtext/editing/fragments.hpp"

namespace richtext {

std::size_t size_of(std::span<const Paragraph> paragraphs)
{
    std::size_t size = paragraphs.size();
    for (const Paragraph& paragraph : paragraphs)
        for (const Run& run : paragraph.runs)
            size += run.text.size();
    return size;
}

RichEditor::RichEditor(const LayoutOptions& options)
    : layout_(document_, options)
    , size_(size_of(document_.paragraphs))
{
}

void RichEditor::set_document(RichDocument document)
{
    document_ = std::move(document);
    size_ = size_of(document_.paragraphs);
    layout_.reset(LayoutOptions{layout_.options()});
    set_syntax(syntax_);
    history_.clear();
    undone_.clear();
    select({}, {});
    modified = false;
}

void RichEditor::set_options(const LayoutOptions& options)
{
    if (options != layout_.options())
        layout_.reset(options);
}

void RichEditor::set_syntax(const Syntax* syntax)
{
    syntax_ = syntax;
    highlighter_.reset();
    if (syntax)
        highlighter_.emplace(document_, *syntax);
}

// Every change of the document comes through here. Answers the paragraphs that went.
std::vector<Paragraph> RichEditor::splice(int first, int count, std::vector<Paragraph> paragraphs)
{
    const Change change{first, count, static_cast<int>(paragraphs.size())};
    const auto start = std::make_move_iterator(document_.paragraphs.begin() + first);
    std::vector<Paragraph> removed{start, start + count};
    size_ = size_ + size_of(paragraphs) - size_of(removed);
    make_room(document_.paragraphs, change);
    std::ranges::move(paragraphs, document_.paragraphs.begin() + first);

    if (highlighter_)
        highlighter_->changed(change);
    layout_.changed(change);
    modified = true;
    is_typing_ = false;
    ++edits_;
    return removed;
}

void RichEditor::edit(int first, int count, std::vector<Paragraph> paragraphs)
{
    const Change change{first, count, static_cast<int>(paragraphs.size())};
    history_.push_back({change, splice(first, count, std::move(paragraphs)), anchor_, caret_});
    undone_.clear();
}

void RichEditor::undo()
{
    take_back(history_, undone_);
}

void RichEditor::redo()
{
    take_back(undone_, history_);
}

// Taking an edit back is an edit too, which can be taken back.
void RichEditor::take_back(std::vector<Edit>& edits, std::vector<Edit>& taken_back)
{
    if (edits.empty())
        return;
    Edit last = std::move(edits.back());
    edits.pop_back();
    const Change back{last.change.first, last.change.added, last.change.removed};
    taken_back.push_back({back, splice(back.first, back.removed, std::move(last.removed)), anchor_, caret_});
    select(last.anchor, last.caret);
}

void RichEditor::replace(Range range, std::vector<Paragraph> fragment)
{
    if (range.empty() && fragment.size() == 1 && fragment.front().empty())
        return;
    auto [paragraphs, end] = replacement_of(document_, range, std::move(fragment));
    edit(range.from.paragraph, range.to.paragraph - range.from.paragraph + 1, std::move(paragraphs));
    select(end, end);
}

RichDocument RichEditor::selected() const
{
    return fragment_of(document_, selection());
}

void RichEditor::replace_selection(RichDocument fragment)
{
    replace(selection(), std::move(fragment.paragraphs));
}

void RichEditor::insert_text(std::string_view text)
{
    RichDocument fragment = plain_document(text, typed_format());
    for (Paragraph& paragraph : fragment.paragraphs)
        paragraph.format = paragraph_format();
    replace_selection(std::move(fragment));
}

void RichEditor::type(char32_t character)
{
    if (character == '\r')
        return insert_text("\r");
    const bool goes_on = is_typing_;
    Run typed{{}, typed_format()};
    core::append_character(typed.text, character);
    const bool stays_in_paragraph = anchor_.paragraph == caret_.paragraph;
    replace(selection(), {{.runs = {std::move(typed)}, .format = paragraph_format()}});
    if (goes_on)
        history_.pop_back(); // the edit before it brings the same paragraph back
    is_typing_ = stays_in_paragraph;
}

// A footnote or a hidden text stays: nobody means to erase what he does not see, unless it lies in a
// selection.
void RichEditor::erase(Range range, const CharacterFormat& format)
{
    Paragraph kept{{{"", format}}, paragraph_format()};
    for (const Paragraph& paragraph : fragment_of(document_, range).paragraphs)
        for (const Run& run : paragraph.runs)
            if (anchor_ == caret_ && run.is_unseen())
                kept.append(run);
    replace(range, {std::move(kept)});
}

// Who corrects the signs that he is typing goes on with signs.
void RichEditor::erase_before(Step step)
{
    const CharacterFormat format = character_format();
    const bool goes_on = is_typing_ || next_format_;
    const Position end = past_unseen(caret_, -1);
    erase(anchor_ == caret_ ? Range{before(end, step), end} : selection(), format);
    if (goes_on && character_format() == format)
        next_format_ = format;
}

void RichEditor::erase_after(Step step)
{
    const Position start = past_unseen(caret_, 1);
    erase(anchor_ == caret_ ? Range{start, after(start, step)} : selection(), character_format());
}

} // namespace richtext
