/*
 * Draws a DXF file with the show program, compares the PNG pixel by pixel with a sheet painted by
 * hand, and then has the program describe that same picture and one that does not exist.
 */
#include "canvas/images/image_file.hpp"
#include "canvas/pictures.hpp"
#include "shell.hpp"
#include "temporary_folder.hpp"

#include <gtest/gtest.h>

TEST(Show, DrawsAPlanAndOpensItsPicture)
{
    TemporaryFolder folder;
    folder.write("a.dxf",
                 "0\nSECTION\n2\nENTITIES\n0\nLINE\n62\n1\n10\n10\n20\n20\n11\n90\n21\n20\n0\nEOF\n");
    const std::string show = "cd " + folder.path + " && " TOOLS_FOLDER "/show ";
    EXPECT_EQ(
        shell(show +
              "dxf a.dxf --size 100x100 --world 0,0,100,100 --state dxf_mfon=1 --state dxf_byn=0 --out a.png")
            .output,
        "{\"extents\":[8,11.6,92,28.4]}\n");
    canvas::Bitmap expected = canvas::white_sheet(100, 100);
    // The line runs from 10,20 to 90,20 with y upwards; on a sheet of 100 rows counted from the
    // top, y 20 is row 80. Colour 1 of DXF is red.
    bitmap_canvas(expected)->fill({10, 80, 90, 81}, canvas::rgb(255, 0, 0));
    EXPECT_EQ(canvas::decode_image(folder.read("a.png")).value().bitmap, expected);

    EXPECT_EQ(shell(show + "picture a.png").output, "{\"type\":0,\"width\":100,\"height\":100}\n");
    const ShellResult missing = shell(show + "picture b.png");
    EXPECT_EQ(missing.output, "{\"error\":\"Archivo no encontrado (b.png)\"}\n");
    EXPECT_EQ(missing.status, 1);
}
