#pragma once

#include "print/job.hpp"
#include "report/layout/pictures.hpp"

#include <optional>

namespace report {

// The font of a cell with its colour and background, on the job's context.
void select_cell_font(const BoxModifiers& cell, print::Cimpresora& job);

// Gives rows and cells their heights, with the fonts and on the paper of a job.
class Measurer {
public:
    Pictures pictures;

    explicit Measurer(print::Cimpresora& job)
        : pictures(job)
        , job_(job)
    {
    }

    [[nodiscard]] int measure(Cbanda& band); // the rows that have not been measured yet

    // On an empty column something must stay, be it too high.
    enum class Progress { optional, forced };

    // Cuts a measured row down to the room, and answers a row with what is left over.
    std::optional<BandRow> split(BandRow& row, int room, Progress progress);

    void set_in_lines(BandCell& cell); // an RTF or plain value, unless that has been done

private:
    int measure(BandRow& row);
    int measure(BandCell& cell);
    int content_height(BandCell& cell);
    int line_height(const BandCell& cell);

    // splitting.cpp: each moves what does not fit into an empty cell, and tells whether there is any.
    bool split(BandCell& cell, BandCell& rest, int room, Progress progress);
    bool split_text(BandCell& cell, BandCell& rest, int room, Progress progress);
    bool split_table(BandCell& cell, BandCell& rest, int room, Progress progress);

    print::Cimpresora& job_;
};

} // namespace report
