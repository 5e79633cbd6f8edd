#include "exchange/invoices/signature_verification.hpp"

extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    exchange::SignatureContext context;
    if (context.document.parse({data, size}) == 0)
        static_cast<void>(exchange::verify_xml_signature(context));
    return 0;
}
