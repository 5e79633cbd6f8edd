#pragma once

#include "drawing/images/image.hpp"
#include "report/layout/band.hpp"

#include <list>

namespace report {

// The pictures of a document, each decoded once. They are known by their bytes, as scripts write one
// barcode after another to the same file.
class Pictures {
public:
    // A plan is drawn for what the document is made on: on paper it has no dark background.
    explicit Pictures(const drawing::Cdibdc& target)
        : target_(target)
    {
    }

    // Gives a picture cell its picture: a file of the folder of graphics, "*" for the clipboard, or an icon
    // behind "<ICO>". A cell that names nothing gets none.
    [[nodiscard]] int load(BandCell& cell);

private:
    struct Known {
        std::string bytes;
        std::shared_ptr<const drawing::Cimagen> picture;
    };
    const drawing::Cdibdc& target_;
    std::list<Known> known_; // the last used first
};

canvas::Size natural_size(const BandCell& cell); // of a loaded one; nothing without a picture
[[nodiscard]] int draw_picture(drawing::Cdibdc& context, const BandCell& cell, canvas::Rect area);

} // namespace report
