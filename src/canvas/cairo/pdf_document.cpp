/*
 * Builds a PDF with Cairo and commits its file once the whole of it is written. Cairo hands its
 * bytes to State::write, which gathers them in `unwritten`; after each page `flush` passes them to
 * the file, and `finish` writes the end. A PdfPage holds back lines and letters until something
 * else has to be drawn, so that many go out in one call. The calls go open, begin_page, end_page,
 * finish; begin_page needs the State that open has made.
 */
#include "canvas/pdf_document.hpp"

#include "canvas/cairo/cairo_canvas.hpp"
#include "core/error_record.hpp"
#include "core/text/encoding.hpp"
#include "core/translation/translation.hpp"
#include "platform/file.hpp"

#include <cairo-pdf.h>

#include <cerrno>
#include <map>
#include <optional>
#include <utility>

namespace canvas {

namespace {

constexpr double points_per_inch = 72;
constexpr std::size_t most_points = 1000; // that wait: a longer list costs the allocator more than it saves

// The shift, x0 and y0, is not compared: joined runs are drawn under the system of the first, so a
// glyph's place must be in the glyph itself.
bool is_same(const cairo_matrix_t& first, const cairo_matrix_t& second)
{
    return first.xx == second.xx && first.yx == second.yx && first.xy == second.xy && first.yy == second.yy;
}

// The surface keeps the bytes for as long as it needs them.
void attach(cairo_surface_t* surface, const char* type, std::string_view bytes)
{
    // On success Cairo owns the string and frees it through `release`; otherwise `kept` still
    // holds it and frees it here.
    auto kept = std::make_unique<std::string>(bytes);
    auto release = [](void* text) { std::unique_ptr<std::string>{static_cast<std::string*>(text)}; };
    if (cairo_surface_set_mime_data(surface, type, reinterpret_cast<const unsigned char*>(kept->data()),
                                    kept->size(), release, kept.get()) == CAIRO_STATUS_SUCCESS)
        kept.release();
}

std::string identity_of(const Bitmap& bitmap)
{
    if (bitmap.origin())
        return bitmap.origin()->identity;
    std::string_view bytes{reinterpret_cast<const char*>(bitmap.pixels().data()),
                           bitmap.pixels().size_bytes()};
    // The width is in it because the same pixels can make a picture of 2 by 8 or of 4 by 4.
    return std::to_string(bitmap.width()) + ":" + std::to_string(std::hash<std::string_view>{}(bytes));
}

class PdfPage : public CairoCanvas {
public:
    PdfPage(cairo_surface_t* surface, const Device& device)
        : CairoCanvas(device)
    {
        // At 300 dots an inch the scale is 0.24: a page of 2500 pixels is 600 points wide, and
        // drawing goes on in pixels.
        double scale = points_per_inch / device.dots_per_inch;
        cairo_pdf_surface_set_size(surface, device.page.width() * scale, device.page.height() * scale);
        cairo_.reset(cairo_create(surface));
        cairo_scale(cairo_.get(), scale, scale);
    }

    cairo_status_t end()
    {
        cairo_show_page(target());
        return cairo_status(cairo_.get());
    }

private:
    // Whoever takes the context may change its colour or draw over what waits. So that is drawn
    // first, and the emptied `colour_` makes the next collect_in set the colour anew. Waiting
    // lines and letters share one colour, so their order does not matter.
    cairo_t* target() override
    {
        draw_lines();
        draw_letters();
        colour_.reset();
        return cairo_.get();
    }

    // A plan has 100,000 lines, and Cairo keeps each thing that is drawn until the page ends. So while the
    // colour and the clip stay the same, lines wait for others with their pen and letters for their face.
    void collect_in(Colour colour)
    {
        if (colour_ != colour || !is_clip_applied())
            painting_in(colour);
        colour_ = colour;
    }

    void stroke(const Contour& contour, const Pen& pen, cairo_line_join_t join) override
    {
        // Inverting depends on what is there already, and a joined path would cover a crossing
        // once instead of twice.
        if (state().inverting)
            return CairoCanvas::stroke(contour, pen, join);
        collect_in(pen.colour);
        // Comes before `pen_` changes, since the waiting lines are drawn with it. The limit is
        // tested before adding: at 1000 points one more contour still joins, whatever its length.
        if (pen != pen_ || join != join_ || points_ > most_points)
            draw_lines();
        pen_ = pen;
        join_ = join;
        points_ += contour.size();
        add_line(cairo_.get(), contour, pen);
    }

    void show(const GlyphRun& run, Colour colour) override
    {
        if (state().inverting)
            return CairoCanvas::show(run, colour);
        collect_in(colour);
        if (run.face != letters_.face || !is_same(run.system, letters_.system) ||
            letters_.glyphs.size() > most_points)
        {
            draw_letters();
            // The run holds a bare pointer, so this reference keeps the face alive while its
            // letters wait. The old face may go here, hence the drawing before.
            face_.reset(cairo_scaled_font_reference(run.face));
            letters_ = run;
        } else {
            letters_.glyphs.insert(letters_.glyphs.end(), run.glyphs.begin(), run.glyphs.end());
        }
    }

    void draw_lines()
    {
        if (std::exchange(points_, 0) > 0)
            stroke_lines(cairo_.get(), pen_, join_);
    }

