#include "core/error_record.hpp"
#include "core/system/help.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/characters.hpp"
#include "core/text/text_search.hpp"
#include "drawing/interface_style.hpp"
#include "drawing/text_measures.hpp"
#include "forms/controls/static.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/edit/edit.hpp"
#include "forms/layout/options.hpp"
#include "forms/tooltip.hpp"
#include "forms/utilities.hpp"
#include "window/presenter.hpp"

namespace forms {

using namespace core;

namespace {

enum Id { icon = 100, entry_field = 300, help_button = 1004 };
enum Kind { plain, information, warning, question, error, rich_text };

constexpr struct {
    char letter;
    std::string_view title;
    std::string_view icon;
} kinds[] = {
    {0, "Diálogo", {}},
    {'I', "Informa", stock_icon::information},
    {'!', "Aviso", stock_icon::warning},
    {'?', "Pregunta", stock_icon::question},
    {'E', "Entrada", stock_icon::error},
    {'R', "Texto con formato", stock_icon::information},
};

constexpr OptionLetter letters[] = {
    {'i', 0, 1, 0, 4, "kind, as the letters I, !, ? and E: 1 information, 2 warning, 3 question, 4 error"},
    {'c', 2, 1, 0, 3, "interface font of the upper text"},
    {'l', 1, 2, 0, 5, "interface font of the text and the field"},
    {'k', 0, 1, 0, 1, "the field is a password"},
    {'s', 0, 1, 0, 1, "the text of the field begins selected"},
    {'m', 0, 1, 0, 1, "the field has several lines"},
    {'a', 1, 1, 0, 1, "they can be edited"},
    {'x', 0, 1, 0, 1, "only the field and the buttons"},
};

int kind_of(std::string_view options)
{
    for (int kind = rich_text; kind > plain; --kind)
        if (options.find(kinds[kind].letter) != options.npos)
            return kind;
    return OptionReader{letters, options}('i');
}

class Cdia : public Cven {
public:
    explicit Cdia(MessageDialog dialog)
        : dialog_(std::move(dialog))
        , kind_(kind_of(dialog_.options))
    {
        for (std::string* text : {&dialog_.title, &dialog_.upper_text, &dialog_.text})
            *text = str_replace(*text, "'", "´");
        if (dialog_.text.empty())
            dialog_.text = std::exchange(dialog_.title, translate(kinds[kind_].title));
        else if (dialog_.upper_text.empty())
            dialog_.upper_text = dialog_.title;
        Buttons& buttons = dialog_.buttons;
        buttons.resize(4);
        if (buttons[0].empty()) {
            buttons[0] = kind_ == question && !dialog_.entry ? "#PS" : "#PAC";
            buttons[1] = dialog_.entry ? "#PCA" : kind_ == question ? "#PN" : buttons[1];
        }
    }

    int run()
    {
        if (create(owner_window(dialog_.owner), option('m') ? "Ps1" : "Pb1", "dia", layout(), 8) != 0)
            return this_desktop().answer;
        set_title(dialog_.title);
        for (int button = first_button; button <= help_button; ++button)
            if (Cveni* answer = find_by_id(button))
                answer->tab_stop = TabStop::always; // who tabs on from "Sí" and presses Enter means "No"
        if (dialog_.entry && kind_ == rich_text)
            set_editor_text(entry_field, *dialog_.entry);
        else if (dialog_.entry)
            set_child_text(entry_field, *dialog_.entry);
        send_to_child(icon, message::set_icon, 0, 0, std::string{kinds[kind_].icon});
        if (kind_ == error)
            set_caption_note();
        if (auto* field = get_child_interface<CvenE>(entry_field); field && option('s'))
            field->box().select_all();
        this_desktop().presenter().beep();
        return run_modal();
    }

    int handle_event(EventMessage& event) override
    {
        if (event.message != message::value)
            return pass_on;
        if (event.id >= first_button && event.id < help_button)
            return answer_with(event.id - first_button);
        if (event.id == entry_field && dialog_.entry)
            *dialog_.entry = event.text();
        else if (event.id == help_button)
            show_help(dialog_.help_topic);
        return pass_on;
    }

private:
    int option(char letter) const { return OptionReader{letters, dialog_.options}(letter); }

    std::string layout() const
    {
        const int font = option('l');
        std::string lines;
        if (!option('x')) {
            lines += kind_ != plain ? "1 100:SI\n" : "";
            if (!dialog_.upper_text.empty())
                lines += text_printf("1 200:Sl%dj,%s,,:m\n", option('c'), quote_caption(dialog_.upper_text));
            lines += text_line(font);
        }
        if (dialog_.entry)
            lines += !option('m')
                         ? text_printf("1 300:El%dk%d%s,,,:m\n", font, option('k'), dialog_.entry_options)
                     : kind_ == rich_text ? "1 300:VRTF,,:::60x,:m::8y\n"
                                          : text_printf("1 300:EMl%dk%da%d%s,,:::90x,:m::14y\n", font,
                                                        option('k'), option('a'), dialog_.entry_options);
        lines += "1 SH,,,:m\n1,Tl0,,,:m";
        for (int button = first_button; button < help_button; ++button)
            if (const std::string& text = dialog_.buttons[button - first_button]; !text.empty())
                lines += text_printf(" %d:%s", button,
                                     text.starts_with('#') ? text.substr(1)
                                                           : "B," + quote_caption(text) + ":'¡<0BAR2'");
        return lines + (dialog_.help_topic.empty() ? "" : " 1004:PA");
    }

