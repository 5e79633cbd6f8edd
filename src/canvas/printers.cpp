/*
 * Asks CUPS for its queues, expresses their defaults as DEVMODE bytes and submits PDF files as
 * jobs. Each lookup fetches the queues afresh, so nothing is kept between calls.
 * `create_printer_dc` passes a copy of the caller's bytes through `reconcile_devmode`, which finds
 * the queue and merges the settings, and then computes the page from the result. Printing goes
 * from settings to CUPS options instead.
 */
#include "canvas/printers.hpp"

#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "platform/path.hpp"

#include <cups/cups.h>

namespace canvas {

namespace {

// The queues that CUPS knows, in its order.
class Queues {
public:
    Queues() { count_ = cupsGetDests2(CUPS_HTTP_DEFAULT, &queues_); }
    ~Queues() { cupsFreeDests(count_, queues_); }
    // The destructor frees the array, so a copy would free it a second time.
    Queues(const Queues&) = delete;
    Queues& operator=(const Queues&) = delete;

    // The pointers lead into `queues_` and last only as long as this object. Instances are further
    // sets of options under the name of the same queue, so listing them would repeat that name.
    std::vector<const cups_dest_t*> all() const
    {
        std::vector<const cups_dest_t*> plain;
        for (const cups_dest_t& queue : std::span{queues_, static_cast<std::size_t>(count_)})
            if (queue.instance == nullptr)
                plain.push_back(&queue);
        return plain;
    }

private:
    cups_dest_t* queues_ = nullptr;
    int count_ = 0;
};

PrinterSettings defaults_of(const cups_dest_t& queue)
{
    PrinterSettings settings{queue.name};
    // A missing option becomes an empty string, because a string_view must not be built from null.
    auto option = [&](const char* name) {
        const char* value = cupsGetOption(name, queue.num_options, queue.options);
        return value ? value : "";
    };
    // CUPS maps a PWG name such as iso_a4_210x297mm to the short name A4, which is then looked up
    // in `papers`. Without a match the default paper stays.
    if (const pwg_media_t* media = pwgMediaForPWG(option(CUPS_MEDIA)); media && media->ppd)
        if (auto paper = std::ranges::find(papers(), media->ppd, &Paper::name); paper != papers().end())
            settings.paper = paper->code;
    if (std::string_view sides = option(CUPS_SIDES); sides.starts_with("two"))
        settings.duplex = sides == CUPS_SIDES_TWO_SIDED_PORTRAIT ? settings.long_edge : settings.short_edge;
    return settings;
}

// True only when the queue is found and its type lacks the colour bit. An unknown queue or a
// missing type counts as able to print colour.
bool lacks_colour(std::string_view printer)
{
    Queues queues;
    for (const cups_dest_t* queue : queues.all())
        if (const char* type = cupsGetOption("printer-type", queue->num_options, queue->options);
            type && queue->name == printer)
            return (std::strtoul(type, nullptr, 10) & CUPS_PRINTER_COLOR) == 0;
    return false;
}

std::vector<std::pair<const char*, std::string>> job_options(const PrinterSettings& settings)
{
    auto paper = std::ranges::find(papers(), settings.paper, &Paper::code);
    std::string media{(paper != papers().end() ? *paper : papers().front()).name};
    // A custom size needs both sides and then replaces the name: 2159 by 2794 gives
    // Custom.215.9x279.4mm.
    if (settings.paper_width > 0 && settings.paper_length > 0)
        media =
            core::text_printf("Custom.%gx%gmm", settings.paper_width / 10.0, settings.paper_length / 10.0);
    // Low, medium and a number of dots per inch all become normal quality.
    return {
        {CUPS_MEDIA, media},
        {CUPS_COPIES, std::to_string(std::max(settings.copies, 1))},
        {CUPS_SIDES, settings.duplex == settings.long_edge    ? CUPS_SIDES_TWO_SIDED_PORTRAIT
                     : settings.duplex == settings.short_edge ? CUPS_SIDES_TWO_SIDED_LANDSCAPE
                                                              : CUPS_SIDES_ONE_SIDED},
        {CUPS_PRINT_COLOR_MODE, settings.colour == settings.monochrome ? CUPS_PRINT_COLOR_MODE_MONOCHROME
                                                                       : CUPS_PRINT_COLOR_MODE_AUTO},
        {CUPS_PRINT_QUALITY, settings.quality == settings.draft  ? CUPS_PRINT_QUALITY_DRAFT
                             : settings.quality == settings.high ? CUPS_PRINT_QUALITY_HIGH
                                                                 : CUPS_PRINT_QUALITY_NORMAL},
        {"print-scaling", "none"}, // the pages have their margins already
    };
}

} // namespace

std::vector<std::string> list_printers()
{
    Queues queues;
    std::vector<std::string> names;
    for (const cups_dest_t* queue : queues.all())
        names.emplace_back(queue->name);
    return names;
}

std::string default_printer()
{
    Queues queues;
    for (const cups_dest_t* queue : queues.all())
        if (queue->is_default)
            return queue->name;
    return {};
}

int find_printer(std::string_view name, std::string* devmode)
{
    Queues queues;
    int position = 0;
    for (const cups_dest_t* queue : queues.all()) {
        // Counts the same queues in the same order as `list_printers`, so 1 is the first name
        // there.
        ++position;
        if (queue->name != name)
            continue;
        if (devmode) {
            // Emptied first, since `write_devmode` would otherwise keep the old bytes outside its
            // fields. When no queue matches, the string is not touched.
            devmode->clear();
            write_devmode(defaults_of(*queue), *devmode);
        }
        return position;
    }
    return 0;
}

int reconcile_devmode(std::string_view printer, std::string& devmode)
{
    std::string own;
    if (find_printer(printer, &own) == 0)
        return core::error_printf("OpenPrinter\n%s", printer);
    PrinterSettings settings = read_devmode(devmode.empty() ? own : devmode);
    // The name is compared as a DEVMODE stores it, cut to 31 bytes, since a longer `printer` would
    // never match. For another printer the old bytes are dropped, driver part included, and the
    // settings read from them are written over the new ones.
    if (std::string device = read_devmode(own).device; devmode.empty() || settings.device != device) {
        settings.device = device;
        devmode = own;
    }
    write_devmode(settings, devmode);
    return 0;
}

std::optional<Device> create_printer_dc(std::string_view printer, std::string* devmode)
{
    // Work goes on in a copy, so a failure leaves the caller's bytes as they were.
    std::string settings = devmode ? *devmode : "";
    if (reconcile_devmode(printer, settings) != 0)
        return std::nullopt;
    // An empty string stays empty; the printer's defaults then serve only for this device.
    if (devmode && !devmode->empty())
        *devmode = settings;
    Device device = paper_device(read_devmode(settings));
    device.is_monochrome = device.is_monochrome || lacks_colour(printer);
    return device;
}

int print_pdf(std::string_view printer, std::string_view path, std::string_view title,
              const PrinterSettings& settings)
{
    cups_option_t* options = nullptr;
    int count = 0;
    // CUPS copies name and value, so the strings may die with the loop. The array can move as it
    // grows, which is why both the count and the pointer are carried along.
    for (const auto& [name, value] : job_options(settings))
        count = cupsAddOption(name, value.c_str(), count, &options);
    int job = cupsPrintFile2(CUPS_HTTP_DEFAULT, std::string{printer}.c_str(),
                             platform::system_path(path).c_str(), std::string{title}.c_str(), count, options);
    cupsFreeOptions(count, options);
    // CUPS answers with the number of the job, and 0 means that it was not accepted.
    return job != 0 ? 0 : core::error_printf("%s\n%s", printer, cupsLastErrorString());
}

} // namespace canvas
