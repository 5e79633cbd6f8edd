#include "report/layout/measuring.hpp"

#include "core/text/text.hpp"
#include "drawing/geometry.hpp"
#include "drawing/text_measures.hpp"
#include "report/layout/rich_part.hpp"

namespace report {

namespace {

int inner_width(const BandCell& cell)
{
    return std::max(1, cell.box.width - cell.box.horizontal_insets());
}

} // namespace

void select_cell_font(const BoxModifiers& cell, print::Cimpresora& job)
{
    std::string letters;
    for (auto [letter, on] : {std::pair{'n', cell.bold},
                              {'c', cell.italic},
                              {'u', cell.underline},
                              {'a', cell.strike_out},
                              {'f', cell.fixed_pitch}})
        if (on != 0)
            letters += letter;
    for (auto [letter, value] :
         {std::pair<char, int>{'i', cell.angle}, {'w', cell.character_width}, {'p', cell.font_size / 10}})
        if (value != 0)
            letters += letter + std::to_string(value);
    job.font.derive(job.fonts[cell.font_number()], letters);
    job.text_colour = cell.text_colour;
    job.background = cell.opaque != 0 ? drawing::Background::opaque : drawing::Background::transparent;
}

int Measurer::measure(Cbanda& band)
{
    auto first_new = std::find_if(band.rows.rbegin(), band.rows.rend(), [](const BandRow& row) {
                         return row.is_measured;
                     }).base();
    for (auto row = first_new; row != band.rows.end(); ++row)
        if (measure(*row) != 0) {
            band.rows.erase(row); // a script that forgives it goes on without this row
            return -1;
        }
    return 0;
}

int Measurer::measure(BandRow& row)
{
    if (row.box.width != 0 && row.kind != BandRow::Kind::horizontal_lines) {
        int tallest = 0;
        for (BandCell& cell : row.cells) {
            if (measure(cell) != 0)
                return -1;
            tallest = std::max<int>(tallest, cell.box.height);
        }
        if (row.box.height == 0 && !row.box.y.is_set())
            row.box.height = tallest + 2 * row.box.frame_width;
    }
    row.is_measured = true;
    return 0;
}

int Measurer::measure(BandCell& cell)
{
    BoxModifiers& box = cell.box;
    if (cell.table && measure(*cell.table) != 0)
        return -1;
    if (cell.table && box.height == 0)
        box.height = cell.table->height();
    if (box.height > 0)
        return 0;
    const int most = -box.height;
    box.height = 0;
    if (box.width == 0 || !(cell.has_value() || cell.kind == BandCell::Kind::picture))
        return 0;
    if (pictures.load(cell) != 0)
        return -1;
    box.height = content_height(cell) + box.vertical_insets();
    if (most > 0 && cell.kind == BandCell::Kind::picture)
        box.height = std::min<int>(box.height, most);
    return 0;
}

int Measurer::content_height(BandCell& cell)
{
    if (cell.kind == BandCell::Kind::picture) {
        const canvas::Size size = natural_size(cell);
        return bounded(drawing::mul_div(inner_width(cell), size.height, size.width));
    }
    if (cell.text.empty())
        return 0;
    if (cell.box.angle != 0)
        return bounded(1LL * core::str_count_lines(cell.text) * line_height(cell));
    set_in_lines(cell);
    return bounded(cell.rich ? cell.rich->value->layout.height()
                             : 1LL * cell.lines * job_.font.line_height());
}

int Measurer::line_height(const BandCell& cell)
{
    select_cell_font(cell.box, job_);
    return std::max(1, job_.font.line_height());
}

void Measurer::set_in_lines(BandCell& cell)
{
    select_cell_font(cell.box, job_);
    if (cell.rich || cell.lines > 0)
        return;
    if (richtext::is_rtf(cell.text)) {
        auto value = std::make_shared<const RichValue>(cell.text, job_, inner_width(cell));
        cell.rich = std::make_shared<RichPart>(RichPart{value, {}, value->layout.end()});
        return;
    }
    drawing::WrappedText wrapped =
        drawing::wrap_text(&job_, drawing::Wrapping{int{cell.box.wrapping}}, cell.text, inner_width(cell));
    cell.text = std::move(wrapped.text);
    cell.lines = wrapped.lines;
}

} // namespace report