    // A text that would push the buttons off the screen scrolls, and one that is wider than that is broken.
    std::string text_line(int font) const
    {
        const int highest = screen_height() * 2 / 3;
        std::string text = dialog_.text;
        Size size = text_block_size_font(drawing::interface_font(font), text);
        for (int longest = 100; size.width > screen_width() * 9 / 10 && longest > 0; longest -= 10) {
            text = with_long_lines_broken(dialog_.text, longest);
            size = text_block_size_font(drawing::interface_font(font), text);
        }
        if (size.height <= highest)
            return text_printf("1 201:Sl%dj,%s,,:m\n", font, quote_caption(text));
        return text_printf("1 201:EMa0l%d,%s,%d,%d:m\n", font, quote_caption(text),
                           std::min(size.width + 8, screen_width() * 2 / 3), highest);
    }

    MessageDialog dialog_;
    int kind_;
};

int ask(WindowRef owner, std::string_view options, std::string_view title, std::string_view text,
        Buttons buttons = {}, std::string_view help_topic = {}, std::string* entry = nullptr)
{
    return message_dialog({owner,
                           std::string{options},
                           std::string{title},
                           {},
                           std::string{text},
                           std::move(buttons),
                           std::string{help_topic},
                           entry});
}

bool is_failed_statement(std::string_view text)
{
    auto holds = [&](std::string_view word) {
        return str_find(text, word, CompareMode::ignore_case) != text.npos;
    };
    return character_count(text) > 50 && holds("select") && holds("from ");
}

} // namespace

const OptionLetters message_letters{letters};

void keep_on_top(Cven& form)
{
    window::Frame frame = form.window().frame();
    frame.topmost = true;
    form.window().set_frame(frame);
}

Window* owner_window(WindowRef window)
{
    Window* found = window ? &window->top() : this_desktop().active();
    // None is active while the user is in another program, or when a chooser has just closed.
    if (const std::vector<Cven*> forms = open_forms(); !found && !forms.empty())
        found = &forms.back()->window();
    while (found && !is_application_window(found) && found->owner())
        found = found->owner();
    return found;
}

int message_dialog(const MessageDialog& dialog)
{
    return Cdia{dialog}.run();
}

int ask_question(WindowRef owner, std::string_view title, std::string_view text, Buttons buttons,
                 std::string_view help_topic)
{
    return ask(owner, "?", title, text, std::move(buttons), help_topic);
}

int show_information(WindowRef owner, std::string_view title, std::string_view text, Buttons buttons,
                     std::string_view help_topic)
{
    return ask(owner, "I", title, text, std::move(buttons), help_topic);
}

int show_warning(WindowRef owner, std::string_view title, std::string_view text, Buttons buttons)
{
    return ask(owner, "!", title, text, std::move(buttons));
}

int ask_text(WindowRef owner, std::string_view title, std::string_view text, std::string& entry,
             Buttons buttons, std::string_view help_topic)
{
    return ask(owner, "?s", title, text, std::move(buttons), help_topic, &entry);
}

int ask_text_plain(WindowRef owner, std::string_view title, std::string_view text, std::string& entry,
                   Buttons buttons, std::string_view help_topic)
{
    return ask(owner, "?", title, text, std::move(buttons), help_topic, &entry);
}

int ask_multiline_text(std::string_view title, std::string& entry)
{
    return ask({}, "?m", title, {}, {}, {}, &entry);
}

int show_long_text(WindowRef owner, std::string_view title, std::string_view text, std::string_view long_text)
{
    std::string entry{long_text};
    return ask(owner, "?ma0", title, text, {"#PC"}, {}, &entry);
}

int edit_text_dialog(std::string_view title, bool editable, std::string& text, std::string_view field_options)
{
    return message_dialog({.options = editable ? "Exm" : "Exma0",
                           .title = std::string{title},
                           .entry = &text,
                           .entry_options = std::string{field_options}});
}

int edit_rich_text_dialog(std::string_view title, bool editable, std::string& rtf)
{
    return ask({}, editable ? "Rxm" : "Rxma0", title, {}, {}, {}, &rtf);
}

int show_error(WindowRef owner, std::string_view text)
{
    const std::string message = with_long_lines_broken(text);
    const std::string& program = library_environment().program_name;
    const Cerror earlier = last_error(); // a dialog that is refused must not take its place
    if (is_failed_statement(message))
        show_long_text(owner, text_printf("%s %s - %s", program, process_caption_note(), translate("ERROR")),
                       translate("Error SQL"), message);
    else
        message_dialog(
            {owner, "i4", program_title(translate("ERROR")), translate("ERROR"), message, {"#PC"}});
    last_error() = earlier;
    return -1;
}

int show_last_error(WindowRef owner)
{
    return show_error(owner, last_error().message);
}

} // namespace forms
