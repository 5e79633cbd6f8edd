/*
 * Drives the Java route with small classes whose answers are known, to see that results,
 * exceptions and schema errors come through as codes, verdicts and messages. compile() puts the
 * classes into the bin folder under the place that the calls are given, and has to run before the
 * machine looks for them. The tests that start a machine do so in a child process.
 */
#include "exchange/invoices/java_signer.hpp"

#include "core/error_record.hpp"
#include "exchange/invoices/facturae_document.hpp"
#include "java_process.hpp"
#include "platform/process.hpp"
#include "temporary_folder.hpp"

#include <thread>

using namespace exchange;
using core::Verdict;

namespace {

testing::AssertionResult says(std::string_view part)
{
    const std::string& message = core::last_error().message;
    return testing::AssertionResult{message.find(part) != message.npos} << message;
}

class JavaSigner : public testing::Test {
protected:
    // Report is compiled along with the named classes. The source paths are relative, so the tests
    // count on being run from the folder that holds tests.
    void compile(std::initializer_list<std::string> classes)
    {
        std::vector<std::string> command{JAVA_COMPILER, "-d", folder / "bin",
                                         "tests/exchange/invoices/java/Report.java"};
        for (const std::string& name : classes)
            command.push_back("tests/exchange/invoices/java/" + name + ".java");
        platform::Process compiler;
        ASSERT_TRUE(compiler.start(command));
        ASSERT_EQ(compiler.wait(), 0);
    }

    TemporaryFolder folder;
    // Declared after folder because members are initialised in order and this one reads
    // folder.path.
    JavaPlace place{JAVA_MACHINE, folder.path};
};

TEST_F(JavaSigner, TellsWhyThereIsNoMachine)
{
    IFae document;
    document.signer = FacturaeSigner::java;
    EXPECT_EQ(document.sign_file("a", "b", "1"), 1);
    EXPECT_TRUE(says("Error 1 al firmar: No se encontró la máquina virtual JAVA"));
    EXPECT_EQ(document.verify_file("a"), Verdict::failed);
    EXPECT_TRUE(says("No se encontró la máquina virtual JAVA"));
    // libm.so.6 can be loaded but offers no function to create a machine, which is a different
    // error from a library that is not found.
    EXPECT_EQ(verify_with_java("a", {"libm.so.6", ""}), Verdict::failed);
    EXPECT_TRUE(says("No se pudo crear la máquina virtual JAVA"));
}

TEST_F(JavaSigner, PassesOnWhatTheSigningClassReports)
{
    compile({"EjemploXADESFirma"});
    in_another_process([&] {
        EXPECT_EQ(verify_with_java("a", place), Verdict::failed);
        EXPECT_TRUE(says("No se encontró la función de Validación\njava.lang.NoClassDefFoundError"));
        EXPECT_EQ(sign_with_java("throws", "b", "1", place), 1);
        EXPECT_TRUE(says("IllegalStateException: one\n    xades.EjemploXADESFirma.main("));
        EXPECT_TRUE(says(")\nCausado por: java.lang.Error: three\n    "));
        EXPECT_EQ(sign_with_java("silent", "b", "1", place), 1);

        // Both threads use the one machine of the process, and the main thread must still read its
        // own error after each call. The jthread joins at the end of the lambda, before the child
        // reports its result.
        std::jthread other{[&] {
            for (int i = 0; i < 3; ++i)
                EXPECT_EQ(sign_with_java("good", "b", "1", place), 0);
        }};
        for (int i = 0; i < 3; ++i) {
            // The answer shows how the arguments arrive: slashes for backslashes, and a0 for
            // 000a0.
            EXPECT_EQ(sign_with_java("año\\a.xml", "b.xml", "000a0", place), 1);
            EXPECT_TRUE(says("Estado de la firma: [5] año/a.xml|b.xml|a0"));
        }
    });
}

TEST_F(JavaSigner, AsksTheSchemaOfTheVersionAndThenTheValidatingClass)
{
    compile({"EjemploXADESValidacion"});
    auto schema_for = [](const std::string& root) {
        return "<schema xmlns='http://www.w3.org/2001/XMLSchema'><element name='" + root + "'/></schema>";
    };
    folder.write("Schemas/Facturaev3_2_1.xsd", schema_for("F"));
    folder.write("Schemas/Facturaev3_1.xsd", schema_for("Other"));
    struct Case {
        std::string file, version;
        Verdict verdict;
        std::string reason;
    };
    in_another_process([&] {
        // The root F fits the schema of 3.2.1 but not that of 3.1, which also serves the unknown
        // 3.0. Good and bad have the same text there, so the file's name decides the class's
        // answer. A bare bracket as version breaks the XML itself.
        for (const Case& c : {
                 Case{"good", "3.2.1", Verdict::allowed, ""},
                 Case{"good", "3.0", Verdict::refused, "al leer el documento XML"},
                 Case{"bad", "3.0", Verdict::refused, "\n\nEstado de validación: [7] no vale"},
                 Case{"throws", "3.2.1", Verdict::failed, "error inesperado en la validación (2)"},
                 Case{"good", "<", Verdict::refused, "XML003"},
             })
        {
            std::string text =
                "<F><FileHeader><SchemaVersion>" + c.version + "</SchemaVersion></FileHeader></F>";
            EXPECT_EQ(verify_with_java(folder.write(c.file, text), place), c.verdict) << c.file << c.version;
            EXPECT_TRUE(says(c.reason));
        }
    });
}

} // namespace
