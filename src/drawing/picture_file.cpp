/*
 * Runs one drawing function on a context prepared for the format that the extension names: a PDF
 * page, a metafile recording or a bitmap. The three share the same preparation and the same test
 * for failure, and the result is completed or written only after the drawing has succeeded.
 */
#include "drawing/picture_file.hpp"

#include "canvas/images/image_file.hpp"
#include "canvas/pdf_document.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/text/characters.hpp"

namespace drawing {

int save_picture(std::string_view path, Size size, const std::function<int(Cdibdc&)>& draw)
{
    const Rect sheet = Rect::at({}, size);
    // Clipping keeps the drawing within the sheet. `erase` also resets the pen and brush, so each
    // format starts from the same state. Only a negative answer is a failure; 1 is not.
    auto fails = [&](Cdibdc& context) {
        context.canvas()->clip(sheet);
        context.erase(sheet);
        return draw(context) < 0;
    };
    const std::string extension = core::str_lower(core::path_extension(path));
    Cdibdc context;
    if (extension == "pdf") {
        canvas::PdfDocument document;
        if (document.open(path) != 0)
            return -1;
        context.contex(document.begin_page({sheet, sheet}));
        return fails(context) ? -1 : document.finish();
    }
    if (extension == "emf" || extension == "wmf") {
        // The order matters: the recording has to be open before anything is drawn, and closed
        // before its bytes are read below.
        if (context.emf() != 0 || fails(context) || context.cierra() != 0)
            return -1;
        const std::string& emf = context.metafile.bits();
        return core::file_write(path,
                                extension == "emf" ? emf : canvas::emf_to_wmf(emf, canvas::WmfForm::file));
    }
    return context.bitmap(size.width, size.height) != 0 || fails(context)
               ? -1
               : canvas::save_image(context.picture(), path);
}

} // namespace drawing
