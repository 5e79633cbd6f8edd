#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace dictionary {

// What was read from a database, under the "Data State" that its connection told before the reading.
// The state differs after every write. An engine that tells none has nothing kept.
template <typename Reading>
class KeptReadings {
public:
    std::shared_ptr<const Reading> find(const std::string& state, int company = 0)
    {
        std::lock_guard lock{mutex_};
        auto known = readings_.find({state, company});
        return known == readings_.end() ? nullptr : known->second;
    }

    void keep(const std::string& state, Reading reading, int company = 0)
    {
        constexpr std::size_t most = 512;
        if (state.empty())
            return;
        std::lock_guard lock{mutex_};
        if (readings_.size() == most)
            readings_.clear(); // most of them are of states that are past
        readings_[{state, company}] = std::make_shared<const Reading>(std::move(reading));
    }

private:
    std::mutex mutex_;
    std::map<std::pair<std::string, int>, std::shared_ptr<const Reading>> readings_;
};

} // namespace dictionary
