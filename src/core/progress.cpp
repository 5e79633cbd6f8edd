#include "core/progress.hpp"

#include "core/user_interface.hpp"

#include <utility>

namespace core {

ProgressScope::ProgressScope(std::string_view title, std::string_view text, bool interruptible)
    : opened_(user_interface().open_progress(title, text, interruptible))
{
}

int ProgressScope::end()
{
    return std::exchange(opened_, false) ? user_interface().close_progress() : 0;
}

int progress_text(std::string_view text, int done, int total)
{
    return user_interface().show_progress(text, done, total) ? 1 : 0;
}

} // namespace core
