#pragma once

#include "drawing/context.hpp"

namespace drawing {

class Cdxf;

bool is_image_file(std::string_view name); // by its extension
std::string_view image_file_filter();      // for the file choosers

enum class ImageType { raster, metafile, plan }; // an older metafile (".wmf") counts as the first

// A picture of any format. Operations answer 0, or -1 with the reason.
class Cimagen {
public:
    Cimagen();
    ~Cimagen();

    // The file, or else these bytes, whose format the name's extension tells. A name of no picture opens
    // nothing and is no error. A plan from a file becomes a metafile, in the colours for the reference.
    int open(std::string_view name, std::string_view bytes = {}, const Cdibdc* reference = nullptr);
    int from_clipboard();
    void close();

    bool is_open() const { return !bitmap_.empty() || !metafile_.empty() || plan_; }
    ImageType type() const { return type_; }
    const std::string& name() const { return name_; }
    std::size_t file_size() const { return file_size_; }
    int width() const;
    int height() const;
    int bits_per_pixel() const { return type_ == ImageType::raster ? bits_per_pixel_ : -1; }
    bool keep_aspect() const { return !metafile_.empty() || plan_; }
    Rect extents() const; // the right and bottom edges belong to it
    const Bitmap& bitmap() const { return bitmap_; }
    const Cdibemf& metafile() const { return metafile_; }

    // A part of its extents. A raster picture keeps its aspect, centred in the destination.
    int draw(Cdibdc& context, Rect source, Rect destination) const;

    // On white: a raster picture as large as it is, another with a margin. With a zoom, that part of what
    // the destination would show fills it. 1 without a picture.
    int draw_fitted(Cdibdc& context, Rect destination, std::optional<Rect> zoom = {}) const;

private:
    int read(std::string_view extension, std::string_view bytes);
    double plan_scale() const;

    ImageType type_ = ImageType::raster;
    std::string name_;
    std::size_t file_size_ = 0;
    int bits_per_pixel_ = 0;
    Bitmap bitmap_;
    Cdibemf metafile_;
    std::unique_ptr<Cdxf> plan_;
};

} // namespace drawing
