/*
 * Breaks one paragraph into lines within a column and works out where each line stands, how high
 * it is and how wide each character. All runs are measured first into text_ and the advances,
 * which share their indices. Then each line passes through fill, which finds its end, raise, which
 * finds its height and baseline, and align, which shares out the spare width. That order matters:
 * raise needs the end of the line, and align turns places in the column into final ones.
 */
#include "richtext/layout/lines.hpp"

#include "core/text/characters.hpp"

namespace richtext {

namespace {

using canvas::saturated;

constexpr int single_spacing = 240;
constexpr char32_t picture_code = U'\uFFFC';
constexpr char32_t word_joiner = U'\u2060';

bool is_shown_picture(const Run& run)
{
    return run.picture && !run.is_unseen();
}

constexpr bool may_break_after(char32_t character)
{
    return character == ' ' || character == '\t' || character == '-' || character == picture_code;
}

// Good for a single call of set, which moves the result out.
class LineBreaker {
public:
    LineBreaker(const Paragraph& paragraph, Place place, Column column, Measures& measures)
        : paragraph_(paragraph)
        , format_(paragraph.format)
        , place_(place)
        , measures_(measures)
        , right_(column.width - measures.pixels(format_.right_indent))
    {
        set_.column = column;
    }

    SetParagraph set()
    {
        measure_runs();
        Length y = std::max(0, measures_.pixels(format_.space_before));
        int first = 0;
        do {
            Line line{.first = first, .left = indent(first), .top = y};
            const bool is_wrapped = fill(line);
            raise(line);
            align(line, is_wrapped);
            set_.lines.push_back(line);
            y = line.bottom();
            first = line.end;
        } while (first < length() || (first > set_.lines.back().first && text_[first - 1] == line_break));
        set_.height = y + std::max(0, measures_.pixels(format_.space_after));
        find_first_bytes();
        return std::move(set_);
    }

private:
    struct MeasuredRun {
        int end;
        int ascent;
        int descent;
    };

    int length() const { return static_cast<int>(text_.size()); }

    void measure_runs()
    {
        std::size_t bytes = 0;
        for (const Run& run : paragraph_.runs)
            bytes += run.text.size();
        text_.reserve(bytes);
        set_.advances.reserve(bytes);
        runs_.reserve(paragraph_.runs.size());
        for (const Run& run : paragraph_.runs) {
            MeasuredFont& font = measures_.font(run.format);
            const canvas::FontMetrics& metrics = font.metrics();
            int ascent = metrics.ascent + metrics.external_leading, descent = metrics.descent;
            if (is_shown_picture(run)) {
                // A picture may be as wide as the first line has room for, and at least one pixel;
                // without wrapping there is no limit.
                const int room = measures_.options().wraps ? std::max(1, right_ - indent(0)) : INT32_MAX;
                const canvas::Size size = measures_.picture_size(run.picture, room);
                text_ += picture_code;
                set_.advances.push_back(size.width);
                // A picture stands on the baseline with its whole height.
                ascent = size.height;
                descent = 0;
            } else if (run.picture) {
                // An unseen picture still takes one character, without width, so positions do not
                // depend on whether it is shown.
                text_ += word_joiner;
                set_.advances.push_back(0);
            } else if (run.format.capitals) {
                font.measure(core::str_upper(run.text), text_, set_.advances);
            } else {
                font.measure(run.text, text_, set_.advances);
            }
            // A raised run reaches higher and less deep: with an offset of 4, an ascent of 12 and
            // a descent of 3 become 16 and -1.
            const int offset = measures_.pixels(run.format.offset);
            runs_.push_back({length(), ascent + offset, descent - offset});
        }
    }

    void find_first_bytes()
    {
        if (set_.lines.size() == 1)
            return;
        // Counted in the paragraph's own text, because text_ may hold capitals in place of what
        // was written. Both must have the same number of characters.
        const std::string text = paragraph_.text();
        std::size_t byte = 0;
        int character = 0;
        for (Line& line : set_.lines) {
            for (; character < line.first; ++character)
                core::next_character(text, byte);
            line.first_byte = byte;
        }
    }

