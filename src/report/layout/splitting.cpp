/*
 * Cuts a row of known height in two where the room ends: the row keeps what fits, and what is left
 * comes back as a new row. Rows, cells and tables call one another, since a cell may hold a table
 * whose own first row has to be split. With forced progress a text keeps at least one line and a
 * table at least its first row or a part of it, so that repeated splitting gets ahead.
 */
#include "report/layout/measuring.hpp"
#include "report/layout/rich_part.hpp"

#include <utility>

namespace report {

namespace {

using Progress = Measurer::Progress;

bool split_rich(BandCell& cell, BandCell& rest, int room, Progress progress)
{
    using Line = richtext::RichLayout::Progress;
    // A copy, as it keeps alive the value that `layout` refers to while cell.rich is replaced.
    const RichPart whole = *cell.rich;
    const richtext::RichLayout& layout = whole.value->layout;
    const int insets = cell.box.vertical_insets();
    const richtext::Position cut =
        layout.fit(whole.from, room - insets, progress == Progress::forced ? Line::forced : Line::optional);
    if (cut == layout.end())
        return false;
    cell.rich = std::make_shared<RichPart>(RichPart{whole.value, whole.from, cut});
    rest.rich = std::make_shared<RichPart>(RichPart{whole.value, cut, whole.to});
    rest.box.height = bounded(layout.height(cut)) + insets;
    return true;
}

} // namespace

std::optional<BandRow> Measurer::split(BandRow& row, int room, Progress progress)
{
    BandRow rest{.box = row.box,
                 .frame_indent_left = row.frame_indent_left,
                 .frame_indent_right = row.frame_indent_right,
                 .is_measured = true};
    const int frame = 2 * row.box.frame_width;
    int tallest = 0;
    bool continues = false;
    for (BandCell& cell : row.cells) {
        // A cell that ends here gets a counterpart too, so that the columns of both rows match.
        BandCell& next = rest.cells.emplace_back(BandCell{.box = cell.box});
        next.box.height = 0;
        if (cell.box.height > room - frame)
            continues |= split(cell, next, room - frame, progress);
        tallest = std::max<int>(tallest, next.box.height);
    }
    row.box.height = room;
    rest.box.height = tallest + frame;
    return continues ? std::optional{std::move(rest)} : std::nullopt;
}

bool Measurer::split(BandCell& cell, BandCell& rest, int room, Progress progress)
{
    const bool is_drawing = cell.kind == BandCell::Kind::picture || cell.chart;
    // On a print area 1000 high this holds for room below 800. The swap leaves an empty cell of
    // height 0 here.
    if (is_drawing && progress == Progress::optional && room < job_.print_area.height() / 5 * 4) {
        std::swap(cell, rest); // it is better off on the next page than this small
        return true;
    }
    cell.box.height = room;
    if (cell.table)
        return split_table(cell, rest, room, progress);
    if (!cell.has_value() || cell.box.angle != 0 || (cell.text.empty() && !cell.rich))
        return false;
    set_in_lines(cell);
    return cell.rich ? split_rich(cell, rest, room, progress) : split_text(cell, rest, room, progress);
}

bool Measurer::split_text(BandCell& cell, BandCell& rest, int room, Progress progress)
{
    const int step = line_height(cell);
    const int insets = cell.box.vertical_insets();
    // With room 100, insets 10 and lines of 20, 4 lines stay.
    const int kept = std::max(progress == Progress::forced ? 1 : 0, (room - insets) / step);
    if (kept >= cell.lines)
        return false;
    std::size_t cut = cell.first_byte;
    // Past the last line break find() gives npos, and the minimum then brings the cut to the end
    // of the text.
    for (int line = 0; line < kept && cut < cell.text.size(); ++line)
        cut = std::min(cell.text.find('\n', cut), cell.text.size() - 1) + 1;
    std::string head = cell.text.substr(cell.first_byte, cut - cell.first_byte);
    if (head.ends_with("\r\n"))
        head.resize(head.size() - 2);
    // The rest takes over the whole text and skips the part before the cut by first_byte; just the
    // head is copied.
    rest.text = std::exchange(cell.text, std::move(head));
    rest.first_byte = cut;
    rest.lines = cell.lines - kept;
    rest.box.height = bounded(1LL * rest.lines * step) + insets;
    cell.first_byte = 0;
    cell.lines = kept;
    return true;
}

bool Measurer::split_table(BandCell& cell, BandCell& rest, int room, Progress progress)
{
    // The original table goes to the rest with the rows that wait, while its sibling takes the
    // leading rows for this cell.
    const std::shared_ptr<Cbanda> whole = std::exchange(cell.table, cell.table->sibling());
    std::deque<BandRow>& waiting = whole->rows;
    std::deque<BandRow>& kept = cell.table->rows;
    auto keep_first = [&] {
        kept.push_back(std::move(waiting.front()));
        waiting.pop_front();
    };
    // The height is taken off the room before keep_first() removes the row that it is read from.
    for (; !waiting.empty() && waiting.front().box.height <= room; keep_first())
        room = bounded(1LL * room - waiting.front().box.height);
    if (kept.empty() && !waiting.empty() && progress == Progress::forced) {
        keep_first();
        if (std::optional<BandRow> left_over = split(kept.back(), room, progress))
            waiting.push_front(std::move(*left_over));
    }
    if (waiting.empty())
        return false;
    rest.kind = BandCell::Kind::table;
    rest.table = whole;
    rest.box.height = whole->height();
    return true;
}

} // namespace report
