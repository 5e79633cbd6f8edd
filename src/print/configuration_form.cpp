/*
 * Lets the user choose, edit, save and delete print configurations in a modal form. An event goes
 * to act, which changes job_, writes it to its file and calls list; list reads the file back and
 * show_configuration fills the controls from it. What the form shows after an edit thus comes from
 * the stored file. The same code merges shared and private names into one list, reads lengths
 * typed with a unit, and prints a single page.
 */
#include "print/configuration_form.hpp"

#include "canvas/printers.hpp"
#include "core/files/file.hpp"
#include "core/files/folder.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/system/database_opened.hpp"
#include "core/system/help.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text_printf.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"

namespace print {

using namespace core;
using namespace forms;

namespace {

enum : int { shared_box = 90, configuration_list = 100, save_button, delete_button };
// Font buttons are numbered from first_font by their index, so the font count must stay below the
// distance to the next id in use.
enum : int { printer_list = 200, printer_options, first_font = 300, paper_label = 500 };
enum : int { close_button = 1000, help_button };

struct Margin {
    int id; // of its field; its label follows
    std::string_view caption;
    double Cimpresora::*value;
    int Rect::*edge; // of the paper
};

// The binding margin has no edge of the paper to compare with, so its label shows no unprintable
// width.
constexpr Margin margins[] = {
    {400, "Margen superior", &Cimpresora::margin_top, &Rect::top},
    {410, "Margen inferior", &Cimpresora::margin_bottom, &Rect::bottom},
    {420, "Margen izquierdo", &Cimpresora::margin_left, &Rect::left},
    {430, "Margen derecho", &Cimpresora::margin_right, &Rect::right},
    {440, "Margen encuadernación", &Cimpresora::margin_binding, nullptr},
};

int position_of(std::string_view name, const std::vector<std::string>& entries)
{
    auto found = std::ranges::find_if(entries, [&](const std::string& entry) {
        // The entry loses its "[privada]" or its extension before the comparison, so name must
        // come in that short form too.
        return same_in_any_case(configuration_name_of(entry), name);
    });
    return found == entries.end() ? -1 : static_cast<int>(found - entries.begin());
}

class ConfigurationForm : public Cven {
public:
    explicit ConfigurationForm(PrintConfigurationForm options)
        : options_(std::move(options))
        , fixed_name_(configuration_name_of(options_.name))
        , shelf_(options_.shared ? Shelf::shared : Shelf::own)
        , job_(options_.name)
    {
        // Gives each font a caption to index, possibly an empty one; an empty caption means no
        // button for that font.
        options_.font_captions.resize(job_.fonts.size());
    }

    void run()
    {
        if (create({}, "P", "pri", layout()) != 0)
            return;
        set_title(program_title(options_.title));
        // The box is laid out only when options_.shared is set, and then shelf_ has started as
        // shared, which the tick reflects.
        set_child_check(shared_box, 1);
        if (!fixed_name_.empty())
            set_child_back_color(configuration_list, canvas::rgb(128, 128, 128));
        list();
        // Comes after list, which fills the controls and sets the state of the delete button by
        // the same flag.
        if (!database_opened_flag)
            allow_only_the_printer();
        run_modal();
    }

    int handle_event(EventMessage& event) override
    {
        if (event.message != message::value)
            return pass_on;
        if (event.id == close_button)
            return answer_with(0);
        // Zero covers both success and a dialog the user left, so only negative answers bring up a
        // message.
        if (act(event) < 0)
            show_last_error(window());
        return pass_on;
    }

private:
    std::string layout() const
    {
        const bool is_fixed = !fixed_name_.empty();
        // The numbers 90, 100, 200, 500 and 1000 written in these texts are ids from the enums
        // above; both must change together.
        std::string text =
            text_printf("1,:TVb2m:3  Sj0l0c,%s  %s100:%s,,,:m  B,%s,,:m B,%s,,::.5m\n"
                        "1,:TVb2m:3  Sj0l0c,%s  200:CLv1,,,:m  B,%s,,:m:.5m\n"
                        "1  399:TVb2m:11\n399  Sj0l0c,%s\n",
                        label(is_fixed ? "Configuración del informe" : "Configuraciones"),
                        options_.shared ? "90:BCb0," + label("Configuraciones de RED") + ",:0,:.5m " : "",
                        is_fixed ? "Sl2b1" : "CLv1", label("Graba configuración como", "..."),
                        label("Elimina configuración privada"), label("Impresora"),
                        label("Opciones de la impresora", "..."), label("Tipos de letra"));
        for (int font = 0; font < std::ssize(job_.fonts); ++font)
            if (const std::string& caption = options_.font_captions[font]; !caption.empty())
                text += text_printf("399  %d:B,%s,,:%s\n", first_font + font, label(caption),
                                    font == 0 ? "m" : "0");
        text += text_printf("1  499:TVb2m:3\n499  Sj0l0c,%s\n", label("Márgenes"));
        for (const Margin& margin : margins)
            text += text_printf("499,T,,,:%s  %d:E  Sj0,%s,-2:2m\n", &margin == margins ? "m" : "0",
                                margin.id, label(margin.caption, margin.edge ? " (00.00cm)" : ""));
        return text + "499  500:Sl0,,,:m:.5m\n1,T,,,:m  1000:PC  PA";
    }

