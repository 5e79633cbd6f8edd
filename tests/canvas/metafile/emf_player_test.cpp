/*
 * Builds metafiles record by record, plays them onto white bitmaps and compares the ink.
 * metafile_of supplies the header and the starting brush and pen, so a case lists just the records
 * it is about. Some tests also send a picture through emf_writer, or through WMF and back, and
 * expect the same pixels by every route. The rest look at the size of stored images, the scaling
 * of text, and files that are cut or damaged.
 */
#include "canvas/metafile/records.hpp"
#include "canvas/pictures.hpp"

#include <gtest/gtest.h>

namespace canvas {

namespace {

using Record = std::pair<Emf, std::vector<int>>;

// Record fields are ints, so a float travels as its bit pattern: real(1) gives 0x3F800000, not 1.
int real(float value)
{
    return std::bit_cast<int>(value);
}

// A picture of 100 × 100 that draws in black without a pen.
std::string metafile_of(const std::vector<Record>& records)
{
    EmfBuilder file;
    // Stock object 4 is the black brush and 8 the empty pen. Without an outline, a rectangle 10,
    // 10, 20, 30 inks columns 10 to 19 and rows 10 to 29, which keeps the expected areas simple.
    file.add(Emf::select_object, {emf::stock_object + 4});
    file.add(Emf::select_object, {emf::stock_object + 8});
    for (const auto& [kind, fields] : records)
        file.add(kind, fields);
    // The frame is in hundredths of a millimetre, so 1000 is 10 mm; the device has 1000 pixels on
    // 100 mm, or 10 per millimetre, which makes the picture 100 pixels wide and high.
    return file.finish({{0, 0, 99, 99}, {0, 0, 1000, 1000}, {1000, 1000}, {100, 100}}, 1);
}

Bitmap many_coloured(Size size, int colours)
{
    Bitmap bitmap{size};
    // The remainder is taken before the product, so the colours run 0, 101, 202 and so on, then
    // start again. With 100'000 colours the highest is 10'099'899, which still fits in 24 bits, so
    // no two of them fall together.
    for (int i = 0; Pixel & pixel : bitmap.pixels_to_change())
        pixel = pixel_of(i++ % colours * 101);
    return bitmap;
}

} // namespace

// Records that are unknown or make no sense must be passed over: kind 999, a polygon that claims
// 2'000'000'000 points but brings one, and a restore to level 7 with nothing saved. Playing still
// returns 0 and the box after them is drawn.
TEST(EmfPlayer, KnowsWhatOtherProgramsWrite)
{
    const Record box{Emf::rectangle, {10, 10, 20, 30}};
    const Record black_pen{Emf::select_object, {emf::stock_object + 7}};
    // Two cases traced. Window extent 50, -50 on viewport 100, 100 with origin 0, 100 doubles x
    // and maps y to 100 - 2y, so the box's rows 10 to 30 become 40 to 80 and its columns 20 to 40.
    // The world transform gives x' = 100 - y and y' = x, which turns the box into 70, 10, 90, 20.
    // With map mode 2 a unit is a tenth of a millimetre, one pixel here, and y grows upwards,
    // hence the negative coordinates.
    const struct {
        std::vector<Record> records;
        Rect inked;
    } cases[] = {
        {{{Emf{999}, {1, 2}}, box}, {10, 10, 20, 30}},
        {{{Emf::map_mode, {8}},
          {Emf::window_extent, {50, -50}},
          {Emf::viewport_extent, {100, 100}},
          {Emf::viewport_origin, {0, 100}},
          box},
         {20, 40, 40, 80}},
        {{{Emf::map_mode, {2}}, {Emf::rectangle, {10, -10, 20, -30}}}, {10, 10, 20, 30}},
        {{{Emf::world_transform, {0, real(1), real(-1), 0, real(100), 0}}, box}, {70, 10, 90, 20}},
        {{{Emf::intersect_clip, {0, 0, 15, 15}}, box}, {10, 10, 15, 15}},
        {{{Emf::save, {}}, {Emf::intersect_clip, {0, 0, 15, 15}}, {Emf::restore, {-1}}, box},
         {10, 10, 20, 30}},
        {{{Emf::begin_path, {}},
          {Emf::move_to, {10, 50}},
          {Emf::poly_bezier_to, {0, 0, 0, 0, 3, 10, 10, 50, 10, 50, 50}},
          {Emf::close_figure, {}},
          {Emf::end_path, {}},
          {Emf::fill_path, {}}},
         {10, 20, 50, 50}},
        {{{Emf::polygon, {0, 0, 0, 0, 2'000'000'000, 1, 1}}, {Emf::restore, {7}}, box}, {10, 10, 20, 30}},
        {{black_pen, {Emf::move_to, {10, 50}}, {Emf::arc_to, {20, 20, 60, 60, 60, 40, 20, 40}}},
         {10, 20, 61, 51}},
        {{black_pen, {Emf::move_to, {10, 50}}, {Emf::angle_arc, {40, 40, 20, real(0), real(180)}}},
         {10, 20, 61, 51}},
        {{black_pen, {Emf::poly_draw, {0, 0, 0, 0, 3, 10, 50, 30, 50, 30, 70, 0x030206}}}, {10, 50, 31, 71}},
        {{{Emf::small_text, {10, 10, 4, 0x300, 1, 0, 0, 0x48484848}}}, {11, 12, 42, 20}},
        {{{Emf::dib_to_device, {0, 0, 0,  0, 10, 20,       0, 0, 2, 1, 76, 40, 116, 8, 0,
                                0, 1, 40, 2, 1,  0x180001, 0, 0, 0, 0, 0,  0,  0,   0}}},
         {10, 20, 12, 21}},
        {{{Emf::create_wide_pen, {1, 0, 0, 0, 0, 0x10201, 4, 0, 0, 0, 0}},
          {Emf::select_object, {1}},
          {Emf::move_to, {20, 50}},
          {Emf::line_to, {39, 50}}},
         {20, 48, 38, 52}},
    };
    for (const auto& [records, inked] : cases) {
        // The sheet is as large as the picture, so units and pixels agree and the areas above can
        // be read as pixels.
        Bitmap sheet = white_sheet(100, 100);
        EXPECT_EQ(play_emf(metafile_of(records), *bitmap_canvas(sheet), sheet.bounds()), 0);
        EXPECT_EQ(inked_area(sheet), inked) << "case " << static_cast<int>(records.front().first);
    }
}

// Played at once, and recorded again in both kinds of metafile.
TEST(EmfPlayer, ClipsAndFillsWithAnyShape)
{
    // With these two, a sketch shows directly which quarter of the 4 × 4 pixels a clip lets
    // through.
    const Record all{Emf::rectangle, {0, 0, 4, 4}}, left_half{Emf::intersect_clip, {0, 0, 2, 4}};
    // Index 1 is the one the brushes in the cases below are created under, so this record must
    // follow such a creation.
    const Record select{Emf::select_object, {1}};
    // The region takes 48 bytes: a header of 32, with one rectangle of 16 after it. The mode
    // combines it with the clip in force: 1 keeps what both share, 2 joins them, 3 keeps what just
    // one has, 4 takes the top half away, and 5 replaces the clip. After fix_clip even mode 5
    // cannot reach beyond the fixed part.
    auto top_half = [](int mode) {
        return Record{Emf::select_clip_region, {48, mode, 32, 1, 1, 16, 0, 0, 4, 2, 0, 0, 4, 2}};
    };
    // A hatched brush paints its gaps white over the black ground, unless background mode 1 comes
    // first; then the gaps stay black. Mixing by xor depends on what is already there: white on
    // white gives black, and white on red gives a colour the sketch shows as "o".
    const struct {
        std::vector<Record> records;
        std::string_view sketch;
    } cases[] = {
        {{left_half, top_half(1), all}, "##..|##..|....|...."},
        {{left_half, top_half(2), all}, "####|####|##..|##.."},
        {{left_half, top_half(3), all}, "..##|..##|##..|##.."},
        {{left_half, top_half(4), all}, "....|....|##..|##.."},
        {{left_half, top_half(5), all}, "####|####|....|...."},
        {{left_half, {Emf::fix_clip, {}}, top_half(5), all}, "##..|##..|....|...."},
        {{left_half, {Emf::move_clip, {1, 1}}, all}, "....|.##.|.##.|.##."},
        {{{Emf::exclude_clip, {1, 1, 3, 3}},
          {Emf::select_object, {emf::stock_object + 7}},
          {Emf::line_to, {4, 4}}},
         "#...|....|....|...#"},
        {{{Emf::begin_path, {}},
          {Emf::polygon, {0, 0, 0, 0, 3, 0, 0, 4, 4, 0, 4}},
          {Emf::end_path, {}},
          {Emf::clip_to_path, {1}},
          {Emf::polygon, {0, 0, 0, 0, 4, 0, 0, 9, 0, 9, 9, 0, 9}}},
         "....|#...|##..|###."},
        {{{Emf::paint_region, {0, 0, 0, 0, 64, 32, 1, 2, 32, 0, 0, 0, 0, 0, 0, 1, 1, 2, 2, 4, 3}}},
         "#...|....|..##|...."},
        {{{Emf::pie, {-10, -10, 14, 14, 600'000, -99'998, 2, -900'000}}}, "..##|..##|....|...."},
        {{all, {Emf::create_brush, {1, 2, 0xFF, 4}}, select, {Emf::rectangle, {0, 0, 3, 3}}},
         "rrr#|r..#|r..#|####"},
        {{{Emf::select_object, {emf::stock_object}},
          {Emf::mix_mode, {emf::mix_xor}},
          {Emf::rectangle, {3, 0, 4, 1}},
          {Emf::mix_mode, {emf::mix_copy}},
          {Emf::create_brush, {1, 0, 0xFF}},
          select,
          {Emf::mix_mode, {emf::mix_xor}},
          all,
          {Emf::mix_mode, {emf::mix_copy}},
          {Emf::select_object, {emf::stock_object + 4}},
          {Emf::rectangle, {1, 1, 3, 3}},
          select,
          {Emf::mix_mode, {emf::mix_xor}},
          all,
          {Emf::rectangle, {0, 3, 1, 4}}},
         "...#|.rr.|.rr.|r..."},
        {{{Emf::mix_mode, {emf::mix_xor}},
          {Emf::select_object, {emf::stock_object}},
          {Emf::rectangle, {1, 1, 3, 3}},
          {Emf::select_object, {emf::stock_object + 6}},
          {Emf::line_to, {4, 0}}},
         "####|.##.|.##.|...."},
        {{{Emf::select_object, {emf::stock_object}},
          {Emf::mix_mode, {emf::mix_xor}},
          all,
          {Emf::mix_mode, {emf::mix_copy}},
          {Emf::create_brush, {1, 0, 0xFF}},
          select,
          {Emf::rectangle, {1, 1, 3, 3}},
          {Emf::mix_mode, {emf::mix_xor}},
          {Emf::select_object, {emf::stock_object}},
          all},
         "....|.oo.|.oo.|...."},
        {{{Emf::polygon, {0, 0, 0, 0, 3, 0, 3, 3, 0, 1, 3}}}, "...#|..#.|.#..|#..."},
        {{{Emf::polygon, {0, 0, 0, 0, 4, 1, 0, 2, 0, 2, 0, 1, 0}},
          {Emf::polygon, {0, 0, 0, 0, 4, 3, 2, 3, 2, 3, 2, 3, 2}}},
         ".#..|....|...#|...."},
        {{{Emf::polygon, {0, 0, 0, 0, 4, 2, 0, 3, 0, 1, 4, 0, 4}},
          {Emf::polygon, {0, 0, 0, 0, 4, 0, 0, 2, 0, 0, 4, -2, 4}}},
         "###.|##..|##..|#..."},
        {{all, {Emf::background_mode, {1}}, {Emf::create_brush, {1, 2, 0xFF, 2}}, select, all},
         "r###|#r##|##r#|###r"},
        {{{Emf::create_mono_brush, {1, 2, 32, 40, 72, 8, 40, 2, 2, 0x10001, 0, 0, 0, 0, 0, 0, 0x80, 0x40}},
          select,
          {Emf::text_colour, {0xFF}},
          all},
         "r.r.|.r.r|r.r.|.r.r"},
    };
    // Larger than the 4 × 4 sheet on purpose: playing into 100 × 100 keeps one unit to a pixel,
    // and the sheet catches the top left corner. Playing into the sheet's own bounds would shrink
    // the picture 25 times.
    const Rect area{0, 0, 100, 100};
    auto sketch_of = [&](const std::string& emf) {
        Bitmap sheet = white_sheet(4, 4);
        EXPECT_EQ(play_emf(emf, *bitmap_canvas(sheet), area), 0);
        return sketch(sheet);
    };
    for (const auto& [records, expected] : cases) {
        const auto writer = emf_writer(screen_device);
        // The sheets start white, so the recording does too; the xor cases would otherwise meet a
        // different ground.
        writer->fill(area, white);
        play_emf(metafile_of(records), *writer, area);
        const std::string again = writer->finish();
        EXPECT_EQ(sketch_of(metafile_of(records)), expected);
        EXPECT_EQ(sketch_of(again), expected);
        // The recorded picture goes to WMF and back before it is played, and value() throws if it
        // cannot be read again.
        EXPECT_EQ(sketch_of(wmf_to_emf(emf_to_wmf(again, WmfForm::file)).value()), expected);
    }
}

TEST(EmfPlayer, KnowsAPictureThatOnlyNewerProgramsRead)
{
    // metafile_of puts two selections in front, so those do not count as drawing. A line beside
    // the comment makes the answer false, and so does having no comment at all.
    const Record comment{Emf::comment, {4, 0x2B464D45}};
    EXPECT_TRUE(is_emf_of_comments(metafile_of({comment})));
    EXPECT_FALSE(is_emf_of_comments(metafile_of({comment, {Emf::line_to, {9, 9}}})));
    EXPECT_FALSE(is_emf_of_comments(metafile_of({})));
}

TEST(EmfWriter, StoresNoMoreThanPaperShows)
{
    // With 100'000 colours the photo cannot use a palette and takes three bytes a pixel; the blank
    // sheet has one colour and fits in one bit a pixel.
    const Bitmap blank = white_sheet(900, 600), photo = many_coloured({900, 600}, 100'000);
    const struct {
        const Bitmap& picture;
        int width, size;
    } cases[] = {{photo, 600, 3 * 300 * 600}, {photo, 6000, 3 * 900 * 600}, {blank, 6000, 900 / 8 * 600}};
    // A width of 600 on paper keeps 300 of the 900 columns, two paper units to a pixel. At 6000
    // there is room for 3000, so the picture stays at 900 and is not enlarged. The margin of 3000
    // bytes covers headers and padding: a blank row is padded from 113 to 116 bytes, which adds
    // 2400 to the 67'200 expected.
    for (const auto& [picture, width, size] : cases) {
        const auto writer = emf_writer(a4_device);
        writer->image(picture, picture.bounds(), {0, 0, width, 2000});
        EXPECT_NEAR(writer->finish().size(), size, 3000);
    }
}

TEST(EmfWriter, KeepsAllColours)
{
    // The counts lie on and just past 2, 16 and 256, the most a palette of 1, 4 or 8 bits can
    // hold; 257 needs full colour.
    for (int colours : {1, 2, 3, 16, 17, 256, 257}) {
        // The 333 pixels are enough to show 257 colours, and 37 columns leave a row that needs
        // padding at each of these depths.
        const Bitmap picture = many_coloured({37, 9}, colours);
        const auto writer = emf_writer(screen_device);
        writer->image(picture, picture.bounds(), picture.bounds());
        const std::string emf = writer->finish();
        for (const std::string& file : {emf, wmf_to_emf(emf_to_wmf(emf, WmfForm::file)).value()}) {
            Bitmap sheet = white_sheet(37, 9);
            EXPECT_EQ(play_emf(file, *bitmap_canvas(sheet), sheet.bounds()), 0);
            EXPECT_TRUE(sheet == picture) << colours;
        }
    }
}

TEST(EmfPlayer, DrawsWhatCameBeforeTheDamage)
{
    std::string emf = metafile_of({{Emf::rectangle, {10, 10, 20, 30}}, {Emf::rectangle, {0, 0, 99, 99}}});
    // Counted from the end: 20 bytes of closing record, 24 of the second box (8 of kind and size,
    // 16 of coordinates), then 4 forward past its kind. A size of 0 would never lead to a next
    // record, so the player has to stop with -1 and leave the first box on the sheet.
    core::set_little_endian(emf, emf.size() - 20 - 24 + 4, 0u); // the size of the second box
    Bitmap sheet = white_sheet(100, 100);
    EXPECT_EQ(play_emf(emf, *bitmap_canvas(sheet), sheet.bounds()), -1);
    EXPECT_EQ(inked_area(sheet), (Rect{10, 10, 20, 30}));
}

TEST(EmfPlayer, StretchesLettersWithTheirPicture)
{
    const auto writer = emf_writer(screen_device);
    // Covers 200 × 40 without leaving ink, so inked_area measures the letters alone.
    writer->shape({.box = {0, 0, 200, 40}}, no_pen, no_brush);
    writer->text({10, 5}, "HHH", {.height = -20}, black);
    const std::string emf = writer->finish();
    auto inked = [&](int height) {
        Bitmap sheet = white_sheet(200, height);
        EXPECT_EQ(play_emf(emf, *bitmap_canvas(sheet), sheet.bounds()), 0);
        return inked_area(sheet);
    };
    // The sheet grows from 40 to 120 in height and keeps its width, so the letters must become
    // three times as high without spreading sideways. The margins allow for rounding to whole
    // pixels.
    EXPECT_NEAR(inked(120).right, inked(40).right, 2);
    EXPECT_NEAR(inked(120).height(), 3 * inked(40).height(), 3);
}

TEST(WmfReading, RefusesAFileThatIsCut)
{
    const std::string wmf = emf_to_wmf(metafile_of({{Emf::rectangle, {10, 10, 20, 30}}}), WmfForm::file);
    // The closing record of a WMF is 6 bytes long. A file that lacks exactly this record is still
    // read, but a cut inside it, or 2 bytes into the record before it, is refused.
    constexpr std::size_t last_record = 6;
    EXPECT_TRUE(wmf_to_emf(wmf.substr(0, wmf.size() - last_record)));
    // Written as 2UL because both entries of the list must have the same type.
    for (std::size_t missing : {2UL, last_record + 2})
        EXPECT_FALSE(wmf_to_emf(wmf.substr(0, wmf.size() - missing))) << missing;
}

} // namespace canvas
