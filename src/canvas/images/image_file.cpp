/*
 * Turns the bytes of a picture file into a Bitmap and back with GraphicsMagick, while a fixed
 * table of formats decides what may reach the library. Decoding picks a row by signature or
 * extension, runs that row's converter if it has one, and hands the result to a Coder tied to a
 * single format. The library's image is then brought to RGB, turned if asked, and copied into
 * premultiplied pixels. Encoding goes the other way and puts a white ground under transparent
 * pictures unless it writes PNG. Failures record their reason and give an empty optional.
 */
#include "canvas/images/image_file.hpp"

#include "canvas/canvas.hpp"
#include "canvas/images/postscript.hpp"
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"
#include "platform/process.hpp"
#include "platform/release.hpp"

#include <magick/api.h>

#include <mutex>

namespace canvas {

using namespace std::string_view_literals;
using platform::Release;

namespace {

struct Format {
    std::string_view coder; // the library's name for it
    std::string_view extensions;
    // Empty where the extension alone has to decide; format_of passes over such rows in its first
    // round.
    std::string_view signature;
    bool is_written = false;
    std::optional<std::string> (*convert)(std::string_view bytes) = nullptr; // into what the coder reads
};

std::optional<std::string> from_postscript(std::string_view bytes)
{
    return render_postscript(bytes);
}

std::optional<std::string> from_gem(std::string_view bytes)
{
    return platform::output_of(std::vector<std::string>{"gemtopnm"}, bytes, Bitmap::most_pixels * 3);
}

// The library knows many more, some of which run what they find. Only these are let through.
constexpr Format formats[] = {
    {"PNG", "png", "\x89PNG", true},
    {"JPEG", "jpg,jpeg", "\xFF\xD8\xFF", true},
    {"BMP3", "bmp,dib,rle", "BM", true},
    {"GIF", "gif", "GIF8", true},
    {"TIFF", "tif,tiff", "II*\0"sv, true},
    {"TIFF", "", "MM\0*"sv},
    {"DCX", "dcx", "\xB1\x68\xDE\x3A"},
    {"WPG", "wpg", "\xFFWPC"},
    {"PNM", "eps", "%!PS", false, from_postscript},
    {"PNM", "", "\xC5\xD0\xD3\xC6", false, from_postscript},
    {"PCX", "pcx", "", true},
    {"TGA", "tga", "", true},
    {"PCD", "pcd", ""},
    {"PNM", "img", "", false, from_gem},
};

const Format* format_of(std::string_view bytes, std::string_view extension)
{
    // The signature wins over the extension, so PNG bytes named "jpg" are read as PNG.
    // encode_image passes no bytes, which matches nothing here and leaves the choice to the
    // extension.
    for (const Format& format : formats)
        if (!format.signature.empty() && bytes.starts_with(format.signature))
            return &format;
    for (const Format& format : formats)
        if (!extension.empty() && core::text_list_contains(format.extensions, extension))
            return &format;
    return nullptr;
}

std::nullopt_t unreadable(std::string_view reason)
{
    core::error_printf("%s (%s)", core::translate("Al leer la imagen"), reason);
    return std::nullopt;
}

// A Photo CD file has its picture in several sizes, the thumbnail first. This one is 768 × 512.
constexpr int photo_cd_base_size = 3;

// One call of the library, held to one format whatever the bytes look like.
class Coder {
public:
    explicit Coder(std::string_view name)
    {
        static std::once_flag started;
        // Once for the whole process, by whichever Coder comes first, so the limits stand before a
        // picture is read.
        std::call_once(started, [] {
            InitializeMagickEx(nullptr, MAGICK_OPT_NO_SIGNAL_HANDER, nullptr); // or it takes SIGTERM
            SetMagickResourceLimit(PixelsResource, Bitmap::most_pixels);
            SetMagickResourceLimit(WidthResource, Bitmap::longest_side);
            SetMagickResourceLimit(HeightResource, Bitmap::longest_side);
            SetMagickResourceLimit(ThreadsResource, 1);
        });
        GetExceptionInfo(&problem);
        info.reset(CloneImageInfo(nullptr));
        // copy writes no closing zero; the cleared strings of a new ImageInfo supply it. A file
        // name that begins with a format, such as "PNG:", keeps the library from choosing one by
        // the bytes.
        name.copy(info->magick, name.size());
        (std::string{name} + ":").copy(info->filename, name.size() + 1);
        info->subrange = 1;
        if (name == "PCD")
            info->subimage = photo_cd_base_size;
    }
    // info frees itself, but problem is a plain C structure whose strings must be released by
    // hand. A copy would release them twice, hence the deleted copying below.
    ~Coder() { DestroyExceptionInfo(&problem); }
    Coder(const Coder&) = delete;
    Coder& operator=(const Coder&) = delete;

