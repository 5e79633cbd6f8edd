#include "forms/dialogs/calculator.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/system/help.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/encoding.hpp"
#include "core/text/numbers.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/upper_rooms.hpp"

namespace forms {

using namespace core;

namespace {

enum Id { editor = 200, result_field = 250, evaluate = first_button, use_result, close_button, help };

std::string last_expression_file()
{
    return path_inside(path_inside(library_environment().program_folder, "sql"), "calultimo.dat");
}

std::string with_decimal_points(std::string text)
{
    for (std::size_t i = 0; number_separators.decimal == ',' && i + 1 < text.size(); ++i)
        if (text[i] == ',' && text[i + 1] >= '0' && text[i + 1] <= '9')
            text[i] = '.';
    return text;
}

std::string layout()
{
    return text_printf(
        "1,TH 100:SB,'¡10BAR3' Sl2j0,%s,:m S\n"
        "1,TH,,,:m Sl0j0,%s\n"
        "1,TH,,,:2 200:Rthl3s1,,:::-20x,:::30z\n"
        "1,TH,,,:m 1000:Be1,%s:'¡70BAR3' 900:S\n"
        "1,TH,,,:2 Sl0j0,%s\n"
        "1,TH,,,:2 250:El4a0\n"
        "1,THl0,,,:m 1001:Bl0,%s:'¡<0BAR2',-2 PC PA",
        label("Calculadora avanzada"),
        label(
            "A continuación introduzca la expresión a calcular utilizando números, signos, variables, etc.\n"
            "Puede pulsar el botón de \"Evaluar\" en cualquier momento y se calculará la expresión "
            "seleccionada.\n"),
        label("Evaluar expresión (selección)"), label("Resultado actual"),
        label("Utilizar resultado y salir"));
}

class Cdiacalculadora : public Cven {
public:
    double result = 0;

    int run()
    {
        if (create({}, "Pm4s1b4", "diacalculadora2", layout()) != 0)
            return modal_answer::closed;
        set_title(translate("Calculadora"));
        if (std::string text;
            file_exists(last_expression_file()) && file_read(last_expression_file(), text) == 0)
            set_editor_text(editor, as_utf8(text));
        enable_child(use_result, false);
        keep_on_top(*this);
        const int answer = run_modal();
        if (find_by_id(editor))
            file_write(last_expression_file(),
                       get_editor_text(editor)); // a convenience: its failure stops nothing
        return answer;
    }

    int handle_event(EventMessage& event) override
    {
        if (event.message != message::value)
            return pass_on;
        if (event.id == use_result || event.id == close_button)
            return answer_with(event.id - use_result);
        if (event.id == evaluate && calculate() != 0)
            show_last_error(window());
        else if (event.id == help)
            show_help(general_help);
        return pass_on;
    }

private:
    int calculate()
    {
        auto* source = get_child_interface<EditorInterface>(editor);
        const std::string selected = source ? source->get_selected_text() : "";
        result = 0;
        set_child_text(result_field, "");
        enable_child(use_result, false);
        if (!upper_rooms().evaluate_script)
            return error_text(translate("Componente no instalado"));
        if (upper_rooms().evaluate_script(
                with_decimal_points(selected.size() > 2 ? selected : get_editor_text(editor)), result) != 0)
            return -1;
        result = round_to_decimals(6, result);
        const std::string text = double_to_text_grouped(result);
        if (text.starts_with('*'))
            return error_text(translate("El resultado no es un número"));
        set_child_text(result_field, text);
        enable_child(use_result, true);
        return 0;
    }
};

} // namespace

int open_calculator(double& result)
{
    Cdiacalculadora form;
    const int answer = form.run();
    result = form.result;
    return answer;
}

} // namespace forms
