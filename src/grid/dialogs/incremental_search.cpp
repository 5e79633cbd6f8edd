#include "grid/dialogs/incremental_search.hpp"

#include "core/system/help.hpp"
#include "core/translation/translation.hpp"
#include "grid/dialogs/small_form.hpp"
#include "grid/list/grid_cells.hpp"
#include "grid/rules/search.hpp"

namespace grid {

namespace {

class Cbuscaincremental : public SmallForm {
public:
    Cbuscaincremental(CvenVCAM& grid, Position position)
        : grid_(grid)
        , position_(position)
    {
    }
    void run();

private:
    enum : int { text_field = 100, next_button = first_button, close_button, help_button };

    void control_used(int id) override;
    void search(ViewRow from);

    CvenVCAM& grid_;
    Position position_;
};

void Cbuscaincremental::run()
{
    std::string layout = core::text_printf("1,TH,,,:0 Sl2,%s\n"
                                           "1,TH,,,:2m:m 100:El4v1,,:::25x4\n"
                                           "1,THl0,,,:0 1000:B,%s:'¡50BAR1' PC PA\n",
                                           forms::quote_caption(core::translate("Cadena de búsqueda", " :")),
                                           label("Siguiente"));
    if (open(grid_.window(), "Pm4s1b3", "buscaincremental", "Búsqueda incremental", layout))
        run_modal();
}

void Cbuscaincremental::control_used(int id)
{
    if (id == text_field)
        search(ViewRow{0});
    else if (id == next_button)
        search(grid_.current_row() + 1);
    else if (id == close_button)
        answer_with(0);
    else if (id == help_button)
        core::show_help("taliro/Listas.htm#BIncre");
}

void Cbuscaincremental::search(ViewRow from)
{
    window::Cwait_cursor waiting;
    GridCells cells{grid_};
    std::string text = get_child_text(text_field);
    std::optional<ViewRow> row =
        text.empty() ? ViewRow{0} : find_beginning(cells, cells.column(position_), text, from);
    if (row && cells.has(*row))
        grid_.move_to(*row);
}

} // namespace

void search_incrementally(CvenVCAM& grid, Position position)
{
    Cbuscaincremental{grid, position}.run();
}

} // namespace grid
