#include "exchange/ftp/ftp_client.hpp"

#include "core/error_record.hpp"
#include "core/files/file_stream.hpp"
#include "core/progress.hpp"
#include "core/text/collation.hpp"
#include "core/text/encoding.hpp"
#include "core/text/splitting.hpp"
#include "core/text/wildcards.hpp"
#include "core/translation/translation.hpp"
#include "exchange/ftp/ftp_connection.hpp"

#include <algorithm>
#include <filesystem>
#include <utility>

namespace exchange {

using namespace core;

// What the progress window shows of an operation, and what its errors begin with.
struct Cine::Step {
    std::string task;
    std::string name;
};

namespace {

// Transfers of files show the states of their connection once a text has been transferred.
thread_local FtpConnection::States file_states = FtpConnection::States::hidden;

struct ServerText {
    std::string server;
    std::string user;
    std::string password;
    std::string folder;
};

ServerText read_server_text(std::string_view text)
{
    std::string rest{text};
    std::replace(rest.begin(), rest.end(), '\\', '/');
    if (std::size_t slashes = rest.find("//"); slashes != rest.npos)
        rest.erase(0, slashes + 2);

    ServerText parts;
    if (std::size_t at = rest.find('@'); at != rest.npos) {
        at = rest.rfind('@', rest.find('/', at)); // users and passwords may hold one as well
        parts.user = rest.substr(0, at);
        rest.erase(0, at + 1);
        if (std::size_t colon = parts.user.find(':'); colon != parts.user.npos) {
            parts.password = parts.user.substr(colon + 1);
            parts.user.erase(colon);
        }
    }
    std::size_t slash = std::min(rest.find('/'), rest.size());
    parts.server = rest.substr(0, slash);
    parts.folder = rest.substr(std::min(slash + 1, rest.size()));
    return parts;
}

std::string first_given(std::string_view first, std::string_view second, std::string_view otherwise)
{
    return std::string{!first.empty() ? first : !second.empty() ? second : otherwise};
}

} // namespace

Cine::Cine() = default;
Cine::~Cine() = default;

int Cine::begin(const Step& step)
{
    if (int interrupted = progress_text(step.task))
        return interrupted;
    if (!connection_)
        return error_text(step.name);
    connection_->set_task(step.task);
    return 0;
}

int Cine::finish(const Step& step, int code) const
{
    if (code == 0)
        return 0;
    if (connection_->was_interrupted())
        return 1;
    if (connection_->response().empty())
        return error_text(step.name);
    return error_printf("%s, %s (%d)", step.name, connection_->response(), code);
}

int Cine::command(const Step& step, const std::vector<std::string>& commands)
{
    if (int result = begin(step))
        return result;
    return finish(step, connection_->command(folder_, commands));
}

std::string Cine::as_listed(std::string_view path) const
{
    std::filesystem::path spelled;
    for (const std::filesystem::path& name : std::filesystem::path{path}) {
        const auto known = spellings_.find(name);
        spelled /= known == spellings_.end() ? name.string() : known->second;
    }
    return spelled;
}

// The path of a name that is seen from the current folder.
std::string Cine::inside(std::string_view name) const
{
    std::string path = (std::filesystem::path{folder_} / as_listed(name)).lexically_normal().string();
    if (path.size() > 1 && path.ends_with('/'))
        path.pop_back();
    return path;
}

int Cine::enter_folder_of(std::string_view& remote_name)
{
    std::size_t slash = remote_name.rfind('/');
    if (slash == remote_name.npos)
        return 0;
    std::string_view folder = remote_name.substr(0, std::max<std::size_t>(slash, 1));
    remote_name.remove_prefix(slash + 1);
    return cd(folder);
}

int Cine::connect(std::string_view server_text, std::string_view user, std::string_view password)
{
    ServerText text = read_server_text(server_text);
    close();
    if (int interrupted = progress_printf("%s...", translate("Conectando a Internet")))
        return interrupted;
    connection_ = std::make_unique<FtpConnection>(text.server, first_given(user, text.user, "anonymous"),
                                                  first_given(password, text.password, "anonymous"));
    Step step{text_printf("%s...", translate("Conectando con el servidor")), "InternetConnect"};
    int result = begin(step);
    if (result == 0) {
        int code = connection_->log_in();
        step.name = text_printf("InternetConnect (%s): %d", text.server, code);
        result = finish(step, code);
    }
    if (result != 0) {
        close();
        return result;
    }
    folder_ = connection_->first_folder();
    for (const std::string& folder : split_at(text.folder, '/'))
        if (int failure = cd(folder))
            return failure;
    return 0;
}

void Cine::close()
{
    connection_.reset();
    folder_.clear();
    spellings_.clear();
}

int Cine::get_to_list(std::string_view remote_name, std::string& bytes)
{
    bytes.clear();
    file_states = FtpConnection::States::shown;
    if (int result = enter_folder_of(remote_name))
        return result;
    Step step{text_printf("%s >", remote_name), "FtpGetFile"};
    if (int result = begin(step))
        return result;
    return finish(step, connection_->download(inside(remote_name), [&](std::string_view part) {
        bytes += part;
        return true;
    }));
}

// The local file changes only when the whole remote one has arrived.
int Cine::get_file(std::string_view remote_name, std::string_view local_path)
{
    if (int result = enter_folder_of(remote_name))
        return result;
    Step step{text_printf("%s > %s", remote_name, local_path), "FtpGetFile"};
    if (int result = begin(step))
        return result;
    platform::Replacement file;
    if (!file.open(local_path))
        return error_sys(text_printf("%s (%s)", translate("Al abrir archivo"), local_path));
    int stored = 0;
    auto store = [&](std::string_view part) {
        if (!file.write(part))
            stored = error_sys(text_printf("%s (%s)", translate("Al crear archivo"), local_path));
        return stored == 0;
    };
    const int code = connection_->download(inside(remote_name), store, file_states);
    if (int result = stored != 0 ? stored : finish(step, code))
        return result;
    return file.commit() ? 0 : error_sys(text_printf("%s (%s)", translate("Al cerrar archivo"), local_path));
}

int Cine::put_from_list(std::string_view bytes, std::string_view remote_name)
{
    file_states = FtpConnection::States::shown;
    Step step{text_printf("> %s", remote_name), "FtpPutFile"};
    if (int result = begin(step))
        return result;
    return finish(step, connection_->upload(inside(remote_name), [&](std::span<char> buffer) {
        std::size_t count = bytes.copy(buffer.data(), buffer.size());
        bytes.remove_prefix(count);
        return std::optional{count};
    }));
}

int Cine::put_file(std::string_view local_path, std::string_view remote_name)
{
    Cfil file;
    if (file.open_read(local_path) != 0)
        return -1;
    if (int result = enter_folder_of(remote_name))
        return result;
    Step step{text_printf("%s > %s", local_path, remote_name), "FtpPutFile"};
    if (int result = begin(step))
        return result;
    return finish(step, connection_->upload(
                            inside(remote_name),
                            [&](std::span<char> buffer) {
                                int count = file.read(buffer);
                                return count < 0 ? std::nullopt : std::optional<std::size_t>{count};
                            },
                            file_states));
}

int Cine::remove(std::string_view remote_name)
{
    if (int result = enter_folder_of(remote_name))
        return result;
    return command({text_printf("%s (%s)", translate("Eliminando"), remote_name), "FtpDeleteFile"},
                   {text_printf("DELE %s", as_listed(remote_name))});
}

int Cine::rename(std::string_view old_name, std::string_view new_name)
{
    if (int result = enter_folder_of(old_name))
        return result;
    return command(
        {text_printf("%s > %s)", old_name, new_name), "FtpRenameFile"},
        {text_printf("RNFR %s", as_listed(old_name)), text_printf("RNTO %s", as_listed(new_name))});
}

int Cine::list(std::string_view pattern, std::vector<FtpEntry>& entries, ListKind kind)
{
    entries.clear();
    Step step{translate("Leyendo directorio"), "FtpFindFirstFile"};
    if (int result = begin(step))
        return result;
    std::size_t name = pattern.rfind('/') + 1;
    std::string_view names =
        pattern.size() > name && pattern.substr(name) != "*.*" ? pattern.substr(name) : "*";
    if (int result = finish(step, connection_->list(inside(pattern.substr(0, name)), entries))) {
        entries.clear();
        return result;
    }
    for (FtpEntry& entry : entries) {
        std::string listed = std::exchange(entry.name, as_utf8(entry.name));
        if (listed == entry.name)
            spellings_.erase(entry.name);
        else
            spellings_[entry.name] = std::move(listed);
    }
    std::erase_if(entries, [&](const FtpEntry& entry) {
        bool is_other_kind = kind == (entry.is_folder ? ListKind::files : ListKind::folders);
        return is_other_kind || wildcard_compare(entry.name, names) != 0;
    });
    std::sort(entries.begin(), entries.end(),
              [](const FtpEntry& a, const FtpEntry& b) { return str_compare(a.name, b.name) < 0; });
    return 0;
}

int Cine::mkdir(std::string_view folder)
{
    return command({translate("Creando directorio"), "FtpCreateDirectory"}, {text_printf("MKD %s", folder)});
}

int Cine::rmdir(std::string_view folder)
{
    return command({translate("Eliminando directorio"), "FtpRemoveDirectory"},
                   {text_printf("RMD %s", as_listed(folder))});
}

int Cine::cd(std::string_view folder)
{
    Step step{translate("Cambiando de directorio"), "FtpSetCurrentDirectory"};
    if (int result = begin(step))
        return result;
    std::string target = inside(folder);
    if (int result = finish(step, connection_->enter(target)))
        return result;
    folder_ = target;
    return 0;
}

std::string Cine::pwd() const
{
    if (progress_text(translate("Obteniendo directorio")) != 0)
        return {};
    if (!connection_)
        error_text("Can not determine current remote directory");
    return as_utf8(folder_);
}

} // namespace exchange
