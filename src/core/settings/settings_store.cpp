#include "core/settings/settings_store.hpp"

#include "core/files/path.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/encoding.hpp"
#include "core/text/numbers.hpp"
#include "core/text/scrambled_text.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "platform/file.hpp"

#include <cerrno>
#include <thread>

namespace core {

namespace {

// A value stands on one line: a line break is written "\/". Where a value holds that itself, a
// character between the two keeps them apart.
constexpr std::string_view kept_apart = "\\\x01/";

std::string encoded(std::string_view value)
{
    std::string line;
    for (std::size_t i = 0; i < value.size(); ++i) {
        if (value.substr(i, 2) == "\r\n") {
            line += "\\/";
            ++i;
        } else if (value.substr(i, 2) == "\\/") {
            line += kept_apart;
            ++i;
        } else {
            line += value[i] == '\n' ? ' ' : value[i];
        }
    }
    return line;
}

std::string decoded(std::string_view line)
{
    std::string value;
    for (std::size_t i = 0; i < line.size(); ++i) {
        if (line.substr(i, 2) == "\\/") {
            value += "\r\n";
            ++i;
        } else if (line.substr(i, kept_apart.size()) == kept_apart) {
            value += "\\/";
            i += kept_apart.size() - 1;
        } else {
            value += line[i];
        }
    }
    return value;
}

// Where the first item of a list ends that has names: they may hold blanks, up to a comma and a number.
std::size_t named_item_end(std::string_view list)
{
    for (std::size_t comma = list.find(','); comma != list.npos; comma = list.find(',', comma + 1)) {
        std::size_t end = std::min(list.find_first_not_of("-0123456789", comma + 1), list.size());
        if (end > comma + 1 && (end == list.size() || list[end] == ' '))
            return end;
    }
    return list.find(' ');
}

std::string beside_program(std::string_view name)
{
    return path_inside(library_environment().program_folder, name);
}

bool every_number_named(std::span<const std::string> names, std::span<const int> numbers)
{
    return names.size() == numbers.size() && std::ranges::none_of(names, &std::string::empty);
}

// A store of an older system is Windows-1252 and stays so, unless that page lacks a character.
std::string in_ansi(const std::string& text)
{
    std::string ansi = utf8_to_ansi(text);
    return ansi_to_utf8(ansi) == text ? ansi : text;
}

// Holds the folder while its settings are read and written; after a while it goes on without.
platform::File take_turn(const std::string& folder)
{
    constexpr int most_attempts = 200;
    platform::File turn;
    for (int attempt = 0; attempt < most_attempts; ++attempt) {
        if (turn.open(folder, platform::OpenMode::read, platform::Sharing::exclusive) || errno != EWOULDBLOCK)
            break;
        std::this_thread::sleep_for(std::chrono::milliseconds{10});
    }
    return turn;
}

} // namespace

Cini::~Cini()
{
    if (!unsaved_.empty())
        write(); // nobody is left to hear of a failure
}

int Cini::load(std::string_view file)
{
    std::lock_guard guard{lock_};
    if (content_ == Content::read && save_changes() != 0)
        return -1;
    place_ = file.empty() && find_place_ ? find_place_() : Place{std::string{file}};
    return read();
}

void Cini::keep_in_memory()
{
    std::lock_guard guard{lock_};
    find_place_ = nullptr;
    place_ = {};
    read();
}

int Cini::read()
{
    lines_.clear();
    unsaved_.clear();
    content_ = Content::read;
    if (place_.file.empty() || (!platform::file_status(place_.file) && errno == ENOENT))
        return 0; // a new store
    std::string bytes;
    if (file_read(place_.file, bytes) != 0) {
        content_ = Content::unreadable;
        return -1;
    }
    {
        Cerror_mute mute;
        scrambling_ = text_unscramble(bytes) == 0 ? Scrambling::scrambled : Scrambling::none;
    }
    is_ansi_ = !is_utf8(bytes);
    lines_ = Clistext{split_lines(as_utf8(std::move(bytes)))};
    lines_.sort();
    return 0;
}

void Cini::read_once()
{
    if (content_ != Content::unread)
        return;
    if (find_place_)
        place_ = find_place_();
    read();
}

int Cini::save()
{
    std::lock_guard guard{lock_};
    return save_changes();
}

int Cini::save_changes()
{
    if (unsaved_.empty() || place_.file.empty())
        return 0;
    if (!write())
        return error_sys(text_printf("%s (%s)", translate("Al abrir archivo"), place_.file));
    unsaved_.clear();
    return 0;
}

bool Cini::write()
{
    if (content_ != Content::read || place_.file.empty()) {
        errno = EACCES;
        return false;
    }
    // Another program may have saved its own since this one read them, or be about to: all close together.
    const platform::File turn = take_turn(path_folder(place_.file));
    if (platform::file_status(place_.file)) {
        Cini stored;
        stored.place_.file = place_.file;
        if (stored.read() != 0)
            return false;
        for (const auto& [key, line] : unsaved_)
            stored.put_line(key, line);
        lines_ = std::move(stored.lines_);
        scrambling_ = stored.scrambling_;
        is_ansi_ = stored.is_ansi_;
    }
    std::string text = is_ansi_ ? in_ansi(lines_.lines()) : lines_.lines();
    if (scrambling_ == Scrambling::scrambled)
        text_scramble(text);
    return platform::replace_file(place_.file, text) &&
           (place_.copy.empty() || platform::replace_file(place_.copy, text));
}

int Cini::find_key(std::string_view key, int* place)
{
    read_once();
    std::string start = std::string{key} + "=";
    return lines_.find(start, place, static_cast<int>(character_count(start)));
}

std::string Cini::get(std::string_view key, std::string_view missing)
{
    std::lock_guard guard{lock_};
    int found = find_key(key);
    return found == 0 ? std::string{missing} : decoded(lines_[found - 1].substr(key.size() + 1));
}

int Cini::get_int(std::string_view key, int missing)
{
    return text_to_int_plain(get(key, std::to_string(missing)));
}

void Cini::set(std::string_view key, std::string_view value)
{
    std::lock_guard guard{lock_};
    const std::string name{key}, line = name + "=" + encoded(value);
    // Windows store all that they show when they close: what is as it was is not theirs.
    if (const int found = find_key(name); found != 0 && lines_[found - 1] == line)
        return;
    put_line(name, line);
    unsaved_[name] = line;
}

void Cini::put_line(const std::string& key, const std::string& line)
{
    int place = 0;
    if (int found = find_key(key, &place); found != 0)
        lines_[found - 1] = line;
    else
        lines_.Clis::insert(place, {&line, 1});
}

std::vector<std::string> Cini::keys(std::string_view prefix)
{
    std::lock_guard guard{lock_};
    read_once();
    int length = static_cast<int>(character_count(prefix));
    std::vector<std::string> keys;
    for (const std::string& line : lines_) {
        if (str_compare(line, prefix, CompareMode::ignore_case, length) != 0)
            continue;
        std::string key = line.substr(0, line.find('='));
        keys.push_back(key.substr(character_position(key, length)));
    }
    return keys;
}

void Cini::get_pairs(std::string_view key, std::vector<std::string>& names, std::vector<int>& numbers)
{
    names.clear();
    numbers.clear();
    const std::string value = get(key);
    const bool has_names = value.find(',') != value.npos;
    for (std::string_view rest = trim_view(value); !rest.empty(); rest = trim_view(rest)) {
        std::string_view item = rest.substr(0, has_names ? named_item_end(rest) : rest.find(' '));
        rest.remove_prefix(item.size());
        std::size_t comma = item.rfind(',');
        if (comma != item.npos)
            names.push_back(str_trim(item.substr(0, comma)));
        numbers.push_back(text_to_int_plain(item.substr(comma == item.npos ? 0 : comma + 1)));
    }
    if (!every_number_named(names, numbers))
        names.clear();
}

void Cini::set_pairs(std::string_view key, std::span<const std::string> names, std::span<const int> numbers)
{
    bool named = every_number_named(names, numbers);
    std::string value;
    for (std::size_t i = 0; i < numbers.size(); ++i)
        value += named ? text_printf("%s,%d ", names[i], numbers[i]) : text_printf("%d ", numbers[i]);
    set(key, value);
}

std::vector<int> Cini::get_ints(std::string_view key)
{
    std::vector<std::string> names;
    std::vector<int> numbers;
    get_pairs(key, names, numbers);
    return numbers;
}

Cini& users_store()
{
    static Cini store{[] { return Cini::Place{beside_program("usuarios.ini")}; }};
    return store;
}

Cini& columns_store()
{
    static Cini store{[] { return Cini::Place{beside_program("columnas.ini")}; }};
    return store;
}

} // namespace core
