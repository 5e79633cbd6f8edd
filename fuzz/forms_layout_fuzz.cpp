#include "core/settings/state.hpp"
#include "forms/form.hpp"

extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    core::state_store().keep_in_memory();
    forms::Cven form;
    form.create({}, "Os2", "fuzz", {data, size});
    form.show(false);
    form.window().move({0, 0, 200, 150});
    form.show();
    forms::pump_messages();
    return 0;
}
