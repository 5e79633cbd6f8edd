/*
 * Loads and stores the settings of a print job, and maps the names that users see to files in a
 * shared or a private folder. Reading and writing walk the same sequence of fixed fields, so a
 * change to one must be made in the other. A file that cannot be used leaves the job with
 * defaults, and a stored printer is matched against the installed ones.
 */
#include "canvas/printers.hpp"
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/folder.hpp"
#include "core/files/little_endian.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/text/collation.hpp"
#include "core/text/encoding.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "print/job.hpp"

#include <bit>

namespace print {

using namespace core;

namespace {

// A file: the header, the printer, five fonts, five margins, four spare bytes, and the DEVMODE behind its
// length.
constexpr std::string_view signature = "CNF19980127";
constexpr std::size_t header_size = 16;
constexpr std::size_t text_size = 128;
constexpr double widest_margin = 1000;

// The order is that of the file: both directions loop over this table, and a swap would exchange
// margins in files already stored.
constexpr double Cimpresora::*margins[] = {&Cimpresora::margin_top, &Cimpresora::margin_bottom,
                                           &Cimpresora::margin_left, &Cimpresora::margin_right,
                                           &Cimpresora::margin_binding};

// Taken by index for the job's fonts, so there must be at least as many texts here as fonts.
constexpr std::string_view default_fonts[] = {
    "-8,0,0,0,400,0,0,0,0,3,2,1,34,Arial,8388608,60", "-9,0,0,0,400,0,0,0,0,3,2,1,34,Arial,32896,70",
    "-10,0,0,0,700,0,0,0,0,3,2,1,34,Arial,32768,70", "-11,0,0,0,700,0,0,0,0,3,2,1,34,Arial,128,80",
    "-12,0,0,0,700,0,0,0,0,3,2,1,34,Arial,8388736,90"};

std::string read_text(LittleEndianReader& fields, std::size_t size)
{
    const std::string_view field = fields.take(size);
    return ansi_to_utf8(field.substr(0, field.find('\0')));
}

void append_text(std::string& bytes, std::string_view text, std::size_t size)
{
    // One byte is kept for the closing zero: a text of 200 bytes is cut to 127 and a zero, while
    // the 11 bytes of the signature get five zeros.
    const std::string field = utf8_to_ansi(text).substr(0, size - 1);
    bytes.append(field).append(size - field.size(), '\0');
}

std::string file_of(std::string_view name, Shelf shelf)
{
    // A name with a bracket, such as "A4v [privada]", leads to the private folder even when the
    // shared shelf is asked for.
    const std::string file = configuration_name_of(name) + ".cni";
    return shelf == Shelf::shared && name.find('[') == name.npos ? reports_path(file) : config_path(file);
}

// As its queue spells it; the default printer in the place of one that is not there.
std::string installed_printer(std::string_view name)
{
    for (const std::string& printer : canvas::list_printers())
        if (same_in_any_case(printer, name))
            return printer;
    return canvas::default_printer();
}

} // namespace

std::string configuration_name_of(std::string_view name)
{
    // "A4v [privada]" becomes "A4v". A dot could belong to the name or begin an extension: "v1.2"
    // stays whole only if "v1.2.cni" exists in one of the two folders.
    const std::string file = path_file_name(trim_view(name.substr(0, name.find('['))));
    const bool dot_belongs_to_it = file.find('.') != file.npos && (file_exists(config_path(file + ".cni")) ||
                                                                   file_exists(reports_path(file + ".cni")));
    return dot_belongs_to_it ? file : path_file_name(file, false);
}

void Cimpresora::take_defaults()
{
    if (configuration_name.empty())
        configuration_name = "defecto";
    for (std::size_t index = 0; index < fonts.size(); ++index)
        fonts[index].from_text(default_fonts[index]);
    // Centimetres, as the configuration form reads and shows them.
    margin_top = margin_bottom = margin_right = 1;
    margin_left = 2;
    margin_binding = 0;
    printer_name = canvas::default_printer();
    devmode.clear();
    if (!printer_name.empty())
        canvas::find_printer(printer_name, &devmode);
}

int Cimpresora::take_configuration(std::string_view bytes)
{
    LittleEndianReader fields{bytes};
    // Tested before any setting is changed. Later failures may leave the job half filled, which
    // read_configuration repairs with the defaults.
    if (read_text(fields, header_size) != signature)
        return error_text("CNI: Versiones distintas");
    printer_name = read_text(fields, text_size);
    for (drawing::Cdibfon& one : fonts)
        one.from_text(read_text(fields, text_size));
    for (auto margin : margins) {
        const auto stored = std::bit_cast<double>(fields.read<std::uint64_t>());
        // A value out of range becomes 0, not the nearest limit: 1500 gives 0. A NaN fails the
        // comparison and ends the same way.
        this->*margin = std::abs(stored) <= widest_margin ? stored : 0; // also when it is no number
    }
    // The spare bytes must be read past, or the length of the DEVMODE would be taken from them.
    fields.read<std::uint32_t>();
    devmode = fields.take(fields.read<std::uint32_t>());
    // One test at the end covers the reads above, since the reader remembers that it ran past the
    // end.
    return fields.overran() ? error_text(translate("Fin de archivo incorrecto")) : 0;
}

int Cimpresora::read_configuration(std::string_view name, Shelf shelf)
{
    const std::string wanted = name.empty() ? state_get("impresora", "config", "A4v") : std::string{name};
    // Without a remembered name the first shared file serves. The second call receives a name, so
    // it does not come back here.
    if (wanted.empty())
        if (auto files = file_list(reports_path("*.cni"), ListForm::with_extension); !files.empty())
            return read_configuration(files.front(), Shelf::shared);
    close();
    configuration_name = configuration_name_of(wanted);
    std::string path = file_of(wanted, shelf), bytes;
    // A name missing from its own shelf is looked for among the shared files, so a private choice
    // can start from a shared one.
    if (!file_exists(path))
        path = reports_path(configuration_name + ".cni");
    if (file_read(path, bytes) != 0 || take_configuration(bytes) != 0) {
        // The caller gets -1 but a usable job: the name asked for stays, because the defaults
        // replace only an empty one.
        take_defaults();
        return -1;
    }
    printer_name = installed_printer(printer_name);
    return 0;
}

int Cimpresora::write_configuration(std::string_view name, Shelf shelf)
{
    const std::string wanted = name.empty() ? configuration_name : std::string{name};
    std::string bytes;
    // With five fonts and five margins the fixed part takes 16 + 128 + 640 + 40 + 4 + 4 = 832
    // bytes, and the DEVMODE follows.
    append_text(bytes, signature, header_size);
    append_text(bytes, printer_name, text_size);
    for (const drawing::Cdibfon& one : fonts)
        append_text(bytes, one.to_text(), text_size);
    for (auto margin : margins)
        append_little_endian(bytes, std::bit_cast<std::uint64_t>(this->*margin));
    append_little_endian(bytes, std::uint32_t{0});
    append_little_endian(bytes, static_cast<std::uint32_t>(devmode.size()));
    configuration_name = configuration_name_of(wanted);
    return file_write(file_of(wanted, shelf), bytes + devmode);
}

} // namespace print
