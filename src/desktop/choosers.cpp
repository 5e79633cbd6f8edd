#include "canvas/printers.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"
#include "desktop/toolkit.hpp"

#include <gtk/gtkunixprint.h>

namespace desktop {

using namespace core;
using namespace window;

namespace {

// One of the toolkit's dialogs, with our texts and a help button.
class Dialog {
public:
    Dialog(GtkWidget* widget, const Chooser& chooser)
        : dialog_(GTK_DIALOG(widget))
        , chooser_(chooser)
    {
        if (!chooser.title.empty())
            gtk_window_set_title(GTK_WINDOW(widget), chooser.title.c_str());
        if (chooser.help)
            set_button(GTK_RESPONSE_HELP, chooser.help_text);
        set_button(GTK_RESPONSE_CANCEL, chooser.cancel_text);
        set_button(GTK_RESPONSE_OK, chooser.accept_text);
        gtk_dialog_set_default_response(dialog_, GTK_RESPONSE_OK);
    }
    ~Dialog()
    {
        g_idle_remove_by_data(dialog_); // of `accept_soon`, when the user was faster
        gtk_widget_destroy(GTK_WIDGET(dialog_));
    }
    Dialog(const Dialog&) = delete;
    Dialog& operator=(const Dialog&) = delete;

    void add_below(GtkWidget* widget)
    {
        gtk_box_pack_start(GTK_BOX(gtk_dialog_get_content_area(dialog_)), widget, false, false, 6);
        gtk_widget_show_all(widget);
    }

    void accept_soon()
    {
        g_idle_add(
            [](gpointer dialog) -> gboolean {
                gtk_dialog_response(GTK_DIALOG(dialog), GTK_RESPONSE_OK);
                return G_SOURCE_REMOVE;
            },
            dialog_);
    }

    bool run()
    {
        int response;
        while ((response = gtk_dialog_run(dialog_)) == GTK_RESPONSE_HELP)
            chooser_.help();
        return response == GTK_RESPONSE_OK;
    }

private:
    void set_button(int response, const std::string& text)
    {
        if (GtkWidget* button = gtk_dialog_get_widget_for_response(dialog_, response))
            gtk_button_set_label(GTK_BUTTON(button), text.c_str());
        else
            gtk_dialog_add_button(dialog_, text.c_str(), response);
    }

