#include "drawing/context.hpp"

#include "canvas/printers.hpp"
#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "drawing/printer_chooser.hpp"

namespace drawing {

using namespace core;

namespace {

PrinterChooser printer_chooser;

int wrong_printer(std::string_view name)
{
    return error_printf("%s (%s)", translate("Impresora incorrecta"), name);
}

} // namespace

void set_printer_chooser(PrinterChooser chooser)
{
    printer_chooser = std::move(chooser);
}

Cdibdc::Cdibdc()
{
    font.owner_ = this;
}

Cdibdc::Cdibdc(Canvas& canvas)
    : Cdibdc()
{
    contex(canvas);
}

Cdibdc::Cdibdc(canvas::Surface& surface)
    : Cdibdc()
{
    window(surface);
}

Cdibdc::~Cdibdc() = default;

int Cdibdc::contex(Canvas& canvas)
{
    libera();
    canvas_ = &canvas;
    device_ = canvas.device();
    return 0;
}

int Cdibdc::window(canvas::Surface& surface)
{
    contex(surface.canvas());
    surface_ = &surface;
    device_ = canvas::screen_device;
    return 0;
}

int Cdibdc::display()
{
    device_ = canvas::screen_device;
    return libera();
}

int Cdibdc::bitmap(int width, int height)
{
    libera();
    picture_ = Bitmap{{width, height}, canvas::pixel_of(canvas::black)};
    if (picture_.empty())
        return error_printf("%s (%dx%d)", translate("Al crear mapa de bits"), width, height);
    own_canvas_ = canvas::bitmap_canvas(picture_);
    canvas_ = own_canvas_.get();
    device_ = canvas_->device();
    return 0;
}

int Cdibdc::emf(const Cdibdc* reference)
{
    const canvas::Device device = reference ? reference->device() : canvas::screen_device;
    libera();
    canvas_ = &metafile.create(device);
    device_ = device;
    return 0;
}

int Cdibdc::printer(std::optional<std::string_view> name, PrinterMode mode, std::string* devmode)
{
    libera();
    if (mode == PrinterMode::a4) {
        device_ = canvas::a4_device;
        return 0;
    }
    std::string chosen, chosen_devmode;
    if (!name) {
        devmode = devmode ? devmode : &chosen_devmode;
        if (int answer = printer_chooser ? printer_chooser(chosen, *devmode) : wrong_printer(""); answer != 0)
            return answer;
        name = chosen;
    }
    std::optional<canvas::Device> device = canvas::create_printer_dc(*name, devmode);
    if (!device)
        return wrong_printer(*name);
    device_ = *device;
    return 0;
}

int Cdibdc::cierra()
{
    pen.libera();
    brush.libera();
    font.libera();
    if (metafile.is_recording()) {
        metafile.cierra();
        canvas_ = nullptr;
    }
    return 0;
}

int Cdibdc::libera()
{
    cierra();
    canvas_ = nullptr;
    surface_ = nullptr;
    metafile.libera();
    own_canvas_.reset();
    picture_ = {};
    return 0;
}

} // namespace drawing
