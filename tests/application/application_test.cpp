#include "application/application.hpp"

#include "core/settings/state.hpp"
#include "core/system/library_environment.hpp"
#include "drawing/interface_style.hpp"
#include "window/headless_presenter.hpp"

#include <gtest/gtest.h>

TEST(Application, FollowsTheColoursThatTheUserChooses)
{
    core::state_store().keep_in_memory();
    core::state_store().set("estado_color0", "1:2:3");
    window::HeadlessPresenter presenter;
    application::start_application(presenter);
    EXPECT_EQ(drawing::interface_colour(0), canvas::rgb(1, 2, 3));

    core::state_store().set("estado_color0", "");
    core::ui_settings_init();
    EXPECT_EQ(drawing::interface_colour(0), canvas::rgb(128, 0, 128));
    application::end_application();
}
