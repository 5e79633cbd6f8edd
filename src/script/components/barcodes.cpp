#include "script/components/barcodes.hpp"

#include "canvas/images/image_file.hpp"
#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/translation/translation.hpp"
#include "platform/release.hpp"

#include <zint.h>

namespace script {

namespace {

constexpr int dots_per_inch = 300;
constexpr int qr_module_pixels = 3;
constexpr std::size_t longest_ean128 = 48;
constexpr std::size_t identifier_digits = 2;
constexpr canvas::Size least_ean128_size{1800, 180};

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

int save_enlarged(const zint_symbol& symbol, canvas::Size size, std::string_view path)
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
    return canvas::save_image(bitmap, path, dots_per_inch);
}

} // namespace

int make_qr_code(std::string_view text, std::string_view path)
{
    const Symbol symbol{ZBarcode_Create()};
    if (int code = encode(*symbol, BARCODE_QRCODE, UNICODE_MODE, text); code != 0)
        return code;
    const int side = symbol->bitmap_width * qr_module_pixels;
    return save_enlarged(*symbol, {side, side}, path);
}

int make_ean128(std::string_view text, std::string_view path)
{
    if (std::size_t length = core::character_count(text); length > longest_ean128)
        return core::error_printf("%s: %d", core::translate("EAN-128: máximo número de caracteres 48"),
                                  length);
    // No field may hold square brackets, and the library would take them for the start of another.
    if (text.size() < identifier_digits || text.find_first_of("[]") != text.npos)
        return ZINT_ERROR_INVALID_DATA;
    // Bare data passes as the value of its first two digits: the bars are the same, whatever fields it holds.
    const bool is_bare = !text.starts_with('(');
    const std::string data = is_bare ? core::text_printf("[%s]%s", text.substr(0, identifier_digits),
                                                         text.substr(identifier_digits))
                                     : std::string{text};
    const int mode = GS1_MODE | GS1NOCHECK_MODE | (is_bare ? 0 : GS1PARENS_MODE);
    const Symbol symbol{ZBarcode_Create()};
    if (int code = encode(*symbol, BARCODE_GS1_128, mode, data); code != 0)
        return code;
    const int module_pixels = (least_ean128_size.width - 1) / symbol->bitmap_width + 1;
    return save_enlarged(*symbol, {symbol->bitmap_width * module_pixels, least_ean128_size.height}, path);
}

} // namespace script