    GtkDialog* dialog_;
    const Chooser& chooser_;
};

GtkFileFilter* create_filter(const FileChooser::Filter& wanted)
{
    GtkFileFilter* filter = gtk_file_filter_new();
    gtk_file_filter_set_name(filter, wanted.description.c_str());
    for (const std::string& pattern : split_at(wanted.patterns, ';'))
        for (const std::string& spelling : {pattern, str_lower(pattern), str_upper(pattern)})
            gtk_file_filter_add_pattern(filter, pattern == "*.*" ? "*" : spelling.c_str());
    return filter;
}

void take_choice(GtkFileChooser* files, FileChooser& chooser)
{
    GSList* filters = gtk_file_chooser_list_filters(files);
    chooser.filter = std::max(g_slist_index(filters, gtk_file_chooser_get_filter(files)), 0) + 1;
    g_slist_free(filters);
    chooser.path = taken(gtk_file_chooser_get_filename(files));
}

// The file that has the typed name stays when another is meant.
GtkFileChooserConfirmation ask_before_replacing(GtkFileChooser* files, FileChooser* chooser)
{
    take_choice(files, *chooser);
    return chooser->complete(chooser->path, chooser->filter) == chooser->path
               ? GTK_FILE_CHOOSER_CONFIRMATION_CONFIRM
               : GTK_FILE_CHOOSER_CONFIRMATION_ACCEPT_FILENAME;
}

// Who will not replace that file may choose another filter, which completes the name in its own way.
void offer_typed_name(GtkFileChooser* files, GParamSpec*, FileChooser* chooser)
{
    if (taken(gtk_file_chooser_get_current_name(files)) == chooser->complete(chooser->name, chooser->filter))
        gtk_file_chooser_set_current_name(files, chooser->name.c_str());
}

GtkToggleButton* add_check(GtkWidget* row, std::string_view text, bool checked)
{
    GtkWidget* check = gtk_check_button_new_with_label(translate(text).c_str());
    gtk_toggle_button_set_active(GTK_TOGGLE_BUTTON(check), checked);
    gtk_container_add(GTK_CONTAINER(row), check);
    return GTK_TOGGLE_BUTTON(check);
}

void take_settings(GtkPrintUnixDialog* dialog, canvas::PrinterSettings& wanted)
{
    const Owned<GtkPrintSettings> settings{gtk_print_unix_dialog_get_settings(dialog)};
    GtkPageSetup* page = gtk_print_unix_dialog_get_page_setup(dialog);
    GtkPaperSize* paper = gtk_page_setup_get_paper_size(page);
    const GtkPageOrientation orientation = gtk_page_setup_get_orientation(page);
    const GtkPrintDuplex duplex = gtk_print_settings_get_duplex(settings.get());
    const bool is_upright =
        orientation == GTK_PAGE_ORIENTATION_PORTRAIT || orientation == GTK_PAGE_ORIENTATION_REVERSE_PORTRAIT;
    wanted.orientation = is_upright ? wanted.portrait : wanted.landscape;
    wanted.paper_width = double_to_int(10 * gtk_paper_size_get_width(paper, GTK_UNIT_MM));
    wanted.paper_length = double_to_int(10 * gtk_paper_size_get_height(paper, GTK_UNIT_MM));
    wanted.copies = gtk_print_settings_get_n_copies(settings.get());
    wanted.colour = gtk_print_settings_get_use_color(settings.get()) ? wanted.in_colour : wanted.monochrome;
    wanted.duplex = duplex == GTK_PRINT_DUPLEX_SIMPLEX      ? wanted.one_sided
                    : duplex == GTK_PRINT_DUPLEX_HORIZONTAL ? wanted.long_edge
                                                            : wanted.short_edge;
}

using Description = std::unique_ptr<PangoFontDescription, decltype(&pango_font_description_free)>;

std::string family_of(const Description& font)
{
    const char* family = font ? pango_font_description_get_family(font.get()) : nullptr;
    return family ? family : "";
}

// Without its size.
std::string face_of(const Description& font)
{
    const Description face{pango_font_description_copy(font.get()), pango_font_description_free};
    pango_font_description_unset_fields(face.get(), PANGO_FONT_MASK_SIZE);
    return taken(pango_font_description_to_string(face.get()));
}

// The dialog accepts only what it lists: a face that is not installed is offered as its stand-in.
Description installed_font(GtkWidget* widget, const FontChooser& chooser)
{
    const int size = std::clamp(chooser.size, 10, 10000) * PANGO_SCALE / 10;
    Description font{pango_font_description_new(), pango_font_description_free};
    pango_font_description_set_family(font.get(), chooser.font.face.c_str());
    pango_font_description_set_weight(font.get(),
                                      chooser.font.weight > 500 ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL);
    pango_font_description_set_style(font.get(),
                                     chooser.font.italic ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL);
    pango_font_description_set_size(font.get(), size);
    if (const Owned<PangoFont> loaded{
            pango_context_load_font(gtk_widget_get_pango_context(widget), font.get())})
        font.reset(pango_font_describe(loaded.get()));
    pango_font_description_set_size(font.get(), size);
    return font;
}

void offer_colour(GtkWidget* chooser, Colour colour)
{
    const GdkRGBA parts{canvas::red_of(colour) / 255.0, canvas::green_of(colour) / 255.0,
                        canvas::blue_of(colour) / 255.0, 1};
    gtk_color_chooser_set_use_alpha(GTK_COLOR_CHOOSER(chooser), false);
    gtk_color_chooser_set_rgba(GTK_COLOR_CHOOSER(chooser), &parts);
}

Colour chosen_colour(GtkWidget* chooser)
{
    GdkRGBA parts{};
    gtk_color_chooser_get_rgba(GTK_COLOR_CHOOSER(chooser), &parts);
    return canvas::rgb(double_to_int(255 * parts.red), double_to_int(255 * parts.green),
                       double_to_int(255 * parts.blue));
}

} // namespace

bool run_chooser(FileChooser& chooser, GtkWindow* owner)
{
    constexpr GtkFileChooserAction actions[] = {GTK_FILE_CHOOSER_ACTION_OPEN, GTK_FILE_CHOOSER_ACTION_SAVE,
                                                GTK_FILE_CHOOSER_ACTION_SELECT_FOLDER};
    const bool saves = chooser.purpose == FileChooser::Purpose::save;
    GtkWidget* widget =
        gtk_file_chooser_dialog_new("", owner, actions[static_cast<int>(chooser.purpose)], nullptr, nullptr);
    GtkFileChooser* files = GTK_FILE_CHOOSER(widget);
    Dialog dialog{widget, chooser};
    for (const FileChooser::Filter& filter : chooser.filters)
        gtk_file_chooser_add_filter(files, create_filter(filter));
    if (!chooser.comment.empty())
        dialog.add_below(gtk_label_new(chooser.comment.c_str()));
    if (!chooser.folder.empty())
        gtk_file_chooser_set_current_folder(files, chooser.folder.c_str());
    gtk_file_chooser_set_do_overwrite_confirmation(files, true);
    g_signal_connect(files, "confirm-overwrite", G_CALLBACK(ask_before_replacing), &chooser);
    if (saves)
        g_signal_connect(files, "notify::filter", G_CALLBACK(offer_typed_name), &chooser);
    if (saves)
        gtk_file_chooser_set_current_name(files, chooser.name.c_str());
    else if (const std::string path = chooser.folder + "/" + chooser.name;
             g_file_test(path.c_str(), G_FILE_TEST_IS_REGULAR))
        gtk_file_chooser_set_filename(files, path.c_str());

    for (;;) {
        if (!dialog.run())
            return false;
        take_choice(files, chooser);
        const std::string completed = saves ? chooser.complete(chooser.path, chooser.filter) : chooser.path;
        if (completed == chooser.path || !g_file_test(completed.c_str(), G_FILE_TEST_EXISTS))
            return true;
        chooser.name = chooser.path;
        // The completed name is that of a file: accepting it again asks whether to overwrite.
        gtk_file_chooser_set_current_name(files, completed.c_str()); // which may lie in another folder
        dialog.accept_soon();
    }
}

bool run_chooser(FontChooser& chooser, GtkWindow* owner)
{
    GtkWidget* widget = gtk_font_chooser_dialog_new("", owner);
    Dialog dialog{widget, chooser};
    Description font = installed_font(widget, chooser);
    const std::string offered = face_of(font);
    gtk_font_chooser_set_font_desc(GTK_FONT_CHOOSER(widget), font.get());

    GtkWidget* effects = gtk_box_new(GTK_ORIENTATION_HORIZONTAL, 12);
    GtkToggleButton* underline = add_check(effects, "Subrayado", chooser.font.underline);
    GtkToggleButton* strike_out = add_check(effects, "Tachado", chooser.font.strike_out);
    GtkWidget* colour_button = gtk_color_button_new();
    offer_colour(colour_button, chooser.colour);
    gtk_container_add(GTK_CONTAINER(effects), colour_button);
    dialog.add_below(effects);
    if (!dialog.run())
        return false;

    font.reset(gtk_font_chooser_get_font_desc(GTK_FONT_CHOOSER(widget)));
    if (const std::string family = family_of(font); !family.empty()) {
        if (face_of(font) != offered)
            chooser.font.face = family;
        chooser.font.weight = pango_font_description_get_weight(font.get());
        chooser.font.italic = pango_font_description_get_style(font.get()) != PANGO_STYLE_NORMAL;
        chooser.size = double_to_int(10.0 * pango_font_description_get_size(font.get()) / PANGO_SCALE);
    }
    chooser.font.underline = gtk_toggle_button_get_active(underline);
    chooser.font.strike_out = gtk_toggle_button_get_active(strike_out);
    chooser.colour = chosen_colour(colour_button);
    return true;
}

// The dialog keeps the user's own colours from one use to the next.
bool run_chooser(ColourChooser& chooser, GtkWindow* owner)
{
    GtkWidget* widget = gtk_color_chooser_dialog_new("", owner);
    Dialog dialog{widget, chooser};
    offer_colour(widget, chooser.colour);
    if (!dialog.run())
        return false;
    chooser.colour = chosen_colour(widget);
    return true;
}

bool run_chooser(PrinterChooser& chooser, GtkWindow* owner)
{
    // The toolkit's own "printer" for files is none that we could print to.
    g_object_set(gtk_settings_get_default(), "gtk-print-backends", "cups", nullptr);
    GtkWidget* widget = gtk_print_unix_dialog_new(nullptr, owner);
    GtkPrintUnixDialog* printers = GTK_PRINT_UNIX_DIALOG(widget);
    Dialog dialog{widget, chooser};
    canvas::PrinterSettings settings = canvas::read_devmode(chooser.devmode);
    const Owned<GtkPrintSettings> proposal{gtk_print_settings_new()};
    const Owned<GtkPageSetup> page{gtk_page_setup_new()};
    gtk_print_settings_set_printer(proposal.get(), chooser.printer.c_str());
    gtk_print_settings_set_n_copies(proposal.get(), settings.copies);
    if (settings.orientation == settings.landscape)
        gtk_page_setup_set_orientation(page.get(), GTK_PAGE_ORIENTATION_LANDSCAPE);
    gtk_print_unix_dialog_set_settings(printers, proposal.get());
    gtk_print_unix_dialog_set_page_setup(printers, page.get());
    gtk_print_unix_dialog_set_embed_page_setup(printers, true);
    GtkPrinter* printer = dialog.run() ? gtk_print_unix_dialog_get_selected_printer(printers) : nullptr;
    if (!printer)
        return false;
    chooser.printer = settings.device = gtk_printer_get_name(printer);
    take_settings(printers, settings);
    canvas::write_devmode(settings, chooser.devmode);
    return true;
}

} // namespace desktop
