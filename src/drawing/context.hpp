#pragma once

#include "drawing/font.hpp"
#include "drawing/images/metafiles.hpp"
#include "drawing/pen.hpp"

#include <optional>

namespace drawing {

// How a text is laid into its rectangle; they combine with "|". Without `no_prefix`, "&" underlines the
// next character and "&&" is one "&". The vertical ones need `single_line`.
namespace text_format {
constexpr int centre = 0x1;
constexpr int right = 0x2;
constexpr int vertical_centre = 0x4;
constexpr int bottom = 0x8;
constexpr int word_break = 0x10;
constexpr int single_line = 0x20;
constexpr int expand_tabs = 0x40;
constexpr int no_clip = 0x100;
constexpr int no_prefix = 0x800;
constexpr int end_ellipsis = 0x8000;
constexpr int plain = expand_tabs | no_clip | no_prefix;
} // namespace text_format

enum class FrameMode { filled, sides, sides_without_corners };
enum class FrameSides { all, left, right, neither }; // besides the top and the bottom

enum class IconMode { normal, disabled, grey, light_grey };

enum class PrinterMode { print = 0, measure = 1, a4 = 'd' }; // a4: fixed measures, and no printer needed

// The one drawing object: a target with a pen, a brush and a font. Drawing answers 0, or 1 when nothing was
// drawn, as always without a target. Measuring needs none.
class Cdibdc {
public:
    Cdibpen pen;
    Cdibbru brush;
    Cdibfon font;
    Cdibemf metafile; // what `emf` has recorded, from `cierra` until `libera`

    Colour text_colour = canvas::black;
    Colour background_colour = canvas::white;
    Background background = Background::transparent;
    int character_extra = 0;

    Cdibdc();
    explicit Cdibdc(Canvas& canvas);
    explicit Cdibdc(canvas::Surface& surface);
    ~Cdibdc();
    Cdibdc(const Cdibdc&) = delete;
    Cdibdc& operator=(const Cdibdc&) = delete;

    // Targets (context.cpp). Each takes the place of the one before; they answer 0, or -1 with the reason.
    int contex(Canvas& canvas);
    int window(canvas::Surface& surface);
    int paint(canvas::Surface& surface) { return window(surface); }
    int display();                              // the screen's measures
    int bitmap(int width, int height);          // a black one of its own
    int emf(const Cdibdc* reference = nullptr); // records, with the measures of that context or the screen
    // The measures of a printer's paper. Without a name the user chooses one, and may cancel (1).
    int printer(std::optional<std::string_view> name, PrinterMode mode, std::string* devmode = nullptr);
    int cierra(); // pen, brush and font are as at first; a recording ends
    int libera(); // and there is no target; the measures stay

    Canvas* canvas() const { return canvas_; }
    const Bitmap& picture() const { return picture_; } // of `bitmap`
    const canvas::Device& device() const { return device_; }
    Rect page() const { return device_.page; }
    Rect printable() const { return device_.printable; }
    bool paint_pending() const { return surface_ && surface_->paint_pending(); }
    double pixels_per_millimetre() const { return device_.pixels_per_millimetre(); }

    // Shapes (shapes.cpp). Corners come in any order, and both belong to the shape.
    int pixel(int x, int y, Colour colour);
    int line(int x1, int y1, int x2, int y2); // without its last pixel
    int polyline(std::span<const Point> points);
    int polygon(std::span<const Point> points, std::span<const int> contours = {}); // see canvas::Shape
    int rectangle(int x1, int y1, int x2, int y2, FrameMode mode = FrameMode::filled);
    int round_rect(int x1, int y1, int x2, int y2, int corner_size);
    int round_box(int x1, int y1, int x2, int y2);
    int ellipse(int x1, int y1, int x2, int y2);
    int arc(int x1, int y1, int x2, int y2, Point start, Point end);
    int pie(int x1, int y1, int x2, int y2, Point start, Point end);
    int gradient(Rect corners, Colour top, Colour bottom);
    int erase(std::optional<Rect> corners = {}); // white; the whole window without corners
    int cross_mark(int x, int y);

    // Of these the right and bottom edges lie outside.
    int fill(Rect area, Colour colour);
    int invert(Rect area);
    int focus_frame(Rect area); // inverts too
    int blit_from(int width, int height, const Cdibdc& source);
    // Depth 1 is flat, 2 raised, 3 sunken, 4 a groove; a negative one has only the outer ring.
    int frame_3d(int left, int top, int right, int bottom, int depth, FrameSides sides = FrameSides::all);
    int button_frame(int left, int top, int right, int bottom);

    // Texts (texts.cpp). Letters: h alignment, s vertical alignment of one line, o opaque, f frame or
    // effect; at a point also v (0 top, 1 centre, 2 bottom, 3 baseline) and j, a width to justify to.
    int draw_text(Rect area, std::string_view text, int format = 0);
    int text_in_rect(Rect area, std::string_view text, std::string_view letters, int format = 0);
    int text(int x, int y, std::string_view text, std::string_view letters = {},
             int format = text_format::plain);
    int text_aligned(int x, int y, std::string_view text, int horizontal, int vertical, int frame = 0);
    void write_line(Point corner, std::string_view line, std::span<const int> advances = {});

    // Bitmaps (images/bitmaps.cpp). A negative width or height is the bitmap's own; -2 centres it on the
    // point and -3 ends it there.
    // What does not fit is cut off; a part is stretched where neither side is as long as there.
    int draw_bitmap(const Bitmap& bitmap, Point at, Size size = {-1, -1}, Rect part = {});
    int stretch_bitmap(const Bitmap& bitmap, Point at, Size size)
    {
        return draw_bitmap(bitmap, at, size, bitmap.bounds());
    }
    int transparent_blit(const Bitmap& bitmap, Rect source, Colour left_out); // to the origin
    int draw_masked(const Bitmap& bitmap, Point at, Rect cell,
                    IconMode mode = IconMode::normal); // without magenta
    int draw_disabled(const Bitmap& bitmap, Point at, Rect cell);

    // Icons and pictures by their references (images/image_reference.hpp).
    int draw_icon(std::string_view reference, int x, int y, IconMode mode = IconMode::normal, Size size = {},
                  int source_x = 0);
    int draw_icon_in_rect(Rect area, std::string_view reference, Alignment alignment = Alignment::centre,
                          IconMode mode = IconMode::normal);
    int draw_picture(std::string_view reference, Point at, Size size = {-1, -1});

private:
    int draw(const canvas::Shape& shape);

    Canvas* canvas_ = nullptr;
    canvas::Surface* surface_ = nullptr;
    Bitmap picture_;
    std::unique_ptr<Canvas> own_canvas_;
    canvas::Device device_ = canvas::screen_device;
    int spare_width_ = 0; // what the blanks of a justified text share
};

} // namespace drawing
