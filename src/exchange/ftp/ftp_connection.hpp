#pragma once

#include "exchange/ftp/ftp_entry.hpp"
#include "platform/release.hpp"

#include <curl/curl.h>

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace exchange {

// The network side of an FTP session. Every step says in which folder it works, so a connection
// that a server has dropped in between is made again unnoticed. Steps answer 0 or the code of
// the error.
class FtpConnection {
public:
    FtpConnection(std::string server, std::string user, std::string password);

    int log_in();
    const std::string& first_folder() const { return first_folder_; } // where the server lets its user in

    int enter(const std::string& folder) { return command(folder, {}); }
    int command(const std::string& folder, const std::vector<std::string>& commands);
    int list(const std::string& folder, std::vector<FtpEntry>& entries);

    enum class States { hidden, shown }; // of the connection, in the progress window

    using Sink = std::function<bool(std::string_view bytes)>;
    int download(const std::string& path, const Sink& sink, States states = States::hidden);

    using Source = std::function<std::optional<std::size_t>(std::span<char> buffer)>;
    int upload(const std::string& path, const Source& source, States states = States::hidden);

    // What the progress window shows during the next steps.
    void set_task(std::string text) { task_ = std::move(text); }
    const std::string& response() const { return response_; } // the server's last one in the last step

    bool was_interrupted() const { return interrupted_; } // by the user

private:
    int prepare(const std::string& path);
    int perform();
    int run();
    void drop();
    bool has_moved_bytes() const;
    int transfer(States states);
    void show_states();

    static std::size_t take_response(char* line, std::size_t size, std::size_t count, void* connection);
    static int show_progress(void* connection, std::int64_t total, std::int64_t done, std::int64_t,
                             std::int64_t);

    std::unique_ptr<CURLM, platform::Release<curl_multi_cleanup>> loop_; // keeps the connection between steps
    std::unique_ptr<CURL, platform::Release<curl_easy_cleanup>> transfer_;
    std::string server_;
    std::string user_;
    std::string password_;
    std::string first_folder_ = "/";
    std::string task_;
    std::string response_;
    bool interrupted_ = false;
};

} // namespace exchange
