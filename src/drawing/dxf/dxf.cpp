#include "drawing/dxf/dxf.hpp"

#include "core/files/file.hpp"
#include "core/settings/state.hpp"

#include <cmath>

namespace drawing {

namespace {

bool is_sound(WorldRect extents)
{
    return std::isfinite(extents.width()) && std::isfinite(extents.height()) && extents.width() > 0 &&
           extents.height() > 0;
}

} // namespace

Cdxf::Cdxf()
    : colours_{core::state_get_int("dxf", "mfon")}
{
}

void Cdxf::clear()
{
    model_ = {};
    extents_ = {};
}

int Cdxf::load(std::string_view path)
{
    std::string bytes;
    return core::file_read(path, bytes) != 0 ? -1 : read(bytes);
}

int Cdxf::read(std::string_view bytes)
{
    clear();
    if (read_dxf(bytes, model_) != 0 || measure() != 0) {
        clear();
        return -1;
    }
    const Cdxfvar* least = model_.find_header_variable("$EXTMIN");
    const Cdxfvar* most = model_.find_header_variable("$EXTMAX");
    if (least && most && !is_sound(extents_))
        extents_ = {least->point.x, least->point.y, most->point.x, most->point.y};
    return 0;
}

} // namespace drawing
