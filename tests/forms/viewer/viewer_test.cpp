#include "forms/viewer/viewer.hpp"

#include "canvas/pictures.hpp"
#include "core/temporarily.hpp"
#include "forms/form_fixture.hpp"
#include "forms/upper_rooms.hpp"

namespace forms {
namespace {

struct Viewer : FormTest {
    DrawingView& open_view(std::string_view code)
    {
        open("1 10:" + std::string{code}, {208, 208});
        DrawingView& view = *form.get_child_interface<DrawingView>(10);
        view.set_extents({0, 1000, 1000, 0}, DrawingView::RealSize::offered, DrawingView::Start::whole);
        return view;
    }
};

TEST_F(Viewer, ThePaperOfWholeNumbersHasAnInnerBorder)
{
    DrawingView& view = open_view("GL");
    EXPECT_EQ(view.full_extents(), (WorldRect{-20, 1020, 1020, -20}));
    EXPECT_EQ(view.device_rect(), (Rect{4, 4, 204, 204}));
    EXPECT_EQ(view.to_device_point({0, 0}), (Point{8, 200}));
    view.set_grid(1, 1); // finer than a pixel
    EXPECT_EQ(picture().colour_at(100, 100), canvas::white);
    EXPECT_EQ(picture().colour_at(2, 100), canvas::rgb(128, 128, 128));
    EXPECT_EQ(open_view("GD").to_device_point({0, 0}), (Point{4, 204}));
}

TEST_F(Viewer, ZoomsScrollsAndComesBack)
{
    DrawingView& view = open_view("GDh0v0");
    const WorldRect all = view.view_rect();
    play("drag 10 50 50 59 100");
    EXPECT_EQ(view.view_rect(), all);
    play("drag 10 84 104 -20 0"); // leaves to the left
    EXPECT_EQ(view.view_rect(), (WorldRect{-20, 1020, 500, 500}));
    play("key down\nkey left");
    EXPECT_EQ(view.view_rect(), (WorldRect{-20, 955, 500, 435}));
    play("key add\nkey p\nright-click 10");
    EXPECT_EQ(view.view_rect(), all);
    play("key r");
    EXPECT_EQ(view.view_rect(), (WorldRect{396, 604, 604, 396}));
}

TEST_F(Viewer, ABareSurfaceShowsItsFocus)
{
    open("1 10:GS 11:E", {208, 208});
    form.get_child_hwnd(11)->set_focus();
    const Colour corner = picture().colour_at(0, 0);
    play("click 10");
    EXPECT_NE(picture().colour_at(0, 0), corner);
    form.get_child_hwnd(11)->set_focus();
    EXPECT_EQ(picture().colour_at(0, 0), corner);
}

TEST_F(Viewer, PrintsWhatItsFormDraws)
{
    DrawingView& view = open_view("GD");
    form.handler = [&](EventMessage& event) {
        if (event.message == message::value)
            view.dc().fill(view.to_device_rect({0, 1000, 500, 500}), canvas::rgb(255, 0, 0));
        return pass_on;
    };
    Cdibdc page;
    core::Temporarily<decltype(UpperRooms::print_page)> printer{upper_rooms().print_page, [&](auto draw) {
                                                                    return draw(page, Rect{0, 0, 400, 800});
                                                                }};
    for (auto how : {DrawingView::Print::drawing, DrawingView::Print::dump}) {
        page.bitmap(400, 800);
        EXPECT_EQ(view.print(how), 0);
        EXPECT_EQ(page.picture().colour_at(100, 300), canvas::rgb(255, 0, 0));
        EXPECT_EQ(page.picture().colour_at(300, 500), canvas::white);
    }
    EXPECT_EQ(view.client_rect(), (Rect{0, 0, 208, 208}));
}

} // namespace
} // namespace forms
