#include "report/device.hpp"

#include "core/temporarily.hpp"
#include "report/host.hpp"

namespace report {

Cimp::Cimp(Cimppag& host, DocumentOptions wanted)
    : options(std::move(wanted))
    , host_(host)
    , job_(options.configuration)
{
}

void Cimp::take_paper()
{
    style.scale = job_.pixels_per_millimetre();
    area = job_.print_area;
}

void Cimp::set_band_widths(int body_width)
{
    body_.width = body_width;
    margin_.width = options.margins_for_each_column && column_width_ != 0
                        ? column_width_
                        : std::abs(area.width()) - binding_margin_;
}

// Pages are bound at their left side and their right side in turn.
Rect Cimp::page_area() const
{
    Rect area = job_.print_area;
    if (pages_ended % 2 != 0)
        area.right -= binding_margin_;
    else
        area.left += binding_margin_;
    return area;
}

bool Cimp::script_goes_on() const
{
    return host_.end_state == script::EndState::none;
}

int Cimp::draw(Cbanda& band, int x, int y)
{
    for (; !band.rows.empty(); band.rows.pop_front()) {
        if (tabla(x, y, band.rows.front()) != 0)
            return -1;
        y = bounded(1LL * y + band.rows.front().box.height);
    }
    return 0;
}

int Cimp::linea()
{
    if (paginicia() != 0 || measure(body_) != 0)
        return -1;
    const int top = area.top;
    area.top = bounded(1LL * top + body_.height());
    return draw(body_, area.left, top);
}

// Those to be kept with a next one, which may never come.
int Cimp::print_waiting_rows()
{
    return body_.rows.empty() ? 0 : linea();
}

int Cimp::pagina()
{
    return pagtermina();
}

int Cimp::build_margin(Section which)
{
    core::Temporarily building{section, which};
    const bool is_header = which == Section::header;
    if (host_.call_function(is_header ? "paginicia" : "pagtermina") == 0 && (!is_header || script_goes_on()))
        return measure(margin_);
    margin_.release();
    return -1;
}

int Cimp::cabecera()
{
    if (build_margin(Section::header) != 0)
        return -1;
    header_height = margin_.height();
    area.top = job_.print_area.top + header_height;
    const int result = draw(margin_, area.left, job_.print_area.top);
    margin_.release();
    return result;
}

// The footer is built twice: here for its height, and again when the page ends.
int Cimp::reserve_footer()
{
    if (build_margin(Section::footer) != 0)
        return -1;
    footer_height = margin_.height();
    area.bottom -= footer_height;
    margin_.release(); // also its columns, or the header would lose the cells beyond them
    return 0;
}

int Cimp::print_footer()
{
    if (!options.margins_for_each_column) {
        area.left = page_area().left;
        area.right = page_area().right;
    }
    if (build_margin(options.margins_for_each_column ? Section::footer : Section::page_footer) != 0)
        return -1;
    footer_height = 0;
    const int result = draw(margin_, area.left, area.bottom);
    margin_.release();
    return result;
}

} // namespace report
