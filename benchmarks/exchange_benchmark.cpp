// Signing and verifying an invoice of 2,000 lines, beside what xmlsec1's library takes for the same.

#include "core/settings/settings_store.hpp"
#include "exchange/invoices/facturae_signer.hpp"
#include "exchange/invoices/sample_invoice.hpp"
#include "exchange/invoices/signature_verification.hpp"
#include "exchange/invoices/test_certificate.hpp"

#include <benchmark/benchmark.h>
#include <libxml/parser.h>
#include <sys/stat.h>
#include <xmlsec/crypto.h>
#include <xmlsec/templates.h>
#include <xmlsec/xmldsig.h>
#include <xmlsec/xmltree.h>

namespace exchange {

namespace {

struct Invoice {
    Invoice()
    {
        TestCertificate{0x0A}.write_pem(folder / "a.pem");
        core::users_store().load(folder.write("usuarios.ini", "certificados=" + folder.path));
        std::string text = sample_invoice;
        const std::size_t begin = text.find("<InvoiceLine>"), end = text.find("<!-- two -->");
        const std::string line = text.substr(begin, end - begin);
        for (int i = 0; i < 2000; ++i)
            text.insert(begin, line);
        folder.write("plain.xml", text);
        if (sign_facturae(folder / "plain.xml", folder / "signed.xml", "0a") != 0)
            std::abort();
        xmlSecInit();
        xmlSecCryptoAppInit(nullptr);
        xmlSecCryptoInit();
    }

    TemporaryFolder folder;
};

const Invoice& invoice()
{
    static const Invoice made;
    return made;
}

void sign(benchmark::State& state)
{
    const std::string plain = invoice().folder / "plain.xml", output = invoice().folder / "out.xml";
    for (auto _ : state)
        if (sign_facturae(plain, output, "0a") != 0)
            state.SkipWithError("not signed");
}
BENCHMARK(sign)->Unit(benchmark::kMillisecond);

void verify_signature(benchmark::State& state)
{
    const std::string file = invoice().folder / "signed.xml";
    for (auto _ : state) {
        SignatureContext context;
        if (context.open(file) != 0 || verify_xml_signature(context) != SignatureState::valid)
            state.SkipWithError("not valid");
    }
}
BENCHMARK(verify_signature)->Unit(benchmark::kMillisecond);

// Signs the signed file anew, or verifies it, with all that goes with it: reading, and writing what was made.
void with_xmlsec(benchmark::State& state, bool signs)
{
    const std::string key = invoice().folder / "a.pem", file = invoice().folder / "signed.xml";
    for (auto _ : state) {
        xmlDoc* document = xmlReadFile(file.c_str(), nullptr, 0);
        const xmlChar* ids[] = {reinterpret_cast<const xmlChar*>("Id"), nullptr};
        xmlSecAddIDs(document, xmlDocGetRootElement(document), ids);
        xmlNode* signature =
            xmlSecFindNode(xmlDocGetRootElement(document), xmlSecNodeSignature, xmlSecDSigNs);
        xmlSecDSigCtx* context = xmlSecDSigCtxCreate(nullptr);
        context->signKey =
            xmlSecCryptoAppKeyLoad(key.c_str(), xmlSecKeyDataFormatPem, nullptr, nullptr, nullptr);
        const int result =
            signs ? xmlSecDSigCtxSign(context, signature) : xmlSecDSigCtxVerify(context, signature);
        if (result != 0 || context->status != xmlSecDSigStatusSucceeded)
            state.SkipWithError("refused");
        if (signs)
            xmlSaveFile((invoice().folder / "other.xml").c_str(), document);
        xmlSecDSigCtxDestroy(context);
        xmlFreeDoc(document);
    }
}
BENCHMARK_CAPTURE(with_xmlsec, sign, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(with_xmlsec, verify, false)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace exchange
