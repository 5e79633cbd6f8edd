#include "core/text/characters.hpp"
#include "richtext/editing/words.hpp"
#include "richtext/editor.hpp"

namespace richtext {

namespace {

// Where the caret may stop in a paragraph, from its start to its end.
std::vector<bool> stops_in(const Paragraph& paragraph, RichEditor::Step step)
{
    const std::string text = paragraph.text();
    if (step == RichEditor::Step::character)
        return canvas::caret_stops(text);
    const std::u32string characters = characters_of(text);
    std::vector<bool> stops(characters.size() + 1, true);
    for (std::size_t index = 1; index < characters.size(); ++index) {
        const char32_t previous = characters[index - 1], next = characters[index];
        stops[index] =
            next > ' ' && (previous <= ' ' || is_word_character(previous) != is_word_character(next));
    }
    return stops;
}

} // namespace

std::u32string characters_of(std::string_view text)
{
    std::u32string characters;
    for (std::size_t position = 0; position < text.size();)
        characters += core::next_character(text, position);
    return characters;
}

void RichEditor::select(Position anchor, Position caret)
{
    auto inside = [&](Position position) {
        position = std::clamp(position, {}, document_.end());
        position.character =
            std::clamp(position.character, 0, document_.paragraphs[position.paragraph].length());
        return position;
    };
    anchor_ = inside(anchor);
    caret_ = inside(caret);
    next_format_.reset();
    is_typing_ = false;
}

// Not out of the paragraph.
Position RichEditor::past_unseen(Position position, int direction) const
{
    const Paragraph& paragraph = document_.paragraphs[position.paragraph];
    const int edge = direction < 0 ? 0 : paragraph.length();
    while (position.character != edge && paragraph.run_at(position.character - (direction < 0)).is_unseen())
        position.character += direction;
    return position;
}

Position RichEditor::before(Position position, Step step) const
{
    auto [paragraph, character] = position;
    if (character == 0)
        return paragraph == 0 ? position
                              : Position{paragraph - 1, document_.paragraphs[paragraph - 1].length()};
    const std::vector<bool> stops = stops_in(document_.paragraphs[paragraph], step);
    while (--character > 0 && !stops[character]) {
    }
    return {paragraph, character};
}

Position RichEditor::after(Position position, Step step) const
{
    auto [paragraph, character] = position;
    const int length = document_.paragraphs[paragraph].length();
    if (character == length)
        return paragraph + 1 == document_.count() ? position : Position{paragraph + 1, 0};
    const std::vector<bool> stops = stops_in(document_.paragraphs[paragraph], step);
    while (++character < length && !stops[character]) {
    }
    return {paragraph, character};
}

Range RichEditor::word_at(Position position) const
{
    const std::u32string characters = characters_of(document_.paragraphs[position.paragraph].text());
    Range word{position, position};
    while (word.from.character > 0 && is_word_character(characters[word.from.character - 1]))
        --word.from.character;
    while (word.to.character < std::ssize(characters) && is_word_character(characters[word.to.character]))
        ++word.to.character;
    return word;
}

} // namespace richtext
