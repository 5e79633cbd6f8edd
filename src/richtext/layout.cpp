/*
 * Sets paragraphs and table rows into lines, stacks them down one column of pixels and cuts that
 * column into pages. A reset hands the whole document to changed, which sets the touched blocks
 * from top to bottom and merely shifts those below, since a line's top counts from its block.
 * Heights and pages are found through visit_stretches, which asks stretch_at for strips, the
 * pieces that a page takes or leaves. Strips point at lines in placed_, so they hold only until
 * the next change.
 */
#include "richtext/layout.hpp"

#include "drawing/context.hpp"

namespace richtext {

using canvas::saturated;

// A paragraph of 100 lines is visited in stretches of 32, 32, 32 and 4.
constexpr std::ptrdiff_t lines_of_a_stretch = 32;

RichLayout::RichLayout(const RichDocument& document, const LayoutOptions& options)
    : document_(document)
    , measures_(options)
{
    reset(options);
}

RichLayout::RichLayout(const RichDocument& document, const drawing::Cdibdc& context, int width)
    : RichLayout(document, {.width = width, .dots_per_inch = context.device().dots_per_inch})
{
}

void RichLayout::reset(const LayoutOptions& options)
{
    measures_.set_options(options);
    widest_ = 0;

    // An editor scrolls to a wide table; paper cannot, so there all tables shrink alike.
    int widest_row = 1;
    // Only the last paragraph of a row has this ending, so each row is measured once. With marked
    // breaks widest_row stays 1, which makes the scale 1.
    for (const Paragraph& paragraph : document_.paragraphs)
        if (paragraph.ending == Ending::row && options.page_breaks != PageBreaks::marked)
            widest_row = std::max(widest_row, measures_.pixels(paragraph.row->cells.back().right_edge));
    // With 600 pixels of room and a widest row of 800 the scale is 0.75, and a row of 400 becomes
    // 300. Narrower tables are not stretched.
    table_scale_ = std::min(1.0, 1.0 * std::max(1, options.width) / widest_row);

    placed_.clear();
    changed({0, 0, document_.count()});
}

void RichLayout::changed(Change change)
{
    make_room(placed_, change);
    // A change in one cell can alter the height of its whole row, so setting starts at the row's
    // first paragraph and may run on past the change to the end of a row.
    int paragraph = block_of(change.first).first;
    while (paragraph < change.first + change.added) {
        const Block block = block_of(paragraph);
        place(block);
        paragraph = block.end;
    }
    if (paragraph == document_.count())
        return;
    // If the blocks just set now end at 540 and the next one stood at 500, all that follow move
    // down by 40.
    const Placed& last = placed_[paragraph - 1];
    if (Length shift = last.block_top + last.block_height - placed_[paragraph].block_top; shift != 0)
        for (Placed& later : std::span{placed_}.subspan(paragraph))
            later.block_top += shift;
}

// For a row of paragraphs 4, 5 and 6 that end as paragraph, cell and row, asking for 5 gives {4,
// 7}.
RichLayout::Block RichLayout::block_of(int paragraph) const
{
    auto row_goes_on_after = [&](int index) {
        const Paragraph& one = document_.paragraphs[index];
        return one.row && one.ending != Ending::row;
    };
    Block block{paragraph, paragraph + 1};
    while (block.first > 0 && row_goes_on_after(block.first - 1))
        --block.first;
    // Nothing else bounds this walk: each row must have a paragraph with Ending::row.
    while (row_goes_on_after(block.end - 1))
        ++block.end;
    return block;
}

void RichLayout::place(Block block)
{
    const Paragraph& paragraph = document_.paragraphs[block.first];
    SetParagraph& set = placed_[block.first];
    if (!paragraph.row)
        set = set_paragraph(paragraph, block.first == 0 ? Place::start_of_document : Place::further_on,
                            {0, options().width}, measures_);
    const Length height = paragraph.row ? place_row(block) : set.height;
    // The block above must be placed already. Any of its paragraphs will do, as they share its top
    // and height.
    const Length top =
        block.first == 0 ? 0 : placed_[block.first - 1].block_top + placed_[block.first - 1].block_height;
    for (Placed& placed : std::span{placed_}.subspan(block.first, block.end - block.first)) {
        placed.block_top = top;
        placed.block_height = height;
        for (const Line& line : placed.lines)
            widest_ = std::max(widest_, saturated(Length{line.left} + line.width));
    }
}

// From left to right, one more than it has cells.
std::vector<int> RichLayout::edges_of(const TableRow& row) const
{
    std::vector<int> edges{std::max(0, measures_.pixels(row.left_edge * table_scale_))};
    for (const TableCell& cell : row.cells)
        edges.push_back(std::max(edges.back(), measures_.pixels(cell.right_edge * table_scale_)));
    // The edges do not decrease: pixels of 0, 100 and 80 become 0, 100 and 100, a last cell
    // without width.
    return edges;
}

Length RichLayout::place_row(Block block)
{
    const TableRow& row = *document_.paragraphs[block.first].row;
    const std::vector<int> edges = edges_of(row);
    const int padding = measures_.pixels(row.padding);
    widest_ = std::max(widest_, edges.back() + 1);

    // The last entry belongs to the cell being filled. The row's last cell ends with Ending::row,
    // which adds no entry, so there is one for each cell.
    std::vector<Length> cell_heights{0};
    bool has_text = false;
    for (int index = block.first; index < block.end; ++index) {
        const Paragraph& paragraph = document_.paragraphs[index];
        const std::size_t cell = cell_heights.size() - 1;
        const Column column{edges[cell] + padding, edges[cell + 1] - edges[cell] - 2 * padding,
                            row.cells[cell].shading};
        SetParagraph& set = placed_[index];
        set = set_paragraph(paragraph, Place::further_on, column, measures_);
        for (Line& line : set.lines)
            line.top += cell_heights.back();
        cell_heights.back() += set.height;
        has_text |= !paragraph.empty();
        if (paragraph.ending == Ending::cell)
            cell_heights.push_back(0);
    }

    // A height of zero or more is a minimum. A negative one holds exactly while the row has no
    // text: at 10 pixels with an empty line of 16, the row is 10 high, but 16 once there is text.
    Length height = measures_.pixels(std::abs(row.height));
    if (has_text || row.height >= 0)
        height = std::max(height, std::ranges::max(cell_heights));
    for (int index = block.first, cell = 0; index < block.end; ++index) {
        // The lines can be moved only now that all cells are set. In a row of 100, a cell of 40
        // has 60 to spare: centred lines go down by 30, those at the bottom by 60.
        const Length spare = std::max<Length>(0, height - cell_heights[cell]);
        const TableCell::Anchor anchor = row.cells[cell].anchor;
        for (Line& line : placed_[index].lines)
            line.top += anchor == TableCell::Anchor::top      ? 0
                        : anchor == TableCell::Anchor::centre ? spare / 2
                                                              : spare;
        cell += document_.paragraphs[index].ending == Ending::cell;
    }
    return height;
}

const Line& RichLayout::line_of(Position position) const
{
    const std::vector<Line>& lines = placed_[position.paragraph].lines;
    // With lines that begin at 0, 40 and 80, character 79 is in the second and 80 in the third.
    // There is a line to step back to because the first begins at 0.
    return *std::prev(std::ranges::upper_bound(lines, position.character, {}, &Line::first));
}

// In the order in which they end. Each begins where the highest of those that are still to come does.
std::vector<RichLayout::Strip> RichLayout::strips_of_row(Block block) const
{
    const Length top = placed_[block.first].block_top, bottom = top + placed_[block.first].block_height;
    std::vector<Strip> strips;
    for (int paragraph = block.first; paragraph < block.end; ++paragraph)
        for (const Line& line : placed_[paragraph].lines)
            strips.push_back(
                {paragraph, &line, std::min(top + line.top, bottom), std::min(top + line.bottom(), bottom)});
    // The start of the document is before all its lines, whichever of them ends first.
    std::ranges::stable_sort(strips.begin() + (block.first == 0 ? 1 : 0), strips.end(), {}, &Strip::bottom);
    // Say one cell has lines at 0 to 20 and 20 to 40, its neighbour one at 0 to 30. They are
    // sorted by bottoms 20, 30 and 40, and going backwards gives tops 0, 0 and 20.
    for (std::size_t index = strips.size() - 1; index > 0; --index)
        strips[index - 1].top = std::min(strips[index - 1].top, strips[index].top);
    // The first and last strips also take the room above and below the text, so the strips cover
    // the row's full height.
    strips.front().top = top;
    strips.back().bottom = bottom;
    return strips;
}

Position RichLayout::start_of(Block block) const
{
    return document_.paragraphs[block.first].row ? strips_of_row(block).front().start()
                                                 : Position{block.first, 0};
}

RichLayout::Stretch RichLayout::stretch_at(Position from) const
{
    const Block block = block_of(from.paragraph);
    const Line* line = &line_of(from);
    Stretch stretch;
    if (document_.paragraphs[block.first].row) {
        std::vector<Strip>& strips = stretch.strips = strips_of_row(block);
        strips.erase(strips.begin(), std::ranges::find(strips, line, &Strip::line));
    } else {
        const Placed& placed = placed_[block.first];
        for (; line <= &placed.lines.back(); ++line) {
            if (std::ssize(stretch.strips) == lines_of_a_stretch)
                return {std::move(stretch.strips), {block.first, line->first}};
            // The space before a paragraph goes with its first line. The space after is in no
            // strip, so it cannot push the last line off a page.
            stretch.strips.push_back({block.first, line,
                                      placed.block_top + (line->first == 0 ? 0 : line->top),
                                      placed.block_top + line->bottom()});
        }
    }
    stretch.next = block.end == document_.count() ? end() : start_of(block_of(block.end));
    return stretch;
}

Length RichLayout::total_height() const
{
    return placed_.back().block_top + placed_.back().block_height;
}

Length RichLayout::exact_top_of(Position position) const
{
    Length top = position == Position{} ? 0 : total_height();
    // The first strip's top is enough. In a row it is the highest top among the lines still to
    // come, which may be in another cell.
    if (position != Position{})
        visit_stretches(position, [&](std::span<const Strip> strips) {
            top = strips.front().top;
            return false;
        });
    return top;
}

int RichLayout::top_of(Position position) const
{
    return saturated(exact_top_of(position));
}

int RichLayout::height(Position from) const
{
    return saturated(total_height() - exact_top_of(from));
}

Position RichLayout::fit(Position from, int height, Progress progress) const
{
    const Length limit = exact_top_of(from) + height;
    const bool obeys_breaks = options().page_breaks == PageBreaks::obeyed;
    Position next = end();
    bool is_first = true, page_has_ended = false;
    visit_stretches(from, [&](std::span<const Strip> strips) {
        const Paragraph& paragraph = document_.paragraphs[strips.front().paragraph];
        // The last strip ends where the row does, so a row that does not fit whole is left for the
        // next page.
        if (!is_first && paragraph.row)
            page_has_ended |= strips.back().bottom > limit;
        // Later stretches of a long paragraph begin at other characters and must not start a page
        // again.
        if (!is_first && obeys_breaks && strips.front().line->first == 0)
            page_has_ended |= paragraph.format.begins_page;
        for (const Strip& strip : strips) {
            const bool is_break = strip.line->kind == Line::Kind::page_break;
            // A page break is taken even on a full page; otherwise it would open the next one and
            // end it at once.
            const bool must_take = is_break || (is_first && progress == Progress::forced);
            if (page_has_ended || (strip.bottom > limit && !must_take)) {
                next = is_first ? from : strip.start();
                return false;
            }
            page_has_ended = is_break && obeys_breaks;
            is_first = false;
        }
        return true;
    });
    return next;
}

std::vector<Range> RichLayout::pages(int height) const
{
    // An empty last paragraph is not worth a sheet of paper.
    const Position last = document_.paragraphs.back().empty() ? document_.end() : end();
    std::vector<Range> ranges;
    // Forced, each page takes at least one line, so the loop moves on even when a line is higher
    // than the paper.
    for (Position from; from < last; from = ranges.back().to)
        ranges.push_back({from, fit(from, height, Progress::forced)});
    return ranges;
}

} // namespace richtext
