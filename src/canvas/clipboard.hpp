#pragma once

#include "canvas/bitmap.hpp"

namespace canvas {

// One thing in the forms that are on offer; the others are empty.
struct ClipboardContent {
    std::string text = {};
    std::string rtf = {};
    Bitmap bitmap = {};
    std::string emf = {};
    std::string wmf = {};
};

// A clipboard that only its own thread sees. That of a real desktop derives from it.
class Clipboard {
public:
    virtual ~Clipboard() = default;
    virtual ClipboardContent content() { return content_; }
    virtual void put(ClipboardContent content) { content_ = std::move(content); }

private:
    ClipboardContent content_;
};

Clipboard& clipboard();
void set_clipboard(Clipboard* clipboard); // for this thread; null gives it its own back

} // namespace canvas