    void allow_only_the_printer()
    {
        for (int id : {int{shared_box}, int{configuration_list}, int{save_button}, int{printer_options}})
            enable_child(id, false);
        for (int font = 0; font < std::ssize(job_.fonts); ++font)
            enable_child(first_font + font, false);
        for (const Margin& margin : margins)
            enable_child(margin.id, false);
        focus_child(printer_list);
    }

    int act(const EventMessage& event)
    {
        switch (event.id) {
        case shared_box:
            // Changing the shelf also changes where later edits are saved, not only what is
            // listed.
            shelf_ = get_child_check(shared_box) != 0 ? Shelf::shared : Shelf::own;
            return list();
        case configuration_list:
            return choose_configuration(get_list_selection(configuration_list));
        case save_button:
            return save_as();
        case delete_button:
            // Deletes from the private folder only. If a shared configuration has the same name,
            // list finds it and shows it in place of the deleted one.
            return file_delete(config_path(job_.configuration_name + ".cni")) == 0 ? list() : -1;
        case printer_list:
            return choose_printer(get_list_selection(printer_list));
        case printer_options:
            edit_printer_options(window(), job_.printer_name, job_.devmode);
            return save();
        case help_button:
            show_help(options_.help_topic);
            return 0;
        }
        // Font and margin ids are computed, so they cannot be cases of the switch: 302 is font 2.
        // A dialog that does not end with 0 changes nothing.
        if (const int font = event.id - first_font; font >= 0 && font < std::ssize(job_.fonts))
            return choose_font(window(), job_.fonts[font].record, text_printf("Letra %d", font),
                               options_.help_topic) == 0
                       ? save()
                       : 0;
        // Ids that belong to no field, such as the label 401 beside field 400, end here without
        // effect.
        const Margin* margin = std::ranges::find(margins, event.id, &Margin::id);
        if (margin == std::end(margins))
            return 0;
        // The stored value is in centimetres whatever unit was typed: "1 in" is saved as 2.54, and
        // list then shows it that way.
        job_.*margin->value = parse_length_cm(get_child_text(event.id));
        return save();
    }

    int choose_configuration(int row)
    {
        if (row < 0 || row >= std::ssize(entries_))
            return 0;
        selected_ = row;
        const int result = job_.read_configuration(entries_[row], shelf_);
        if (result == 0)
            remember();
        // The form is refreshed even when the file could not be read, since the job then holds
        // defaults; the smaller result keeps either failure.
        return std::min(result, show_configuration());
    }

    int choose_printer(int row)
    {
        if (row < 0 || row >= std::ssize(printers_))
            return 0;
        job_.printer_name = printers_[row];
        // The driver data belongs to the former printer and is fitted to the new one before both
        // are saved together.
        return canvas::reconcile_devmode(job_.printer_name, job_.devmode) == 0 ? save() : -1;
    }

    int save_as()
    {
        const std::string file = job_.configuration_name + ".cni";
        // The dialog starts in the folder of the current shelf. From its answer only the file name
        // is used, and the shelf again decides where the file goes.
        std::string path = shelf_ == Shelf::shared ? reports_path(file) : config_path(file);
        const FileQuestion question{.owner = window(),
                                    .title = translate("Graba configuración como"),
                                    .filter = translate("Configuracion") + " (*.cni)|*.cni|",
                                    .help_topic = options_.help_topic};
        if (choose_file_to_save(question, path) != 0)
            return 0;
        if (job_.write_configuration(path_file_name(path), shelf_) != 0)
            return -1;
        remember();
        return list();
    }

    int save()
    {
        // On the private shelf this writes to the private folder even if the settings came from a
        // shared file: editing "A4v" there creates "A4v [privada]" and leaves the shared one
        // unchanged.
        return job_.write_configuration(job_.configuration_name + ".cni", shelf_) == 0 ? list() : -1;
    }

    void remember()
    {
        // With a fixed name the form edits the configuration of one report, and that must not
        // become the user's general choice.
        if (fixed_name_.empty())
            state_set("impresora", "config", job_.configuration_name);
    }

