#include "exchange/mail/mail.hpp"

#include "core/error_record.hpp"
#include "core/user_interface.hpp"
#include "platform/process.hpp"
#include "temporary_folder.hpp"

#include <filesystem>

namespace exchange {

// Mail programs of our own, first in the PATH, keep what they are given.
class Mail : public testing::Test {
protected:
    Mail()
        : path_(getenv("PATH"))
    {
        // The destructor's body puts the old PATH back before the folder member is destroyed, so
        // the PATH does not name a deleted folder.
        setenv("PATH", (folder.path + ":" + path_).c_str(), 1);
        set_program("sendmail", 0);
        set_program("xdg-email", 0);
    }
    ~Mail() override { setenv("PATH", path_.c_str(), 1); }

    void set_program(const std::string& name, int exit_code)
    {
        // The script enters its own folder by cutting its name off $0, so the files land there
        // wherever the caller runs. Each argument ends in a bar and no newline: -t and -i read
        // back as "-t|-i|".
        folder.write(name, "#!/bin/sh\ncd \"${0%/*}\"\nprintf '%s|' \"$@\" >arguments\ncat >message\nexit " +
                               std::to_string(exit_code) + "\n");
        std::filesystem::permissions(folder / name, std::filesystem::perms::owner_all);
    }

    // The message as another mail library reads it.
    std::string received()
    {
        const std::vector<std::string> command{"/usr/bin/python3", "-c", R"(
import email, email.policy
message = email.message_from_binary_file(open("message", "rb"), policy=email.policy.default)
with open("read", "w", newline="") as out:
    for address in message["To"].addresses:
        print(address.display_name, address.addr_spec, sep="|", file=out)
    print(message["Subject"], message.defects, file=out)
    for part in message.iter_attachments():
        print(part.get_filename(), part.get_content(), part.defects, file=out)
)"};
        platform::Process python;
        EXPECT_TRUE(python.start(command, folder.path));
        EXPECT_EQ(python.wait(), 0);
        return folder.read("read");
    }

    TemporaryFolder folder;

private:
    std::string path_;
};

TEST_F(Mail, ArrivesAsItWasSent)
{
    std::string subject = "Certificación nº 3 de la obra «Peñón» con todos sus anexos, planos y mediciones";
    std::string long_file(100, 'x');
    // Blanks around the bar do not belong to a path. The lone dot in the first file would end the
    // message early if sendmail ran without -i.
    std::string attachments =
        folder.write("año 50%.pdf", "a\r\n.\n") + " | " + folder.write("b.txt", long_file) + "|";
    EXPECT_EQ(send_mail("ana@example.com; \"Núñez, Luis\" <luis@example.com>;obras;", subject, attachments),
              0)
        << core::last_error().message;
    EXPECT_EQ(folder.read("arguments"), "-t|-i|");
    EXPECT_EQ(received(), "|ana@example.com\nNúñez, Luis|luis@example.com\n|obras\n" + subject + " []\n" +
                              "año 50%.pdf b'a\\r\\n.\\n' []\nb.txt b'" + long_file + "' []\n");
}

TEST_F(Mail, OnlyPathsWithTheirBarAreAttached)
{
    std::string a = folder.write("a", "1");
    std::string b = folder.write("b", "2");
    // A single path needs no bar, but once there is one, what follows the last bar is dropped:
    // "a|b" attaches a alone.
    for (auto& [attachments, expected] :
         std::map<std::string, std::string>{{"", ""},
                                            {a, "a b'1' []\n"},
                                            {a + "|" + b, "a b'1' []\n"},
                                            {a + "|" + b + "|", "a b'1' []\nb b'2' []\n"}})
    {
        EXPECT_EQ(send_mail("ana@example.com", "x", attachments), 0);
        EXPECT_EQ(received(), "|ana@example.com\nx []\n" + expected) << attachments;
    }
}

TEST_F(Mail, NobodyNamedMeansTheMailProgram)
{
    std::string file = folder.write("-a b.txt", "1");
    EXPECT_EQ(send_mail(";", "Hola", file), 0);
    EXPECT_EQ(folder.read("arguments"), "--utf8|--subject|Hola|--attach|" + file + "|");
    // Each name follows its own --to, so one that looks like an option is still a recipient.
    EXPECT_EQ(send_mail("--attach;/etc/passwd", "", "", MailDialog::always), 0);
    EXPECT_EQ(folder.read("arguments"), "--utf8|--to|--attach|--to|/etc/passwd|");

    core::set_no_window_mode(true);
    EXPECT_EQ(send_mail("", "Hola"), -1) << "nobody would see it";
    // The mode is global and would reach the tests that follow.
    core::set_no_window_mode(false);
}

TEST_F(Mail, WithoutSendmailTheMailProgramTakesIt)
{
    if (std::filesystem::exists("/usr/sbin/sendmail"))
        GTEST_SKIP() << "This machine would really send it.";
    std::filesystem::remove(folder / "sendmail");
    EXPECT_EQ(send_mail("ana@example.com", "Hola"), 0);
    EXPECT_EQ(folder.read("arguments"), "--utf8|--to|ana@example.com|--subject|Hola|");
}

TEST_F(Mail, FailuresAreToldAndNothingIsSent)
{
    EXPECT_EQ(send_mail("ana@example.com\nBcc: otro@example.com", "x"), -1);
    EXPECT_EQ(core::last_error().message, "Error de mensajería (INVALID_RECIPS)");
    EXPECT_EQ(send_mail("ana@example.com", "x", folder / "missing"), -1);
    EXPECT_EQ(core::last_error().message, "Error de mensajería (ATTACHMENT_NOT_FOUND)");
    // Neither refusal got as far as running sendmail, whose script would have written this file.
    EXPECT_EQ(folder.read("message"), "(missing)");

    set_program("sendmail", 67);
    EXPECT_EQ(send_mail("ana", "x\nBcc: otro@example.com"), -1);
    EXPECT_EQ(core::last_error().message, "Error de mensajería (UNKNOWN_RECIPIENT)");
    // A line break in the subject becomes a space and the mail goes out, while one among the
    // recipients is refused. Either way no Bcc header appears.
    EXPECT_EQ(received(), "|ana\nx Bcc: otro@example.com []\n");
    set_program("sendmail", 70);
    EXPECT_EQ(send_mail("ana", "x"), -1);
    EXPECT_EQ(core::last_error().message, "Error de mensajería (70)");
}

} // namespace exchange
