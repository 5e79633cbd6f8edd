#include "print/exports.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/folder.hpp"
#include "core/files/little_endian.hpp"
#include "core/files/standard_folders.hpp"
#include "exchange/compressed_bytes.hpp"
#include "full_disk.hpp"
#include "print/bundle.hpp"
#include "print/bundle_viewer.hpp"
#include "print/print_fixture.hpp"

namespace print {

class Exports : public PrintTest {
protected:
    Cimpresora job;
    PageStore pages;
    const std::string usual_path = getenv("PATH");

    // The mail programs are ours, and keep what they are given.
    Exports()
    {
        for (const char* text : {"uno", "dos"})
            EXPECT_EQ(pages.add(recorded_page(job, text)), 0);
        home.write("Macros/emf.exe", "#!/bin/true\n");
        platform::allow_execution(home.write("bin/xdg-email", "#!/bin/sh\necho \"$@\" >" + home / "mail"));
        platform::allow_execution(home.write("bin/sendmail", "#!/bin/sh\ncat >" + home / "mail"));
        setenv("PATH", (home / "bin:" + usual_path).c_str(), 1);
    }
    ~Exports() override { setenv("PATH", usual_path.c_str(), 1); }

    int export_as(Export what, const std::string& name, std::string_view recipients = {})
    {
        script("choose " + home / name);
        return export_pages(what, pages, job, recipients);
    }
};

TEST_F(Exports, MailTheFileJustWrittenOrNothing)
{
    for (const char* earlier : {"ferovix.exe", "informe.pdf"})
        ASSERT_EQ(core::file_write(core::temp_path(earlier), "somebody else's"), 0);
    for (Export what : {Export::mail_viewer, Export::mail_pdf}) {
        EXPECT_EQ(export_pages(what, pages, job), 0) << "cancelled";
        script("choose " + home / "wrong.txt");
        expect_an_error();
        EXPECT_EQ(export_pages(what, pages, job), 0) << "told once, by the chooser";
    }
    EXPECT_EQ(home.read("mail"), "(missing)");

    EXPECT_EQ(export_as(Export::mail_viewer, "obra.exe"), 0);
    EXPECT_EQ(home.read("mail"), "--utf8 --subject Ferovix.exe --attach " + home / "obra.exe\n");
    EXPECT_EQ(export_as(Export::mail_pdf, "obra.pdf", "ana@example.com"), 0);
    for (const char* part : {"ana@example.com", "Subject: obra.pdf", "JVBERi0"}) // "%PDF-" in base 64
        EXPECT_NE(home.read("mail").find(part), std::string::npos) << part;
}

TEST_F(Exports, LeaveTheOlderFileWhenTheDiskIsFullOrAPageIsMissing)
{
    const std::pair<Export, std::string> cases[] = {
        {Export::bundle, "a.emv"}, {Export::mail_viewer, "a.exe"}, {Export::mail_pdf, "a.pdf"}};
    for (bool disk_is_full : {true, false}) {
        if (!disk_is_full)
            platform::remove_file(pages.path_of(2));
        for (const auto& [what, name] : cases) {
            home.write("out/" + name, "older");
            std::optional<FullDisk> disk;
            if (disk_is_full)
                disk.emplace();
            const int result = export_as(what, "out/" + name);
            disk.reset();
            EXPECT_EQ(result, -1) << name;
            EXPECT_NE(core::last_error().message.find(disk_is_full ? name : "-2.emf"), std::string::npos)
                << core::last_error().message;
            EXPECT_EQ(home.read("out/" + name), "older");
        }
    }
    EXPECT_EQ(core::file_list(home / "out/*").size(), std::size(cases));
    EXPECT_EQ(home.read("mail"), "(missing)");
}

TEST_F(Exports, AreAnErrorWhenNobodyCanNameTheFile)
{
    core::set_no_window_mode(true);
    EXPECT_EQ(export_pages(Export::bundle, pages, job), -1);
    core::set_no_window_mode(false);
}

TEST_F(Exports, ABundleExpandsToThePageFilesAndItsDamageIsAMessage)
{
    ASSERT_EQ(export_as(Export::bundle, "a.emv"), 0);
    const std::string bundle = home.read("a.emv");
    std::vector<std::string> files;
    ASSERT_EQ(read_bundle(bundle, files), 0);
    ASSERT_EQ(files,
              (std::vector{*platform::read_file(pages.path_of(1)), *platform::read_file(pages.path_of(2))}));

    auto bundle_of = [&](const std::string& page) {
        std::string bytes = bundle.substr(0, 4), entry;
        EXPECT_EQ(exchange::compress_bytes(page, entry), 0);
        for (std::size_t number : {std::size_t{1}, entry.size()})
            core::append_little_endian(bytes, static_cast<std::uint32_t>(number));
        return bytes + entry;
    };
    const std::string damaged[] = {
        bundle.substr(0, bundle.size() / 2), bundle.substr(0, 4) + std::string(4, '\0'),
        std::string{bundle}.replace(16, 2, "\x7F\x7F"), // the way of compressing
        bundle_of("no metafile"), bundle_of(files[0].substr(0, files[0].size() - 50))};
    for (const std::string& bytes : damaged) {
        SCOPED_TRACE(&bytes - damaged);
        expect_an_error();
        show_bundle(home.write("damaged.emv", bytes));
        ASSERT_FALSE(presenter.has_steps());
    }
}

} // namespace print
