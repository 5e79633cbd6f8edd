/*
 * Holds one RtfServices for the process and one NextMail per thread.
 */
#include "script/services.hpp"

namespace script {

RtfServices& rtf_services()
{
    static RtfServices services;
    return services;
}

NextMail& next_mail()
{
    thread_local NextMail mail;
    return mail;
}

} // namespace script
