#include "forms/dialogs/progress.hpp"

#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/user_interface.hpp"
#include "drawing/interface_style.hpp"
#include "drawing/text_measures.hpp"
#include "forms/controls/static.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/utilities.hpp"

namespace forms {

using core::text_printf;
using core::translate;

namespace {

enum Id { icon = 100, text_line = 300, interrupt = first_button };

constexpr int clock_timer = 139;
constexpr int clock_frames = 20;

class Cdiaint : public Cven {
public:
    bool waits = false;

    bool open(std::string_view title, std::string_view text, bool interruptible)
    {
        interruptible_ = interruptible;
        const std::string layout =
            text_printf("1 100:SI\n1 200:Sj1,%s\n1 300:Sj1,'...',,:m\n1 SH,,,:m:m\n1,Tl0 1000:B,%s:'¡=0BAR2'",
                        quote_caption(!text.empty()    ? text
                                      : !title.empty() ? title
                                                       : "Procesando"),
                        label(interruptible ? "Interrupción" : "No interrumpible"));
        if (create(owner_window(), "Pb1t-1", "diaint", layout, 8) != 0)
            return false;
        set_title(title);
        send_to_child(icon, message::set_icon, 0, 0, std::string{stock_icon::information});
        show();
        return true;
    }

    bool is_interrupted() const { return is_interrupted_ && interruptible_; }

    void show_text(std::string text)
    {
        if (waits)
            text = translate("Por favor, espere") + " " + std::string(dots_++ % 3 + 1, '.');
        if (text.empty())
            return;
        const int needed =
            std::min(screen_width(), text_block_size_font(drawing::interface_font(1), text).width +
                                         static_cast<int>(core::character_count(text)) + 4);
        if (const Window* line = get_child_hwnd(text_line); line && needed > line->rect().width())
            position_window(window().rect().grown((needed - line->rect().width()) / 2, 0));
        set_child_text(text_line, text);
    }

    int handle_event(EventMessage& event) override
    {
        if (event.message == message::system_command) {
            event.result = 0; // some desktops show a close box all the same
            return handled;
        }
        if (event.message != message::value || event.id != interrupt)
            return pass_on;
        if (ask_question(window(), translate("Confirmación"), translate("¿Desea interrumpir el proceso?"),
                         {"#PS", "#B*," + label("No") + ":'¡80BAR3'"}) == 0)
        {
            is_interrupted_ = true;
            core::error_text(translate("Proceso interrumpido"));
        }
        return handled;
    }

private:
    SavedAnswer saved_;
    bool interruptible_ = false;
    bool is_interrupted_ = false;
    unsigned dots_ = 0;
};

thread_local std::unique_ptr<Cdiaint> current;

} // namespace

bool open_progress(std::string_view title, std::string_view text, bool interruptible)
{
    if (current || core::no_window_mode())
        return false;
    auto form = std::make_unique<Cdiaint>();
    if (form->open(title, text, interruptible))
        current = std::move(form);
    return current != nullptr;
}

bool progress_set_text(std::string_view text)
{
    if (!current || !current->is_open())
        return current != nullptr;
    current->show_text(std::string{text});
    pump_messages();
    return current && current->is_interrupted();
}

int close_progress()
{
    const std::unique_ptr<Cdiaint> form = std::move(current);
    if (form)
        form->close();
    return form && form->is_interrupted();
}

void progress_wait_mode()
{
    if (current)
        current->waits = true;
}

WaitClock::~WaitClock()
{
    if (!window_ || !saved_text_)
        return;
    window_->kill_timer(clock_timer);
    window_->set_text(*saved_text_);
    pump_paint_messages();
}

void WaitClock::start()
{
    if (!window_)
        return;
    saved_text_ = saved_text_.value_or(window_->text());
    window_->set_timer(clock_timer, 100, [this] { tick(); });
    frame_ = -1;
    tick();
}

void WaitClock::tick()
{
    frame_ = (frame_ + 1) % clock_frames;
    window_set_text(window_, std::string{'!', static_cast<char>('0' + frame_)} + "0RELOJES16");
    pump_paint_messages();
}

} // namespace forms
