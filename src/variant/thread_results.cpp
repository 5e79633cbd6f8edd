#include "variant/thread_results.hpp"

namespace vti {

ThreadResults& ThreadResults::instance()
{
    thread_local ThreadResults results;
    return results;
}

void ThreadResults::release()
{
    for (auto& result : std::exchange(results_, {})) // in the order in which they came
        result.reset();
}

} // namespace vti
