#pragma once

#include "core/text/text_list.hpp"

#include <map>
#include <mutex>

namespace core {

// The settings of one file, a sorted line "key=value" each. It is read when first needed and
// written back when changed, in its own encoding; a file that could not be read is never
// written over. Several threads may use one store, and several programs one file: each saves what
// it has set itself.
class Cini {
public:
    // Where a store lives: its file and, when there is one, the place of a copy.
    struct Place {
        std::string file;
        std::string copy = {};
    };
    using FindPlace = Place (*)();

    explicit Cini(FindPlace find_place = nullptr)
        : find_place_(find_place)
    {
    }
    ~Cini();
    Cini(const Cini&) = delete;
    Cini& operator=(const Cini&) = delete;

    int load(std::string_view file = {}); // without a file from its own place, anew
    int save();                           // only when there are changes
    void keep_in_memory();                // empty, and without a file from now on
    int changes() const { return static_cast<int>(unsaved_.size()); }

    // A value keeps each CR LF; a line feed alone becomes a blank.
    std::string get(std::string_view key, std::string_view missing = {});
    int get_int(std::string_view key, int missing = 0);
    void set(std::string_view key, std::string_view value);

    // The keys that begin with a prefix in any letter case, without it.
    std::vector<std::string> keys(std::string_view prefix);

    // Values that are lists: "3 14 -2 " and "name,3 other,14 ". The names are empty unless every
    // number has one.
    void get_pairs(std::string_view key, std::vector<std::string>& names, std::vector<int>& numbers);
    void set_pairs(std::string_view key, std::span<const std::string> names, std::span<const int> numbers);
    std::vector<int> get_ints(std::string_view key);
    void set_ints(std::string_view key, std::span<const int> numbers) { set_pairs(key, {}, numbers); }

private:
    enum class Content { unread, read, unreadable };

    int read();
    int save_changes();
    void read_once();
    int find_key(std::string_view key, int* place = nullptr);
    void put_line(const std::string& key, const std::string& line);
    bool write();

    std::mutex lock_;
    FindPlace find_place_;
    Place place_;
    Clistext lines_;
    Content content_ = Content::unread;
    Scrambling scrambling_ = Scrambling::none;
    bool is_ansi_ = false;
    std::map<std::string, std::string> unsaved_; // lines by their keys
};

// usuarios.ini and columnas.ini beside the program: the settings of the installation, and the
// column layouts that all users share.
Cini& users_store();
Cini& columns_store();

} // namespace core
