#include "richtext/editing/fragments.hpp"

namespace richtext {

namespace {

// With the format that it has there, even when it is empty.
Paragraph part_of(const Paragraph& source, int first, int end = INT32_MAX)
{
    Paragraph part{{{"", source.format_at(first)}}, source.format, source.row, source.ending};
    part.append(source, first, end);
    return part;
}

// Words take the ground along on which they can be read.
void join(Paragraph& front, const Paragraph& back)
{
    const std::optional<Colour>& ground = back.format.shading;
    const bool is_on_another = ground && ground != front.format.shading;
    for (Run run : back.runs) {
        if (is_on_another && !run.format.marker)
            run.format.marker = ground;
        if (!run.text.empty())
            front.append(run);
    }
    front.row = back.row;
    front.ending = back.ending;
}

// Out of a cell of its own row, which is counted on. White words take the ground of that cell along.
void move_into(Paragraph& paragraph, const Shared<TableRow>& row, std::size_t& cell)
{
    if (paragraph.row && !paragraph.format.shading && cell < paragraph.row->cells.size())
        for (Run& run : paragraph.runs)
            if (run.format.needs_ground())
                run.format.marker = paragraph.row->cells[cell].shading;
    cell = paragraph.ending == Ending::row ? 0 : cell + (paragraph.ending == Ending::cell);
    paragraph.row = row;
    paragraph.ending = Ending::paragraph;
}

// What is written in place of a table has no cell behind it.
void lose_white(Paragraph& paragraph)
{
    if (!paragraph.row && !paragraph.format.shading)
        for (Run& run : paragraph.runs)
            if (run.format.needs_ground())
                run.format.colour.reset();
}

bool begins_block(const RichDocument& document, int index)
{
    return index == 0 || !document.paragraphs[index - 1].row ||
           document.paragraphs[index - 1].ending == Ending::row;
}

// For each paragraph of a range, whether it stands in a row that the range holds only in part.
std::vector<bool> in_cut_rows(const RichDocument& document, Range range)
{
    const int first = range.from.paragraph, last = range.to.paragraph;
    std::vector<bool> is_cut(last - first + 1);
    auto mark = [&](int index) { is_cut[index - first] = document.paragraphs[index].row != nullptr; };
    if (range.from.character > 0 || !begins_block(document, first))
        for (int index = first; index <= last && (index == first || !begins_block(document, index)); ++index)
            mark(index);
    for (int index = last; index >= first && (index == last || !begins_block(document, index + 1)); --index)
        mark(index);
    return is_cut;
}

// What is left of a range's paragraphs without it. The first holds what stood before it, alone.
std::vector<Paragraph> remains_of(const RichDocument& document, Range range)
{
    const auto [from, to] = range;
    const std::vector<bool> is_cut = in_cut_rows(document, range);
    std::vector<Paragraph> remains{part_of(document.paragraphs[from.paragraph], 0, from.character)};
    bool keeps_edge = !is_cut.front() && !remains.front().empty(); // of the text before a table
    for (int index = from.paragraph; index < to.paragraph; ++index) {
        const Paragraph& paragraph = document.paragraphs[index];
        if (!is_cut[index - from.paragraph])
            continue;
        if (std::exchange(keeps_edge, false))
            remains.push_back(part_of(paragraph, 0, 0));
        if (paragraph.ending != Ending::paragraph) {
            join(remains.back(), part_of(paragraph, 0, 0));
            remains.push_back(part_of(document.paragraphs[index + 1], 0, 0));
        }
    }
    if (keeps_edge && is_cut.back())
        remains.push_back(part_of(document.paragraphs[to.paragraph], 0, 0));
    const Paragraph& last = document.paragraphs[to.paragraph];
    remains.back().row = last.row;
    remains.back().ending = last.ending;
    return remains;
}

} // namespace

RichDocument fragment_of(const RichDocument& document, Range range)
{
    const auto [from, to] = range;
    const std::vector<bool> is_cut = in_cut_rows(document, range);
    std::size_t cell = 0;
    for (int index = from.paragraph; !begins_block(document, index); --index)
        cell += document.paragraphs[index - 1].ending == Ending::cell;
    RichDocument fragment{.paragraphs = {}};
    for (int index = from.paragraph; index <= to.paragraph; ++index) {
        fragment.paragraphs.push_back(part_of(document.paragraphs[index],
                                              index == from.paragraph ? from.character : 0,
                                              index == to.paragraph ? to.character : INT32_MAX));
        if (is_cut[index - from.paragraph])
            move_into(fragment.paragraphs.back(), {}, cell);
    }
    return fragment;
}

Replacement replacement_of(const RichDocument& document, Range range, std::vector<Paragraph> fragment)
{
    std::vector<Paragraph> remains = remains_of(document, range);
    const Paragraph tail = part_of(document.paragraphs[range.to.paragraph], range.to.character);
    Paragraph& head = remains.front();
    const Paragraph head_ending = part_of(head, 0, 0);
    std::size_t cell = 0;
    if (head.row) {
        for (Paragraph& paragraph : fragment)
            move_into(paragraph, head.row, cell);
    } else if (document.paragraphs[range.from.paragraph].row) {
        lose_white(head);
        std::ranges::for_each(fragment, lose_white);
    }

    // The paragraphs that are typed into keep their format. One that is erased from its start goes with it.
    const bool is_single = fragment.size() == 1;
    if (head.empty() && is_single && fragment.front().empty() && remains.size() == 1 && !tail.empty()) {
        const bool begins_page = head.format.begins_page;
        head.format = tail.format;
        head.format.begins_page |= begins_page;
    }
    ParagraphFormat last_format = head.format;
    if ((head.empty() || !is_single) && !fragment.back().empty() && tail.empty())
        last_format.shading = fragment.back().format.shading;
    if (!is_single) {
        Paragraph last{{{"", fragment.back().format_at(0)}}, last_format};
        join(last, fragment.back());
        fragment.back() = std::move(last);
    } else {
        head.format = last_format;
    }
    if (!head.empty() || is_single) {
        join(head, fragment.front());
        fragment.front() = head;
    }
    const Position end{range.from.paragraph + static_cast<int>(fragment.size()) - 1,
                       fragment.back().length()};
    join(fragment.back(), head_ending);

    std::move(remains.begin() + 1, remains.end(), std::back_inserter(fragment));
    join(fragment.back(), tail);
    return {std::move(fragment), end};
}

} // namespace richtext
