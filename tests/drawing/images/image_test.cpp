/*
 * Checks that pictures come back from many formats with the right size and colours, and that
 * damaged or endless input ends in an error. Most tests start from halves(), encode or save it,
 * sometimes alter its bytes, and read it back through Cimagen or canvas::decode_image. Later tests
 * look up cells by short reference texts and compare icons drawn through drawn(). The last error
 * and the clipboard outlive a call, so they are set just before the step that is checked.
 */
#include "drawing/images/image.hpp"

#include "canvas/clipboard.hpp"
#include "canvas/images/dib.hpp"
#include "canvas/images/image_file.hpp"
#include "canvas/images/postscript.hpp"
#include "canvas/pictures.hpp"
#include "core/error_record.hpp"
#include "core/files/little_endian.hpp"
#include "drawing/images/bitmap_file.hpp"
#include "drawing/images/image_reference.hpp"
#include "shell.hpp"
#include "temporary_folder.hpp"

#include <gtest/gtest.h>

namespace drawing {

using namespace std::string_literals;
using canvas::black;
using canvas::white;

namespace {

// 40 × 20, black on the left and white on the right.
Bitmap halves()
{
    Bitmap bitmap = canvas::white_sheet(40, 20);
    bitmap_canvas(bitmap)->fill({0, 0, 20, 20}, black);
    return bitmap;
}

Bitmap drawn(const std::function<void(Cdibdc&)>& draw, int size = 40)
{
    Cdibdc context;
    context.bitmap(size, size);
    context.erase();
    draw(context);
    return context.picture();
}

} // namespace

TEST(Images, EveryReadableFormatOpens)
{
    TemporaryFolder folder;
    folder.write("a.eps",
                 "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 100 50 140 70\n100 50 20 20 rectfill showpage\n");
    ASSERT_EQ(save_image(halves(), folder / "a.png"), 0);
    ASSERT_EQ(save_image(halves(), folder / "a.pcx"), 0);
    std::string padded = canvas::encode_dib(halves(), canvas::DibOpacity::premultiplied);
    // Zeroes the fourth byte of each 32-bit pixel. The file must still open as black and white, so
    // an opacity that is zero throughout may not hide the picture.
    for (std::size_t i = canvas::plain_dib_header_size + 3; i < padded.size(); i += 4)
        padded[i] = 0; // as most programs leave it
    // The s suffix keeps the zero bytes; without it the text would end at the first one.
    folder.write("padded.bmp", "BM\0\0\0\0\0\0\0\0\x36\0\0\0"s + padded);
    folder.write("a.dcx", "\xB1\x68\xDE\x3A\x0C\0\0\0\0\0\0\0"s + folder.read("a.pcx"));
    std::string wpg =
        "\xFFWPC\x10\0\0\0\x01\x16\x01\0\0\0\0\0\x0B\x5A\x28\0\x14\0\x01\0\x48\0\x48\0"s; // one bit deep, in
                                                                                          // runs
    for (int row = 0; row < 20; ++row)
        wpg += "\x82\0\x83\xFF"s;
    folder.write("a.wpg", wpg + "\x10\0"s);
    // Semicolons part the tools in the parentheses, so the status covers cd, pngtopnm and the last
    // cp. A converter that fails shows up below, when its file does not open.
    ASSERT_EQ(shell("cd " + folder.path +
                    " && pngtopnm a.png >p && (pnmtojpeg p >a.jpg; ppmtobmp p >a.bmp; cp a.bmp a.dib; "
                    "ppmtobmp -os2 p >a.rle; pamtogif p >a.gif;"
                    "pnmtotiff p >a.tif; pamtotga p >a.tga; ppmtopgm p | pgmtopbm -threshold | pbmtogem "
                    ">a.img; cp a.png png.jpg; cp a.jpg a.jpeg; cp a.tif a.tiff) 2>/dev/null")
                  .status,
              0);

    for (const char* name : {"a.png", "a.jpg", "a.bmp", "a.dib", "a.rle", "a.gif", "a.tif", "a.tga", "a.pcx",
                             "a.dcx", "a.img", "a.eps", "a.wpg", "png.jpg", "padded.bmp", "a.jpeg", "a.tiff"})
    {
        Cimagen image;
        ASSERT_EQ(image.open(folder / name), 0) << name << ": " << core::last_error().message;
        EXPECT_EQ(image.extents(), (Rect{0, 0, 39, 19})) << name;
        // Both samples lie 15 pixels from the edge at x = 20, and the limits leave room for JPEG
        // losses.
        EXPECT_LT(canvas::grey_of(image.bitmap().colour_at(5, 10)), 30) << name;
        EXPECT_GT(canvas::grey_of(image.bitmap().colour_at(35, 10)), 220) << name;
    }
}

TEST(Images, DamagedAndDisguisedFilesAreErrors)
{
    const std::string jpeg = *canvas::encode_image(halves(), "jpg"),
                      png = *canvas::encode_image(halves(), "png");
    std::string huge = *canvas::encode_image(halves(), "bmp");
    // A BMP holds its width at offset 18 and its height at 22. The product, 3,600,000,000 pixels,
    // exceeds a signed 32-bit count, while the data is still that of 40 × 20.
    core::set_little_endian(huge, 18, 60'000u);
    core::set_little_endian(huge, 22, 60'000u);
    const std::string svg =
        R"(<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9"/></svg>)";
    const std::pair<const char*, std::string> files[] = {
        {"cut.jpg", jpeg.substr(0, jpeg.size() - 12)},
        {"cut.png", png.substr(0, png.size() / 2)},
        {"huge.bmp", huge},
        {"huge.eps", "%!PS\n%%BoundingBox: 0 0 60000 60000\nshowpage\n"},
        {"cut.eps", "%!PS\n%%EndProlog\n0 0"},
        {"endless.wpg",
         "\xFFWPC\x10\0\0\0\x01\x16\x01\0\0\0\0\0\x11\x18\0\0\0\0\x28\0\x14\0%!PS\n{} loop   \n\x10\0"s},
        {"svg.png", svg},
        {"svg.tga", svg},
        {"svg.img", svg},
        {"a.fpx", "x"},
        {"a.emf", "x"},
        {"a.wmf", "x"}};
    for (const auto& [name, bytes] : files) {
        Cimagen image;
        // Cleared first, so that the message checked below comes from this open().
        core::last_error() = {};
        EXPECT_EQ(image.open(name, bytes), -1) << name;
        EXPECT_FALSE(image.is_open() || core::last_error().message.empty()) << name;
    }
    Cimagen image;
    // This ending gives 0 yet leaves the image closed, even with sound PNG bytes, so callers need
    // is_open() as well as the result.
    EXPECT_EQ(image.open("foto.j", png), 0);
    EXPECT_FALSE(image.is_open());
    EXPECT_EQ(Cmapdib{}.parse(huge), -1);
    EXPECT_EQ(Cmapdib{}.parse("PK.."), -1);
    EXPECT_EQ(core::last_error().message, "No es un DIB (PK)");
}

TEST(Images, PostScriptGivesOnePageOrIsStopped)
{
    // (atend) puts the bounding box off to the end of the file. Neither program below draws, so
    // printed text or a second page must still leave one white 40 × 20 sheet.
    const std::string start = "%!PS\n%%BoundingBox: (atend)\n", end = "\n%%BoundingBox: 0 0 40 20\n";
    for (const char* program : {"(noise) print", "showpage showpage"})
        EXPECT_EQ(canvas::decode_image(start + program + end).value().bitmap, canvas::white_sheet(40, 20));
    EXPECT_FALSE(canvas::render_postscript(start + "{} loop" + end, std::chrono::milliseconds{200}));
}

TEST(Images, APhotoStandsUprightHoweverTheCameraWasHeld)
{
    const std::string note = "\xFF\xE1\0\x22"
                             "Exif\0\0II*\0\x08\0\0\0\1\0\x12\1\3\0\1\0\0\0\6\0\0\0\0\0\0\0"s;
    // The note goes in right after the two-byte start marker of the JPEG.
    const std::string jpeg = canvas::encode_image(halves(), "jpg").value().insert(2, note);
    const Bitmap turned = canvas::decode_image(jpeg).value().bitmap;
    // 40 × 20 becomes 20 × 40 and the black left half is now on top, where (10, 5) is sampled.
    ASSERT_EQ(turned.size(), (Size{20, 40}));
    EXPECT_LT(canvas::grey_of(turned.colour_at(10, 5)), 30);
    const Bitmap as_stored = canvas::decode_image(jpeg, {}, canvas::CameraNote::ignored).value().bitmap;
    EXPECT_EQ(as_stored.size(), halves().size());
    EXPECT_NE(as_stored.origin()->identity, turned.origin()->identity); // both may stand in one PDF
    const Bitmap stored = canvas::decode_image(turned.origin()->jpeg).value().bitmap; // as in a PDF
    EXPECT_EQ(stored.size(), turned.size());

    std::string scan = canvas::encode_image(halves(), "tif").value();
    const std::size_t name = scan.find("\x0D\1\2\0\1\0\0\0\0"s); // an empty field
    ASSERT_NE(name, scan.npos);
    // Nine bytes replace nine, so the offsets inside the TIFF stay right.
    scan.replace(name, 9, "\x12\1\3\0\1\0\0\0\6"s);
    EXPECT_EQ(canvas::decode_image(scan).value().bitmap.size(), turned.size());
}

TEST(Images, APhotoCdIsNotItsThumbnail)
{
    std::string file(0xC0800, '\0');
    file.replace(0x800, 7, "PCD_IPI");
    EXPECT_EQ(canvas::decode_image(file, "pcd").value().bitmap.size(), (Size{768, 512}));
}

TEST(Images, KeepTheirAspectAndCrossTheClipboard)
{
    canvas::clipboard().put({.bitmap = halves()});
    Cimagen image;
    ASSERT_EQ(image.from_clipboard(), 0);
    // The image keeps its size on the 40 × 40 page, centred with 10 pixels above and below. White
    // leaves no ink, so the right edge is 20, not 40.
    EXPECT_EQ(inked_area(drawn([&](Cdibdc& c) { image.draw(c, image.extents(), c.page()); })),
              (Rect{0, 10, 20, 30}));

    Cdibwmf recording;
    recording.create().fill({0, 0, 30, 10}, black);
    recording.cierra();
    canvas::clipboard().put({.wmf = recording.bits()});
    ASSERT_EQ(image.from_clipboard(), 0);
    EXPECT_EQ(image.type(), ImageType::metafile);
    EXPECT_EQ(image.extents(), (Rect{0, 0, 29, 9}));
}

TEST(ImageReferences, NameTheirCells)
{
    TemporaryFolder folder;
    ASSERT_EQ(save_image(Bitmap{{8, 40}}, folder / "narrow.png"), 0);
    const std::string key = std::to_string(register_bitmap(halves()));
    // Cells are counted from '0': ':' follows '9' and is column 10, so x = 10 × 16 = 160. With ¿
    // cells are 32 wide, and 12 is column 1, row 2, at (32, 64). After !! come two digits each for
    // column, row, width and height: 02 01 10 20 starts at (2 × 10, 1 × 20).
    const std::pair<std::string, Rect> cases[] = {
        {"¡:0bar1", {160, 0, 176, 16}}, {"!!02011020BAR1", {20, 20, 30, 40}},
        {"¿12BAR3", {32, 64, 64, 96}},  {">10" + key, {16, 0, 32, 16}},
        {"|BOLITA", {0, 0, 16, 16}},    {folder / "narrow.png@1", {0, 16, 16, 32}},
    };
    for (const auto& [reference, area] : cases) {
        const ImageCell cell = load_image_bitmap(reference);
        EXPECT_FALSE(cell.bitmap.empty()) << reference;
        EXPECT_EQ(cell.area, area) << reference;
    }
    EXPECT_EQ(load_image_bitmap("&16barra.0302").area, (Rect{48, 32, 64, 48}));
    EXPECT_EQ(image_reference_size("*«00" + key), (Size{16, 16}));
    for (const char* nothing : {">00140737488355", "¡", "¡¡0", "&", "NOSUCH"})
        EXPECT_TRUE(load_image_bitmap(nothing).bitmap.empty()) << nothing;
}

TEST(ImageReferences, TypesOfConceptLookDifferent)
{
    // Starts with the blank picture, so an icon that draws nothing fails too.
    std::vector<Bitmap> seen{drawn([](Cdibdc&) {})};
    for (const char* type : {"!40tipos16", "!50tipos16", "!52tipos16", "!O0tipos16"}) {
        const Bitmap icon = drawn([=](Cdibdc& c) { c.draw_icon(type, 0, 0); });
        EXPECT_EQ(std::ranges::count(seen, icon), 0) << type;
        seen.push_back(icon);
    }
}

TEST(ImageReferences, AGreyedIconGetsItsColoursBack)
{
    auto icon = [](IconMode mode) { return drawn([=](Cdibdc& c) { c.draw_icon("¡<0BAR2", 0, 0, mode); }); };
    // Drawing normal, grey and normal again shows whether greying altered pixels that later calls
    // use.
    const Bitmap before = icon(IconMode::normal);
    EXPECT_NE(icon(IconMode::grey), before);
    EXPECT_EQ(icon(IconMode::normal), before);
}

} // namespace drawing
