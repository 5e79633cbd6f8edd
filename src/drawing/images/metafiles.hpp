#pragma once

#include "canvas/metafile/metafile.hpp"
#include "drawing/types.hpp"

namespace drawing {

// An enhanced metafile, being recorded or complete. Operations answer 0, or -1 with the reason.
class Cdibemf {
public:
    Canvas& create(const canvas::Device& reference = canvas::screen_device); // to draw on until `cierra`
    int cierra();
    int libera();

    int from_bits(std::string bytes);
    int copy_from(const Cdibemf& other) { return from_bits(other.bytes_); }
    int load(std::string_view path);
    [[nodiscard]] int save(std::string_view path) const;
    int from_clipboard();
    int to_clipboard() const;

    int play(Canvas& canvas, Rect area) const;

    bool is_recording() const { return writer_ != nullptr; }
    bool empty() const { return bytes_.empty(); }
    const std::string& bits() const { return bytes_; }
    Rect bounds() const { return bounds_; } // the right and bottom edges belong to it

private:
    std::unique_ptr<canvas::EmfWriter> writer_;
    std::string bytes_;
    Rect bounds_;
};

// A metafile of the older kind, which is only recorded.
class Cdibwmf {
public:
    Canvas& create(const canvas::Device& reference = canvas::screen_device)
    {
        return recording_.create(reference);
    }
    int cierra() { return recording_.cierra(); }
    int libera() { return recording_.libera(); }
    std::string bits(canvas::WmfForm form = canvas::WmfForm::embedded) const;

private:
    Cdibemf recording_;
};

} // namespace drawing
