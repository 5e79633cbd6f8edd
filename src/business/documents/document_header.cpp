#include "business/documents/document.hpp"

#include "business/amounts.hpp"
#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_types.hpp"

namespace business {

using namespace core;

namespace {

Cvar currency_value(const Document& document, std::string_view column)
{
    const std::string& code = document.header.divcod;
    return document.cache().get_sql(text_printf("divmon.%s_%s", column, code),
                                    {text_printf("select %s from divmon where divbas=? and cod=?", column),
                                     document.database().parameters().get_parameter_text("divisa_divbas"),
                                     code});
}

} // namespace

// Invoices of foreign customers are registered with what kind of operation their lines are.
void Document::update_sii_flag(std::string_view country, std::string_view tax_id)
{
    auto normal = [](std::string_view text) { return str_upper(str_trim(text)); };
    std::string own_country = normal(database_.parameters().get_parameter_text("pais_cod"));
    needs_vat_operation_ = (own_country.empty() || own_country == "ES") &&
                           parameter("sii_est_obl_pre") != 0 &&
                           (normal(country) != "ES" || normal(tax_id).starts_with('N'));
}

Document::Currency Document::load_currency() const
{
    if (!is_foreign())
        return {};
    std::string abbreviation = currency_value(*this, "abr").to_text();
    return {abbreviation.empty() ? header.divcod : abbreviation, currency_value(*this, "res").to_text(),
            currency_value(*this, "decpre").to_int(), currency_amount_decimals()};
}

int Document::currency_amount_decimals() const
{
    return is_foreign() ? currency_value(*this, "decimp").to_int() : 0;
}

std::string Document::work_code() const
{
    return cache_.get("con", "cod", header.obride).to_text();
}

double Document::to_document_currency(double amount) const
{
    if (!is_foreign() || is_zero(amount) || is_zero(header.divcam))
        return amount;
    return round_to_decimals(currency_amount_decimals(), amount / header.divcam);
}

Status Document::set_currency(double rate, std::string_view currency)
{
    if (parameter(is_sales_side() ? "divisas_docv" : "divisas_docc") == 0)
        return error_printf(
            "%s\"%s\"",
            translate("No se ha marcado el parámetro general de utilizar divisas en documentos\n"
                      "Debe activarlo desde la ventana de parámetros generales, apartado "),
            translate("Divisas"));
    return save_header({{"divcod", currency}, {"divcam", rate}});
}

Read<Document::ProductTexts> Document::entity_product_texts(int product)
{
    using Texts = Read<ProductTexts>;
    if (product == 0 || header.entide == 0)
        return ProductTexts{};
    Cvar code, description, text;
    const int entity_type = cache_.get("con", "tip", header.entide).to_int();
    std::string_view known_by = entity_type == dictionary::type_code::supplier ? "prv" : "cli";
    if (database_.query_row(
            {text_printf("select cod,res,tex from pro%s where proide=? and %side=? order by pos", known_by,
                         known_by),
             product, header.entide},
            {&code, &description, &text}) != 0)
        return Texts::failed();
    ProductTexts texts{code.to_text(), description.to_text(), text.to_text(), {}};

    if (parameter("pro_idi" + table_name()) == 0)
        return texts;
    Cvar language;
    if (!dictionary::read_concept_subtype_column(database_, header.entide, "idiide", language) ||
        (!language.to_bool() && !database_.table("obr").read_column(header.obride, "idiide", language)))
        return Texts::failed();
    database::ValueRows translations;
    if (language.to_bool() &&
        database_.query_values(
            {"select cod,res,tex,unimed from proidi where proide=? and idiide=? order by pos", product,
             language.to_int()},
            translations) != 0)
        return Texts::failed();
    if (!translations.empty()) {
        const auto& row = translations.front();
        texts = {row[0].to_text(), row[1].to_text(), row[2].to_text(), row[3].to_text()};
    }
    return texts;
}

} // namespace business
