#include "canvas/metafile/records.hpp"

// Behind a sound header, since finding one would take the whole run.
extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    using namespace canvas;
    const std::string bytes{data, size};
    Bitmap sheet{{64, 64}};
    const auto canvas = bitmap_canvas(sheet);
    const std::string header =
        EmfBuilder{}.finish({{0, 0, 99, 99}, {}, {960, 960}, {254, 254}}, 1).substr(0, emf::header_size);
    play_emf(read_emf_header(bytes) ? bytes : header + bytes, *canvas, sheet.bounds());
    if (auto converted = wmf_to_emf(bytes))
        play_emf(*converted, *canvas, sheet.bounds());
    return 0;
}
