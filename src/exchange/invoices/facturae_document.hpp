#pragma once

#include "core/verdict.hpp"
#include "exchange/xml/xml_document.hpp"

#include <string_view>

namespace exchange {

// The codes by which callers choose a version; any other one is 3.1.
enum class FacturaeVersion { v3_1 = 1, v3_2 = 2, v3_2_1 = 21, v3_2_2 = 22 };

enum class FacturaeExtension { none, faceb2b };

enum class FacturaeSigner { native, java }; // facturae_signer.hpp, java_signer.hpp

// An electronic invoice in the Facturae format. What the format does not fix (parties, lines,
// totals) the caller writes with the operations of the XML document.
class IFae : public Cxml {
public:
    IFae()
        : Cxml(XmlKind::invoice)
    {
    }

    // These answer 0, or another number with a recorded error.
    int new_facturae(FacturaeVersion version, FacturaeExtension extension = FacturaeExtension::none);
    Cxmlnodo add_invoice(); // none after an error

    // The certificate is chosen by its serial number among those of this installation.
    [[nodiscard]] int save_and_sign(std::string_view file, std::string_view serial_number) const;
    [[nodiscard]] int sign_file(std::string_view file, std::string_view signed_file,
                                std::string_view serial_number) const;

    core::Verdict verify_file(std::string_view file) const; // its signature and its content

    FacturaeSigner signer = FacturaeSigner::native;
};

} // namespace exchange
