#pragma once

#include "canvas/canvas.hpp"

namespace canvas {

// A PDF file, written page by page beside its place and put there by `finish`: destroyed without that,
// it leaves nothing. All answer 0, or -1 with the reason in the last-error record.
class PdfDocument {
public:
    PdfDocument();
    ~PdfDocument();

    [[nodiscard]] int open(std::string_view path, std::string_view title = {});

    // A page as large as that of the device. Its canvas lives until the page ends.
    Canvas& begin_page(const Device& device);
    [[nodiscard]] int end_page();
    [[nodiscard]] int finish();

private:
    struct State;
    std::unique_ptr<State> state_;
};

} // namespace canvas
