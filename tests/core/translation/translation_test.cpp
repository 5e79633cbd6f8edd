/*
 * Checks text lists loaded from binary catalogues, and the translation of program and script texts
 * that rests on such dictionaries. The helpers build the binary files byte by byte, so that a test
 * can damage or shorten them at a known place. The translation tests write settings and
 * dictionaries into a temporary folder and start the library there; since that state is shared by
 * the whole program, the fixture starts it again afterwards.
 */
#include "core/translation/translation.hpp"

#include "core/system/library_environment.hpp"
#include "core/text/text_list.hpp"
#include "core/translation/script_translation.hpp"
#include "core/translation/translation_dictionary.hpp"
#include "temporary_folder.hpp"

namespace core {

namespace {

std::string number(int value)
{
    // The length is given because the bytes of a small number contain zeros, which would end the
    // string early. They are in the order of the machine.
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

// Texts with their offsets, as the binary files hold them.
struct Pool {
    std::string offsets, texts;
    int count = 0;

    explicit Pool(const std::vector<std::string>& items)
    {
        for (const std::string& item : items) {
            // The offset is taken before the text is added, so the first is 0. For b, an empty
            // text and año they are 0, 2 and 3, because each text also takes a closing zero.
            offsets += number(static_cast<int>(texts.size()));
            texts += item + '\0';
            ++count;
        }
    }
};

// Builds a mark filled up with zeros to 64 bytes, the count at 64, the size of the texts at 68,
// the offsets from 72 and then the texts.
std::string catalogue(const std::vector<std::string>& texts)
{
    Pool pool{texts};
    std::string header = "CATDIS161294";
    header.resize(64);
    return header + number(pool.count) + number(static_cast<int>(pool.texts.size())) + pool.offsets +
           pool.texts;
}

} // namespace

TEST(TextList, LoadsOnlySoundCatalogues)
{
    TemporaryFolder folder;
    Clistext list;
    std::string file = catalogue({"b", "", "a\xF1o"});
    EXPECT_EQ(list.load_catalogue(folder.write("good", file)), 0);
    EXPECT_EQ(list, (Clistext{std::vector<std::string>{"b", "", "año"}}));
    EXPECT_EQ(list.text(-1), "año");
    list.sort();
    EXPECT_EQ(list.find("año"), 2);
    EXPECT_EQ(list.add_sorted("b"), 1);
    // Three entries are still there, as the message below shows: adding the b that was already
    // present made no second one.
    EXPECT_EQ(list.set(3, "x"), -1);
    EXPECT_EQ(last_error().message, "Dato fuera de límites (3<3)");

    for (std::size_t damaged : {0, 67, 71, 75}) { // the mark, a count, a size, an offset
        std::string wrong = file;
        // At 67, 71 and 75 this is the highest byte of a number on a little-endian machine. The
        // number becomes huge but stays positive, so a test for negative values would not catch
        // it.
        wrong[damaged] = '\x7F';
        EXPECT_EQ(list.load_catalogue(folder.write("wrong", wrong)), -1) << damaged;
        EXPECT_TRUE(list.empty());
    }
    for (std::size_t size : {0u, 63u, 70u, 80u})
        EXPECT_EQ(list.load_catalogue(folder.write("short", file.substr(0, size))), -1) << size;
}

class Translation : public testing::Test {
protected:
    // Starts the library without the test's folder, so that later tests do not inherit its
    // language. The folder still exists at this point, because members are destroyed after this
    // body.
    ~Translation() override { library_start(); }

    void start(const std::string& settings)
    {
        // The settings have to be on disk first, because library_start is given only a path in the
        // same folder.
        folder.write("vt.ini", settings);
        library_start(folder / "vt.so");
    }

