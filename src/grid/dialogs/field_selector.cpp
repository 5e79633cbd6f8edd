/*
 * Lets the user choose the columns of a list in a modal form with a check box for each column on
 * offer. The form is written as layout text, with numbered pages when there are more than 24
 * columns, and a box's id is computed from its column's position, so that `control_used` can
 * compute the position back. Changes go straight to the header, which is the only state: after
 * each control used its layout is written and the boxes are ticked from it again.
 */
#include "grid/dialogs/field_selector.hpp"

#include "core/system/help.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "drawing/interface_style.hpp"
#include "grid/dialogs/small_form.hpp"
#include "grid/header/header_list.hpp"

#include <algorithm>

namespace grid {

namespace {

using core::text_printf;

constexpr int boxes_on_a_page = 24;
constexpr int first_box_id = 2000;
constexpr int ids_of_a_box = 10;

// From 991 on, but never that of a button.
int page_id(int page)
{
    // Pages 0 to 8 get 991 to 999 and page 9 goes on at 1109, which leaves 1000 to 1108 to the
    // buttons.
    constexpr int first = 991, below_the_buttons = 9, behind_them = 1100;
    return page + (page < below_the_buttons ? first : behind_them);
}

int box_id(Position position)
{
    // Position 3 gives 2030, and 2030 to 2039 all lead back to it in `control_used`.
    return first_box_id + ids_of_a_box * position.value;
}

class Cselectorcampos : public SmallForm {
public:
    explicit Cselectorcampos(CvenH& header)
        : header_(header)
    {
    }
    void run();

private:
    // The numbers 1008 and 1009 are also written in the text of `layout` and must agree with it.
    enum : int { close_button = first_button, help_button, defaults_button = 1008, all_button };

    const Headings& headings() const { return header_.headings(); }
    // 24 columns make 1 page and 25 make 2; an empty list still has 1, as -1 / 24 is 0.
    int pages() const { return (headings().count() - 1) / boxes_on_a_page + 1; }
    std::string layout() const;
    std::string notebook() const;
    std::string box_line(Position position) const;
    void control_used(int id) override;
    void tick_shown_columns();
    void show_columns(bool hidden_ones_too);

    CvenH& header_;
};

void Cselectorcampos::run()
{
    if (!open(header_.window(), "Pb4", "selectorcampos", "Selector de campos", layout()))
        return;
    tick_shown_columns();
    run_modal();
}

void Cselectorcampos::tick_shown_columns()
{
    for (Position each : headings().positions())
        set_child_check(box_id(each), headings()[each].is_shown());
}

std::string Cselectorcampos::layout() const
{
    std::string text = text_printf("1,TH,,,:0 Sl2j1,%s\n1,TH,,,:2m:m Sl1,%s\n", label("Selector de campos"),
                                   label("Marque los campos\nque se mostrarán:"));
    if (pages() > 1)
        text += notebook();
    // Stays blank unless a column on offer is expandable; its line is in the layout either way.
    std::string footnote(80, ' ');
    for (Position position : headings().positions()) {
        if (!headings()[position].is_offered())
            continue;
        text += box_line(position);
        if (headings()[position].expandable) {
            footnote = core::translate(
                "(*) Campos que permiten ampliarse\n(Botón derecho ó <Control>+<F9> sobre campo de edición)");
        }
    }
    for (int page = 0; pages() > 1 && page < pages(); ++page)
        text += text_printf("%d TV\n", page_id(page));
    return text + text_printf("1,THl0,,,:m Sl0c2,%s\n"
                              "1,THl0,,,:m 1009:Bl0,%s\n"
                              "1,THl0,,,:0 1008:Bl0,%s\n"
                              "1,THl0,,,:2:0 1000:PC PA\n",
                              forms::quote_caption(footnote), label("Mostrar todos"),
                              label("Campos por defecto"));
}

std::string Cselectorcampos::notebook() const
{
    // The width grows with the number of pages: 3 pages with groups take 390. The height allows at
    // least 16 for each of the 24 boxes, so a line height of 10 gives 384 + 146 = 530.
    int width = (header_.groups() ? 130 : 90) * pages();
    int height = boxes_on_a_page * std::max(drawing::interface_font(1).line_height() + 4, 16) + 146;
    std::string text = text_printf("1 900:TNl0t0r1,,:m:m:%d,%d\n", width, height);
    for (int page = 0; page < pages(); ++page)
        text += text_printf("900 %d:TVmc1,'%d'\n", page_id(page), page + 1);
    return text;
}

std::string Cselectorcampos::box_line(Position position) const
{
    const HeaderColumn& column = headings()[position];
    std::string caption = core::str_collapse_blanks(column.caption);
    if (pages() > 1) {
        if (std::string group = header_.group_of(position); !group.empty())
            caption = group + " | " + caption;
        // With Control held while the form opens, captions also show the column's position,
        // counted from 1.
        if (forms::control_held())
            caption = text_printf(" [%d] %s", position.value + 1, caption);
    }
    // The page follows from the position, not from the boxes written so far, so columns that are
    // not on offer leave their page with fewer boxes.
    return text_printf("%d,TH,,,:2 %d:BCb0l1e1%s,%s Sc2l2,'%s',:m S\n",
                       pages() > 1 ? page_id(position.value / boxes_on_a_page) : forms::content_id,
                       box_id(position), column.is_shown() ? "c1" : "", forms::quote_caption(caption),
                       column.expandable ? "(*)" : "");
}

void Cselectorcampos::control_used(int id)
{
    // Means something only for ids from `first_box_id` on, which the last branch tests before
    // using it.
    Position position{(id - first_box_id) / ids_of_a_box};
    if (id == close_button) {
        answer_with(0);
    } else if (id == help_button) {
        core::show_help("taliro/Listas.htm#SelCmps");
    } else if (id == defaults_button || id == all_button) {
        show_columns(id == all_button);
    } else if (id >= first_box_id && headings().has(position)) {
        // The new state is the opposite of what the heading says, not what the box shows; the
        // ticking below then brings the box into line.
        header_.show_column(position, !headings()[position].is_shown());
    }
    // Reached after each branch, closing and help included.
    header_.write_layout();
    tick_shown_columns();
}

void Cselectorcampos::show_columns(bool hidden_ones_too)
{
    for (Position position : headings().positions()) {
        // The condition serves as the width: 1 for a column to show, 0 for one to hide. The
        // weighted widths are taken once, after all columns have theirs.
        if (headings()[position].is_offered())
            header_.set_width(position, hidden_ones_too || !headings()[position].initially_hidden);
    }
    header_.take_weighted_widths();
}

} // namespace

void open_field_selector(CvenH& header)
{
    Cselectorcampos{header}.run();
}

} // namespace grid
