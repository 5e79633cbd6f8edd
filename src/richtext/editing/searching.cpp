#include "core/text/characters.hpp"
#include "richtext/editing/words.hpp"
#include "richtext/editor.hpp"

namespace richtext {

namespace {

class Finder {
public:
    explicit Finder(const Search& search)
        : search_(search)
        , wanted_(comparable(search.text))
    {
    }

    int length() const { return static_cast<int>(wanted_.size()); }

    // Where the matches in a paragraph begin.
    std::vector<int> matches(const Paragraph& paragraph, std::size_t from) const
    {
        const std::u32string text = comparable(paragraph.text());
        auto is_in_word = [&](std::size_t at) { return at < text.size() && is_word_character(text[at]); };
        std::vector<int> starts;
        while (!wanted_.empty() && (from = text.find(wanted_, from)) != text.npos) {
            const bool counts =
                !search_.whole_words || (!is_in_word(from - 1) && !is_in_word(from + length()));
            if (counts)
                starts.push_back(static_cast<int>(from));
            from += counts ? length() : 1;
        }
        return starts;
    }

private:
    std::u32string comparable(std::string_view text) const
    {
        return characters_of(search_.matches_case ? text : core::str_lower(text));
    }

    const Search& search_;
    const std::u32string wanted_;
};

} // namespace

std::optional<Range> RichEditor::find(const Search& search, Position from) const
{
    const Finder finder{search};
    for (; from.paragraph < document_.count(); from = {from.paragraph + 1, 0})
        if (auto starts = finder.matches(document_.paragraphs[from.paragraph], from.character);
            !starts.empty())
            return Range{{from.paragraph, starts.front()},
                         {from.paragraph, starts.front() + finder.length()}};
    return std::nullopt;
}

int RichEditor::replace_all(const Search& search, std::string_view replacement, Position from)
{
    const Finder finder{search};
    std::vector<Paragraph> paragraphs = paragraphs_of({from, document_.end()});
    int replaced = 0;
    Position last;
    for (int index = 0; index < std::ssize(paragraphs); ++index) {
        Paragraph& paragraph = paragraphs[index];
        const std::vector<int> starts = finder.matches(paragraph, index == 0 ? from.character : 0);
        if (starts.empty())
            continue;
        const Paragraph old{std::exchange(paragraph.runs, {Run{}})};
        int done = 0;
        for (int start : starts) {
            paragraph.append(old, done, start);
            paragraph.append(replacement, old.format_at(start));
            done = start + finder.length();
        }
        last = {from.paragraph + index, paragraph.length()};
        paragraph.append(old, done, INT32_MAX);
        replaced += static_cast<int>(starts.size());
    }
    if (replaced > 0) {
        const int count = last.paragraph - from.paragraph + 1;
        paragraphs.resize(count);
        edit(from.paragraph, count, std::move(paragraphs));
        select(last, last);
    }
    return replaced;
}

} // namespace richtext
