#pragma once

#include "core/files/file.hpp"
#include "core/list.hpp"

namespace core {

// A list of texts. Sorted ones are in collation order: 5 A a À N n ñ.
class Clistext : public Clis<std::string> {
public:
    using Clis<std::string>::Clis;

    int set(int index, std::string_view text); // an error outside the list
    const std::string& text(int index) const { return item(index); }

    void add_split(std::string_view text); // the trimmed parts between "|"

    // Trimmed lines; blank ones are no lines.
    int read_lines(std::string_view path, Scrambling scrambling = Scrambling::none);
    int write_lines(std::string_view path) const;
    std::string lines() const; // each ends in CR LF

    // A file of texts with offsets, the form of catalogues and dictionaries.
    int load_catalogue(std::string_view path);

    void sort();

    // In a sorted list: the position + 1 of a text, or of one that begins like it over n
    // characters; else 0, and the place where it belongs.
    int find(std::string_view text, int* place = nullptr, int n = -1) const;
    int add_sorted(std::string_view text); // 1 when it was there already
};

} // namespace core
