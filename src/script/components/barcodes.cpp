#include "script/components/barcodes.hpp"

#include "canvas/canvas.hpp"
#include "canvas/images/image_file.hpp"
#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/translation/translation.hpp"
#include "platform/release.hpp"

#include <zint.h>

#include <algorithm>

namespace script {

namespace {

constexpr int dots_per_inch = 300;
constexpr int qr_module_pixels = 3;
constexpr int utf8_interpretation = 26;
constexpr std::size_t longest_ean128 = 48;
constexpr std::size_t identifier_digits = 2;
constexpr canvas::Size least_ean128_size{1800, 180};
constexpr int caption_height = 44;
constexpr int caption_letter_height = 36;
constexpr char composite_separator = '|';
constexpr int composite_component_c = 3;
constexpr canvas::Colour paper = canvas::rgb(255, 255, 255);
constexpr canvas::Colour ink = canvas::rgb(0, 0, 0);

using Symbol = std::unique_ptr<zint_symbol, platform::Release<ZBarcode_Delete>>;

// Into the symbol's bitmap, at one pixel a module.
int encode(zint_symbol& symbol, int symbology, int input_mode, std::string_view text)
{
    if (text.empty())
        return ZINT_ERROR_INVALID_DATA;
    symbol.symbology = symbology;
    symbol.input_mode = input_mode;
    symbol.output_options = BARCODE_QUIET_ZONES;
    symbol.show_hrt = 0;
    symbol.scale = 0.5;
    const int code = ZBarcode_Encode_and_Buffer(&symbol, reinterpret_cast<const unsigned char*>(text.data()),
                                                static_cast<int>(text.size()), 0);
    return code >= ZINT_ERROR ? code : 0; // the lower ones are warnings
}

canvas::Bitmap enlarged(const zint_symbol& symbol, canvas::Size size)
{
    constexpr int bytes_per_pixel = 3;
    canvas::Bitmap bitmap{size};
    auto pixel = bitmap.pixels_to_change().begin();
    for (int y = 0; y < size.height; ++y)
        for (int x = 0; x < size.width; ++x) {
            const int module = y * symbol.bitmap_height / size.height * symbol.bitmap_width +
                               x * symbol.bitmap_width / size.width;
            const int grey = symbol.bitmap[module * bytes_per_pixel];
            *pixel++ = canvas::pixel_of(canvas::rgb(grey, grey, grey));
        }
    return bitmap;
}

canvas::Bitmap with_caption(const canvas::Bitmap& bars, std::string_view caption)
{
    const canvas::Font font{.face = "Arial", .height = -caption_letter_height};
    canvas::Bitmap picture{{bars.width(), bars.height() + caption_height}, canvas::pixel_of(paper)};
    const auto surface = canvas::bitmap_canvas(picture);
    surface->image(bars, bars.bounds(), bars.bounds());
    surface->text({(bars.width() - canvas::text_width(font, caption)) / 2, bars.height()}, caption, font,
                  ink);
    return picture;
}

// The library's form, "[01]…"; empty for what cannot be one, as no field may hold square brackets. Bare data
// passes as the value of its first two digits: the bars are the same, whatever fields it holds.
std::string bracketed(std::string_view text)
{
    if (text.size() < identifier_digits || text.find_first_of("[]") != text.npos)
        return {};
    if (!text.starts_with('('))
        return core::text_printf("[%s]%s", text.substr(0, identifier_digits), text.substr(identifier_digits));
    std::string fields{text};
    std::ranges::replace(fields, '(', '[');
    std::ranges::replace(fields, ')', ']');
    return fields;
}

int encode_ean128(zint_symbol& symbol, std::string_view linear, std::string_view composite)
{
    constexpr int mode = GS1_MODE | GS1NOCHECK_MODE;
    if (composite.empty())
        return encode(symbol, BARCODE_GS1_128, mode, bracketed(linear));
    bracketed(linear).copy(symbol.primary, sizeof symbol.primary - 1);
    symbol.option_1 = composite_component_c;
    return encode(symbol, BARCODE_GS1_128_CC, mode, bracketed(composite));
}

} // namespace

int make_qr_code(std::string_view text, std::string_view path)
{
    const Symbol symbol{ZBarcode_Create()};
    if (core::character_count(text) != text.size())
        symbol->eci = utf8_interpretation; // or readers guess at "º" and "€"
    if (int code = encode(*symbol, BARCODE_QRCODE, UNICODE_MODE, text); code != 0)
        return code;
    const int side = symbol->bitmap_width * qr_module_pixels;
    return canvas::save_image(enlarged(*symbol, {side, side}), path, dots_per_inch);
}

int make_ean128(std::string_view text, std::string_view path)
{
    if (std::size_t length = core::character_count(text); length > longest_ean128)
        return core::error_printf("%s: %d", core::translate("EAN-128: máximo número de caracteres 48"),
                                  length);
    const std::string_view linear = text.substr(0, text.find(composite_separator));
    const std::string_view composite = text.substr(std::min(linear.size() + 1, text.size()));
    const Symbol symbol{ZBarcode_Create()};
    if (int code = encode_ean128(*symbol, linear, composite); code != 0)
        return code;
    const int module_pixels = (least_ean128_size.width - 1) / symbol->bitmap_width + 1;
    // Bars may have any height; the rows of a composite part may not.
    const int height = std::max(least_ean128_size.height - caption_height,
                                composite.empty() ? 0 : symbol->bitmap_height * module_pixels);
    const canvas::Bitmap bars = enlarged(*symbol, {symbol->bitmap_width * module_pixels, height});
    return canvas::save_image(with_caption(bars, linear), path, dots_per_inch);
}

} // namespace script
