#include "print/configuration_form.hpp"

#include "canvas/printers.hpp"
#include "core/system/database_opened.hpp"
#include "core/system/library_environment.hpp"
#include "forms/form_fixture.hpp"
#include "temporary_folder.hpp"

namespace print {

class ConfigurationForm : public forms::FormTest {
protected:
    TemporaryFolder home;

    ConfigurationForm()
    {
        for (const char* folder : {"Informes", "Temporales", "Configuraciones"})
            platform::create_folder(home / folder);
        core::library_start(home / "obras");
        core::state_store().keep_in_memory();
        core::database_opened_flag = true;
        for (const char* name : {"A4v", "Etiquetas"})
            EXPECT_EQ(Cimpresora{}.write_configuration(name, Shelf::shared), 0);
    }
};

TEST(Lengths, AreReadInTheirUnit)
{
    const std::pair<const char*, double> cases[] = {{"2,5", 2.5},   {"1,5cm", 1.5},   {"1in", 2.54},
                                                    {"36pt", 1.27}, {"1440tw", 2.54}, {"15mm", 1.5},
                                                    {"6l", 2.54}};
    for (const auto& [text, centimetres] : cases)
        EXPECT_NEAR(parse_length_cm(text), centimetres, 1e-9) << text;
}

TEST_F(ConfigurationForm, ChangesGoIntoAPrivateCopyThatHidesTheSharedOne)
{
    script("click 400\nkey home\nkey shift+end\ntype 15mm\nkey tab\nclick 301\nchoose Courier,120\nclick "
           "201\nclick 101\nkey down\nkey enter");
    script("click 1000\nwait 1000\nclick 1000");
    edit_print_configuration({.title = "Impresora", .font_captions = {"Letra0", "Letra1"}});
    const Cimpresora job{"A4v"};
    EXPECT_DOUBLE_EQ(job.margin_top, 1.5);
    EXPECT_EQ(job.fonts[1].describe(), "Courier 12");
    EXPECT_EQ(canvas::read_devmode(job.devmode).orientation, canvas::PrinterSettings::landscape);
    EXPECT_EQ(list_print_configurations(Shelf::own),
              (std::vector<std::string>{"A4v [privada]", "Etiquetas"}));

    script("click 102\nclick 1000");
    edit_print_configuration({});
    EXPECT_DOUBLE_EQ(Cimpresora{"A4v"}.margin_top, 1);
}

} // namespace print
