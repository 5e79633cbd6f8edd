#include "print/configuration_form.hpp"

#include "canvas/printers.hpp"
#include "core/system/database_opened.hpp"
#include "full_disk.hpp"
#include "print/print_fixture.hpp"

namespace print {

class ConfigurationForm : public PrintTest {
protected:
    ConfigurationForm()
    {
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

TEST_F(ConfigurationForm, ANameWithADotIsSavedChangedAndRemembered)
{
    script("click 101\nchoose " + home / "[2024]/Sobre 11.5.cni");
    script("click 400\nkey home\nkey shift+end\ntype 3\nkey tab\nclick 1000");
    edit_print_configuration({});
    const Cimpresora job;
    EXPECT_EQ(job.configuration_name, "Sobre 11.5");
    EXPECT_DOUBLE_EQ(job.margin_top, 3);
    EXPECT_EQ(Cimpresora{"Etiquetas.xjs"}.configuration_name, "Etiquetas");
}

TEST_F(ConfigurationForm, AFullDiskIsToldAndLeavesTheFile)
{
    const std::string before = home.read("Informes/A4v.cni");
    std::optional<FullDisk> disk;
    then([&] { disk.emplace(); });
    script("click 400\nkey home\nkey shift+end\ntype 3\nkey tab");
    then([&] { disk.reset(); });
    expect_an_error();
    script("click 1000");
    edit_print_configuration({.shared = true});
    EXPECT_EQ(home.read("Informes/A4v.cni"), before);
}

} // namespace print
