#pragma once

#include <functional>
#include <string>

namespace drawing {

// Lets the user choose a printer and its settings: 0, 1 when cancelled, -1 after an error. The room of
// the forms fills it in.
using PrinterChooser = std::function<int(std::string& printer, std::string& devmode)>;
void set_printer_chooser(PrinterChooser chooser);

} // namespace drawing