    int indent(int first) const
    {
        const int left = std::max(0, measures_.pixels(format_.left_indent));
        if (first > 0)
            return left;
        const int start = std::max(0, measures_.pixels(format_.left_indent + format_.first_line_indent));
        if (!format_.bullet)
            return start;
        const canvas::Font& font = measures_.font(paragraph_.runs.front().format).font();
        // The text starts at the left indent unless the bullet needs more: from a start of 0 with
        // a bullet 6 wide, an indent of 20 stays 20, but one of 10 becomes 12.
        return std::max(left, start + 2 * canvas::text_width(font, bullet_text));
    }

    // Finds where the line ends, and answers whether that is for want of room.
    bool fill(Line& line)
    {
        if (line.first < length() && text_[line.first] == page_break) {
            fill_with_page_break(line);
            return false;
        }
        const Length limit = measures_.options().wraps ? right_ : INT64_MAX;
        Length x = line.left;
        int last_break = line.first;
        for (line.end = line.first; line.end < length() && text_[line.end] != page_break;) {
            const char32_t character = text_[line.end];
            int& advance = set_.advances[line.end];
            // The width of a tab depends on where it stands, so it is worked out anew if the tab
            // moves to the next line.
            if (character == '\t')
                advance = tab_advance(line.end, x);
            // Blanks may hang over the edge, and characters without width stay with the one
            // before. The first character is taken even if it is too wide, or the line would not
            // advance.
            if (x + advance > limit && advance > 0 && character != ' ' && line.end > line.first) {
                // With room for 50 and characters 10 wide, "ab cdef" overflows at the e and goes
                // back to the break behind the blank. Without such a break, or before a picture,
                // the line ends right here.
                if (last_break > line.first && character != picture_code)
                    line.end = last_break;
                return true;
            }
            x += advance;
            ++line.end;
            if (character == line_break)
                break;
            if (may_break_after(character))
                last_break = line.end;
        }
        return false;
    }

    void fill_with_page_break(Line& line)
    {
        const PageBreaks mode = measures_.options().page_breaks;
        const bool is_first = place_ == Place::start_of_document && line.first == 0;
        const bool is_shown = mode == PageBreaks::marked || (mode == PageBreaks::obeyed && is_first);
        line.end = line.first + 1;
        line.kind = is_shown ? Line::Kind::marker : Line::Kind::page_break;
        if (is_shown)
            set_.advances[line.first] = canvas::text_width(
                measures_.font(paragraph_.runs[run_of(line.first)].format).font(), page_marker);
    }

    // Lines come in their order, so the search goes on from where it was.
    std::size_t run_of(int character)
    {
        // The last run also answers for the end of the text, where an empty last line begins.
        while (run_ + 1 < runs_.size() && runs_[run_].end <= character)
            ++run_;
        return run_;
    }

    int tab_advance(int tab, Length x) const
    {
        const Tab* stop = tab_stop_after(x, format_, measures_);
        if (!stop) {
            // Default stops are steps from the column's left: with a step of 48, a tab at 100
            // takes 44 and ends at 144. Before the left indent, that indent is the stop.
            const int step = std::max(1, measures_.pixels(measures_.options().tab_width));
            const int hanging = measures_.pixels(format_.left_indent);
            return saturated(x < hanging ? hanging - x : step - x % step);
        }
        Length following = 0;
        // Measures the text that must stand left of the stop, or half left of it when centred. It
        // ends at the next control character, such as a tab, and for a decimal stop at the comma.
        for (int index = tab + 1; stop->kind != Tab::Kind::left && index < length(); ++index) {
            const char32_t character = text_[index];
            if (character < ' ' || (stop->kind == Tab::Kind::decimal && character == ','))
                break;
            following += set_.advances[index];
        }
        Length target = measures_.pixels(stop->position);
        if (measures_.options().wraps)
            target = std::min<Length>(target, right_);
        // For a stop at 200, a tab at 50 and 60 pixels of text, the tab takes 120 when centred and
        // 90 when right or decimal. Text too wide for that follows with no gap.
        return saturated(
            std::max<Length>(0, target - x - following / (stop->kind == Tab::Kind::centre ? 2 : 1)));
    }

