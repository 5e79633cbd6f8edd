#include "canvas/printers.hpp"
#include "core/text/text_printf.hpp"
#include "forms/dialogs/dialog.hpp"
#include "print/configuration_form.hpp"

namespace print {

using namespace forms;
using Settings = canvas::PrinterSettings;

namespace {

enum : int { first_list = 100, accept_button = 1000, cancel_button };
constexpr int cancelled = 1;

struct Choice {
    std::string_view caption;
    int Settings::*field;
    std::vector<std::pair<int, std::string_view>> values;
};

std::vector<Choice> all_choices()
{
    std::vector<Choice> choices{
        {"Papel", &Settings::paper, {}},
        {"Orientación",
         &Settings::orientation,
         {{Settings::portrait, "Vertical"}, {Settings::landscape, "Horizontal"}}},
        {"Calidad",
         &Settings::quality,
         {{Settings::draft, "Borrador"},
          {Settings::low, "Baja"},
          {Settings::medium, "Media"},
          {Settings::high, "Alta"}}},
        {"Color",
         &Settings::colour,
         {{Settings::monochrome, "Blanco y negro"}, {Settings::in_colour, "Color"}}},
        {"Doble cara",
         &Settings::duplex,
         {{Settings::one_sided, "No"},
          {Settings::long_edge, "Por el borde largo"},
          {Settings::short_edge, "Por el borde corto"}}},
    };
    for (const canvas::Paper& paper : canvas::papers())
        choices.front().values.emplace_back(paper.code, paper.name);
    return choices;
}

// A value that its list lacks stays as it is until another is chosen.
class PrinterOptionsForm : public Cven {
public:
    explicit PrinterOptionsForm(Settings& settings)
        : settings_(settings)
    {
    }

    int run(WindowRef owner, std::string_view printer)
    {
        std::string layout;
        for (int id = first_list; const Choice& choice : choices_)
            layout += core::text_printf("1,T,,,:m  Sj0,%s,90  %d:CLv1,,180\n", label(choice.caption), id++);
        if (create(owner, "P", "priopc",
                   layout + "1,T,,,:2m  1000:B," + label("Acepta") + "  B," + label("Cancela")) != 0)
            return cancelled;
        set_title(core::translate("Opciones de la impresora") + (printer.empty() ? "" : " - ") +
                  std::string{printer});
        for (int id = first_list; const Choice& choice : choices_)
            fill(id++, choice);
        return run_modal() == 0 ? 0 : cancelled;
    }

    int handle_event(EventMessage& event) override
    {
        if (event.message != message::value)
            return pass_on;
        if (event.id == accept_button || event.id == cancel_button)
            return answer_with(event.id == accept_button ? 0 : cancelled);
        if (const int list = event.id - first_list; list >= 0 && list < std::ssize(choices_))
            take(choices_[list], get_list_selection(event.id));
        return pass_on;
    }

private:
    void fill(int list, const Choice& choice)
    {
        std::vector<std::string> texts;
        int current = -1;
        for (const auto& [value, text] : choice.values) {
            if (value == settings_.*choice.field)
                current = static_cast<int>(texts.size());
            texts.push_back(core::translate(text));
        }
        set_list_items(list, texts, current);
    }

    void take(const Choice& choice, int row)
    {
        if (row < 0)
            return;
        settings_.*choice.field = choice.values[row].first;
        if (choice.field == &Settings::paper)
            settings_.paper_width = settings_.paper_length = 0; // they would hold over the code
    }

    Settings& settings_;
    const std::vector<Choice> choices_ = all_choices();
};

} // namespace

int edit_printer_options(WindowRef owner, std::string_view printer, std::string& devmode)
{
    Settings settings = canvas::read_devmode(devmode);
    if (PrinterOptionsForm{settings}.run(owner, printer) != 0)
        return cancelled;
    canvas::write_devmode(settings, devmode);
    return 0;
}

} // namespace print
