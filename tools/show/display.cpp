/*
 * Reports an error and returns null, so callers must test the result.
 */
#include "core/error_record.hpp"
#include "options.hpp"
#include "window/presenter.hpp"

namespace show {

std::unique_ptr<window::Presenter> open_display()
{
    core::error_text("This build has no presenter for a real screen");
    return nullptr;
}

} // namespace show