    // Reads the current configuration anew, or the first when it has gone.
    int list()
    {
        entries_ = list_print_configurations(shelf_);
        // With a fixed name at most the entry of that name should remain; the test puts one entry
        // at a time into a list of its own.
        if (!fixed_name_.empty())
            std::erase_if(entries_,
                          [&](const std::string& entry) { return position_of(fixed_name_, {entry}) < 0; });
        // A name that is not found gives -1, raised to 0 here. With no entries that index points
        // at nothing, which is why the next line tests for an empty list.
        selected_ = std::max(0, position_of(job_.configuration_name, entries_));
        const int result = entries_.empty() ? 0 : job_.read_configuration(entries_[selected_], shelf_);
        if (fixed_name_.empty())
            set_list_items(configuration_list, entries_, selected_);
        else
            set_child_text(configuration_list, entries_.empty() ? "" : entries_.front());
        return std::min(result, show_configuration());
    }

    int show_configuration()
    {
        printers_ = canvas::list_printers();
        // find_printer counts from one and the rows from zero; -1 selects no row.
        set_list_items(printer_list, printers_,
                       job_.printer_name.empty() ? -1 : canvas::find_printer(job_.printer_name) - 1);
        // The page size, the printable area and the resolution used below depend on the printer,
        // so the job is opened to measure before they are asked for.
        if (job_.open(drawing::PrinterMode::measure) != 0)
            return -1;
        for (int font = 0; font < std::ssize(job_.fonts); ++font)
            set_child_text(first_font + font, text_printf("%s (%s)", translate(options_.font_captions[font]),
                                                          job_.fonts[font].describe()));
        const Rect paper = job_.page();
        // At 12 pixels per millimetre, 2520 pixels are 210 millimetres, or 21 cm. The absolute
        // value is needed because the distance from paper to printable area has opposite signs at
        // opposite edges.
        auto centimetres = [&](int pixels) { return std::abs(pixels) / job_.pixels_per_millimetre() / 10; };
        for (const Margin& margin : margins) {
            set_child_text(margin.id,
                           double_to_text_grouped(round_to_decimals(4, job_.*margin.value)) + "cm");
            if (margin.edge)
                set_child_text(margin.id + 1,
                               text_printf("%s (%.2fcm)", translate(margin.caption),
                                           centimetres(paper.*margin.edge - job_.printable().*margin.edge)));
        }
        set_child_text(paper_label, text_printf("%.2f x %.2f cm (%d x %d pun)", centimetres(paper.width()),
                                                centimetres(paper.height()), paper.width(), paper.height()));
        // The closing bracket marks a private entry, the only kind that may be deleted. The test
        // for an empty list must come before the index is used.
        enable_child(delete_button,
                     database_opened_flag && !entries_.empty() && entries_[selected_].ends_with(']'));
        return 0;
    }

    // Declared first because the initialisers of fixed_name_, shelf_ and job_ read it, and members
    // are initialised in the order of declaration.
    PrintConfigurationForm options_;
    const std::string fixed_name_;
    Shelf shelf_;
    Cimpresora job_;
    std::vector<std::string> entries_;
    std::vector<std::string> printers_;
    // An index into entries_, valid only while that list is not empty.
    int selected_ = 0;
};

} // namespace

void edit_print_configuration(const PrintConfigurationForm& options)
{
    ConfigurationForm{options}.run();
}

std::vector<std::string> list_print_configurations(Shelf shelf)
{
    std::vector<std::string> entries = file_list(reports_path("*.cni"));
    if (shelf == Shelf::shared)
        return entries;
    for (const std::string& name : file_list(config_path("*.cni"))) {
        // A private file takes the place of the shared one with the same name, in any letter case;
        // others go to the end. With "A4v" in both folders the list holds just "A4v [privada]".
        const int twin = position_of(name, entries);
        (twin < 0 ? entries.emplace_back() : entries[twin]) = name + " [privada]";
    }
    return entries;
}

double parse_length_cm(std::string_view text)
{
    constexpr double inch = 2.54;
    // The order decides when a text contains letters of several units: "CM" matches C before M,
    // and "PT" matches P before T. So "2 cm" gives 2, "10 mm" gives 1 and "12 pt" gives about
    // 0.42.
    constexpr std::pair<std::string_view, double> units[] = {
        {"I\"", inch}, {"L", inch / 6}, {"P", inch / 72}, {"T", inch / 1440}, {"C", 1}, {"M", 0.1}};
    const std::string upper = str_upper(text);
    const double number = text_to_double(upper.substr(0, upper.find_first_not_of(" 0123456789.,+-")));
    for (const auto& [letters, centimetres] : units)
        if (upper.find_first_of(letters) != upper.npos)
            return number * centimetres;
    // Without a known unit the number counts as centimetres.
    return number;
}

int print_single_page(const std::function<int(Cdibdc&, Rect margins)>& draw)
{
    Cimpresora job;
    // The order matters: print_area is read only after the job is open and its page started. A
    // nonzero answer from draw counts as failure, and end_document is then not called.
    if (job.open(drawing::PrinterMode::print) != 0 || job.start_page() != 0 || draw(job, job.print_area) != 0)
        return -1;
    return job.end_document();
}

} // namespace print
