/*
 * Drives the cube window as a user would, with scripted clicks, drags and menu choices, and checks
 * what it then shows. The fixture registers the controls and opens a dashboard; the tests then
 * compare sketches of the view, follow the chart that hangs on it, and save and reopen cube files.
 * Saved files and views go into a temporary folder.
 */
#include "cube/dashboard.hpp"

#include "chart/chart_window.hpp"
#include "cube/cube_control.hpp"
#include "cube/sales.hpp"
#include "forms/form_fixture.hpp"
#include "temporary_folder.hpp"

namespace cube {
namespace {

using forms::open_forms;

struct Dashboard : forms::FormTest {
    TemporaryFolder folder;

    Dashboard() { register_controls(forms::upper_rooms()); }

    // Returns the control inside the form opened last, which is valid only while that form stays
    // open. The definition is taken by value because the script file is set on it. EXPECT is used
    // because ASSERT cannot return from a function with a result.
    static CvenCUBO& opened(Ccubo definition = sales())
    {
        definition.script_file = "ventas.xjs";
        EXPECT_EQ(open_cube_dashboard(definition), 0);
        return *open_forms().back()->get_child_interface<CvenCUBO>(dashboard_cube);
    }
};

TEST_F(Dashboard, IsRearrangedWithTheMouseAndKeepsItsViews)
{
    CvenCUBO& cube = opened();
    // The click and the drag take their places from the control's own layout, so they follow its
    // current size.
    const int row = cube.bar_area(vertical).bottom + 45;
    play(core::text_printf("click 700 10 %d", row));
    EXPECT_EQ(cube.site.view().rows().lines.size(), 5u);

    const Point from = cube.label_area(0).centre(), to = cube.bar_area(horizontal).centre();
    play(core::text_printf("drag 700 %d %d %d %d", from.x, from.y, to.x, to.y));
    EXPECT_EQ(cube.site.pivot().placements[horizontal].dimensions, (std::vector{2, 0}));
    const std::string arranged = sketch(cube.site);
    play("click 1015\nchoose " + folder / "otro@mía" + "\nclick 1008");
    // The view must differ before the saved one is read, or the equality below would prove
    // nothing.
    EXPECT_NE(sketch(cube.site), arranged);
    play("click 1016\nmenu Busca configuración...\nchoose " + folder / "ventas@mía.cnfcube");
    EXPECT_EQ(sketch(cube.site), arranged);

    play("click 1018\nclick 101\nclick 1000");
    EXPECT_TRUE(cube.site.pivot().totals_off);
}

TEST_F(Dashboard, ItsChartFollowsTheViewAndEndsWithIt)
{
    open("1 10:B,'Otra'");
    Ccubo definition = sales();
    // Without totals the chart has only the two regions as categories, as checked below.
    definition.totals_off = true;
    CvenCUBO& cube = opened(definition);
    EXPECT_FALSE(form.window().is_enabled());
    play("click 1014");
    const auto& chart = dynamic_cast<chart::Cchart&>(*open_forms().back());
    EXPECT_EQ(chart.data.categories, (std::vector<std::string>{"Norte", "Sur"}));
    EXPECT_EQ(chart.data.series.at(0).values, (std::vector{1.5, 0.0}));
    EXPECT_EQ(chart.data.series.at(1).values, (std::vector{30.0, 4.0}));
    cube.site.transpose();
    // The same chart object has changed with the view: the regions have moved from categories to
    // series.
    EXPECT_EQ(chart.data.series.at(0).name, "Norte");

    // Closing the cube takes the chart along, so the chart reference must not be used from here
    // on. Only the first form is left, and it is enabled again.
    cube.get_window()->close();
    EXPECT_EQ(open_forms().size(), 1u);
    EXPECT_TRUE(form.window().is_enabled());
}

TEST_F(Dashboard, SavesAFileOnlyOfACubeThatWasFilled)
{
    // With a file name the cube is saved and no window is opened.
    ASSERT_EQ(open_cube_dashboard(sales(), folder / "a.cube"), 0);
    EXPECT_TRUE(open_forms().empty());
    const std::string saved = folder.read("a.cube");

    Ccubo wrong = sales();
    wrong.names[0] = "otra";
    EXPECT_EQ(open_cube_dashboard(wrong, folder / "a.cube"), -1);
    // A cube that cannot be filled must leave the earlier file as it was.
    EXPECT_EQ(folder.read("a.cube"), saved);

    // This view file lies beside the cube file and shares its name before the @. The rows follow
    // the years as numbers, since 999 would come after 2025 as text.
    folder.write("a@mía.cnfcube", "~D|año|||0");
    Ccubo from_file;
    from_file.cube_file = folder / "a.cube";
    EXPECT_EQ(sketch(opened(from_file).site), "año|importe|\n999|1,50|\n2025|26,00|\nTotal|27,50|\n");
}

} // namespace
} // namespace cube
