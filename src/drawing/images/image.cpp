/*
 * Opens pictures of several formats and draws them through one set of measures. The extension
 * selects the reader, which fills one of three holders: a bitmap, a metafile or a plan. Measuring
 * and drawing then go by the holder that is filled, so close empties all three before anything new
 * is read. Extents include their last pixels, while the drawing calls need edges that lie just
 * outside; the conversion is made when drawing.
 */
#include "drawing/images/image.hpp"

#include "canvas/clipboard.hpp"
#include "canvas/images/image_file.hpp"
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"
#include "drawing/dxf/dxf.hpp"

#include <utility>

namespace drawing {

using namespace core;

namespace {

std::string extension_of(std::string_view name)
{
    // Without a dot, rfind gives npos and adding 1 wraps to 0, so the whole name counts as the
    // extension: "PNG" gives "png".
    return str_lower(name.substr(name.rfind('.') + 1));
}

Rect with_last_pixels(Rect area)
{
    // Extents of 0 to 99 become 0 to 100. The sum is made in 64 bits, so that the largest int
    // can't overflow before it is limited.
    return {area.left, area.top, canvas::saturated(area.right + 1LL), canvas::saturated(area.bottom + 1LL)};
}

} // namespace

bool is_image_file(std::string_view name)
{
    const std::string extension = extension_of(name);
    return !extension.empty() &&
           text_list_contains(
               "eps,pcd,png,wpg,bmp,dib,rle,tga,dxf,fmf,img,jpg,jpeg,pcx,dcx,tif,tiff,wmf,emf,gif,fpx",
               extension);
}

std::string_view image_file_filter()
{
    // Pairs of a label and its patterns, all separated by bars.
    return "TODOS LOS ARCHIVOS (*.*)|*.*|"
           "Archivos de "
           "imágenes|*.dxf;*.eps;*.img;*.jpg;*.pcd;*.pcx;*.dcx;*.png;*.tga;*.tif;*.wmf;*.emf;*.wpg;"
           "*.bmp;*.dib;*.rle,*.fmt;*.gif;*.fpx|"
           "Windows Bitmap (BMP;DIB;RLE)|*.bmp;*.dib;*.rle|"
           "Windows Metafile (WMF;EMF)|*.wmf;*.emf|"
           "AutoCAD® DXF (DXF)|*.dxf|"
           "Imágenes JPEG (JPG)|*.jpg|"
           "Imágenes TIFF 5.0 (TIF)|*.tif|"
           "Imágenes PNG (PNG)|*.png|"
           "Encapsulated PostScript (EPS)|*.eps|"
           "Zsoft (PCX;DCX)|*.pcx;*.dcx|"
           "GEM/Ventura (IMG)|*.img|"
           "Photo CD (PCD)|*.pcd|"
           "Targa (TGA)|*.tga|"
           "WordPerfect Graphic (WPG)|*.wpg|"
           "FaxMan Fax Images|*.fmf|";
}

// Defined here, where Cdxf is complete, because the unique_ptr to it can't be destroyed with the
// forward declaration in the header.
Cimagen::Cimagen() = default;
Cimagen::~Cimagen() = default;

void Cimagen::close()
{
    type_ = ImageType::raster;
    name_.clear();
    file_size_ = bits_per_pixel_ = 0;
    bitmap_ = {};
    metafile_.libera();
    plan_.reset();
}

int Cimagen::open(std::string_view name, std::string_view bytes, const Cdibdc* reference)
{
    close();
    // Empty bytes mean that the name is a file to be read; otherwise the name only supplies the
    // extension.
    const bool is_file = bytes.empty();
    if (is_file && !file_exists(name))
        return error_printf("%s (%s)", translate("Archivo no encontrado"), name);
    if (!is_image_file(name))
        return 0;
    std::string content;
    if (is_file && file_read(name, content) != 0)
        return -1;
    int result = read(extension_of(name), is_file ? content : bytes);
    if (result == 0 && plan_ && is_file) {
        // The exchange empties plan_ while the plan is converted, so that extents and draw go by
        // the new metafile afterwards. A plan from bytes skips this and stays a plan.
        result = std::exchange(plan_, nullptr)->to_emf(metafile_, reference);
        type_ = ImageType::metafile;
    }
    // Drops whatever a failed reader had already set, such as the type.
    if (result != 0) {
        close();
        return -1;
    }
    name_ = name;
    file_size_ = is_file ? content.size() : bytes.size();
    return 0;
}

int Cimagen::read(std::string_view extension, std::string_view bytes)
{
    if (extension == "emf") {
        type_ = ImageType::metafile;
        return metafile_.from_bits(std::string{bytes});
    }
    if (extension == "dxf") {
        type_ = ImageType::plan;
        plan_ = std::make_unique<Cdxf>();
        return plan_->read(bytes);
    }
    if (extension == "wmf") {
        std::optional<std::string> converted = canvas::wmf_to_emf(bytes);
        // The type stays raster here although the metafile is the holder filled, so this depth is
        // reported and keep_aspect still answers true.
        bits_per_pixel_ = 24;
        return converted ? metafile_.from_bits(std::move(*converted)) : -1;
    }
    std::optional<canvas::DecodedImage> decoded = canvas::decode_image(bytes, extension);
    if (!decoded)
        return -1;
    bitmap_ = std::move(decoded->bitmap);
    bits_per_pixel_ = decoded->bits_per_pixel;
    return 0;
}

int Cimagen::from_clipboard()
{
    close();
    const canvas::ClipboardContent content = canvas::clipboard().content();
    // A bitmap is preferred when the clipboard offers both. With neither, the result is 0 and
    // nothing is open.
    if (!content.bitmap.empty()) {
        bitmap_ = content.bitmap;
        bits_per_pixel_ = 24;
    } else if (!content.emf.empty() || !content.wmf.empty()) {
        if (metafile_.from_clipboard() != 0)
            return -1;
        type_ = ImageType::metafile;
    }
    return 0;
}

// A small plan would lose too much in whole numbers.
double Cimagen::plan_scale() const
{
    return plan_->extents().width() < 1000 ? 1000 : 1;
}

Rect Cimagen::extents() const
{
    if (plan_) {
        const auto [left, lowest, right, highest] = plan_->extents();
        const double scale = plan_scale();
        // Plans count upwards and rectangles downwards, so the highest value becomes the top.
        // Scaled by 1000, a plan 2.5 wide measures 2500.
        return rect_from_doubles({left * scale, highest * scale, right * scale, lowest * scale});
    }
    return bitmap_.empty() ? metafile_.bounds() : Rect{0, 0, bitmap_.width() - 1, bitmap_.height() - 1};
}

int Cimagen::width() const
{
    // A bitmap 100 wide has extents from 0 to 99, so the last pixel is added back.
    return std::abs(extents().width()) + (type_ == ImageType::raster && is_open());
}

int Cimagen::height() const
{
    // A plan's top is greater than its bottom, which makes the plain height negative.
    return std::abs(extents().height()) + (type_ == ImageType::raster && is_open());
}

int Cimagen::draw(Cdibdc& context, Rect source, Rect destination) const
{
    if (!is_open() || !context.canvas())
        return 0;
    if (plan_) {
        // Undoes the scale and the swapped order of extents, so it must use the same factor.
        const double scale = plan_scale();
        return plan_->draw(
            context, {source.left / scale, source.bottom / scale, source.right / scale, source.top / scale},
            destination);
    }
    source = with_last_pixels(source);
    if (type_ == ImageType::raster)
        destination = fit_rect_aspect(destination, source, Fit::shrink);
    if (!bitmap_.empty()) {
        const Rect inside = source.intersected(bitmap_.bounds());
        context.canvas()->image(bitmap_, inside, map_rect_between(source, destination, inside));
        return 0;
    }
    canvas::SavedState saved{*context.canvas()};
    context.canvas()->clip(destination.normalised());
    // Plays the whole metafile at the size that puts the source on the destination; the clip cuts
    // off what lies outside the source.
    return metafile_.play(*context.canvas(),
                          map_rect_between(source, destination, with_last_pixels(extents())));
}

int Cimagen::draw_fitted(Cdibdc& context, Rect destination, std::optional<Rect> zoom) const
{
    if (!is_open() || destination.empty() || !context.canvas())
        return 1;
    const Rect natural = Rect::at({}, {width(), height()});
    Rect place = keep_aspect() ? fit_rect_aspect(scale_rect(destination, 0.9), natural, Fit::shrink)
                               : center_rect_on(natural, destination);
    // Enlarges the place as the zoom is enlarged to the destination: with a zoom of 0 to 50 shown
    // in 0 to 100, a place from 10 to 90 becomes 20 to 180.
    if (zoom)
        place = map_rect_between(*zoom, destination, place);
    canvas::SavedState saved{*context.canvas()};
    context.canvas()->clip(destination);
    if (keep_aspect() || zoom)
        context.erase(destination);
    draw(context, extents(), place);
    return 0;
}

} // namespace drawing