    // The view points into this object and must not outlive it. Without a reason from the library,
    // the name of the format has to do.
    std::string_view reason() const { return problem.reason ? problem.reason : info->magick; }

    // A JPEG that is cut short is only worth a warning to the library.
    bool failed() const
    {
        return problem.severity >= ErrorException || reason().find("Premature end") != reason().npos;
    }

    std::unique_ptr<ImageInfo, Release<DestroyImageInfo>> info;
    ExceptionInfo problem;
};

using LibraryImage = std::unique_ptr<Image, Release<DestroyImageList>>;

// The library counts opacity backwards, with 0 for opaque, and a Pixel holds colours already
// multiplied by alpha. In 8-bit quanta, an opacity of 127 gives alpha 128, and a red of 200
// becomes 200 * 128 / 255 = 100.
Pixel to_pixel(const PixelPacket& packet, bool has_opacity)
{
    constexpr int excess_bits = QuantumDepth - 8;
    Pixel red = packet.red >> excess_bits, green = packet.green >> excess_bits,
          blue = packet.blue >> excess_bits;
    if (!has_opacity)
        return 0xFF000000 | red << 16 | green << 8 | blue;
    Pixel alpha = 255 - (packet.opacity >> excess_bits);
    return alpha << 24 | red * alpha / 255 << 16 | green * alpha / 255 << 8 | blue * alpha / 255;
}

PixelPacket to_packet(Pixel pixel)
{
    Pixel alpha = pixel >> 24;
    auto channel = [&](int shift) {
        // Undoes the multiplication by alpha: 100 at alpha 128 gives 199. An alpha of 0 divides by
        // 1 instead, and a channel above its alpha stops at 255.
        return ScaleCharToQuantum(std::min(255u, (pixel >> shift & 0xFF) * 255 / std::max(alpha, 1u)));
    };
    PixelPacket packet;
    packet.red = channel(16);
    packet.green = channel(8);
    packet.blue = channel(0);
    packet.opacity = ScaleCharToQuantum(255 - alpha);
    return packet;
}

// With a palette the number of colours decides: 2 fit in 1 bit, 16 in 4, and 17 already take 8.
int bits_per_pixel(const Image& image)
{
    if (image.storage_class != PseudoClass)
        return image.matte ? 32 : 24;
    return image.colors <= 2 ? 1 : image.colors <= 16 ? 4 : 8;
}

// Comes back empty when the library cannot supply a row, which decode_image tests for. has_opacity
// is a separate argument so that the same image can be read a second time as opaque.
Bitmap bitmap_of(Image& image, bool has_opacity, ExceptionInfo& problem)
{
    Bitmap bitmap{{saturated(image.columns), saturated(image.rows)}};
    Pixel* pixel = bitmap.pixels_to_change().data();
    for (int y = 0; y < bitmap.height(); ++y) {
        const PixelPacket* row = AcquireImagePixels(&image, 0, y, image.columns, 1, &problem);
        if (!row)
            return {};
        for (const PixelPacket& packet : std::span{row, image.columns})
            *pixel++ = to_pixel(packet, has_opacity);
    }
    return bitmap;
}

Bitmap on_white(const Bitmap& bitmap)
{
    Bitmap opaque{bitmap.size(), pixel_of(white)};
    bitmap_canvas(opaque)->image(bitmap, bitmap.bounds(), bitmap.bounds());
    return opaque;
}

} // namespace

std::optional<DecodedImage> decode_image(std::string_view bytes, std::string_view extension, CameraNote note)
{
    const Format* format = format_of(bytes, extension);
    if (!format || bytes.empty())
        return unreadable(core::translate_printf("formato desconocido: %s", extension));
    if (format->coder == "WPG" && wpg_holds_postscript(bytes))
        return unreadable("WPG, PostScript");
    // Made from the file as it was given, before a conversion puts other bytes in its place.
    Bitmap::Origin origin{core::text_printf("%d:%d", bytes.size(), std::hash<std::string_view>{}(bytes))};
    std::optional<std::string> converted;
    if (format->convert) {
        converted = format->convert(bytes);
        if (!converted || converted->empty())
            return unreadable(format->convert == from_gem ? "gemtopnm" : "Ghostscript");
        // From here on bytes is a view into converted, which is why that string is declared
        // outside this block.
        bytes = *converted;
    }

    Coder coder{format->coder == "BMP3" ? "BMP" : format->coder};
    LibraryImage image{BlobToImage(coder.info.get(), bytes.data(), bytes.size(), &coder.problem)};
    if (!image || coder.failed())
        return unreadable(coder.reason());
    // Noted before the transform, which would hide what colour space the file itself had;
    // origin.jpeg depends on it.
    const bool is_jpeg = format->coder == "JPEG", is_tiff = format->coder == "TIFF",
               is_rgb = IsRGBColorspace(image->colorspace);
    if (!is_rgb)
        TransformColorspace(image.get(), RGBColorspace);
    const bool is_turned =
        (is_jpeg || is_tiff) && note == CameraNote::heeded && image->orientation > TopLeftOrientation;
    if (is_turned) {
        image.reset(AutoOrientImage(image.get(), image->orientation, &coder.problem));
        // The same file with its note ignored gives other pixels, so the two need different
        // identities.
        origin.identity += " turned";
    }
    if (!image)
        return unreadable(coder.reason());
    DecodedImage decoded{bitmap_of(*image, image->matte, coder.problem), bits_per_pixel(*image)};
    // Many programs leave the fourth byte of a pixel empty and mean no opacity by it.
    const bool means_opacity = format->coder == "PNG" || format->coder == "GIF";
    // to_pixel gives 0 for a pixel without opacity, whatever its colour, so zeros throughout mean
    // that the fourth byte was blank. The library's image still has the colours and is read again
    // as opaque.
    if (!means_opacity && std::ranges::all_of(decoded.bitmap.pixels(), std::logical_not{}))
        decoded.bitmap = bitmap_of(*image, false, coder.problem);
    if (decoded.bitmap.empty())
        return unreadable(coder.reason());
    // The file's own bytes can stand for the bitmap as long as its pixels are theirs. After a turn
    // they no longer agree, so the picture is encoded anew; a JPEG from another colour space gets
    // none.
    if (is_jpeg && is_rgb)
        origin.jpeg = is_turned ? encode_image(decoded.bitmap, "jpg").value_or("") : bytes;
    decoded.bitmap.set_origin(std::move(origin));
    return decoded;
}

std::optional<std::string> encode_image(const Bitmap& bitmap, std::string_view extension, int dots_per_inch)
{
    const Format* format = format_of({}, extension);
    // Relies on PNG being the first row of the table. Formats that can be read but not written end
    // up here too.
    if (!format || !format->is_written)
        format = &formats[0];
    const bool is_opaque =
        std::ranges::all_of(bitmap.pixels(), [](Pixel pixel) { return pixel >> 24 == 255; });
    const bool has_opacity = !is_opaque && format->coder == "PNG";
    const Bitmap source = is_opaque || has_opacity ? bitmap : on_white(bitmap);

    Coder coder{format->coder};
    coder.info->quality = format->coder == "JPEG" ? 90 : 75;
    coder.info->type = OptimizeType; // a grey picture takes a third of the room and half the time
    LibraryImage image{AllocateImage(coder.info.get())};
    image->columns = source.width();
    image->rows = source.height();
    image->depth = 8;
    image->matte = has_opacity;
    if (dots_per_inch > 0) {
        image->units = PixelsPerInchResolution;
        image->x_resolution = image->y_resolution = dots_per_inch;
    }
    std::size_t size = 0;
    std::unique_ptr<void, Release<MagickFree>> blob;
    // An empty bitmap leaves packets null, so no blob is made and the function ends with the error
    // below.
    if (PixelPacket* packets =
            source.empty() ? nullptr : SetImagePixels(image.get(), 0, 0, image->columns, image->rows))
    {
        std::ranges::transform(source.pixels(), packets, to_packet);
        SyncImagePixels(image.get());
        blob.reset(ImageToBlob(coder.info.get(), image.get(), &size, &coder.problem));
    }
    if (blob)
        return std::string{static_cast<const char*>(blob.get()), size};
    core::error_printf("%s (%s)", core::translate("Al crear archivo"), coder.reason());
    return std::nullopt;
}

// Gives -1 without touching the file when encoding fails; otherwise the result is that of
// file_write.
int save_image(const Bitmap& bitmap, std::string_view path, int dots_per_inch)
{
    std::optional<std::string> bytes = encode_image(bitmap, core::path_extension(path), dots_per_inch);
    return bytes ? core::file_write(path, *bytes) : -1;
}

} // namespace canvas
