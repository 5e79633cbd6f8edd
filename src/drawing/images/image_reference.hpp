#pragma once

#include "drawing/context.hpp"

namespace drawing {

// Buttons, menus and rows name their pictures by a short text. c and r are a column and a row, each one
// character counted from "0"; CC, RR, WW and HH are two digits.
//
//   ¡crNAME  !crNAME               16 × 16, of a strip of icons.cpp
//   ¿crNAME  ?crNAME               32 × 32
//   ¡¡CCRRWWHHNAME  !!CCRRWWHHNAME of any size
//   >crKEY  »crKEY  >+CCRRWWHHKEY  16 × 16, 32 × 32 and any size, of a registered bitmap
//   «crKEY                         32 × 32, drawn at half that
//   &NNname.CCRR                   NN × NN, of the file name.BMP in the folder of graphics
//   |NAME  NAME                    a whole strip
//   folder/file.png  …@N           a file, or its N-th cell of 16 × 16
//
// In front of any, "*" adds a mark and "@" disables it.

struct ImageCell {
    Bitmap bitmap; // empty when the reference names nothing
    Rect area = {};
};

// The size is the one wanted of a whole strip, or of a file that has none of its own. Bytes take the
// place of the file.
ImageCell load_image_bitmap(std::string_view reference, Size size = {}, Point source = {},
                            std::string_view bytes = {});
Size image_reference_size(std::string_view reference);

int register_bitmap(Bitmap bitmap); // answers its key, which lasts as long as the process
Bitmap shrink_bitmap(const Bitmap& bitmap, Size size);

// Each is made once. Names count in any letter case.
Bitmap load_resource_bitmap_cached(std::string_view name);
Bitmap load_bitmap_cached(std::string_view name); // a file of the folder of graphics

// A ".bmp" file of square cells.
class Ctira {
public:
    explicit Ctira(std::string path = {}, int cell_size = 32)
        : path_(std::move(path))
        , cell_size_(cell_size)
    {
    }

    int load(); // tries once: 0, 1 for a file without a picture, -1 with the reason
    void draw_cell(Cdibdc& context, int number, int x, int y); // from 1, row by row
    void release() { *this = Ctira{}; }
    const Bitmap& bitmap() const { return bitmap_; }

private:
    std::string path_;
    int cell_size_;
    std::optional<int> result_;
    Bitmap bitmap_;
};

} // namespace drawing
