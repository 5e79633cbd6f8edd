/*
 * Turns the bytes of an image file into a document that holds just that picture. Metafiles are
 * kept as EMF, JPEG and PNG keep their format, and other images that can be decoded are encoded as
 * PNG.
 */
#include "editor/pictures.hpp"

#include "canvas/images/image_file.hpp"
#include "canvas/metafile/metafile.hpp"

namespace editor {

namespace {

using richtext::Picture;

constexpr std::string_view png_signature = "\x89PNG";
constexpr std::string_view jpeg_signature = "\xFF\xD8\xFF";

Picture picture_of(Picture::Kind kind, std::string bytes, canvas::Size own_size)
{
    Picture picture{kind, std::move(bytes)};
    // 200 units at 96 to the inch become 200 * 1440 / 96 = 3000 twips. The product is formed in 64
    // bits, and the result is held between 0 and the longest length that a text allows.
    auto twips = [&](std::int64_t length) {
        return std::clamp(canvas::saturated(length * richtext::twips_per_inch / picture.units_per_inch()), 0,
                          richtext::longest_length);
    };
    picture.size = {twips(own_size.width), twips(own_size.height)};
    return picture;
}

std::optional<Picture> read_picture(std::string bytes, std::string_view extension)
{
    // A conversion that fails leaves empty bytes for the tests below.
    if (canvas::is_wmf(bytes))
        bytes = canvas::wmf_to_emf(bytes).value_or("");
    if (auto header = canvas::read_emf_header(bytes))
        return picture_of(Picture::Kind::emf, std::move(bytes), header->frame.size());

    const std::optional<canvas::DecodedImage> image = canvas::decode_image(bytes, extension);
    if (!image)
        return std::nullopt;
    // The bytes are not encoded again, which would cost quality. When the decoder kept a JPEG of
    // its own with the bitmap, that one is stored, along with the size of the decoded bitmap.
    if (bytes.starts_with(jpeg_signature)) {
        const std::string& upright = image->bitmap.origin()->jpeg;
        return picture_of(Picture::Kind::jpeg, upright.empty() ? std::move(bytes) : upright,
                          image->bitmap.size());
    }
    auto png =
        bytes.starts_with(png_signature) ? std::move(bytes) : canvas::encode_image(image->bitmap, "png");
    if (!png)
        return std::nullopt;
    return picture_of(Picture::Kind::png, std::move(*png), image->bitmap.size());
}

} // namespace

std::optional<richtext::RichDocument> picture_document(std::string bytes, std::string_view extension,
                                                       const richtext::CharacterFormat& format)
{
    std::optional<Picture> picture = read_picture(std::move(bytes), extension);
    if (!picture)
        return std::nullopt;
    richtext::RichDocument document;
    // In the text a picture is one placeholder character whose run carries the image.
    document.paragraphs.front().append(
        {std::string{richtext::picture_character}, format, std::move(*picture)});
    return document;
}

} // namespace editor
