#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "print/watermark.hpp"
#include "report/devices/devices.hpp"
#include "report/devices/lines.hpp"
#include "report/devices/page_sink.hpp"
#include "report/devices/painter.hpp"
#include "report/host.hpp"
#include "report/layout/page_break.hpp"

#include <cmath>
#include <utility>

namespace report {

namespace {

// Breaks the body into columns and pages. A page begins with its first row, so none is left empty.
class CimpGDI : public Cimp {
public:
    CimpGDI(Cimppag& host, const DocumentOptions& options, std::unique_ptr<PageSink> sink)
        : Cimp(host, options)
        , sink_(std::move(sink))
    {
    }

    int inicia() override
    {
        job_.document_title = host_.titles.empty() ? "" : host_.titles.back();
        if (sink_->open(job_) != 0)
            return -1;
        take_paper();
        gap_ = to_pixels(std::trunc(options.gap * style.scale), 1);
        binding_margin_ = to_pixels(job_.margin_binding * 10, style.scale);
        column_width_ = bounded((std::abs(area.width()) - (options.columns - 1LL) * gap_ - binding_margin_) /
                                options.columns);
        set_band_widths(column_width_);
        return 0;
    }

    int termina() override { return end_page(true) == 0 ? sink_->finish() : -1; }

    int linea() override
    {
        do {
            if (paginicia() != 0 || measure(body_) != 0 || fill_column() != 0)
                return -1;
        } while (!body_.rows.empty());
        return 0;
    }

    int pagina() override
    {
        if (!page_open_ && body_.rows.empty())
            return 0;
        return print_waiting_rows() == 0 ? leave_column() : -1;
    }

    void draw_rectangle(const BoxModifiers& box) override
    {
        if (page_open_)
            report::draw_rectangle(job_, box);
        else
            waiting_rectangles_.push_back(box);
    }

private:
    int tabla(int x, int y, BandRow& row) override
    {
        return job_.canvas() ? Painter{job_, measurer_, area.bottom}.draw_row({x, y}, row) : 0;
    }

    int paginicia() override
    {
        if (page_open_)
            return 0;
        if (sink_->begin_page(pages_ended + 1) != 0)
            return -1;
        page_open_ = true;
        column = 1;
        print::draw_page_watermark(job_);
        for (const BoxModifiers& box : std::exchange(waiting_rectangles_, {}))
            draw_rectangle(box);
        area = page_area();
        if (script_goes_on() && (reserve_footer() != 0 || cabecera() != 0))
            return -1;
        area.right = area.left + column_width_;
        return 0;
    }

    int end_page(bool last)
    {
        if (!page_open_)
            return 0;
        if (print_footer() != 0)
            return -1;
        page_open_ = false;
        ++pages_ended;
        return sink_->end_page(pages_ended, last);
    }

    int leave_column()
    {
        if (column >= options.columns)
            return end_page(false);
        if (options.margins_for_each_column && print_footer() != 0)
            return -1;
        ++column;
        area.top = job_.print_area.top + (options.margins_for_each_column ? 0 : header_height);
        area.left = bounded(1LL * area.right + gap_);
        area.right = area.left + column_width_;
        return options.margins_for_each_column ? cabecera() : 0;
    }

    // Draws as many of the waiting rows as belong into this column, and leaves it if any remain.
    int fill_column()
    {
        using enum PageBreak::Then;
        const int full = bounded(1LL * area.bottom - job_.print_area.top - header_height);
        if (full <= 0)
            return core::error_text(core::translate("La cabecera y el pie no dejan sitio en la página"));
        std::vector<int> heights;
        for (const BandRow& row : body_.rows)
            heights.push_back(row.box.height);
        const PageBreak plan = plan_page_break(heights, area.height(), full);
        for (int row = 0; row < plan.whole_rows; ++row)
            if (draw_first_row() != 0)
                return -1;
        if (plan.then == stay)
            return 0;
        if ((plan.then == split_and_move_on && draw_head_of_first_row(plan) != 0) || leave_column() != 0)
            return -1;
        if (!page_open_ && body_.rows.size() == 1 && body_.rows.front().cells.empty())
            body_.rows.clear(); // a gap does not begin a page
        return 0;
    }

    int draw_first_row()
    {
        BandRow row = std::move(body_.rows.front());
        body_.rows.pop_front();
        return tabla(area.left, std::exchange(area.top, bounded(1LL * area.top + row.box.height)), row);
    }

    int draw_head_of_first_row(const PageBreak& plan)
    {
        using enum Measurer::Progress;
        std::optional<BandRow> rest =
            measurer_.split(body_.rows.front(), plan.room_left, plan.whole_rows == 0 ? forced : optional);
        if (draw_first_row() != 0)
            return -1;
        if (rest)
            body_.rows.push_front(std::move(*rest));
        return 0;
    }

    std::unique_ptr<PageSink> sink_;
    std::vector<BoxModifiers> waiting_rectangles_; // for the page that has not begun yet
    int gap_ = 0;
};

} // namespace

std::unique_ptr<Cimp> new_page_device(Cimppag& host, const DocumentOptions& options)
{
    return new_page_device_with(host, options, new_page_sink(host, options));
}

std::unique_ptr<Cimp> new_page_device_with(Cimppag& host, const DocumentOptions& options,
                                           std::unique_ptr<PageSink> sink)
{
    return std::make_unique<CimpGDI>(host, options, std::move(sink));
}

} // namespace report
