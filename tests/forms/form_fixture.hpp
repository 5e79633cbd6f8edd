#pragma once

#include "canvas/images/image_file.hpp"
#include "core/settings/state.hpp"
#include "core/user_interface.hpp"
#include "forms/form.hpp"
#include "window/headless_presenter.hpp"

#include <gtest/gtest.h>

namespace forms {

// A form that writes down what its controls report.
struct RecordingForm : Cven {
    std::string reports; // "12=abc 13=1 14? ": values, and a lookup request
    std::function<int(EventMessage&)> handler = [](EventMessage&) { return pass_on; };

    int handle_event(EventMessage& event) override
    {
        const std::string value = event.has_text() ? std::string{event.text()} : std::to_string(event.lparam);
        if (event.message == message::value)
            reports += std::to_string(event.id) + "=" + value + " ";
        if (event.message == message::lookup_request)
            reports += std::to_string(event.id) + "? ";
        return handler(event);
    }
};

// A desktop with an empty state store, driven by the steps of window/headless_presenter.hpp:
//
//     open("1 10:B,'Sí'");
//     EXPECT_EQ(play("click 10"), "10=0 ");
//
// A modal dialog takes the steps that `script` and `then` have laid out before it is called.
class FormTest : public testing::Test {
protected:
    window::HeadlessPresenter presenter;
    RecordingForm form;

    FormTest()
    {
        core::state_store().keep_in_memory();
        core::set_no_window_mode(false);
        this_desktop().set_presenter(&presenter);
        this_desktop().answer = 0;
    }
    ~FormTest() override
    {
        EXPECT_EQ(presenter.take_failure(), "");
        this_desktop().close_all();
        this_desktop().forget_quit();
        this_desktop().set_presenter(nullptr);
    }

    // In place of the one before; with its natural size when none is given.
    void open(std::string_view layout, Size size = {300, 200}, std::string_view options = "Om0s2",
              int unit = 0)
    {
        form.create({}, options, "test", layout, unit);
        form.show(false);
        if (size != Size{})
            form.window().move(Rect::at({100, 100}, size));
        form.show();
        form.reports.clear();
    }

    void script(std::string_view steps)
    {
        this_desktop().forget_quit();
        presenter.add_steps(steps);
    }
    void then(std::function<void()> step) { presenter.add_step(std::move(step)); }

    // Runs to the script's end, and answers what was reported since the last time.
    std::string play(std::string_view steps = {})
    {
        script(steps);
        this_desktop().run_until([] { return false; });
        this_desktop().forget_quit();
        EXPECT_EQ(presenter.take_failure(), "");
        return std::exchange(form.reports, {});
    }

    template <typename Control = Cveni>
    Control& control(int id)
    {
        auto* found = dynamic_cast<Control*>(form.find_by_id(id));
        return found ? *found : throw std::out_of_range{"no such control: " + std::to_string(id)};
    }
    Rect place_of(int id)
    {
        const Cveni& found = control(id);
        return Rect::at({found.x, found.y}, {found.w, found.h});
    }
    static int focused_id() { return this_desktop().focus() ? this_desktop().focus()->id() : 0; }

    // Of the topmost window.
    static canvas::Bitmap picture()
    {
        this_desktop().pump_paint();
        return this_desktop().topmost() ? this_desktop().topmost()->picture() : canvas::Bitmap{};
    }
    static void save_picture(std::string_view path) { EXPECT_EQ(canvas::save_image(picture(), path), 0); }
};

} // namespace forms
