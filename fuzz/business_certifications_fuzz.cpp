#include "business/lives/certification_life.hpp"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    return business::lives::live_by<business::lives::CertificationLife>({data, size});
}
