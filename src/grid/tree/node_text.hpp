#pragma once

#include <string>
#include <string_view>

namespace grid {

// The cell of a node: "'caption',image".
struct NodeText {
    explicit NodeText(std::string_view cell);
    std::string with_caption(std::string_view new_caption) const; // a cell of the same image

    std::string caption;
    std::string image;

private:
    std::string cell_;
    std::size_t caption_end_ = cell_.size();
};

} // namespace grid
