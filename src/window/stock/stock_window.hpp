#pragma once

#include "window/window.hpp"

namespace window {

// One that paints itself, in a way that depends on whether it has the focus and is enabled.
class StockWindow : public Window {
public:
    int handle(EventMessage& event) override;

private:
    virtual void paint() = 0;
};

// The message of cutting, copying, pasting or undoing for which a key stands with those that are held, or 0.
int editing_message_of(int pressed);

} // namespace window
