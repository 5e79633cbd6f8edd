#include "exchange/signature_context.hpp"

extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    exchange::SignatureContext context;
    if (context.document.parse({data, size}) != 0)
        return 0;
    context.document.root().text_at_local_path("Signature\\KeyInfo");
    if (context.collect_references() == 0)
        for (exchange::ReferenceRecord& reference : context.references)
            context.digest_reference(reference);
    return 0;
}
