/*
 * Shows the pages of a bundle one at a time in a modal form. The whole file is read and unpacked
 * before the form opens, and go_to then loads one page into page_, from which later paint requests
 * draw. The buttons and the view report through handle_event.
 */
#include "print/bundle_viewer.hpp"

#include "core/files/file.hpp"
#include "core/text/text_printf.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/viewer/view.hpp"
#include "print/bundle.hpp"

namespace print {

using namespace forms;

namespace {

enum : int { view_id = 200, next_page = 1000, previous_page, close_button };

class BundleViewer : public Cven {
public:
    int run(std::string_view path)
    {
        std::string bytes;
        if (core::file_read(path, bytes) != 0 || read_bundle(bytes, pages_) != 0 ||
            create({}, "Pm0", "visor", "1  200:GLb3,,:::640,:::600\n1,Tl0,,:m:m,:m:m 1000:PSIG PANT PC") != 0)
            return show_last_error();
        show();
        go_to(0);
        run_modal();
        return 0;
    }

    int handle_event(EventMessage& event) override
    {
        if (event.message != message::value)
            return pass_on;
        if (event.id == close_button)
            return answer_with(0);
        // Both buttons only ask for a neighbour of shown_; go_to ignores an index outside the
        // bundle. The view's own message draws the current page, or nothing while page_ is empty.
        if (event.id == next_page || event.id == previous_page)
            go_to(event.id == next_page ? shown_ + 1 : shown_ - 1);
        else if (event.id == view_id && view().dc().canvas() && !page_.empty())
            page_.play(*view().dc().canvas(),
                       view().to_device_rect(drawing::world_rect_of(page_.bounds())).normalised());
        return handled;
    }

private:
    DrawingView& view() { return *get_child_interface<DrawingView>(view_id); }

    void go_to(int index)
    {
        const int count = static_cast<int>(pages_.size());
        if (index < 0 || index >= count)
            return;
        shown_ = index;
        // The result is kept until the title, the buttons and the view are up to date, so a
        // damaged page is reported but the user can still move on to the others.
        const int result = take_page(pages_[index]);
        set_title(core::text_printf("%s %d / %d", core::translate("Página"), index + 1, count));
        // On the first of three pages index is 0: next is enabled because 1 < 3, and previous is
        // not.
        enable_child(next_page, index + 1 < count);
        enable_child(previous_page, index > 0);
        find_by_id(view_id)->invalidate();
        if (result != 0)
            show_last_error(window());
    }

    // Played once for nothing, since damage that is met while painting can be told to nobody.
    int take_page(const std::string& bytes)
    {
        if (page_.from_bits(bytes) != 0)
            return -1;
        view().set_extents(drawing::world_rect_of(page_.bounds()), DrawingView::RealSize::none,
                           DrawingView::Start::whole);
        // The blind canvas takes the drawing without showing it, so an error reaches go_to, which
        // can open a message.
        return page_.play(*canvas::blind_canvas(canvas::screen_device), page_.bounds());
    }

    std::vector<std::string> pages_;
    drawing::Cdibemf page_;
    int shown_ = 0;
};

} // namespace

int show_bundle(std::string_view path)
{
    return BundleViewer{}.run(path);
}

} // namespace print
