#pragma once

#include "exchange/workbook/xls_records.hpp"

#include <cstdint>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace exchange {

// The texts of all cells, each written once; the cells name them by their number. Keeps views
// of the texts.
class XlsSharedStrings {
public:
    void reserve(std::size_t more) { numbers_.reserve(numbers_.size() + more); }
    void add(std::string_view text);
    std::uint32_t number_of(std::string_view text) const { return numbers_.at(text); }
    void write(XlsRecords& records) const;

private:
    std::unordered_map<std::string_view, std::uint32_t> numbers_;
    std::vector<std::string_view> texts_;
    std::uint32_t uses_ = 0;
};

} // namespace exchange