    void draw_letters()
    {
        if (letters_.glyphs.empty())
            return;
        // Lines may still wait in the context's path: save and restore leave it alone, and its
        // points are already transformed.
        cairo_save(cairo_.get());
        cairo_transform(cairo_.get(), &letters_.system);
        cairo_set_scaled_font(cairo_.get(), letters_.face);
        cairo_show_glyphs(cairo_.get(), letters_.glyphs.data(), static_cast<int>(letters_.glyphs.size()));
        cairo_restore(cairo_.get());
        letters_.glyphs.clear();
    }

    // Of a padded picture that ends between two points, Cairo would store a new copy each time.
    cairo_extend_t picture_edges() const override { return CAIRO_EXTEND_NONE; }

    // Cairo reads pictures when their page ends, and copies those that are gone by then.
    CairoSurface surface_of(const Bitmap& bitmap) override
    {
        std::string identity = identity_of(bitmap);
        auto [picture, is_new] = pictures_.try_emplace(identity, Picture{bitmap});
        if (is_new) {
            picture->second.surface = CairoCanvas::surface_of(bitmap);
            // By this name Cairo stores a picture once in the document, even when a later page
            // makes a new surface for it.
            attach(picture->second.surface.get(), CAIRO_MIME_TYPE_UNIQUE_ID, identity);
            if (bitmap.origin() && !bitmap.origin()->jpeg.empty())
                attach(picture->second.surface.get(), CAIRO_MIME_TYPE_JPEG, bitmap.origin()->jpeg);
        }
        return CairoSurface{cairo_surface_reference(picture->second.surface.get())};
    }

    struct Picture {
        Bitmap bitmap;
        CairoSurface surface = {};
    };
    std::map<std::string, Picture> pictures_;
    CairoContext cairo_;
    std::optional<Colour> colour_; // of what waits
    Pen pen_;
    cairo_line_join_t join_ = CAIRO_LINE_JOIN_ROUND;
    std::size_t points_ = 0; // of its lines
    GlyphRun letters_;
    std::unique_ptr<cairo_scaled_font_t, Release<cairo_scaled_font_destroy>> face_;
};

} // namespace

struct PdfDocument::State {
    std::string path;
    platform::Replacement file;
    std::string unwritten;
    int write_error = 0;
    CairoSurface surface; // writes to the members above, also while it is destroyed
    std::optional<PdfPage> page;

    // Cairo writes a few bytes at a time.
    static cairo_status_t write(void* state, const unsigned char* bytes, unsigned int count)
    {
        static_cast<State*>(state)->unwritten.append(reinterpret_cast<const char*>(bytes), count);
        return CAIRO_STATUS_SUCCESS;
    }

    // The first error of the file stays: later calls write nothing more and report it again, ahead
    // of any status of Cairo.
    int flush(cairo_status_t status)
    {
        if (write_error == 0 && !file.write(std::exchange(unwritten, {})))
            write_error = errno;
        if (write_error != 0)
            return failure(write_error);
        if (status != CAIRO_STATUS_SUCCESS)
            return core::error_printf("%s (%s)\n%s", core::translate("Al crear archivo"), path,
                                      cairo_status_to_string(status));
        return 0;
    }

    int failure(int reason) const
    {
        std::string message = core::text_printf("%s (%s)", core::translate("Al crear archivo"), path);
        // Set after the message is made, as making it could change errno.
        errno = reason;
        return core::error_sys(message);
    }
};

PdfDocument::PdfDocument() = default;
PdfDocument::~PdfDocument() = default;

int PdfDocument::open(std::string_view path, std::string_view title)
{
    state_ = std::make_unique<State>();
    state_->path = path;
    // Cairo keeps the address of the State, which therefore stays in one place on the heap. The
    // size is provisional: a PdfPage sets its own.
    state_->surface.reset(cairo_pdf_surface_create_for_stream(State::write, state_.get(), 595, 842));
    if (!title.empty())
        cairo_pdf_surface_set_metadata(state_->surface.get(), CAIRO_PDF_METADATA_TITLE,
                                       core::as_utf8(std::string{title}).c_str());
    if (!state_->file.open(path))
        state_->write_error = errno;
    return state_->flush(CAIRO_STATUS_SUCCESS);
}

Canvas& PdfDocument::begin_page(const Device& device)
{
    return state_->page.emplace(state_->surface.get(), device);
}

int PdfDocument::end_page()
{
    if (!state_ || !state_->page)
        return 0;
    cairo_status_t status = state_->page->end();
    state_->page.reset();
    return state_->flush(status);
}

int PdfDocument::finish()
{
    if (!state_)
        return 0;
    int result = end_page();
    // Taken out of the document, so a second finish returns 0 and a failure drops the State
    // without a commit.
    std::unique_ptr<State> state = std::move(state_);
    cairo_surface_finish(state->surface.get());
    // Finishing the surface writes the end of the PDF, so one more flush has to follow. After a
    // failed page it is skipped, and the error is not reported twice.
    if (result != 0 || state->flush(cairo_surface_status(state->surface.get())) != 0)
        return -1;
    return state->file.commit() ? 0 : state->failure(errno);
}

} // namespace canvas
