#pragma once

#include "drawing/context.hpp"
#include "drawing/dxf/model.hpp"

namespace drawing {

enum class DxfColours { on_black, on_white, black_and_white }; // the numbers of the setting "dxf_mfon"

int dxf_color_number(std::string_view text);
Colour dxf_color_rgb(int number, DxfColours mode);

// A plan in the DXF text format.
class Cdxf {
public:
    Cdxf();

    // 0, or -1 with the reason and an empty plan. What is not understood is passed over.
    int load(std::string_view path);
    int read(std::string_view bytes);
    void clear();

    // Of what is drawn. Other programs leave old ones in the file, which count only for an empty plan.
    WorldRect extents() const { return extents_; }
    int measure();
    const DxfModel& model() const { return model_; }

    // 0; 1 or -1 when the user or a newer paint interrupts it; -1 with the reason for blocks without end.
    int draw(Cdibdc& context, WorldRect world, Rect device) const;

    // Fitted into a square of 16,384, in the colours for the reference (or a screen).
    int to_emf(Cdibemf& metafile, const Cdibdc* reference = nullptr) const;

private:
    DxfModel model_;
    WorldRect extents_;
    DxfColours colours_;
};

} // namespace drawing
