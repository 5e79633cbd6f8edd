#include "core/settings/state.hpp"
#include "forms/form.hpp"

// The bytes follow the head of a first line, so that the shortest of them make a control.
extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    constexpr canvas::Rect small{0, 0, 80, 40}; // the fuzzer traces the filling of every pixel
    core::state_store().keep_in_memory();
    forms::Cven form;
    form.create({}, "Om0s2", "fuzz", std::string{"1 "}.append(data, size));
    form.show(false);
    form.window().move(small);
    form.show();
    forms::pump_messages();
    return 0;
}
