#include "editor/editor_fixture.hpp"
#include "editor/viewers/attachments.hpp"
#include "editor/viewers/mail_view.hpp"

#include <unistd.h>

namespace editor {

namespace {

using namespace forms;
using Viewers = EditorTest;

TEST_F(Viewers, OutlineAnXmlFile)
{
    open("1 10:XML");
    const std::string secret = folder.write("secret.txt", "secreto");
    const std::string path = folder.write("a.xml", "<a><b c='1'/><d><![CDATA[uno\ndos]]></d><e>" +
                                                       std::string(300, 'x') + "</e></a>");
    ASSERT_EQ(form.send_to_child(10, message::application, 0, 0, path), 0);
    const std::string rest = "d = unodos\r\ne = " + std::string(196, 'x');
    EXPECT_EQ(shown(), "a\r\nb\r\nc = 1\r\n" + rest);

    play("click 10 26 24"); // the expander of the second row
    EXPECT_EQ(shown(), "a\r\nb\r\n" + rest);

    script("key escape");
    form.send_to_child(10, message::application, 0, 0,
                       folder.write("b.xml", "<!DOCTYPE a [<!ENTITY s SYSTEM '" + secret + "'>]><a>&s;</a>"));
    EXPECT_EQ(shown(), "a\r\nb\r\n" + rest) << "a file with a DOCTYPE is not even loaded";
}

const std::string mail = R"(From: =?iso-8859-1?q?Jos=E9?= <jose@example.org>
To: a@example.org, b@example.org
Subject: =?utf-8?b?Q2VydGlmaWNhY2nDs24=?=
Content-Type: multipart/mixed; boundary=B

--B
Content-Type: text/html; charset=iso-8859-1
Content-Transfer-Encoding: quoted-printable

<style>p{}</style><p>Se=F1or  <b>Pe&ntilde;a</b>:</p><script>x()</script>Gracias<br>&euro;
--B
Content-Disposition: attachment; filename="../x"

uno
--B
Content-Type: application/pdf; name="a.pdf"
Content-Transfer-Encoding: base64

AP8A
--B
Content-Disposition: attachment; filename="c:\\otra\\a.pdf"

tres
--B
Content-Disposition: attachment; filename=".."

--B--
)";

TEST_F(Viewers, ShowAMailAndClearItAfterAFailure)
{
    open("1 10:MAIL", {600, 300});
    auto part = [&](int id) -> Window& { return *control(10).window().find(id); };
    ASSERT_EQ(form.send_to_child(10, message::application, 0, 0, folder.write("a.eml", mail)), 0);
    EXPECT_EQ(part(3).text(), "Certificación");
    EXPECT_EQ(part(11).text(), "José <jose@example.org>");
    EXPECT_EQ(part(12).text(), "a@example.org; b@example.org");
    EXPECT_EQ(shown(), "Señor Peña:\r\nGracias\r\n€");
    EXPECT_TRUE(part(22).is_shown());

    EXPECT_EQ(form.send_to_child(10, message::application, 0, 0, folder.write("a.msg", mail)), -1);
    EXPECT_EQ(part(3).text() + shown(), "");
    EXPECT_FALSE(part(22).is_shown());
}

TEST_F(Viewers, ShowEveryTextOfAMailOnce)
{
    const std::string plain = "Content-Type: text/plain\n\n";
    const std::string html = "Content-Type: text/html\n\n<p>carta</p>\n";
    const std::string pdf = "Content-Type: application/pdf\n\nx\n";
    auto parts = [](const std::string& kind, const std::vector<std::string>& contents) {
        std::string all = "Content-Type: multipart/" + kind + "; boundary=" + kind + "\n\n";
        for (const std::string& content : contents)
            all += "--" + kind + "\n" + content;
        return all + "--" + kind + "--\n";
    };
    const struct {
        std::string mail, body;
        std::size_t attachments;
    } cases[] = {
        {parts("mixed", {html, plain + "pie\n"}), "carta\npie", 0},
        {parts("mixed", {parts("alternative", {html, plain + "llana\n"}), plain + "pie\n"}), "llana\npie", 0},
        {parts("alternative", {plain + " \n", parts("related", {html, pdf})}), "carta", 1},
        {parts("alternative", {plain + "llana\n", parts("mixed", {html, pdf})}), "llana", 1},
    };
    for (const auto& [text, body, attachments] : cases) {
        const StoredMail read = read_mail(folder.write("a.eml", "To: a@example.org\n" + text)).value();
        EXPECT_EQ(read.body, body) << text;
        EXPECT_EQ(read.attachments.size(), attachments) << text;
    }
}

TEST_F(Viewers, ReadTextsInAnotherEncodingThanTheyName)
{
    const std::pair<const char*, const char*> cases[] = {
        {"plain; charset=UTF-8\n\nA\xF1o: 2 \x80", "Año: 2 €"},
        {"plain; charset=us-ascii\n\nA\xF1o: 2 \x80", "Año: 2 €"},
        {"plain; charset=x-unknown\n\nA\xF1o: 2 \x80", "Año: 2 €"},
        {"plain; charset=iso-8859-1\n\nAño: 2 €", "Año: 2 €"},
        {"plain; charset=iso-8859-15\n\nA\xF1o: 2 \xA4", "Año: 2 €"},
        {"plain; charset=windows-1252\n\nAQU\xCD\x85", "AQUÍ…"}, // UTF-8 too, by chance
        {"html; charset=utf-8\n\n<p>A\xF1o: 2 &#128;", "Año: 2 €"},
    };
    for (const auto& [text, body] : cases)
        EXPECT_EQ(read_mail(folder.write("a.eml", std::string{"Content-Type: text/"} + text)).value().body,
                  body)
            << text;
}

TEST_F(Viewers, ReadEncodedWordsWhole)
{
    const StoredMail read =
        read_mail(folder.write("a.eml", R"(From: =?utf-8?B?w5HDoQ==?= =?utf-8?B?IGJj?= <a@example.org>
Subject: =?utf-8?B?w7FhbmTDug==?=
 =?utf-8?B?IGJpcw==?= =?iso-8859-1?Q?_90_=80?=
To: "2+2=?=4" <b@example.org>
Content-Type: application/pdf; name="=?utf-8?B?w7FhbmTDug==?= =?utf-8?B?LnBkZg==?="

=?utf-8?B?eA==?=)"))
            .value();
    EXPECT_EQ(read.subject, "ñandú bis 90 €");
    EXPECT_EQ(read.sender, "Ñá bc <a@example.org>");
    EXPECT_EQ(read.to, "2+2=?=4 <b@example.org>");
    ASSERT_EQ(read.attachments.size(), 1u);
    EXPECT_EQ(read.attachments[0].name, "ñandú.pdf");
    EXPECT_EQ(read.attachments[0].bytes, "=?utf-8?B?eA==?=") << "a file is no header";
}

TEST_F(Viewers, LeaveTheFormItsKeys)
{
    open("1 10:XML MAIL E 1000:PAC");
    EXPECT_EQ(play("click 10\nkey F1\nkey enter\nkey F1\nkey tab\ntype a\nkey tab"), "1000=0 1000=0 12=a ");
}

TEST_F(Viewers, RefuseAMailWhoseAddressGroupsNestWithoutEnd)
{
    std::string groups;
    for (int count = 0; count < 100'000; ++count)
        groups += " a:\r\n";
    for (std::string start : {"To:", "Content-Type: message/rfc822\r\n\r\nCC :"})
        EXPECT_FALSE(read_mail(folder.write("a.eml", start + groups + "\r\nhola"))) << start;
    EXPECT_TRUE(read_mail(folder.write("a.eml", "To: obra: a@example.org;\r\n\r\n" + groups)));
}

TEST_F(Viewers, SaveEachAttachmentInsideTheFolder)
{
    const StoredMail read = read_mail(folder.write("in/a.eml", mail)).value();
    for (const Attachment& attachment : read.attachments)
        EXPECT_NE(access(save_attachment(attachment, folder / "in").value().c_str(), X_OK), 0);
    EXPECT_EQ(folder.read("in/x"), "uno");
    EXPECT_EQ(folder.read("in/a.pdf"), std::string("\0\xFF\0", 3));
    EXPECT_EQ(folder.read("in/a1.pdf"), "tres");
    EXPECT_EQ(folder.read("in/adjunto"), "");
    EXPECT_TRUE(is_harmless_file("a.PDF"));
    EXPECT_FALSE(is_harmless_file("a.pdf.desktop") || is_harmless_file("x"));
}

} // namespace

} // namespace editor
