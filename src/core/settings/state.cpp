#include "core/settings/state.hpp"

#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/system/library_environment.hpp"

#include <cstring>

namespace core {

namespace {

// The user's own file starts as a copy of the one for everybody.
std::string seeded(const std::string& file, const std::string& common)
{
    if (!file_exists(file) && file_exists(common))
        file_copy(common, file);
    return file;
}

Cini::Place find_state()
{
    const LibraryEnvironment& environment = library_environment();
    std::string common = path_inside(environment.data_folder, environment.program_name + ".ini");
    std::string own = environment.program_name + "_" + user_name() + ".ini";
    std::string copies = path_inside(environment.program_folder, "inis");

    std::string folder = users_store().get("dir_inis");
    if (!folder.empty() && folder_exists(folder)) {
        std::string copy = folder_exists(copies) ? path_inside(copies, own) : "";
        return {seeded(path_inside(folder, own), common), copy};
    }
    if (folder_exists(copies))
        return {seeded(data_path("inis", own), common)};
    return {common};
}

std::string joined(std::string_view section, std::string_view key)
{
    return (std::string{section} += "_") += key;
}

} // namespace

Cini& state_store()
{
    static Cini store{find_state};
    return store;
}

std::string state_get(std::string_view section, std::string_view key, std::string_view missing)
{
    return state_store().get(joined(section, key), missing);
}

int state_get_int(std::string_view section, std::string_view key, int missing)
{
    return state_store().get_int(joined(section, key), missing);
}

void state_set(std::string_view section, std::string_view key, std::string_view value)
{
    state_store().set(joined(section, key), value);
}

void state_set_int(std::string_view section, std::string_view key, int value)
{
    state_set(section, key, std::to_string(value));
}

std::string state_get_bytes(std::string_view key)
{
    std::string bytes;
    for (int number : state_store().get_ints(key))
        bytes += static_cast<char>(number);
    return bytes;
}

void state_set_bytes(std::string_view key, std::string_view bytes)
{
    std::vector<int> numbers;
    for (char byte : bytes)
        numbers.push_back(static_cast<signed char>(byte));
    state_store().set_ints(key, numbers);
}

void state_get_pairs(std::string_view list, std::vector<std::string>& columns, std::vector<int>& widths)
{
    state_store().get_pairs(joined("venH", list), columns, widths);
}

void state_set_header_pairs(std::string_view list, std::span<const std::string> columns,
                            std::span<const int> widths)
{
    state_store().set_pairs(joined("venH", list), columns, widths);
}

bool state_get_window_rect(std::string_view window, WindowRect& rect)
{
    std::string bytes = state_get_bytes(joined("ven", window));
    if (bytes.size() != sizeof rect)
        return false;
    std::memcpy(rect.data(), bytes.data(), sizeof rect);
    return true;
}

void state_set_window_rect(std::string_view window, const WindowRect& rect)
{
    state_set_bytes(joined("ven", window), {reinterpret_cast<const char*>(rect.data()), sizeof rect});
}

} // namespace core
