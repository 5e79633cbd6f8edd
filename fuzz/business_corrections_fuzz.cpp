#include "business/lives/correction_life.hpp"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    return business::lives::live_by<business::lives::CorrectionLife>({data, size});
}
