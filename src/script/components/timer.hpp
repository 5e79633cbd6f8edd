#pragma once

#include "core/system/stopwatch.hpp"
#include "script/object.hpp"

namespace script {

// What `cronometro` answers. It runs from when it is made, and anew from `inicia`.
class Ccronometro : public MemberTable<core::Stopwatch> {
public:
    static Members<core::Stopwatch> members();

    Ccronometro()
        : MemberTable(stopwatch_, members())
    {
    }

private:
    core::Stopwatch stopwatch_;
};

} // namespace script
