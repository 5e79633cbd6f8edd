// Shows what the rooms of drawing and windows make of a file: for developers and tests. It prints one
// JSON object a line, and reads and writes no settings file.

#include "core/error_record.hpp"
#include "core/settings/state.hpp"
#include "drawing/interface_style.hpp"
#include "options.hpp"
#include "variant/json_format.hpp"

#include <cstdio>

namespace show {

namespace {

// words is the exact number of plain words after the mode. usage is more than help: takes searches
// it, so an option missing there is refused.
struct Mode {
    std::string_view name;
    std::size_t words;
    int (*run)(const Options&);
    std::string_view usage;
};

constexpr Mode modes[] = {
    {"picture", 1, picture, "FILE [--size WxH]"},
    {"dxf", 1, plan, "FILE [--size WxH] [--world X1,Y1,X2,Y2]"},
    {"form", 1, form,
     "FILE [--size WxH] [--options TEXT] [--unit N] [--table ID FILE]... [--script FILE | --display]"},
    {"message", 3, message, "OPTIONS TITLE TEXT [--script FILE | --display]"},
    {"chart", 1, chart_sheet, "FILE [--size WxH] [--engine 0..10|3d]"},
    {"cube", 1, dashboard, "FILE [--size WxH] [--script FILE | --display]"},
    {"options", 1, explain, "CODE | form | message | column | all"},
    {"date", 1, date, "YYYYMMDD [--script FILE | --display]"},
};

// Options without a value. One not listed here would swallow the next argument as its value.
constexpr std::string_view switches[] = {"display"};
constexpr std::string_view of_all_modes = "[--state KEY=VALUE]... [--out FILE]";

// The complaint goes directly in front of the usage, so it must bring its own line break.
int usage(std::string_view complaint = {})
{
    std::string text = core::text_printf("%sshow MODE %s", complaint, of_all_modes);
    for (const Mode& mode : modes)
        text += core::text_printf("\n  %s %s", mode.name, mode.usage);
    return core::error_text(text);
}

// A mode knows the options that its usage names.
bool takes(const Mode& mode, std::string_view option)
{
    // An option with a value is found by "[--size ", a switch by "--display]". Hence an option
    // with a value has to open its bracket in the usage, and a switch has to close one.
    return std::ranges::any_of(std::array{of_all_modes, mode.usage}, [&](std::string_view usage) {
        return usage.find(core::text_printf("[--%s ", option)) != usage.npos ||
               usage.find(core::text_printf("--%s]", option)) != usage.npos;
    });
}

int run(std::span<char*> arguments)
{
    Options options;
    // The mode is arguments[0], so the rest starts at 1. --table takes two values, and braces
    // evaluate from left to right, which stores the id ahead of the file. An option whose value is
    // missing ends in the usage.
    for (std::size_t i = 1; i < arguments.size(); ++i) {
        const std::string_view word = arguments[i];
        if (!word.starts_with("--"))
            options.words.emplace_back(word);
        else if (std::ranges::find(switches, word.substr(2)) != std::end(switches))
            options.named.emplace_back(word.substr(2), "");
        else if (word == "--table" && i + 2 < arguments.size())
            options.named.insert(options.named.end(), {{"table", arguments[++i]}, {"table", arguments[++i]}});
        else if (word != "--table" && ++i < arguments.size())
            options.named.emplace_back(word.substr(2), arguments[i]);
        else
            return usage();
    }
    // "640x480" fills both numbers; fewer than two are refused. The width of six keeps each within
    // an int.
    if (auto size = options.find("size");
        size && std::sscanf(size->c_str(), "%6dx%6d", &options.size.width, &options.size.height) != 2)
        return usage();
    // The order matters: the store is switched to memory before --state writes to it, and the
    // interface style is read only when those settings are in place. Cutting at the first '=' lets
    // a value contain more of them.
    core::state_store().keep_in_memory();
    for (const std::string& setting : options.all("state"))
        core::state_store().set(setting.substr(0, setting.find('=')), setting.substr(setting.find('=') + 1));
    drawing::read_interface_style();

    const Mode* mode =
        arguments.empty() ? std::end(modes) : std::ranges::find(modes, arguments[0], &Mode::name);
    // The end is tested first, since an unknown mode has no words to compare.
    if (mode == std::end(modes) || options.words.size() != mode->words)
        return usage();
    for (const auto& [name, value] : options.named)
        if (!takes(*mode, name))
            return usage(core::text_printf("%s takes no --%s\n", mode->name, name));
    return mode->run(options);
}

} // namespace

std::vector<std::string> Options::all(std::string_view name) const
{
    std::vector<std::string> values;
    for (const auto& [given, value] : named)
        if (given == name)
            values.push_back(value);
    return values;
}

// The last value wins if an option is repeated; all keeps every one in the order given.
std::optional<std::string> Options::find(std::string_view name) const
{
    std::vector<std::string> values = all(name);
    return values.empty() ? std::nullopt : std::optional{values.back()};
}

// The result includes the quotes, so callers put it into their JSON without adding any.
std::string json_text(std::string_view text)
{
    return vti::JsonFormat{}.write_value(std::string{text});
}

void print_line(std::string_view json)
{
    // The length is passed along because a string_view need not end in a null character. Flushing
    // each line lets a reader at the other end of a pipe see it at once.
    std::printf("%.*s\n", static_cast<int>(json.size()), json.data());
    std::fflush(stdout);
}

} // namespace show

int main(int count, char** arguments)
{
    // The program name is left out, so the mode comes first. A failure is printed on stdout as a
    // JSON object, like the other output, and gives the exit code 1.
    if (show::run({arguments + 1, arguments + count}) == 0)
        return 0;
    show::print_line("{\"error\":" + show::json_text(core::last_error().message) + "}");
    return 1;
}
