#include "service/settings.hpp"

#include "core/text/text.hpp"
#include "platform/file.hpp"
#include "service/errors.hpp"
#include "service/watched_files.hpp"
#include "variant/key_value_format.hpp"
#include "variant/logger.hpp"

#include <charconv>
#include <map>
#include <mutex>

namespace service {

namespace {

constexpr std::string_view shared_file = "vtws-settings.ini";

struct SettingsFiles {
    WatchedFiles watched;
    vti::ibundle settings;
};

bool read_file(const std::string& path, SettingsFiles& files)
{
    if (!files.watched.add(path))
        return false;
    std::optional<std::string> text = platform::read_file(path);
    if (!text)
        return false;
    vti::ibundle content;
    vti::IniFormat{}.read(*text, content);
    files.settings.merge(content);
    return true;
}

std::shared_ptr<const SettingsFiles> read_files(const std::string& root, const std::string& own_file)
{
    auto files = std::make_shared<SettingsFiles>();
    bool has_own = read_file(own_file, *files);
    bool has_shared = read_file(root + "/" + std::string{shared_file}, *files);
    if (has_own != has_shared)
        files->watched.add(root); // the other one may come, in any letter case
    return has_own || has_shared ? files : nullptr;
}

// Where the company's number is set off. A password may hold bars of its own: in a descriptor
// it stands between parentheses, in a connection string anywhere.
std::size_t bar_before_company(std::string_view value)
{
    std::size_t last = value.rfind('|');
    if (last != value.npos &&
        core::trim_view(value.substr(last + 1)).find_first_not_of("0123456789") == value.npos)
        return last;
    if (value.find('=') != value.npos)
        return value.npos;
    std::size_t end = value.rfind(')');
    return value.find('|', end == value.npos ? 0 : end);
}

int company_number(std::string_view text, std::string_view variable)
{
    text = core::trim_view(text);
    if (text.empty())
        return 1;
    int number = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), number).ec != std::errc{})
        throw company_number_exception(variable); // not the text: it may belong to a password
    return number;
}

std::string connection_value(const vti::ibundle& settings, const vti::ibundle& parameters,
                             std::string_view variable)
{
    std::string name{variable};
    std::string own = settings.get_string(parameters.get_string("clientUUID") + "-" + name);
    if (!own.empty())
        return own;
    std::string subdomain = parameters.get_string("subdominio") + "-" + name;
    return settings.get_string(settings.has(subdomain) ? subdomain : name);
}

} // namespace

std::shared_ptr<const vti::ibundle> read_settings(const std::string& root, std::string_view module_name)
{
    static std::mutex mutex;
    static std::map<std::string, std::shared_ptr<const SettingsFiles>> kept;
    std::string own_file = root + "/" + std::string{module_name} + ".ini";
    std::unique_lock lock{mutex};
    std::shared_ptr<const SettingsFiles> files = kept[own_file];
    lock.unlock();
    if (!files || !files->watched.are_unchanged()) {
        files = read_files(root, own_file);
        lock.lock();
        kept[own_file] = files;
    }
    return {files, files ? &files->settings : nullptr};
}

CompanyConnection find_connection(const vti::ibundle& settings, const vti::ibundle& parameters,
                                  std::string_view variable)
{
    CompanyConnection connection;
    connection.descriptor = connection_value(settings, parameters, variable);
    std::size_t bar = bar_before_company(connection.descriptor);
    if (bar != std::string::npos) {
        connection.company =
            company_number(std::string_view{connection.descriptor}.substr(bar + 1), variable);
        connection.descriptor = core::str_rtrim(connection.descriptor.substr(0, bar));
    }
    if (connection.descriptor.empty())
        throw connection_variable_exception(variable);
    return connection;
}

} // namespace service
