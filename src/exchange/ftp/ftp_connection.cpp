#include "exchange/ftp/ftp_connection.hpp"

#include "core/dates/date.hpp"
#include "core/progress.hpp"
#include "core/text/encoding.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "exchange/one_line.hpp"

#include <algorithm>

namespace exchange {

using platform::Release;

namespace {

constexpr long patience = 60; // seconds without a sign of the server
constexpr std::size_t longest_listing = 100 << 20;

std::size_t write_to_sink(char* bytes, std::size_t size, std::size_t count, void* sink)
{
    return (*static_cast<const FtpConnection::Sink*>(sink))({bytes, size * count}) ? size * count : 0;
}

std::size_t read_from_source(char* buffer, std::size_t size, std::size_t count, void* source)
{
    return (*static_cast<const FtpConnection::Source*>(source))({buffer, size * count})
        .value_or(CURL_READFUNC_ABORT);
}

using CommandList = std::unique_ptr<curl_slist, Release<curl_slist_free_all>>;
using Address = std::unique_ptr<CURLU, Release<curl_url_cleanup>>;

// Answers an empty text when the server's name or the path cannot be part of an address.
std::string make_address(const std::string& server, const std::string& path)
{
    std::size_t colon = server.find_last_of(":]");
    bool has_port = colon != server.npos && server[colon] == ':';
    std::string host = has_port ? server.substr(0, colon) : server;
    std::string port = has_port ? server.substr(colon + 1) : "21";

    Address address{curl_url()};
    char* text = nullptr;
    if (!is_one_line(path) || curl_url_set(address.get(), CURLUPART_SCHEME, "ftp", 0) != CURLUE_OK ||
        curl_url_set(address.get(), CURLUPART_HOST, host.c_str(), 0) != CURLUE_OK ||
        curl_url_set(address.get(), CURLUPART_PORT, port.c_str(), 0) != CURLUE_OK ||
        curl_url_set(address.get(), CURLUPART_PATH, ("/" + path).c_str(), CURLU_URLENCODE) != CURLUE_OK ||
        curl_url_get(address.get(), CURLUPART_URL, &text, 0) != CURLUE_OK)
        return {};
    std::string result = text;
    curl_free(text);
    return result;
}

std::string with_slash(const std::string& folder)
{
    return folder.ends_with('/') ? folder : folder + "/";
}

// Whoever downloads what is listed puts the name behind a folder of his own, where "\\" separates too.
bool is_one_name(std::string_view name)
{
    return !name.empty() && name != "." && name != ".." && std::ranges::none_of(name, [](unsigned char c) {
        return c < ' ' || c == 127 || c == '/' || c == '\\';
    });
}

// Answers what the library's callbacks do to go on.
int show(std::initializer_list<const char*> states)
{
    for (const char* state : states)
        core::progress_printf("INTERNET_STATUS_%s", state);
    return 0;
}

} // namespace

FtpConnection::FtpConnection(std::string server, std::string user, std::string password)
    : loop_(curl_multi_init())
    , transfer_(curl_easy_init())
    , server_(std::move(server))
    , user_(std::move(user))
    , password_(std::move(password))
{
}

// Options of the step before are forgotten; the connection itself stays.
int FtpConnection::prepare(const std::string& path)
{
    response_.clear();
    interrupted_ = false;
    CURL* transfer = transfer_.get();
    if (!transfer || !loop_)
        return CURLE_FAILED_INIT;
    std::string address = make_address(server_, path);
    if (address.empty() || !is_one_line(user_) || !is_one_line(password_))
        return CURLE_URL_MALFORMAT;
    curl_easy_reset(transfer);
    curl_easy_setopt(transfer, CURLOPT_URL, address.c_str());
    curl_easy_setopt(transfer, CURLOPT_PROTOCOLS_STR, "ftp");
    // Without a tunnel a web proxy drops the commands, and its error pages would pass for files.
    curl_easy_setopt(transfer, CURLOPT_HTTPPROXYTUNNEL, 1L);
    curl_easy_setopt(transfer, CURLOPT_USERNAME, user_.c_str());
    curl_easy_setopt(transfer, CURLOPT_PASSWORD, password_.c_str());
    curl_easy_setopt(transfer, CURLOPT_FTP_FILEMETHOD, static_cast<long>(CURLFTPMETHOD_SINGLECWD));
    curl_easy_setopt(transfer, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(transfer, CURLOPT_CONNECTTIMEOUT, patience);
    curl_easy_setopt(transfer, CURLOPT_SERVER_RESPONSE_TIMEOUT, patience);
    curl_easy_setopt(transfer, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(transfer, CURLOPT_LOW_SPEED_TIME, patience);
    curl_easy_setopt(transfer, CURLOPT_HEADERFUNCTION, take_response);
    curl_easy_setopt(transfer, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(transfer, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(transfer, CURLOPT_XFERINFOFUNCTION, show_progress);
    curl_easy_setopt(transfer, CURLOPT_XFERINFODATA, this);
    return CURLE_OK;
}

int FtpConnection::perform()
{
    const int code = run();
    // The server's answer may still be on its way, and the next step would take it for its own.
    if (interrupted_) {
        drop();
        return code;
    }
    // It has ended the connection after a pause, and says so when it is spoken to.
    if (code != CURLE_OK && response_.starts_with("421") && !has_moved_bytes()) {
        drop();
        response_.clear();
        return run();
    }
    return code;
}

void FtpConnection::drop()
{
    loop_.reset(curl_multi_init());
}

bool FtpConnection::has_moved_bytes() const
{
    curl_off_t received = 0, sent = 0;
    curl_easy_getinfo(transfer_.get(), CURLINFO_SIZE_DOWNLOAD_T, &received);
    curl_easy_getinfo(transfer_.get(), CURLINFO_SIZE_UPLOAD_T, &sent);
    return received + sent > 0;
}

// In place of the library's own loop, which at times sleeps a whole second between the two
// connections of a transfer.
int FtpConnection::run()
{
    constexpr int nap = 20; // milliseconds
    curl_multi_add_handle(loop_.get(), transfer_.get());
    int running = 1;
    CURLMcode error = CURLM_OK;
    while (running > 0 && error == CURLM_OK) {
        error = curl_multi_perform(loop_.get(), &running);
        if (running > 0 && error == CURLM_OK)
            error = curl_multi_poll(loop_.get(), nullptr, 0, nap, nullptr);
    }
    int waiting = 0;
    const CURLMsg* end = curl_multi_info_read(loop_.get(), &waiting);
    int code = end ? end->data.result : CURLE_FAILED_INIT;
    curl_multi_remove_handle(loop_.get(), transfer_.get());
    return code;
}

int FtpConnection::log_in()
{
    if (int code = prepare(""))
        return code;
    curl_easy_setopt(transfer_.get(), CURLOPT_NOBODY, 1L);
    int code = perform();
    char* folder = nullptr;
    if (curl_easy_getinfo(transfer_.get(), CURLINFO_FTP_ENTRY_PATH, &folder) == CURLE_OK && folder)
        first_folder_ = folder;
    return code;
}

int FtpConnection::command(const std::string& folder, const std::vector<std::string>& commands)
{
    if (int code = prepare(with_slash(folder)))
        return code;
    if (!std::all_of(commands.begin(), commands.end(), is_one_line))
        return CURLE_URL_MALFORMAT;
    CommandList list;
    for (const std::string& command : commands) {
        curl_slist* longer = curl_slist_append(list.get(), command.c_str());
        if (!longer)
            return CURLE_OUT_OF_MEMORY;
        list.release();
        list.reset(longer);
    }
    curl_easy_setopt(transfer_.get(), CURLOPT_NOBODY, 1L);
    curl_easy_setopt(transfer_.get(), CURLOPT_PREQUOTE, list.get());
    return perform();
}

int FtpConnection::list(const std::string& folder, std::vector<FtpEntry>& entries)
{
    if (int code = prepare(with_slash(folder)))
        return code;
    std::string listing;
    const Sink sink = [&](std::string_view part) { return (listing += part).size() < longest_listing; };
    curl_easy_setopt(transfer_.get(), CURLOPT_WRITEFUNCTION, write_to_sink);
    curl_easy_setopt(transfer_.get(), CURLOPT_WRITEDATA, &sink);
    if (int code = perform())
        return code == CURLE_REMOTE_FILE_NOT_FOUND ? CURLE_OK : code; // an empty folder
    // Names stay the bytes that the server wrote, so that it finds them again.
    for (const std::string& line : core::split_to_list(listing, '\n')) {
        std::optional<FtpEntry> entry =
            read_listed_entry(line.substr(0, line.find('\r')), core::date_current());
        if (!entry || !is_one_name(entry->name))
            continue;
        if (entry->is_link) {
            const int code = enter(with_slash(folder) + entry->name);
            if (code != CURLE_OK && code != CURLE_REMOTE_ACCESS_DENIED) // no folder
                return code;
            entry->is_folder = code == CURLE_OK;
        }
        entries.push_back(std::move(*entry));
    }
    return CURLE_OK;
}

// What the connection is doing, in the progress window.
void FtpConnection::show_states()
{
    curl_resolver_start_callback resolving = [](void*, void*, void*) { return show({"RESOLVING_NAME"}); };
    curl_sockopt_callback connecting = [](void*, curl_socket_t, curlsocktype) {
        return show({"NAME_RESOLVED", "CONNECTING_TO_SERVER"});
    };
    curl_prereq_callback connected = [](void*, char*, char*, int, int) {
        return show({"CONNECTED_TO_SERVER"});
    };
    curl_debug_callback talking = [](CURL*, curl_infotype kind, char*, std::size_t, void*) {
        return kind == CURLINFO_HEADER_OUT  ? show({"SENDING_REQUEST", "REQUEST_SENT"})
               : kind == CURLINFO_HEADER_IN ? show({"RECEIVING_RESPONSE", "RESPONSE_RECEIVED"})
                                            : 0;
    };
    curl_easy_setopt(transfer_.get(), CURLOPT_RESOLVER_START_FUNCTION, resolving);
    curl_easy_setopt(transfer_.get(), CURLOPT_SOCKOPTFUNCTION, connecting);
    curl_easy_setopt(transfer_.get(), CURLOPT_PREREQFUNCTION, connected);
    curl_easy_setopt(transfer_.get(), CURLOPT_DEBUGFUNCTION, talking);
    curl_easy_setopt(transfer_.get(), CURLOPT_VERBOSE, 1L);
}

int FtpConnection::transfer(States states)
{
    if (states == States::hidden)
        return perform();
    show_states();
    show({"HANDLE_CREATED"});
    const int code = perform();
    show({"CLOSING_CONNECTION", "CONNECTION_CLOSED", "HANDLE_CLOSING", "REQUEST_COMPLETE"}); // of its data
    return code;
}

int FtpConnection::download(const std::string& path, const Sink& sink, States states)
{
    if (int code = prepare(path))
        return code;
    if (path.ends_with('/')) // the library would deliver the folder's listing
        return CURLE_REMOTE_FILE_NOT_FOUND;
    curl_easy_setopt(transfer_.get(), CURLOPT_WRITEFUNCTION, write_to_sink);
    curl_easy_setopt(transfer_.get(), CURLOPT_WRITEDATA, &sink);
    return transfer(states);
}

int FtpConnection::upload(const std::string& path, const Source& source, States states)
{
    if (int code = prepare(path))
        return code;
    curl_easy_setopt(transfer_.get(), CURLOPT_UPLOAD, 1L);
    curl_easy_setopt(transfer_.get(), CURLOPT_READFUNCTION, read_from_source);
    curl_easy_setopt(transfer_.get(), CURLOPT_READDATA, &source);
    return transfer(states);
}

std::size_t FtpConnection::take_response(char* line, std::size_t size, std::size_t count, void* connection)
{
    static_cast<FtpConnection*>(connection)->response_ = core::as_utf8(core::str_trim({line, size * count}));
    return size * count;
}

int FtpConnection::show_progress(void* connection, std::int64_t total, std::int64_t done, std::int64_t,
                                 std::int64_t)
{
    auto& self = *static_cast<FtpConnection*>(connection);
    int percent = total > 0 ? static_cast<int>(done * 100 / total) : 0;
    self.interrupted_ = core::progress_text(self.task_, percent, total > 0 ? 100 : 0) != 0;
    return self.interrupted_;
}

} // namespace exchange
