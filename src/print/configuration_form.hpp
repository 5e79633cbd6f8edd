#pragma once

#include "forms/upper_rooms.hpp"
#include "print/job.hpp"

namespace print {

// The modal form for printers, fonts and margins. It writes every change at once.
void edit_print_configuration(const forms::PrintConfigurationForm& options);

// Sorted; a user's own ones are "name [privada]", and hide the shared ones of their name.
std::vector<std::string> list_print_configurations(Shelf shelf);

double parse_length_cm(std::string_view text); // "1,5", "15mm", "1in", "72pt", "1440tw", "6l"

// The form for a printer's paper and manner of printing (printer_options.cpp): 0, or 1 when cancelled.
int edit_printer_options(forms::WindowRef owner, std::string_view printer, std::string& devmode);

// One page, with the remembered configuration, as a document of its own.
[[nodiscard]] int print_single_page(const std::function<int(drawing::Cdibdc&, canvas::Rect margins)>& draw);

} // namespace print
