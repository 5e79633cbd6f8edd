#include "core/text/wildcards.hpp"

#include "core/text/characters.hpp"

#include <vector>

namespace core {

namespace {

bool is_in_set(char32_t character, std::string_view set)
{
    for (std::size_t position = 0; position < set.size();) {
        char32_t first = next_character(set, position);
        char32_t last = first;
        if (position + 1 < set.size() && set[position] == '-')
            last = next_character(set, ++position);
        if (first <= character && character <= last)
            return true;
    }
    return false;
}

// Matches one text. After a star, a mismatch tries again one character further on; only the last
// star matters, since whatever an earlier one could take, the last one can take too.
class WildcardMatcher {
public:
    WildcardMatcher(std::string_view text, std::string_view pattern)
        : text_(text)
        , pattern_(pattern)
    {
    }

    bool match()
    {
        while (true) {
            if (at_star()) {
                if (pattern_at_ == pattern_.size()) {
                    stars.back() = text_.substr(star_text_);
                    return true;
                }
            } else if (pattern_at_ == pattern_.size() && text_at_ == text_.size()) {
                return true;
            } else if (text_at_ == text_.size()) {
                return false;
            } else if (pattern_at_ == pattern_.size() || !match_step()) {
                if (stars.empty())
                    return false;
                retry();
            }
        }
    }

    // What the wildcards took, in the order of the pattern.
    std::vector<std::string_view> stars;
    std::vector<std::string_view> marks;

private:
    bool at_star()
    {
        if (pattern_at_ == pattern_.size() || pattern_[pattern_at_] != '*')
            return false;
        star_pattern_ = ++pattern_at_;
        star_text_ = retry_text_ = text_at_;
        star_marks_ = marks.size();
        stars.emplace_back();
        return true;
    }

    void retry()
    {
        next_character(text_, retry_text_);
        text_at_ = retry_text_;
        pattern_at_ = star_pattern_;
        marks.resize(star_marks_);
        stars.back() = text_.substr(star_text_, retry_text_ - star_text_);
    }

    bool match_step()
    {
        char kind = pattern_[pattern_at_];
        if (kind == '[' || kind == '{')
            return match_set(kind == '[' ? ']' : '}');
        std::size_t start = text_at_;
        char32_t character = next_character(text_, text_at_);
        if (kind == '?')
            marks.push_back(text_.substr(start, text_at_ - start));
        return next_character(pattern_, pattern_at_) == character || kind == '?';
    }

    bool match_set(char closing)
    {
        std::size_t end = pattern_.find(closing, pattern_at_);
        if (end == pattern_.npos)
            return false;
        std::string_view set = pattern_.substr(pattern_at_ + 1, end - pattern_at_ - 1);
        bool wanted = !set.starts_with('!');
        set.remove_prefix(wanted ? 0 : 1);

        std::size_t next = text_at_;
        bool belongs = is_in_set(next_character(text_, next), set) == wanted;
        if (closing == ']') {
            text_at_ = next;
            pattern_at_ = end + 1;
            return belongs;
        }
        if (belongs)
            text_at_ = next; // and the run goes on; a text that ends in it does not match
        else
            pattern_at_ = end + 1;
        return true;
    }

    std::string_view text_;
    std::string_view pattern_;
    std::size_t text_at_ = 0;
    std::size_t pattern_at_ = 0;
    std::size_t star_text_ = 0; // where the last star began,
    std::size_t star_pattern_ = 0;
    std::size_t star_marks_ = 0;
    std::size_t retry_text_ = 0; // and where it ends for now
};

} // namespace

int wildcard_compare(std::string_view text, std::string_view pattern)
{
    int matched = 0;
    while (pattern.starts_with('!')) {
        pattern.remove_prefix(1);
        matched = !matched;
    }
    return WildcardMatcher(text, pattern).match() ? matched : !matched;
}

std::optional<std::string> wildcard_substitute(std::string_view pattern, std::string_view replacement,
                                               std::string_view text)
{
    if (wildcard_compare(text, pattern) != 0)
        return std::nullopt;
    WildcardMatcher matcher(text, pattern);
    matcher.match();
    std::string result;
    std::size_t star = 0;
    std::size_t mark = 0;
    for (char c : replacement) {
        if (c == '*')
            result += star < matcher.stars.size() ? matcher.stars[star++] : "";
        else if (c == '?')
            result += mark < matcher.marks.size() ? matcher.marks[mark++] : "";
        else
            result += c;
    }
    return result;
}

} // namespace core
