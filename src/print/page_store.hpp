#pragma once

#include "drawing/images/metafiles.hpp"

namespace print {

// The recorded pages of one preview, from 1, as temporary files that go with it. Operations answer 0, or -1
// with the reason.
class PageStore {
public:
    PageStore();
    ~PageStore();
    PageStore(const PageStore&) = delete;
    PageStore& operator=(const PageStore&) = delete;

    int count() const { return count_; } // also of those that could not be written, or have been dropped
    std::string path_of(int number) const;
    [[nodiscard]] int add(const drawing::Cdibemf& page);
    [[nodiscard]] int load(int number, drawing::Cdibemf& page) const;
    void keep_only_newest(int pages);

private:
    int prefix_;
    int oldest_ = 1;
    int count_ = 0;
};

} // namespace print
