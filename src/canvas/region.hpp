#pragma once

#include "canvas/canvas.hpp"
#include "canvas/outline.hpp"

namespace canvas {

// Any set of pixels, as rectangles in rows: from the top, and in each row from the left. A value that is
// cheap to copy. One that would be too intricate to work out is taken as its bounds.
class Region {
public:
    enum class Combination { both = 1, either, just_one, first_only, second }; // the numbers of metafiles

    Region(Rect area = {});
    explicit Region(std::vector<Rect> pieces);                                // those of a region
    Region(const std::vector<Contour>& contours, FillRule rule, Rect within); // the pixels that they fill

    Rect bounds() const { return bounds_; }
    std::span<const Rect> pieces() const;
    bool is_rectangle() const { return pieces_ == nullptr; }
    bool contains(Point point) const;
    bool operator==(const Region&) const = default; // the same rectangle, or copies of each other

    Region combined(const Region& other, Combination how) const;
    Region moved(Point by) const;

private:
    Rect bounds_;
    std::shared_ptr<const std::vector<Rect>> pieces_;
};

// Of the canvases that clip to more than rectangles.
class RegionClipping {
protected:
    // It counts from the origin. The clip lies inside its bounds, so a rectangle says nothing more and is
    // empty here.
    const Region& region() const { return region_; }

private:
    friend class ClippedToRegion;
    Region region_;
};

// Clips a canvas to a region while it lives, in place of the region before. The origin must not move
// meanwhile. A canvas that knows only rectangles is clipped to the bounds.
class ClippedToRegion {
public:
    ClippedToRegion(Canvas& canvas, const Region& region);
    ~ClippedToRegion();

private:
    SavedState saved_;
    RegionClipping* clipping_;
    Region before_;
};

} // namespace canvas
