/*
 * Translates between PrinterSettings and the bytes of a DEVMODE, and turns such settings into the
 * page of a paper device. Reading and writing walk the same table of offsets, cut to the part that
 * the bytes really hold, so both agree on which fields exist. A field counts only while its bit in
 * the valid mask is set. The page needs no bytes: it starts as the fixed A4 device, is resized and
 * lastly turned.
 */
#include "canvas/printers.hpp"
#include "core/files/little_endian.hpp"
#include "core/text/encoding.hpp"

#include <cmath>

namespace canvas {

namespace {

// A4 must stay first: an unknown paper code falls back to the first entry, here and in the job
// options.
constexpr Paper known_papers[] = {
    {9, "A4", 2100, 2970},      {8, "A3", 2970, 4200},     {11, "A5", 1480, 2100},
    {70, "A6", 1050, 1480},     {66, "A2", 4200, 5940},    {12, "B4", 2570, 3640},
    {13, "B5", 1820, 2570},     {1, "Letter", 2159, 2794}, {5, "Legal", 2159, 3556},
    {3, "Tabloid", 2794, 4318}, {14, "Folio", 2159, 3302}, {7, "Executive", 1841, 2667},
    {27, "EnvDL", 1100, 2200},  {28, "EnvC5", 1620, 2290}, {20, "Env10", 1048, 2413},
};

constexpr std::size_t name_size = 32;
constexpr std::size_t version_position = 32;
constexpr std::size_t size_position = 36;
constexpr std::size_t valid_fields_position = 40;
constexpr std::uint16_t version = 0x401;
constexpr std::uint16_t public_size = 156;

struct Field {
    int PrinterSettings::*member;
    std::size_t position;
    std::uint32_t valid_bit;
};
// Positions must ascend, because `fields_in` cuts the table at the first field that does not fit.
constexpr Field fields[] = {
    {&PrinterSettings::orientation, 44, 0x1},
    {&PrinterSettings::paper, 46, 0x2},
    {&PrinterSettings::paper_length, 48, 0x4},
    {&PrinterSettings::paper_width, 50, 0x8},
    {&PrinterSettings::copies, 54, 0x100},
    {&PrinterSettings::quality, 58, 0x400},
    {&PrinterSettings::colour, 60, 0x800},
    {&PrinterSettings::duplex, 62, 0x1000},
    {&PrinterSettings::true_type_option, 66, 0x4000},
    {&PrinterSettings::media_type, 132, 0x2000000},
};

// Behind the public part, which older drivers kept shorter, stand the driver's own bytes.
std::span<const Field> fields_in(std::string_view devmode)
{
    // The smaller of the stated and the real length counts. With 60, quality at 58 still fits and
    // colour at 60 does not, which leaves the first six fields.
    std::size_t size =
        std::min<std::size_t>(core::little_endian_at<std::uint16_t>(devmode, size_position), devmode.size());
    return {fields,
            std::ranges::find_if(fields, [&](const Field& field) { return field.position + 2 > size; })};
}

std::uint32_t valid_fields(std::string_view devmode)
{
    return core::little_endian_at<std::uint32_t>(devmode, valid_fields_position);
}

Size paper_size(const PrinterSettings& settings)
{
    // Both sides must reach 20 mm, or the paper code decides.
    constexpr int smallest = 200;
    if (settings.paper_width >= smallest && settings.paper_length >= smallest)
        return {settings.paper_width, settings.paper_length};
    const Paper* paper = std::ranges::find(known_papers, settings.paper, &Paper::code);
    if (paper == std::end(known_papers))
        paper = known_papers;
    return {paper->width, paper->length};
}

} // namespace

std::span<const Paper> papers()
{
    return known_papers;
}

PrinterSettings read_devmode(std::string_view devmode)
{
    PrinterSettings settings{core::ansi_to_utf8(devmode.substr(0, std::min(name_size, devmode.find('\0'))))};
    // The values are signed 16-bit numbers, so a quality of -3 comes back as -3 and not as 65533.
    for (const Field& field : fields_in(devmode))
        if (valid_fields(devmode) & field.valid_bit)
            settings.*field.member = core::little_endian_at<std::int16_t>(devmode, field.position);
    return settings;
}

void write_devmode(const PrinterSettings& settings, std::string& devmode)
{
    // Bytes too short for even the first field give way to a zeroed public part in which every
    // field fits. From here on at least 46 bytes exist, so the name and the mask can be written in
    // place.
    if (fields_in(devmode).empty()) {
        devmode.assign(public_size, '\0');
        core::set_little_endian(devmode, version_position, version);
        core::set_little_endian(devmode, size_position, public_size);
    }
    // One byte is kept back so that the name ends in a zero.
    std::string name = core::utf8_to_ansi(settings.device).substr(0, name_size - 1);
    name.resize(name_size);
    devmode.replace(0, name_size, name);
    std::uint32_t valid = valid_fields(devmode);
    for (const Field& field : fields_in(devmode)) {
        int value = settings.*field.member;
        core::set_little_endian(devmode, field.position, static_cast<std::uint16_t>(value));
        // Zero clears the bit, and the field then reads as its default: 0 copies come back as 1.
        valid = value != 0 ? valid | field.valid_bit : valid & ~field.valid_bit;
    }
    core::set_little_endian(devmode, valid_fields_position, valid);
}

Device paper_device(const PrinterSettings& settings)
{
    Device device = a4_device;
    device.is_monochrome = settings.colour == PrinterSettings::monochrome;
    // A4 keeps the exact numbers of the device, since 210 mm would round to 4961 pixels instead of
    // 4962.
    if (Size size = paper_size(settings); size != paper_size({})) {
        auto pixels = [&](int tenths) {
            return static_cast<int>(std::lround(tenths * device.pixels_per_millimetre() / 10));
        };
        // Worked out before the loop changes the page. Letter gives 5100 - 4962 = 138 and 6600 -
        // 7014 = -414; adding the same to both areas keeps the right and bottom margins.
        Point growth{pixels(size.width) - device.page.right, pixels(size.height) - device.page.bottom};
        for (Rect* area : {&device.page, &device.printable}) {
            area->right += growth.x;
            area->bottom += growth.y;
        }
    }
    // Turning comes last because the sizes above are upright. The printable area of A4 becomes
    // 150, 124, 6894, 4796.
    if (settings.orientation == PrinterSettings::landscape)
        for (Rect* area : {&device.page, &device.printable})
            *area = {area->top, area->left, area->bottom, area->right};
    return device;
}

} // namespace canvas