    void raise(Line& line)
    {
        // A page break that is not shown keeps its height of 0 and takes no room on the page.
        if (line.kind == Line::Kind::page_break)
            return;
        int descent = 0;
        bool has_picture = false;
        for (std::size_t run = run_of(line.first); run < runs_.size(); ++run) {
            line.ascent = std::max(line.ascent, runs_[run].ascent);
            descent = std::max(descent, runs_[run].descent);
            has_picture |= is_shown_picture(paragraph_.runs[run]);
            if (runs_[run].end >= line.end)
                break;
        }
        const int natural = line.ascent + descent;
        const int spacing = format_.line_spacing;
        // Multiples count in 240ths: a natural height of 20 with a spacing of 360 gives 30. A
        // negative spacing is an exact height, and any other a minimum. Lines with a picture are
        // not made lower than it needs.
        if (spacing > 0 && format_.spacing_is_multiple && !has_picture)
            line.height = saturated(Length{natural} * spacing / single_spacing);
        else if (spacing < 0 && !has_picture)
            line.height = measures_.pixels(-spacing);
        else
            line.height = std::max(natural, format_.spacing_is_multiple ? 0 : measures_.pixels(spacing));
        line.height = std::max(1, line.height);
        // Extra height goes above the text. With an ascent of 15 and a descent of 5, a height of
        // 30 puts the baseline at 25, while a height of 16 shrinks the ascent in proportion, to
        // 12.
        line.ascent = line.height < natural ? saturated(Length{line.ascent} * line.height / natural)
                                            : line.height - descent;
    }

    void align(Line& line, bool is_wrapped)
    {
        int end = line.end;
        while (end > line.first && (text_[end - 1] == ' ' || text_[end - 1] == line_break))
            --end;
        Length width = 0;
        for (int index = line.first; index < end; ++index)
            width += set_.advances[index];
        // Zero for a line that is too wide, which therefore stays at its left indent.
        const int spare = saturated(std::max<Length>(0, right_ - line.left - width));
        if (format_.alignment == Alignment::centre)
            line.left += spare / 2;
        else if (format_.alignment == Alignment::right)
            line.left += spare;
        else if (format_.alignment == Alignment::justified && is_wrapped)
            width += justify(line.first, end, spare);
        line.width = saturated(width);
        line.left += set_.column.left;
    }

    // The blanks behind the last tab share the room. Answers how much they took.
    int justify(int first, int end, int spare)
    {
        const std::u32string_view text = std::u32string_view{text_}.substr(first, end - first);
        // Without a tab rfind gives npos, and adding one wraps to 0, the start of the line.
        const std::size_t start = text.rfind('\t') + 1;
        auto blanks = static_cast<int>(std::ranges::count(text.substr(start), ' '));
        int left = spare;
        for (std::size_t index = start; blanks > 0; ++index) {
            if (text[index] == ' ') {
                // Dividing what is left each time loses no pixel: 10 among three blanks become 3,
                // 3 and 4.
                const int share = left / blanks--;
                set_.advances[first + index] += share;
                left -= share;
            }
        }
        return spare - left;
    }

    const Paragraph& paragraph_;
    const ParagraphFormat& format_;
    const Place place_;
    Measures& measures_;
    const int right_; // from the left of the column, as are all places until a line is aligned
    std::u32string text_;
    std::vector<MeasuredRun> runs_;
    // Only moves forward, so run_of must not be asked for an earlier character than before.
    std::size_t run_ = 0;
    SetParagraph set_;
};

} // namespace

const Tab* tab_stop_after(Length x, const ParagraphFormat& format, const Measures& measures)
{
    const int hanging = measures.pixels(format.left_indent);
    // Takes the first stop behind x, so the stops must be in ascending order. A left indent in
    // between comes first: with an indent of 40 and a stop at 100, a tab at 10 gets null and goes
    // to 40, and one at 40 goes to 100.
    for (const Tab& tab : format.tabs)
        if (int position = measures.pixels(tab.position); position > x)
            return x < hanging && hanging < position ? nullptr : &tab;
    return nullptr;
}

SetParagraph set_paragraph(const Paragraph& paragraph, Place place, Column column, Measures& measures)
{
    return LineBreaker{paragraph, place, column, measures}.set();
}

} // namespace richtext
