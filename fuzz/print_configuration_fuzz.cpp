#include "canvas/printers.hpp"
#include "print/job.hpp"

namespace {

// With one font, no margins, and the DEVMODE of a turned paper.
std::string good_file()
{
    std::string bytes = "CNF19980127", devmode;
    canvas::write_devmode({.orientation = canvas::PrinterSettings::landscape}, devmode);
    bytes.resize(832);
    bytes.replace(144, 44, "-8,0,0,0,400,0,0,0,0,3,2,1,34,Arial,32896,60");
    bytes[828] = static_cast<char>(devmode.size());
    return bytes + devmode;
}

} // namespace

// The bytes change a good ".cni" file from some place on. What is read is used as a report would.
extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    static print::Cimpresora job;
    std::string bytes = good_file();
    if (size > 0)
        bytes.replace(static_cast<unsigned char>(data[0]) * 4 % bytes.size(), size - 1, data + 1, size - 1);
    if (job.take_configuration({data, size}) != 0 && job.take_configuration(bytes) != 0)
        return 0;
    job.printer_name.clear(); // no print server is asked
    if (job.open(drawing::PrinterMode::measure) != 0)
        return 0;
    const auto paper = canvas::blind_canvas(job.device());
    job.contex(*paper);
    job.font = job.fonts[0];
    job.text(job.print_area.left, job.print_area.top, job.font.describe());
    job.close();
    canvas::write_devmode(canvas::read_devmode(job.devmode), job.devmode);
    return 0;
}
