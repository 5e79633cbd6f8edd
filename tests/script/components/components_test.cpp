#include "canvas/images/image_file.hpp"
#include "exchange/ftp/ftp_server.hpp"
#include "script/script_fixture.hpp"
#include "shell.hpp"

namespace script {

namespace {

using Components = ScriptTest;

TEST_F(Components, AScannerReadsTheBarcodes)
{
    const struct {
        std::string function, text, file, scanned;
        canvas::Size least;
    } cases[] = {
        {"QRCode",
         "https://obras.example/f?n=1",
         "qr.bmp",
         "QR-Code:https://obras.example/f?n=1\n",
         {75, 75}},
        {"QRCode", "Año: 5 €", "qr.unknown", "QR-Code:Año: 5 €\n", {63, 63}},
        {"QRCode", "nº 7", "qr.png", "QR-Code:nº 7\n", {63, 63}},
        {"EAN128", "(01)08412345678905(10)AB", "ean.png", "CODE-128:010841234567890510AB\n", {1800, 180}},
        {"EAN128", "10A(21)C", "bare.png", "CODE-128:10A(21)C\n", {1800, 180}},
        {"EAN128", "(01)08412345678905|(10)AB", "both.png", "CODE-128:0108412345678905\n", {1800, 300}},
        {"EAN128",
         "90" + std::string(46, '7'),
         "ean.jpg",
         "CODE-128:90" + std::string(46, '7') + "\n",
         {1800, 180}},
    };
    for (const auto& [function, text, file, scanned, least] : cases) {
        ASSERT_EQ(outcome_of(function + "('" + text + "', publico('" + file + "'))"), "0") << text;
        EXPECT_EQ(shell("zbarimg -q --nodbus - <" + home / file).output, scanned);
        const canvas::Size size = canvas::decode_image(home.read(file))->bitmap.size();
        EXPECT_TRUE(size.width >= least.width && size.height >= least.height) << text;
    }
    const canvas::Bitmap picture = canvas::decode_image(home.read("ean.png"))->bitmap;
    const canvas::Bitmap blank{{200, 40}, canvas::pixel_of(canvas::rgb(255, 255, 255))};
    EXPECT_TRUE(picture.part(canvas::Rect::at({200, 140}, blank.size())) == blank) << "under the bars";
    EXPECT_FALSE(picture.part(canvas::Rect::at({900, 140}, blank.size())) == blank) << "the caption";
    expect_outcomes({
        {"EAN128('|(10)A', publico('long.png')) > 0 && EAN128('(10)A|x', publico('long.png')) > 0", "1"},
        {"EAN128(Array(50).join(7), publico('long.png')) + erro",
         "-1EAN-128: máximo número de caracteres 48: 49"},
        {"QRCode(Array(9000).join('x'), publico('long.png')) > 0 && QRCode('', publico('long.png')) > 0",
         "1"},
        {"EAN128('(10)A[2]', publico('long.png')) > 0", "1"},
        {"QRCode('a', publico('no/such/folder.png'))", "-1"},
    });
    EXPECT_EQ(home.read("long.png"), "(missing)");
}

TEST_F(Components, AScriptWorksAnFtpServer)
{
    FtpServer server;
    home.write("local.txt", "12345");
    EXPECT_EQ(
        outcome_of("var f = gesftp; JSON.stringify([f.OPEN('" + server.address + R"js(', 'ana', 'se:creta'),
        f.md('obra'), f.md('old'), f.rd('old'), f.Ls('*', 1).length, f.cd('obra'), f.cd, f.ls('*'),
        f.put('año', 'a.txt', 1), f.put(publico('local.txt'), 'b.txt'), f.put(publico('local.txt'), 'c.txt', 0),
        f.ren('b.txt', 'it\'s "b".txt'), f.del('c.txt'), f.get('a.txt'), f.get('a.txt', publico('got.txt')),
        f.ls('*.txt').map(function (entry) { return entry.slice(0, 3).concat(entry[3] > 20000000) }),
        f.get('none'), erro != '', f.close(), f.del('a.txt')]))js"),
        R"([0,0,0,0,1,0,"/obra",[],0,0,0,0,0,"año",0,[["a.txt",0,3,true],["it's \"b\".txt",0,5,true]],"",true,0,-1])");
    EXPECT_EQ(home.read("got.txt"), "a\xF1o");
}

} // namespace

} // namespace script
