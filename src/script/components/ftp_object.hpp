#pragma once

#include "exchange/ftp/ftp_client.hpp"
#include "script/object.hpp"

namespace script {

// What `gesftp` answers. Its members answer 0, or another number with the reason in `erro()`.
class Cgesftp : public MemberTable<exchange::Cine> {
public:
    static Members<exchange::Cine> members();

    Cgesftp()
        : MemberTable(session_, members())
    {
    }

private:
    exchange::Cine session_;
};

} // namespace script
