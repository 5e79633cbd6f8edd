#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

namespace core {

// The dictionary of a language: from the system's Spanish texts to those of the user.
class Ctrasgo {
public:
    // Reads a dictionary of its own form, or a catalogue of texts, unused notes and translations.
    int load(std::string_view path);

    // The translation, or else the text; both with their blanks and line ends put in order.
    std::string lookup(std::string_view text) const;

    bool empty() const { return entries_.empty(); }
    const std::string& file() const { return file_; }

private:
    int load_entries(std::string_view bytes);
    int load_rows(std::string_view path);

    std::string file_;
    std::unordered_map<std::string, std::string> entries_;
};

} // namespace core
