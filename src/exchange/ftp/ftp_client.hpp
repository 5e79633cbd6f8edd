#pragma once

#include "core/files/folder.hpp"
#include "exchange/ftp/ftp_entry.hpp"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace exchange {

class FtpConnection;

// An FTP session with its current folder. Operations answer 0, 1 when the user interrupts them,
// or -1 with the error recorded. A remote name such as "facturas/a.pdf" changes to its folder
// first, and the session stays there.
class Cine {
public:
    Cine();
    ~Cine();

    // "ftp://user:password@server/folder", of which only the server must be there. User and
    // password given apart count more than those in the text; without any, it is "anonymous".
    // When only a folder cannot be entered, the session is open all the same, in the one before.
    int connect(std::string_view server_text, std::string_view user = {}, std::string_view password = {});
    void close();

    int get_to_list(std::string_view remote_name, std::string& bytes); // after an error, what had arrived
    [[nodiscard]] int get_file(std::string_view remote_name, std::string_view local_path);
    [[nodiscard]] int put_from_list(std::string_view bytes,
                                    std::string_view remote_name); // stays in its folder
    [[nodiscard]] int put_file(std::string_view local_path, std::string_view remote_name);
    [[nodiscard]] int remove(std::string_view remote_name);
    [[nodiscard]] int rename(std::string_view old_name,
                             std::string_view new_name); // the new one seen from the old one's folder

    // Sorted by name. Letter case counts in a pattern. Names that a server writes in Windows-1252 become
    // UTF-8, by which the session then finds them.
    int list(std::string_view pattern, std::vector<FtpEntry>& entries,
             core::ListKind kind = core::ListKind::files);

    [[nodiscard]] int mkdir(std::string_view folder);
    [[nodiscard]] int rmdir(std::string_view folder);
    int cd(std::string_view folder);
    std::string pwd() const; // empty without a session

private:
    struct Step;

    int begin(const Step& step);
    int finish(const Step& step, int code) const;
    int command(const Step& step, const std::vector<std::string>& commands);
    int enter_folder_of(std::string_view& remote_name);
    std::string inside(std::string_view name) const;
    std::string as_listed(std::string_view path) const;

    std::unique_ptr<FtpConnection> connection_;
    std::string folder_;                           // in the bytes of the server
    std::map<std::string, std::string> spellings_; // of the listed names that it does not write in UTF-8
};

} // namespace exchange
