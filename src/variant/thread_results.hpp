#pragma once

#include <memory>
#include <utility>
#include <vector>

namespace vti {

// What the module handed out on this thread, such as the texts of replies: each thing stays where
// it is until the host, on the same thread, says that it has finished with them.
class ThreadResults {
public:
    static ThreadResults& instance(); // of this thread

    template <typename Result>
    Result& add(Result result)
    {
        auto kept = std::make_shared<Result>(std::move(result));
        results_.push_back(kept);
        return *kept;
    }

    void release();

private:
    std::vector<std::shared_ptr<void>> results_;
};

} // namespace vti