    TemporaryFolder folder;
};

TEST_F(Translation, FollowsTheDictionaryOfTheUser)
{
    start("estado_lenguaje=Espanol");
    EXPECT_FALSE(translation_active());
    // Even without a dictionary, the note behind ~~ is cut off and the ending is added.
    EXPECT_EQ(translate("dos  blancos~~a note", ":"), "dos  blancos:");

    // The twelve texts form three blocks of four, and a translation stands eight places after its
    // original: Guardar is at 0 and Save at 8. The accented letter is written as one ANSI byte.
    folder.write("english.len",
                 catalogue({"Guardar", "Hay %d filas en %s", "Dos\\n  l\xEDneas", "%d de %d", "", "x", "", "",
                            "Save", "There are %s rows", "Two\r\n 'lines'", "%d of %d"}));
    start("estado_lenguaje=english");
    EXPECT_TRUE(language_is_english());
    EXPECT_EQ(translate("Guardar", ":"), "Save:");
    EXPECT_EQ(translate("Cerrar  todo"), "Cerrar todo");
    // The dictionary writes the line break as a backslash and an n, and blanks around it do not
    // matter in the lookup. In the result, apostrophes become acute accents and the carriage
    // return is gone.
    EXPECT_EQ(translate("Dos \nlíneas"), "Two\n´lines´");
    EXPECT_EQ(translate_printf("Hay %d filas en %s", 3, "con"), "Hay 3 filas en con") << "%s is no number";
    EXPECT_EQ(translate_printf("%d de %d", 3, 9), "3 of 9");
    EXPECT_EQ(translate_marked("·Guardar"), "Guardar");
    // Only the part before the mark is translated; what follows it stays as it is.
    EXPECT_EQ(translate_marked("Guardar· Guardar"), "Save Guardar");

    start("estado_lenguaje=english\r\nestado_traduccion_ambos=1");
    EXPECT_EQ(translate("Guardar"), "Save @ Guardar");
    EXPECT_EQ(translate_printf("%d de %d", 3, 9), "3 de 9") << "both would need the numbers twice";
}

TEST_F(Translation, ReadsItsOwnFormOfDictionary)
{
    using namespace std::string_literals;
    // The string suffix is needed because each item holds a zero between the original and its
    // translation, where a plain literal would end.
    Pool pool{{"Guardar\0tSave"s, "Salir\0tExit"s}};
    std::string header = "TRASGO20001126";
    header.resize(32);
    // Here the size of the texts comes after the offsets, not before them as in a catalogue.
    std::string file =
        header + number(2) + pool.offsets + number(static_cast<int>(pool.texts.size())) + pool.texts;
    Ctrasgo dictionary;
    EXPECT_EQ(dictionary.load(folder.write("a.len", file)), 0);
    EXPECT_EQ(dictionary.lookup("Salir"), "Exit");
    // Shorter files must all be refused. The loop stops before the last seven bytes, which are the
    // zero after Salir, the t, Exit and its closing zero.
    for (std::size_t size = 0; size + 7 < file.size(); ++size)
        EXPECT_EQ(dictionary.load(folder.write("a.len", file.substr(0, size))), -1) << size;
}

TEST_F(Translation, ScriptsHaveDictionariesOfTheirOwn)
{
    folder.write("Local/english/lista.loc", "VELTRAK20070109 1\r\n~ Total ~ 'Sum' ~Nada~~");
    start("estado_lenguaje=english");
    std::string text = "T( \"Total\")";
    // The call around the text is removed along with its quotes, and the text is changed in place.
    // A bare name and a path with another extension lead to the same lista.loc, whatever their
    // case.
    EXPECT_TRUE(translate_script_text(text, "Lista"));
    EXPECT_EQ(text, "´Sum´");
    text = "Total";
    EXPECT_TRUE(translate_script_text(text, folder / "Informes/lista.xjs"));
    EXPECT_EQ(text, "´Sum´");
    text = "Nada";
    // An entry with an empty translation counts as found but leaves the text alone.
    EXPECT_TRUE(translate_script_text(text, "lista"));
    EXPECT_EQ(text, "Nada");
    text = "Otro";
    EXPECT_FALSE(translate_script_text(text, "lista"));
    // Without a dictionary the answer is still true, so false means that a dictionary was there
    // and lacked the text.
    EXPECT_TRUE(translate_script_text(text, "missing"));
    script_dictionary_erase();
}

} // namespace core
