#pragma once

#include "drawing/context.hpp"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace show {

// The command line behind the mode: plain words, and options that are "--name" and a value.
struct Options {
    std::vector<std::string> words;
    std::vector<std::pair<std::string, std::string>> named; // a switch has an empty value
    drawing::Size size{800, 600};

    std::optional<std::string> find(std::string_view name) const;
    std::vector<std::string> all(std::string_view name) const;
};

// Each answers 0, or -1 with the reason in the last-error record. main.cpp lists them.
int picture(const Options& options);
int plan(const Options& options);
int form(const Options& options);
int explain(const Options& options); // the letters behind a type code
int message(const Options& options);
int date(const Options& options);
int chart_sheet(const Options& options);
int dashboard(const Options& options);

// On a white sheet of the size, saved when "--out" names a file.
int draw_sheet(const Options& options, const std::function<int(drawing::Cdibdc&)>& draw);

// Starts the application on the real screen or with the script, and runs until that ends; then prints the
// state store.
int with_windows(const Options& options, const std::function<int()>& run);

void list_cube_cells(); // of the open dashboards

std::string json_text(std::string_view text); // with its quotes
void print_line(std::string_view json);

} // namespace show
