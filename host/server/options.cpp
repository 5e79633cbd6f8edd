#include "options.hpp"

#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <map>

namespace host {

namespace {

constexpr const char* usage = R"(vtws-host --root DIR [options]

Serves the web API of the company databases that the settings files in DIR name.

  --listen HOST:PORT   where clients call (127.0.0.1:8080)
  --admin HOST:PORT    where companies are activated and information is asked (127.0.0.1:8081)
  --origin ORIGIN      a web page's origin that may call, such as https://app.example; repeatable
  --max-body BYTES     the largest request (4194304)
  --deadline SECONDS   how long a request may take to arrive, and a reply to be taken (30)
  --connections N      how many slow clients are waited for at once (1024)
  --module FILE        the module (vtws-varerozur.so beside this program)
)";

[[noreturn]] void refuse(const std::string& why)
{
    std::fprintf(stderr, "vtws-host: %s\n\n%s", why.c_str(), usage);
    std::exit(2);
}

std::size_t number(const std::string& name, std::string_view text)
{
    std::size_t value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc{} || end != text.data() + text.size())
        refuse(name + " takes a number");
    return value;
}

Address address(const std::string& name, const std::string& text)
{
    std::size_t colon = text.rfind(':');
    if (colon == std::string::npos)
        refuse(name + " takes HOST:PORT");
    std::size_t port = number(name, std::string_view{text}.substr(colon + 1));
    if (port > 65535)
        refuse(name + ": no such port");
    return {text.substr(0, colon), static_cast<int>(port)};
}

} // namespace

Options read_options(int count, char** arguments)
{
    Options options;
    options.module = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "vtws-varerozur.so";
    const std::map<std::string, std::function<void(const std::string&)>> known{
        {"--root", [&](auto& value) { options.root = value; }},
        {"--module", [&](auto& value) { options.module = value; }},
        {"--listen", [&](auto& value) { options.listen = address("--listen", value); }},
        {"--admin", [&](auto& value) { options.admin = address("--admin", value); }},
        {"--origin", [&](auto& value) { options.origins.insert(value); }},
        {"--max-body", [&](auto& value) { options.max_body = number("--max-body", value); }},
        {"--deadline",
         [&](auto& value) { options.deadline = std::chrono::seconds(number("--deadline", value)); }},
        {"--connections", [&](auto& value) { options.connections = number("--connections", value); }},
    };
    if (count == 2 && std::string_view{arguments[1]} == "--help") {
        std::printf("%s", usage);
        std::exit(0);
    }
    for (int i = 1; i < count; i += 2) {
        auto option = known.find(arguments[i]);
        if (option == known.end())
            refuse(std::string{"unknown option "} + arguments[i]);
        if (i + 1 == count)
            refuse(option->first + " takes a value");
        option->second(arguments[i + 1]);
    }
    if (options.root.empty())
        refuse("--root is missing");
    if (!std::filesystem::is_directory(options.root))
        refuse("no folder " + options.root);
    options.root = std::filesystem::canonical(options.root);
    return options;
}

} // namespace host
