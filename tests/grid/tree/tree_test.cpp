#include "grid/tree/tree.hpp"

#include "core/text/text_printf.hpp"
#include "forms/upper_rooms.hpp"
#include "grid/controls.hpp"
#include "grid/sheet/sheet_cells.hpp"
#include "grid/tree/node_text.hpp"

#include "forms/form_fixture.hpp"
#include "grid/interruptions.hpp"

#include <random>
#include <set>

namespace grid {

namespace {

using core::text_printf;

// A tree 100 with the top nodes 1 and 2. A node below 100 has children: those of 1 are 11, 12...
class TreeTest : public forms::FormTest {
protected:
    int children = 2;
    std::string told; // "1:-2 ": the node or row, and the code or field
    std::function<void()> on_expand = [] {};

    TreeTest()
    {
        register_controls(forms::upper_rooms());
        form.handler = [this](EventMessage& event) { return answer(event); };
    }
    ~TreeTest() override { form.close(); }

    void open_tree(std::string_view options, std::string_view columns = "'Obra',30")
    {
        open(text_printf("1 100:A%s\n100 %s", options, columns), {400, 240});
        tree().set_top_nodes({{1, 1}, {2, 1}});
    }
    Carbol& tree() { return control<Carbol>(100); }
    std::string shown()
    {
        std::string text;
        for (const forms::TreeNode& node : tree().nodes())
            text += text_printf("%d%s ", node.id, node.highlighted ? "*" : "");
        return text;
    }
    std::string at(int x, int line, std::string_view verb = "click")
    {
        return text_printf("%s 100 %d %d\n", verb, x, line * tree().row_height() + 6);
    }
    // For the eyes of whoever sets GRID_PICTURES to a folder.
    static void keep_picture(const std::string& name)
    {
        if (const char* folder = std::getenv("GRID_PICTURES"))
            save_picture(folder + ("/" + name) + ".png");
    }
    std::string reported(std::string_view steps)
    {
        play(steps);
        return std::exchange(told, {});
    }

private:
    int answer(EventMessage& event)
    {
        if (auto* cell = event.record<forms::CellRequest>()) {
            cell->value = cell->field == 101 ? core::Cvar{text_printf("'Capítulo %d',¡30BAR1", cell->row)}
                                             : core::Cvar{cell->row * 10};
        } else if (auto* question = event.record<FilesQuestion>()) {
            question->offers_files = true;
        } else if (auto* report = event.record<forms::CellReport>()) {
            if (report->field != -3 && report->field != -4)
                told += text_printf("%d:%d%s ", report->row, report->field, report->text);
        } else if (auto* request = event.record<forms::TreeRequest>()) {
            request->result = request->node < 100;
            for (int child = 1; child <= children; ++child)
                request->children.push_back({request->node * 10 + child, request->level + 1});
            if (request->code != tree_request::has_children)
                told += text_printf("%d:%d ", request->node, request->code);
            if (request->code == tree_request::expand)
                on_expand();
        } else if (event.message == sheet_message::row_drag_started) {
            told += text_printf("drag of %d ", event.wparam);
        } else {
            return pass_on;
        }
        return handled;
    }
};

TEST_F(TreeTest, ExpandersInsertChildrenAndRemoveAllDescendants)
{
    open_tree("a1");
    EXPECT_EQ(reported(at(10, 0) + at(26, 1) + at(42, 2)), "1:-2 11:-2 ");
    EXPECT_EQ(shown(), "1 11 111* 112 12 2 ");
    EXPECT_EQ(tree().count(), 6);
    EXPECT_EQ(reported(at(10, 0)), "1:-6 1:-4 ");
    EXPECT_EQ(shown(), "1* 2 ");
    EXPECT_EQ(reported(at(10, 5) + "wait 1000"), "") << "there is no node below the last";
}

TEST_F(TreeTest, SelectsOnceTheUserHasStopped)
{
    open_tree("");
    EXPECT_EQ(reported(at(80, 1) + "wait 90"), "");
    EXPECT_EQ(reported("wait 1000"), "2:-4 ");
    EXPECT_EQ(reported("key up\nwait 300\nkey down\nwait 300\nkey home\nwait 300"), "");
    EXPECT_EQ(reported("wait 1000"), "1:-4 ");
    EXPECT_EQ(*tree().selected_rows(), std::vector{0});
    EXPECT_EQ(reported(at(80, 1) + at(80, 1)), "2:-2 1:-1 ");
}

TEST_F(TreeTest, OptionZRefreshesChildrenAndLetsTheWindowRefuse)
{
    open_tree("z1");
    tree().toggle(0);
    tree().toggle(1);
    tree().select_node(2, Carbol::Children::refresh);
    EXPECT_TRUE(tree().selected_rows()->empty());
    children = 3;
    tree().select_node(0, Carbol::Children::refresh);
    EXPECT_EQ(shown(), "1* 11 12 13 2 ");
}

TEST_F(TreeTest, WithOptionDARowThatIsHeldAndMovedIsDragged)
{
    open_tree("d1");
    auto mouse = [&](int what, int x) {
        Point point = tree().window().to_screen(Point{x, tree().row_height() + 6});
        this_desktop().add_input({.message = what, .point = point});
    };
    mouse(message::left_down, 80);
    mouse(message::mouse_move, 85);
    EXPECT_EQ(reported("wait 250"), "");
    mouse(message::mouse_move, 90);
    EXPECT_EQ(reported("wait 10"), "drag of 100 ");
    EXPECT_EQ(*tree().selected_rows(), std::vector{1});
    mouse(message::left_up, 90);
    play();
}

TEST_F(TreeTest, FileCommandsNameTheClickedNodeOfAScrolledTree)
{
    children = 50;
    open_tree("");
    tree().toggle(0);
    told.clear();
    EXPECT_EQ(reported("wheel 100 -1\n" + at(80, 1, "rightclick") + "menu Mueve archivos"), "12:-11 ");
}

TEST_F(TreeTest, TheWindowMayEmptyOrCloseItWhileItAnswers)
{
    open_tree("");
    on_expand = [&] { tree().set_top_nodes({}); };
    play(at(10, 0));
    EXPECT_EQ(shown(), "");
    tree().set_top_nodes({{1, 1}});
    on_expand = [&] { form.close(); };
    tree().toggle(0);
}

TEST_F(TreeTest, FurtherColumnsAreSortedEditedResizedAndRemembered)
{
    constexpr std::string_view columns = "'Obra',-30 'Importe',12";
    open_tree("t1i1", columns);
    tree().toggle(0);
    tree().toggle(1);
    tree().enable(true);
    told.clear();
    int border = tree().columns().all[0].right();
    EXPECT_EQ(reported(at(border + 30, 0)), "102:-8ASC ");
    EXPECT_EQ(reported("key F2\ntype 7\nkey enter\ntype 8\nkey down\ntype 9\nkey escape"), "1:1027 2:1028 ");
    keep_picture("tree");

    int width = tree().columns().all[0].width;
    play(text_printf("drag 100 %d 5 %d 5", border, border - 40));
    ASSERT_EQ(tree().columns().all[0].width, width - 40);
    open_tree("t1i1", columns);
    EXPECT_EQ(tree().columns().all[0].width, width - 40);
}

TEST_F(TreeTest, ANodeIsEditedByItsIdAndOnlyItsWindowChangesTheRows)
{
    open_tree("");
    tree().enable(true);
    tree().window().set_focus();
    EXPECT_EQ(reported("key down\nkey F2\ntype Casa\nkey down\nkey escape\nkey delete\nkey delete"),
              "2:101'Casa',¡30BAR1 2:-5 2:-6 1:-6 ");
    EXPECT_EQ(tree().count(), 2);
}

TEST_F(TreeTest, AnEntryOutlastsTheRefreshThatFollowsAClick)
{
    open_tree("z1", "'Obra',30 'Importe',12");
    tree().enable(true);
    tree().toggle(0);
    told.clear();
    std::string click = at(tree().columns().all[0].right() + 30, 0);
    EXPECT_EQ(reported(click + click + "type 5\nwait 500\ntype 6\nkey enter"), "1:-4 0:10256 ");
}

TEST_F(TreeTest, OnlyTheCaptionOfANodeIsEditedAndFound)
{
    open_tree("");
    tree().enable(true);
    tree().window().set_focus();
    EXPECT_EQ(reported("key F2\nkey end\ntype  y 'fin'\nkey pageup"),
              R"(1:101'Capítulo 1 y \'fin\'',¡30BAR1 )");
    SheetCells cells{tree()};
    Column nodes = SheetCells::column_of(tree().columns().all[0]);
    EXPECT_EQ(cells.text(ViewRow{1}, nodes), "Capítulo 2");
    for (std::string_view cell : {"Casa", "'Casa',¡30BAR1", "Casa grande", "'a", ""})
        EXPECT_EQ(NodeText{cell}.with_caption(NodeText{cell}.caption), cell);
}

TEST_F(TreeTest, RandomStepsShowTheNodesThatAreOpen)
{
    std::mt19937 random{22};
    std::set<int> expanded;
    auto below = [&](int limit) { return static_cast<int>(random() % limit); };
    auto expected = [&](auto& self, int node) -> std::string {
        std::string text = text_printf("%d ", node);
        for (int child = 1; expanded.contains(node) && child <= children; ++child)
            text += self(self, node * 10 + child);
        return text;
    };
    open_tree("", "'Obra',30 'Importe',12");
    tree().enable(true);
    tree().window().set_focus();
    on_expand = [&] { below(3) == 0 ? show_message(form.window()) : void(); };
    for (int step = 0; step < 1000; ++step) {
        int row = below(tree().count()), kind = below(5);
        tree().select(row);
        forms::TreeNode node = tree().nodes()[row];
        int line = row - tree().first_row();
        if (kind == 0 && node.id < 100) {
            play("wait 1000\n" + at(16 * node.level - 6, line));
            std::erase_if(expanded, [&](int each) { return each / 10 == node.id; });
            if (expanded.erase(node.id) == 0)
                expanded.insert(node.id);
        } else if (kind == 1) {
            play(text_printf("wheel 100 %d\nkey down\nkey up\nwait 500", below(2) == 0 ? 1 : -1));
        } else if (kind == 2) {
            play("wait 1000\n" + at(80, line) + "wait 200");
        } else if (kind == 3) {
            play("key F2\ntype x\nwheel 100 1\nwheel 100 -1");
            leave_the_program(form.window());
            EXPECT_EQ(focused_id(), 101);
            play("key escape");
        } else {
            play("key insert\nkey escape");
        }
        std::string found;
        for (const forms::TreeNode& each : tree().nodes())
            found += text_printf("%d ", each.id);
        ASSERT_EQ(found, expected(expected, 1) + expected(expected, 2))
            << "step " << step << " of kind " << kind;
        ASSERT_EQ(focused_id(), 100) << "step " << step << " of kind " << kind;
    }
}

TEST_F(TreeTest, ItsMenuHidesColumnsAndShowsTotals)
{
    open_tree("", "'Obra',30 'Importe',12");
    script(at(80, 0, "rightclick") + "menu Calcular totales...");
    then([] {
        EXPECT_EQ(this_desktop().topmost()->text(), "Estadísticas de la tabla");
        keep_picture("tree_totals");
    });
    script("click 1000\n" + at(80, 0, "rightclick") + "menu Columnas...\nclick 200.3 5 24");
    then([] { keep_picture("tree_columns"); });
    play("click 200.3 5 8\nclick 1000");
    EXPECT_FALSE(tree().columns().all[1].visible);
    EXPECT_TRUE(tree().columns().all[0].visible) << "the last one stays";
}

TEST_F(TreeTest, DamagedSettingsLeaveItUsable)
{
    open_tree("");
    std::string name = tree().get_name();
    open("1 S,'x'");
    core::state_set("venX", name + "_Font", "2147483647,-5");
    core::state_set("venX", name + "_0", "7,0,9,1 0,0,2147483647,1 0,0,1,0");
    open_tree("");
    EXPECT_EQ(tree().columns().settings_text(), text_printf("0,%d,30000,1 ", tree().row_height()));
    EXPECT_EQ(reported(at(10, 0)), "1:-2 ");
}

} // namespace

} // namespace grid
