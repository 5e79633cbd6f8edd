#pragma once

#include "report/layout/measuring.hpp"

namespace report {

// Draws measured rows on the open page of a job.
class Painter {
public:
    Painter(print::Cimpresora& page, Measurer& measurer, int body_bottom)
        : page_(page)
        , measurer_(measurer)
        , body_bottom_(body_bottom)
    {
    }

    [[nodiscard]] int draw_row(canvas::Point at, BandRow& row);

private:
    int draw_cell(canvas::Point at, BandCell& cell, int row_height);
    int draw_content(canvas::Rect area, BandCell& cell);
    int draw_table(canvas::Point at, Cbanda& table);

    print::Cimpresora& page_;
    Measurer& measurer_;
    int body_bottom_;
};

} // namespace report
