#pragma once

#include "canvas/stateful_canvas.hpp"

#include <optional>

namespace canvas {

// Records what is drawn as an enhanced metafile (EMF), in plain records that other programs read.
class EmfWriter : public StatefulCanvas {
public:
    using StatefulCanvas::StatefulCanvas;
    virtual std::string finish() = 0; // the bytes of the file; its picture is as large as what was drawn
};
std::unique_ptr<EmfWriter> emf_writer(const Device& device, std::string_view description = {});

struct EmfHeader {
    Rect bounds; // of what is drawn, in the pixels of the recording; the right and bottom edges belong to it
    Rect frame;  // of the picture, in hundredths of a millimetre
    Size device_pixels;
    Size device_millimetres;
    int palette_entries = 0;
};
std::optional<EmfHeader> read_emf_header(std::string_view emf);

// Whether the whole picture is in comments that only newer programs read (EMF+).
bool is_emf_of_comments(std::string_view emf);

// Draws the picture stretched into an area and skips records that it does not know. After damage, which
// is a recorded error (-1), what came before it has been drawn.
int play_emf(std::string_view emf, Canvas& canvas, Rect area);

// The older metafiles (WMF) are only converted. A file begins with a header that says how large it is,
// which one inside a document lacks.
enum class WmfForm { file, embedded };
bool is_wmf(std::string_view bytes);
std::optional<std::string>
wmf_to_emf(std::string_view wmf);                           // nothing, with a recorded error, when it is none
std::string emf_to_wmf(std::string_view emf, WmfForm form); // of what an EmfWriter made

} // namespace canvas
