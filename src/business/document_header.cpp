#include "business/document.hpp"

#include "core/characters.hpp"
#include "core/text.hpp"

namespace business {

using namespace core;

// Invoices of foreign customers are registered with what kind of operation their lines are.
void Document::update_sii_flag(std::string_view country, std::string_view tax_id)
{
    auto normal = [](std::string_view text) { return str_upper(str_trim(text)); };
    std::string own_country = normal(database_.parameters().get_parameter_text("pais_cod"));
    needs_vat_operation_ = (own_country.empty() || own_country == "ES") &&
                           parameter("sii_est_obl_pre") != 0 &&
                           (normal(country) != "ES" || normal(tax_id).starts_with('N'));
}

} // namespace business
