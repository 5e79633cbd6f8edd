#include "core/text/characters.hpp"
#include "drawing/text_measures.hpp"

namespace drawing {

using namespace core;

namespace {

bool is_vowel(char32_t character)
{
    return std::u32string_view{U"AEIOU"}.find(base_character(character)) != std::u32string_view::npos;
}

// Two consonants that begin a syllable together.
bool stay_together(char32_t first, char32_t second)
{
    constexpr std::u32string_view pairs = U"CH BL CL FL GL KL LL PL BR CR DR FR GR KR PR RR TR ";
    const char32_t pair[] = {upper_character(first), upper_character(second), ' '};
    return pairs.find(pair, 0, 3) != pairs.npos;
}

// Only blanks and line feeds separate words, and no line ends in a blank.
std::string normalised(std::string_view text)
{
    std::string result;
    auto drop_blanks = [&] { result.erase(result.find_last_not_of(' ') + 1); };
    for (char c : text) {
        if (c == '\n')
            drop_blanks();
        result += c == '\t' || c == '\r' || c == '\x1A' ? ' ' : c;
    }
    drop_blanks();
    return result;
}

class Wrapper {
public:
    Wrapper(const Cdibdc* context, Wrapping mode, int width, int asked_line)
        : context_(context)
        , mode_(mode)
        , asked_line_(asked_line)
        , is_limited_(width != 0)
        , room_(mode == Wrapping::one_line ? width - 3 * measure(".") : width)
    {
    }

    WrappedText wrap(std::string_view given)
    {
        const std::string text = normalised(given);
        for (std::string_view rest = text; !rest.empty();) {
            // A segment is a word with the blanks before it.
            std::string_view segment = rest.substr(0, rest.find_first_of(" \n", rest.find_first_not_of(' ')));
            bool overflows = is_limited_ && used_ + measure(segment) > room_;
            if (mode_ == Wrapping::one_line && (overflows || segment.empty())) {
                cut(segment, given);
                break;
            }
            if (segment.empty()) {
                end_line();
                rest.remove_prefix(1);
            } else if (overflows && used_ > 0) {
                rest.remove_prefix(mode_ == Wrapping::with_hyphens ? hyphenate(segment) : 0);
                rest.remove_prefix(rest.find_first_not_of(' '));
                end_line();
            } else {
                append(segment);
                rest.remove_prefix(segment.size());
            }
        }
        count_line();
        if (asked_line_ < 1 || result_.lines < asked_line_)
            result_.position = static_cast<int>(character_count(result_.text));
        return std::move(result_);
    }

private:
    std::int64_t measure(std::string_view text) const
    {
        return context_ ? text_extent(*context_, text).width : character_count(text);
    }

    void append(std::string_view text)
    {
        result_.text += text;
        used_ += measure(text);
    }

    void count_line()
    {
        result_.widest = std::max(result_.widest, canvas::saturated(used_));
        used_ = 0;
        if (++result_.lines == asked_line_)
            result_.position = static_cast<int>(character_count(result_.text));
    }

    void end_line()
    {
        result_.text += "\r\n";
        count_line();
    }

    // Appends as many syllables as fit, with a hyphen; answers how many bytes of the segment they are.
    std::size_t hyphenate(std::string_view segment)
    {
        const std::size_t start = std::min(segment.find_first_not_of(' '), segment.size());
        std::u32string word;
        for (std::size_t position = start; position < segment.size();)
            word += next_character(segment, position);
        if (!is_all_letters(word))
            return 0;
        std::size_t taken = 0;
        std::int64_t width = used_ + measure(segment.substr(0, start)) + measure("-");
        for (std::size_t split = 1, position = start; split + 2 <= word.size(); ++split) {
            std::size_t before = position;
            next_character(segment, position);
            if ((width += measure(segment.substr(before, position - before))) > room_)
                break;
            if (split >= 2 && can_hyphenate_at(word, split))
                taken = position;
        }
        if (taken > 0)
            append(std::string{segment.substr(0, taken)} + "-");
        return taken;
    }

    // The end of the one line: a first word that is too long still shows its beginning.
    void cut(std::string_view segment, std::string_view given)
    {
        if (result_.text.empty() && !segment.empty() && hyphenate(segment) == 0) {
            for (std::size_t position = 0, before = 0; position < given.size(); before = position) {
                next_character(given, position);
                std::string_view character = given.substr(before, position - before);
                if (used_ + measure(character) > room_)
                    break;
                append(character);
            }
        }
        append("...");
    }

    const Cdibdc* context_;
    Wrapping mode_;
    int asked_line_;
    bool is_limited_;
    std::int64_t room_;
    std::int64_t used_ = 0;
    WrappedText result_;
};

} // namespace

WrappedText wrap_text(const Cdibdc* context, Wrapping mode, std::string_view text, int width, int line)
{
    return text.empty() ? WrappedText{} : Wrapper{context, mode, width, line}.wrap(text);
}

bool can_hyphenate_at(std::u32string_view word, std::size_t position)
{
    if (position == 0 || position + 1 >= word.size() || is_vowel(word[position]))
        return false;
    char32_t before = word[position - 1], here = word[position], next = word[position + 1];
    if (!is_vowel(next))
        return stay_together(here, next);
    return is_vowel(before) || !stay_together(before, here);
}

bool is_all_letters(std::u32string_view word)
{
    return std::ranges::all_of(word, [](char32_t c) { return lower_character(c) != upper_character(c); });
}

} // namespace drawing
