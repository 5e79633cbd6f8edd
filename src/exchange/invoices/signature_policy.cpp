#include "exchange/invoices/signature_policy.hpp"

namespace exchange {

namespace {

constexpr std::string_view description =
    "Política de firma electrónica para facturación electrónica con formato Facturae";

constexpr SignaturePolicy version_3_0{"http://www.facturae.es/politica de firma formato facturae/"
                                      "politica de firma formato facturae v3_0.pdf",
                                      description, "HQvPemjDslVpcNmaJPpbHzhdZ50="};

constexpr SignaturePolicy version_3_1{"http://www.facturae.es/politica_de_firma_formato_facturae/"
                                      "politica_de_firma_formato_facturae_v3_1.pdf",
                                      description, "Ohixl6upD6av8N7pEvDABhEL6hM="};

} // namespace

const SignaturePolicy& signature_policy(std::string_view schema_version)
{
    return schema_version == "3.0" ? version_3_0 : version_3_1;
}

} // namespace exchange
