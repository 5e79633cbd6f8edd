#pragma once

#include "canvas/types.hpp"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace canvas {

// The public fields of a DEVMODE, the bytes in which print configurations keep a printer's settings.
struct PrinterSettings {
    enum : int { portrait = 1, landscape = 2 };
    enum : int { monochrome = 1, in_colour = 2 };
    enum : int { one_sided = 1, long_edge = 2, short_edge = 3 };
    enum : int { draft = -1, low = -2, medium = -3, high = -4 };

    std::string device = {}; // the first 31 bytes of the printer's name
    int orientation = portrait;
    int paper = 9;        // a code of `papers`
    int paper_length = 0; // tenths of a millimetre; with a width they hold over the code
    int paper_width = 0;
    int copies = 1;
    int quality = medium; // or dots per inch
    int colour = in_colour;
    int duplex = one_sided;
    int true_type_option = 1;
    int media_type = 0;
};

struct Paper {
    int code;
    std::string_view name;
    int width; // tenths of a millimetre
    int length;
};
std::span<const Paper> papers();

// Missing fields read as their defaults. Writing keeps every other byte.
PrinterSettings read_devmode(std::string_view devmode);
void write_devmode(const PrinterSettings& settings, std::string& devmode);

// A4 at 600 dots per inch, resized and turned by the settings. No printer is asked.
Device paper_device(const PrinterSettings& settings);

// The printers are those of CUPS.
std::vector<std::string> list_printers();
std::string default_printer();                                           // empty when there is none
int find_printer(std::string_view name, std::string* devmode = nullptr); // its position from 1, or 0

// Makes a DEVMODE one of this printer: that of another keeps its choices, an empty one gets the printer's.
int reconcile_devmode(std::string_view printer, std::string& devmode);

// The pages of a printer, or nothing with the reason in the last-error record.
std::optional<Device> create_printer_dc(std::string_view printer, std::string* devmode = nullptr);

// Hands a finished PDF file to the printer's queue.
[[nodiscard]] int print_pdf(std::string_view printer, std::string_view path, std::string_view title,
                            const PrinterSettings& settings);

} // namespace canvas
