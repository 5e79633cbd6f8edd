#include "grid/header/stored_layout.hpp"

#include "grid/table_cells.hpp"

using namespace grid;

namespace {

class HeadingsTest : public testing::Test {
protected:
    // As a control does when it gets its columns.
    void open(std::string_view definitions, int room = 300)
    {
        headings.define(Headings::read(definitions));
        headings.room = room;
        layout.read_order(headings);
        layout.read_widths(headings);
        headings.arrange();
    }
    std::string shown() const
    {
        std::string text;
        for (Position position : headings.positions())
            text +=
                core::text_printf("%s%d ", headings[position].caption, headings.visible(position).width());
        return text;
    }

    OwnInstallation installation;
    Headings headings;
    StoredLayout layout{"lista.100"};
};

} // namespace

TEST_F(HeadingsTest, ShareTheRoomWithoutDrifting)
{
    open("a,1 'b\1icon',·>2,1-3,1 c,1 d,1", 100);
    EXPECT_EQ(shown(), "a33 b0 c33 d34 ");
    const HeaderColumn& b = headings[Position{1}];
    EXPECT_TRUE(b.icon == "icon" && b.expandable && b.link && b.first_field == 1 && b.last_field == 3);

    EXPECT_EQ(headings.hit_test(29), (HeadingHit{Position{0}}));
    EXPECT_EQ(headings.hit_test(30), (HeadingHit{Position{0}, true}));
    EXPECT_EQ(headings.hit_test(36), (HeadingHit{Position{0}, true}));
    EXPECT_EQ(headings.hit_test(37), (HeadingHit{Position{2}}));

    headings.show(Position{1});
    headings.arrange();
    EXPECT_EQ(shown(), "a20 b40 c20 d20 ");
    headings.resize(Position{0}, 50);
    headings.arrange();
    EXPECT_EQ(shown(), "a50 b25 c12 d13 ");
    headings.resize(Position{3}, 2);
    headings.arrange();
    headings.hide_narrow_ones();
    EXPECT_EQ(shown(), "a57 b29 c14 d0 ");
}

TEST_F(HeadingsTest, FixedOnesStayWhileTheOthersScroll)
{
    headings.scrolls = true;
    headings.fixed = 1;
    core::state_set("venH", "lista.100.", "50 200 200");
    open("a,1 b,1 c,1");
    headings.arrange(-120);
    EXPECT_EQ(shown(), "a50 b80 c200 ");
    EXPECT_EQ(headings.position_at(20), Position{0});
    EXPECT_EQ(headings.position_at(60), Position{1});

    Headings groups;
    groups.define(Headings::read("'x  y',1,2-3 z,1,1"));
    groups.align_to(headings);
    EXPECT_EQ(groups[Position{0}].span, (Span{-70, 330}));
    EXPECT_EQ(groups[Position{1}].width, 0);
    EXPECT_EQ(groups.group_of(Position{2}), "x y");
}

TEST_F(HeadingsTest, NarrowStoredWidthsAreFittedOnce)
{
    headings.scrolls = true;
    core::state_set("venH", "lista.100.", "10 20");
    open("a,1 b,1");
    EXPECT_EQ(shown(), "a100 b200 ");
    layout.write(headings);
    open("a,1 b,1", 600);
    EXPECT_EQ(shown(), "a100 b200 ");
}

TEST_F(HeadingsTest, ComeBackAsTheyWereLeft)
{
    layout.field_names = {"cod", "res", "imp"};
    open("a,1 b,2 c,3");
    headings.move(Position{0}, Position{3});
    layout.write(headings);
    EXPECT_EQ(core::state_get("venH", "pos.lista.100."), "cod,1 res,2 imp,0 ");
    open("a,1 b,1 c,1");
    EXPECT_EQ(shown(), "b100 c150 a50 ");
}

TEST_F(HeadingsTest, AColumnThatIsNewToAStoredLayoutIsShown)
{
    layout.field_names = {"cod", "res", "imp"};
    core::state_set("venH", "lista.100.", "cod,90 res,60 ");
    open("a,2 b,1 c,3");
    EXPECT_EQ(shown(), "a90 b60 c150 ");
    open("a,2 b,1 c,·3");
    EXPECT_EQ(shown(), "a180 b120 c0 ");
}

TEST_F(HeadingsTest, DamagedLayoutsLeaveAUsableList)
{
    for (const auto& [widths, order, expected] : std::vector<std::array<std::string, 3>>{
             {"1 2", "7 7", "a100 b100 c100 "},
             {"0 -5 0", "9 -3 9", "b100 a100 c100 "},
             {"2147483647 99999999999 2147483647", "x y z", "a100 b100 c100 "},
             {"otro,5 más,7 aún,1", "otro,2 más,1 aún,0", "a100 b100 c100 "},
         })
    {
        core::state_set("venH", "lista.100.", widths);
        core::state_set("venH", "pos.lista.100.", order);
        open("a,1 b,1 c,1");
        EXPECT_EQ(shown(), expected) << widths;
    }
}

TEST_F(HeadingsTest, TheSharedLayoutSaysWhatIsShown)
{
    core::columns_store().set("venH_lista.100.", "100 100 0");
    core::state_set("venH", "lista.100.", "200 0 50");
    open("a,1 b,1 c,1");
    EXPECT_EQ(shown(), "a200 b100 c0 ");
}
