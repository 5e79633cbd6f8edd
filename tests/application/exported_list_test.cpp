/*
 * Follows rows from a company database into a list on a form, through the user's filter and sort,
 * and out to a PDF whose text is read back with pdftotext. The fixture starts the application,
 * makes the database and answers the form's requests for cells. Each test writes its report script
 * before it plays the export, since that script decides what reaches the paper.
 */
#include "application/application.hpp"
#include "core/text/text.hpp"
#include "forms/requests.hpp"

#include "dictionary/new_company.hpp"
#include "forms/form_fixture.hpp"
#include "grid/table_cells.hpp"
#include "shell.hpp"

namespace {

// One road through the whole house: from a company's database to a form, and from there to paper.
class ExportedList : public forms::FormTest {
protected:
    static constexpr int work = 42, date_column = 2;

    grid::OwnInstallation installation;
    dictionary::CompanyDatabase company;
    database::ValueRows rows;

    ExportedList() { application::start_application(presenter); }
    ~ExportedList() override { application::end_application(); }

    // An ASSERT in here leaves only this function, so the caller wraps the call in
    // ASSERT_NO_FATAL_FAILURE; otherwise the test would go on without a database.
    void make_company()
    {
        const std::string connection = dictionary::connection_string(installation.folder / "company.db");
        ASSERT_EQ(company.connect_database(connection, dictionary::CompanyDatabase::Missing::create), 0);
        ASSERT_TRUE(company.create_company_database()) << core::last_error().message;
        ASSERT_TRUE(company.open_company_database(connection)) << core::last_error().message;
    }

    void add_work(const std::string& code, const std::string& summary, int date)
    {
        EXPECT_TRUE(company.table("con").create_record(
            {{"emp", 0}, {"tip", work}, {"cod", code}, {"res", summary}, {"fec", date}}))
            << core::last_error().message;
    }

    void open_works()
    {
        ASSERT_EQ(
            company.query_values({"select cod, res, fec from con where tip=? order by cod", work}, rows), 0);
        form.handler = [this](forms::EventMessage& event) {
            auto* request = event.record<forms::CellRequest>();
            if (!request)
                return forms::pass_on;
            // Fields are numbered from the id of the list plus one: field 103 of list 100 is
            // column 2, the date.
            const int column = request->field - event.id - 1;
            request->value = rows.at(request->row).at(column);
            // The database gives a number such as 20240902; as a date it can be compared with the
            // 1/1/2024 typed into the filter.
            if (column == date_column)
                request->value.set_date(request->value.to_int());
            return forms::handled;
        };
        open("1 100:VCAMO4i2\n100 Código,-1 Obra,-1 Fecha,-1", {620, 300});
        form.set_list_count(100, std::ssize(rows), 0);
    }
};

TEST_F(ExportedList, HoldsTheRowsThatTheUserHasFilteredAndSorted)
{
    ASSERT_NO_FATAL_FAILURE(make_company());
    add_work("O1", "Nave en Logroño", 20240902);
    add_work("O2", "Puente viejo", 20231230);
    add_work("O3", "Ático", 20240115);
    add_work("O4", "Zanja", 20220601);
    add_work("O5", "colegio 1\\2", 20250101);
    const std::string pdf = installation.folder / "obras.pdf";
    // Drops the first two pieces of campos and the last one, then prints the code and the name of
    // each row; fields[1] is the alignment of the code.
    installation.folder.write("Informes/campos.xjs", "var destino = 1041, PDFfilsalida = '" + pdf + R"(';
        var p = impresor();
        p.tabla('30 -1');
        for (var line of campos.split('¶').slice(2, -1)) {
            var fields = line.split(/[|\t]/); // each text is followed by its alignment
            p.campo(fields[0]);
            p.campo(fields[2]);
            p.linea();
        })");
    open_works();

    // From the year 2024 on (the third operator is ">="), and by their names backwards.
    play("rightclick 100.2 500 5\nmenu Autofiltro...\n"
         "click 90\nkey down\nkey down\nkey enter\nclick 91\ntype 1/1/2024\nclick 1000\n"
         "click 100.2 300 5\nwait 1000\nclick 100.2 300 5");
    core::set_no_window_mode(true); // or a viewer would be started
    play("click 100.20");
    core::set_no_window_mode(false);
    // O2 and O4 are older than 2024. The others come as N, c, Á, which is neither the order of the
    // query nor the backward order of the bytes, where N would be last.
    EXPECT_EQ(core::str_collapse_blanks(shell("pdftotext -raw " + pdf + " -").output),
              "O1 Nave en Logroño O5 colegio 1\\2 O3 Ático");
}

TEST_F(ExportedList, ASheetHandsItsColumnsToTheScriptAsTheyAreShown)
{
    const std::string pdf = installation.folder / "hoja.pdf";
    installation.folder.write("Informes/campos.xjs", "var destino = 1041, PDFfilsalida = '" + pdf + R"(';
        var p = impresor();
        p.tabla('-1');
        p.campo(campos.split('¶').slice(1).join(' '));
        p.linea();)");
    form.handler = [](forms::EventMessage& event) {
        auto* request = event.record<forms::CellRequest>();
        if (request)
            request->value = request->field == 101 ? core::Cvar{"Peón\\n|1"} : core::Cvar{7};
        return request ? forms::handled : forms::pass_on;
    };
    open("1 100:X\n100 Oficio,10 Horas,10", {400, 200});
    form.set_list_count(100, 1, 0);
    core::set_no_window_mode(true);
    // The drag puts Horas before Oficio, and the script must get the columns in that order.
    play("drag 100 120 5 40 5\nrightclick 100 40 26\nmenu Excel");
    core::set_no_window_mode(false);
    // The number comes with alignment 2 and the text with 0. A bar inside a cell would look like a
    // separator, so it arrives as an apostrophe, while the backslash stays.
    EXPECT_EQ(core::str_collapse_blanks(shell("pdftotext -raw " + pdf + " -").output),
              "Horas|Oficio| 7|2|Peón\\n'1|0|");
}

} // namespace
