#include "cube/configuration.hpp"
#include "cube/cube_file.hpp"
#include "cube/table.hpp"

// The bytes change a good cube file from some place on, and are a configuration of what is read.
extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    cube::Pivot good;
    good.dimensions = {{.name = "a", .members = {{"x"}, {"y"}}}, {.name = "b", .members = {{"1", true}}}};
    good.measures = {{"c"}, {"d", cube::Measure::Kind::formula, true, "c*2"}};
    good.placements[cube::vertical].dimensions = {0, 1};
    good.cell_count = 2;
    good.keys = {0, 0, 1, 0};
    good.sums = {1, 0, 2, 0};
    std::string bytes = cube_file_bytes(good);
    if (size > 0)
        bytes.replace(static_cast<unsigned char>(data[0]) % bytes.size(), size - 1, data + 1, size - 1);

    cube::Pivot pivot = cube::read_cube_bytes(bytes).value_or(good);
    if (size % 2 == 0)
        static_cast<void>(apply_configuration_text(pivot, {data, size}));
    const cube::PivotView view{pivot};
    const cube::Table table{view};
    for (int row = 0; row < table.rows; ++row)
        for (int column = 0; column < table.columns; ++column)
            table.at(row, column);
    return 0;
}
