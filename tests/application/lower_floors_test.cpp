/*
 * Checks how queries, cursors, process logs, help topics and type icons behave once the
 * application has been started. Where a call waits for the user, the test queues the input first,
 * and it is taken while that call is still running. The fixture gives each test a folder, a SQLite
 * database and one open form.
 */
#include "application/application.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/system/library_environment.hpp"
#include "core/system/process_log.hpp"
#include "database/cursor.hpp"
#include "database/database.hpp"
#include "database/waiting.hpp"
#include "drawing/images/image_reference.hpp"
#include "forms/fetch_messages.hpp"
#include "forms/form_fixture.hpp"
#include "temporary_folder.hpp"

#include <filesystem>

namespace forms {

namespace {

using database::Interruption;

// What rooms that know no windows do once the application has joined them.
class LowerFloors : public FormTest {
protected:
    LowerFloors()
    {
        folder.write("vt.ini", "");
        core::library_start(folder / "vt");
        application::start_application(presenter);
        EXPECT_EQ(db.connect_database("Driver=SQLite3 ODBC Driver;Database=" + folder / "test.db",
                                      database::Database::Missing::create),
                  0);
        open("1 10:E");
    }
    // Taken down in reverse order. The library is started again without a path, because the folder
    // is a member and goes as soon as this body ends.
    ~LowerFloors() override
    {
        application::end_application();
        core::library_start();
    }

    // The recursion has no end condition, and max needs the last row before it can give its first,
    // so the query ends only when it is interrupted.
    static constexpr const char* endless =
        "select * from (with recursive n(i) as (select 1 union all select i+1 from n) select max(i) from n)";

    TemporaryFolder folder;
    // The order of declaration matters: the database refers to the schema, and the cursor to the
    // database.
    database::Schema schema;
    database::Database db{schema};
    database::DbCursor cursor{db};
};

TEST_F(LowerFloors, EscapeCancelsAQueryAndLeavesNothingBehind)
{
    script("meanwhile key escape");
    EXPECT_EQ(cursor.open_cursor(endless, Interruption::by_escape), -1);
    EXPECT_EQ(core::last_error().message, "Operación cancelada");
    // A cancelled query must give back the pointer, close any window it opened and leave the
    // cursor fit for another query.
    EXPECT_NE(this_desktop().cursor(), Cursor::wait);
    EXPECT_EQ(open_forms(), std::vector<Cven*>{&form});
    EXPECT_EQ(cursor.open_cursor("select 1", Interruption::by_escape), 0);
}

TEST_F(LowerFloors, TheProgressWindowCancelsAQuery)
{
    core::ProgressScope progress{"Consulta"};
    script("meanwhile click 1000\nclick 1000");
    EXPECT_EQ(cursor.open_cursor(endless, Interruption::by_progress_window), -1);
    // The 1 tells that the user has cancelled.
    EXPECT_EQ(progress.end(), 1);
}

TEST_F(LowerFloors, AWindowHearsOfTheRowsOfACursor)
{
    database::CADODatabase connection{db.connection()};
    database::Ccursor rows{connection};
    std::vector<std::pair<int, int>> heard;
    // The old procedure is captured before it is replaced, and still gets the messages that this
    // one does not record.
    form.window().procedure = [&, before = form.window().procedure](EventMessage& event) {
        if (event.message != 1224 && event.message != 1225)
            return before(event);
        heard.emplace_back(event.message, event.message == 1224 ? event.lparam : rows.Count());
        // Cancels from inside the listener, while Load is still fetching. The first query has two
        // rows and never gets here.
        if (event.lparam == 3)
            db.connection()->cancel();
        return 0;
    };
    const database::FetchListener listener = fetch_messages_to(form.window());
    using Errors = database::Ccursor::Errors;
    EXPECT_EQ(rows.Load("select 1 union all select 2", Errors::silent, listener), 0);
    EXPECT_EQ(heard.back(), std::pair(1225, 2));
    // Three rows arrive and the fourth would never come. Cancelled at the third, Load fails, and
    // no closing 1225 follows the last 1224.
    EXPECT_EQ(
        rows.Load(core::text_printf("values (1),(2),(3) union all %s", endless), Errors::silent, listener),
        -1);
    EXPECT_EQ(heard.back(), std::pair(1224, 3));
}

TEST_F(LowerFloors, AProcessLogShowsItsProgressAndThenItsWarnings)
{
    core::Cprocess_log log{"Proceso", "proceso"};
    EXPECT_EQ(this_desktop().topmost()->text(), "Proceso");
    core::trace_printf("aviso\n");
    std::string button;
    // Runs while the summary is open. The text of the button is copied now, because the window is
    // closed by the time it is checked.
    then([&] {
        EXPECT_EQ(open_forms().size(), 2u) << "the progress window is gone";
        button = window_text(open_forms().back()->get_child_hwnd(1001));
    });
    script("click 1000");
    log.finish("Hecho", core::Cprocess_log::Summary::show);
    EXPECT_NE(button.find("Ver Avisos"), button.npos) << button;
}

TEST_F(LowerFloors, ControlAndShiftLetTheUserChangeATopicOfHelp)
{
    std::string topic = "obras";
    core::user_interface().review_help_topic("vt.chm", topic);
    // Both keys go down and are not released, so the second review finds them held. The first
    // review had neither and left the topic alone.
    for (int held : {key::control, key::shift})
        this_desktop().add_input({.message = message::key_down, .value = held});
    script("click 300\nkey end\ntype .htm\nclick 1000");
    this_desktop().pump();
    core::user_interface().review_help_topic("vt.chm", topic);
    EXPECT_EQ(topic, "obras.htm");
    for (int held : {key::control, key::shift})
        this_desktop().press_key(held);
    play();
}

// In a process of its own, since the strips are looked for once.
TEST_F(LowerFloors, InstalledStripsGiveTheIconsOfTypes)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto width_of_strip = [&] {
        // The language chosen here is the ending of the file names below.
        core::state_store().set("estado_lenguaje", "ca");
        for (const char* name : {"tipos16_ca", "tipos32_ca"})
            (void)core::file_write(core::graphics_path(name, "bmp"),
                                   *canvas::encode_image(canvas::Bitmap{{96, 32}}, "bmp"));
        const int width = drawing::load_image_bitmap("!40tipos16").bitmap.size().width;
        // _Exit runs no destructors, so the child process has to remove its folder itself.
        std::filesystem::remove_all(folder.path);
        return width;
    };
    // The exit status carries the width back to the parent; 96 fits, since a status has only eight
    // bits.
    EXPECT_EXIT(std::_Exit(width_of_strip()), testing::ExitedWithCode(96), "");
}

} // namespace

} // namespace forms
