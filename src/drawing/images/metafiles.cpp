/*
 * Keeps an enhanced metafile as one string of bytes and records, loads, saves, pastes and replays
 * it. A recording is drawn on the canvas that `create` hands out; `cierra` ends it and passes the
 * bytes to `from_bits`, which checks recorded, loaded and pasted bytes alike before they are kept.
 * The older kind is recorded in the same way and converted only when its bytes are asked for.
 */
#include "drawing/images/metafiles.hpp"

#include "canvas/clipboard.hpp"
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/system/library_environment.hpp"
#include "core/translation/translation.hpp"

namespace drawing {

using namespace core;

Canvas& Cdibemf::create(const canvas::Device& reference)
{
    libera();
    const std::string& program = library_environment().program_name;
    // The description is two texts, each ended by a zero character, and one more zero closes the
    // list.
    writer_ = canvas::emf_writer(reference, program + '\0' + "EMF de " + program + '\0' + '\0');
    return *writer_;
}

int Cdibemf::cierra()
{
    // The bytes are out of the writer before `from_bits` clears the object and destroys it, so the
    // canvas from `create` must not be used afterwards.
    return writer_ ? from_bits(writer_->finish()) : 0;
}

int Cdibemf::libera()
{
    *this = {};
    return 0;
}

int Cdibemf::from_bits(std::string bytes)
{
    libera();
    if (bytes.empty())
        return 0;
    std::optional<canvas::EmfHeader> header = canvas::read_emf_header(bytes);
    // After a refusal the object stays empty: it was cleared above, and bytes and bounds are set
    // only together.
    if (!header || canvas::is_emf_of_comments(bytes))
        return error_text(translate("No se puede recuperar información del Metaarchivo"));
    bytes_ = std::move(bytes);
    bounds_ = header->bounds;
    return 0;
}

int Cdibemf::load(std::string_view path)
{
    libera();
    std::string bytes;
    return file_read(path, bytes) != 0 ? -1 : from_bits(std::move(bytes));
}

int Cdibemf::save(std::string_view path) const
{
    // With nothing to save, or no path, this answers 0 and writes no file.
    return empty() || path.empty() ? 0 : file_write(path, bytes_);
}

int Cdibemf::from_clipboard()
{
    libera();
    canvas::ClipboardContent content = canvas::clipboard().content();
    if (!content.emf.empty())
        return from_bits(std::move(content.emf));
    if (content.wmf.empty())
        return error_text(translate("No hay datos en el portapapeles"));
    std::optional<std::string> converted = canvas::wmf_to_emf(content.wmf);
    return converted ? from_bits(std::move(*converted)) : -1;
}

int Cdibemf::to_clipboard() const
{
    if (empty())
        return error_printf("%s (EMF)", translate("Archivo no encontrado"));
    canvas::clipboard().put({.emf = bytes_});
    return 0;
}

int Cdibemf::play(Canvas& canvas, Rect area) const
{
    return empty() ? 0 : play_emf(bytes_, canvas, area);
}

std::string Cdibwmf::bits(canvas::WmfForm form) const
{
    return recording_.empty() ? "" : canvas::emf_to_wmf(recording_.bits(), form);
}

} // namespace drawing
