#pragma once

#include "cube/site.hpp"
#include "cube/table_drawing.hpp"
#include "forms/requests.hpp"
#include "forms/upper_rooms.hpp"

namespace cube {

// Type code CUBO: a cube under three bars with its dimensions, which the user drags from one to another. A
// click on one that stands outside chooses its member, and one on a member opens or closes that. The
// definition comes as the record (a Ccubo*) of `message::application`.
class CvenCUBO : public forms::Cveni {
public:
    CubeSite site;

    CvenCUBO(forms::Cvencon& parent, int id, std::string_view options, std::string_view caption);

    [[nodiscard]] int reload(Ccubo definition); // behind the wait form, when it is in view
    const Ccubo& definition() const { return definition_; }

    // Where a dimension's label and a bar are.
    Rect label_area(int dimension) const;
    Rect bar_area(Orientation orientation) const;

    void measure() override;

protected:
    int handle_message(forms::EventMessage& event) override;

private:
    std::string label_text(int dimension) const;
    Rect table_area() const;
    Point first_shown() const;
    void lay_out();
    void paint();
    void press(Point point);
    std::optional<Point> cell_at(Point point) const;
    void point_at(Point point);
    void hide_whole_text();
    void drag(int dimension, Point from);
    void choose_member(int dimension);
    void scroll_by(forms::Axis axis, const forms::EventMessage& event);
    bool take_key(int key);
    void show_menu(Point point);

    Ccubo definition_;
    std::optional<TableDrawing> drawing_;
    std::optional<Orientation> drop_bar_; // under a dimension that is dragged
    std::optional<Point> whole_text_of_;  // the cell whose hint is shown
};

void register_controls(forms::UpperRooms& rooms); // this one and the chart

} // namespace cube
