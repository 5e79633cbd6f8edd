#pragma once

namespace core {

// While one lives, the process date of its thread stays: what runs past midnight has one date.
class KeptDate {
public:
    KeptDate();
    ~KeptDate();
    KeptDate(const KeptDate&) = delete;
    KeptDate& operator=(const KeptDate&) = delete;
};

} // namespace core
