#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/system/help.hpp"
#include "core/text/numbers.hpp"
#include "drawing/images/image.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/edit/html_markup.hpp"
#include "platform/file.hpp"

namespace forms {

using namespace core;

namespace {

enum Id {
    target_list = 130,
    source_field = 140,
    browse = 145,
    alignment_list = 150,
    accept = first_button,
    cancel,
    help
};

const struct {
    std::string_view title, caption, icon;
} headings[] = {
    {"Insertar hipervínculo", "Insertar hipervínculo", "¡H4ICONOS16"},
    {"Insertar imagen", "Insertar imagen", "¡D4ICONOS16"},
    {"Insertar dirección de correo", "Insertar dirección de correo electrónico", "¡G4ICONOS16"},
};

std::string image_lines()
{
    std::string lines =
        text_printf("900,TH S,%s\n900,TH 140:ES 145:BPl1c1e1b2f0,'...'::%s,20,18\n",
                    label("Seleccione el archivo que contiene la imagen a insertar"), label("Examinar"));
    for (int group = 910; const char* title : {"Diseño", "Tamaño (en pixeles)", "Márgenes (en pixeles)"})
        lines += text_printf("900,TV,,,:m %d:TVmr1,%s\n", std::exchange(group, group + 10), label(title));
    return lines + text_printf("910,TH 150:CL S,%s\n920,TH 160:ES S,%s 170:ES S,%s\n930,TH 180:ES S,%s "
                               "190:ES S,%s\n930,TH 200:ES S,%s 210:ES S,%s\n",
                               label("Alineación"), label("Ancho"), label("Alto"), label("Superior"),
                               label("Inferior"), label("Izquierdo"), label("Derecho"));
}

std::string link_lines(HtmlInsertion::Kind kind)
{
    return text_printf("900,TH 110:ES,,-3 S,%s,-1\n900,TH,,,:m 120:ES,,-3 S,%s,-1\n", label("Texto"),
                       label("Dirección")) +
           (kind == HtmlInsertion::Kind::link
                ? text_printf("900,TH,,,:m 130:CL,,-3 S,%s,-1\n", label("Marco destino"))
                : "");
}

bool is_same_file(std::string_view one_path, std::string_view other_path)
{
    const auto one = platform::file_status(one_path), other = platform::file_status(other_path);
    return one && other && one->device == other->device && one->number == other->number;
}

class Cdiainsertar : public Cven {
public:
    explicit Cdiainsertar(HtmlInsertion& insertion)
        : insertion_(insertion)
    {
    }

    int run()
    {
        const int kind_number = static_cast<int>(insertion_.kind);
        const auto& [title, caption, icon] = headings[kind_number - 1];
        const std::string layout = text_printf(
            "1,TH 100:SB,%s,18,18 Sl2j0,%s,:m\n1,TV,,,:m 900:TVb1m\n%s1,THl0,,,:m 1000:PAC PCA PA",
            quote_caption(icon), label(caption),
            insertion_.kind == HtmlInsertion::Kind::image ? image_lines() : link_lines(insertion_.kind));
        if (create({}, "Pm4s1", text_printf("diainsertar%d", kind_number), layout) != 0)
            return this_desktop().answer;
        set_title(translate(title));
        offer(target_list,
              {"Predeterminado (ninguno)", "El mismo marco", "Toda la página", "Nueva ventana",
               "Marco primario"},
              insertion_.target);
        offer(alignment_list, {"Predeterminada", "Izquierda", "Derecha", "Superior", "Medio", "Inferior"},
              insertion_.alignment);
        for (auto [field, text] : texts())
            set_child_text(field, *text);
        for (auto [field, number] : numbers())
            set_child_text(field, *number != 0 ? std::to_string(*number) : "");
        return run_modal();
    }

    int handle_event(EventMessage& event) override
    {
        if (event.message != message::value)
            return pass_on;
        if (event.id == cancel || (event.id == accept && copy_image()))
            return event.id == accept ? take_entries() : answer_with(1);
        if (event.id == browse)
            choose_image();
        else if (event.id == help)
            show_help(general_help);
        return pass_on;
    }

private:
    std::vector<std::pair<int, std::string*>> texts()
    {
        return {{110, &insertion_.text}, {120, &insertion_.address}, {source_field, &insertion_.source}};
    }
    std::vector<std::pair<int, int*>> numbers()
    {
        auto& [top, right, bottom, left] = insertion_.margins;
        return {{160, &insertion_.width},
                {170, &insertion_.height},
                {180, &top},
                {190, &bottom},
                {200, &left},
                {210, &right}};
    }

    // The rows are the codes.
    void offer(int list, std::initializer_list<std::string_view> labels, int code)
    {
        std::vector<std::string> rows;
        for (std::string_view text : labels)
            rows.push_back(translate(text));
        set_list_items(list, rows, code != 0 ? code : -1);
    }

    int take_entries()
    {
        for (auto [field, text] : texts())
            *text = get_child_text(field);
        for (auto [field, number] : numbers())
            *number = text_to_int(get_child_text(field));
        insertion_.target = std::max(get_list_selection(target_list), 0);
        insertion_.alignment = std::max(get_list_selection(alignment_list), 0);
        return answer_with(0);
    }

    void choose_image()
    {
        thread_local std::string last_folder;
        std::string path;
        const FileQuestion question{.owner = window(),
                                    .title = translate("Imagen a insertar"),
                                    .filter = std::string{drawing::image_file_filter()},
                                    .folder = last_folder.empty() ? html_images_folder() : last_folder};
        if (choose_file_to_open(question, path) != 0)
            return;
        last_folder = path_folder(chosen_ = path);
        set_child_text(source_field, path_file_name(path));
    }

    // Whether the image is where the markup will look for it.
    bool copy_image()
    {
        const std::string& folder = html_images_folder();
        const std::string copy = path_inside(folder, path_file_name(chosen_));
        if (chosen_.empty() || folder.empty() || is_same_file(copy, chosen_))
            return true;
        if (file_exists(copy) &&
            ask_question(window(), translate("Confirmación"),
                         translate_printf("El archivo %s ya existe. ¿Desea reemplazarlo?", copy)) != 0)
            return false;
        return file_copy(chosen_, copy) == 0 || show_last_error(window()) == 0;
    }

    HtmlInsertion& insertion_;
    std::string chosen_;
};

} // namespace

int open_insert_dialog(HtmlInsertion& insertion)
{
    return Cdiainsertar{insertion}.run();
}

} // namespace forms
