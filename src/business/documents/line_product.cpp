#include "business/amounts.hpp"
#include "business/documents/document.hpp"
#include "business/documents/document_fields.hpp"
#include "business/documents/document_links.hpp"
#include "business/documents/product_companions.hpp"
#include "business/documents/product_dates.hpp"
#include "business/master_data/product_characteristics.hpp"
#include "business/prices/supplier_prices.hpp"
#include "business/prices/tariffs.hpp"
#include "business/record_freshness.hpp"
#include "business/stock/product_locks.hpp"
#include "business/stock/serial_list.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/taxes.hpp"

#include <algorithm>
#include <tuple>

namespace business {

using namespace core;
using namespace dictionary;

bool DocumentLine::comes_from_source() const
{
    return docoritip != 0 || !docoricod.empty() || docoriide != 0 || linoriide != 0;
}

Read<bool> DocumentLine::has_destinations() const
{
    if (ide == 0 || proide == 0)
        return false;
    const int found = document_.database().row_exists(document_.table_name("prodes"), "docproide", ide);
    return found < 0 ? Read<bool>::failed() : found > 0;
}

namespace {

Status check_links(const DocumentLine& line)
{
    int type = line.document().type();
    if (line.proide == 0 || is_one_of(type, document_type::sales_offer, document_type::purchase_offer))
        return Status::done;
    if (line.comes_from_source())
        return error_text(translate("No se puede cambiar el producto de la línea de detalle, ya que\n"
                                    "ésta viene de una línea origen.\n"
                                    "Debe eliminar la línea para sustituirla por otro producto."));
    const Read<bool> has_destinations = line.has_destinations();
    if (has_destinations.was_read() && *has_destinations)
        return error_text(
            translate("No se puede cambiar el producto de la línea de detalle, ya que\n"
                      "ésta se pasó a línea/s destino.\n"
                      "Debe eliminar la línea o la línea destino para sustituirla por otro producto."));
    return has_destinations;
}

// VAT that somebody typed belonged to the line as it was.
void forget_typed_vat(const DocumentLine& line, ColumnValues& values)
{
    if (line.cuoman != 0)
        values.set("cuoman", 0);
}

// The discount that a tariff gave goes with it; one that was typed stays.
void forget_tariff(const DocumentLine& line, ColumnValues& values)
{
    if (line.taride != 0)
        values.set("dto", "");
    values.set("taride", 0);
}

// Writes another product, or none, with the serial numbers that the line has.
Status save_product(DocumentLine& line, const ColumnValues& values)
{
    const Document& document = line.document();
    if (document.moves_stock() &&
        !lock_products(document.database(), {line.proide, values.find("proide")->to_int()}))
        return Status::failed;
    SerialList serials{document.database(), document.type()};
    if (document.moves_stock() && (!serials.load(line.ide) || !serials.move_stock(SerialEffect::undo)))
        return Status::failed;
    if (!line.save(values) || !serials.move_stock(SerialEffect::apply))
        return Status::failed;
    return Status::done;
}

Status remove_product(DocumentLine& line)
{
    Document& document = line.document();
    const bool has_discount_of_tariff = line.taride != 0 && !line.dto.empty();
    ColumnValues values{{"proide", 0}, {"taride", 0}};
    forget_typed_vat(line, values);
    if (!save_product(line, values) || (has_discount_of_tariff && !line.remove_discount()) ||
        !document.compute_document_totals() || !line.apply_stock_effects())
        return Status::failed;
    return update_source_links(document, line);
}

// A customer has the prices of sales, also in a purchase; who may be both follows the document.
PriceSide price_side_of(const Document& document, int entity_type)
{
    if (document.header.tipalq)
        return PriceSide::rentals;
    return entity_type == type_code::customer   ? PriceSide::sales
           : entity_type == type_code::supplier ? PriceSide::purchases
                                                : PriceSide::of_document;
}

Read<LinePriceResult> read_line_price(const Document& document, const LineRecord& line, int product,
                                      double quantity, int date)
{
    const database::Readings readings{document.database()};
    const int entity_type = document.cache().get("con", "tip", document.header.entide).to_int();
    PriceQuestion question{
        .document_type = document.type(),
        .side = price_side_of(document, entity_type),
        .entity = document.header.entide,
        .product = product,
        .work = line.obride,
        .warehouse = line.almide,
        .date = date,
        .quantity = quantity,
    };
    if (document.parameter("dmm_vernueusa") != 0)
        question.new_or_used = line.nueusa;
    if (document.parameter(document.is_sales_side() ? "divisas_docv" : "divisas_docc") != 0) {
        question.currency = document.header.divcod;
        if (document.is_foreign() && !is_zero(document.header.divcam))
            question.exchange_rate = document.header.divcam;
    }
    const Read<LinePriceResult> tariff = determine_line_price(document.database(), question);
    return readings.status() ? tariff : Read<LinePriceResult>::failed();
}

Read<LinePriceResult> read_line_price(const DocumentLine& line, int product, double quantity)
{
    return read_line_price(line.document(), line, product, quantity, line.document().date());
}

// What a line takes from the row of its product.
struct ProductRow {
    Cvar unit, text, vat, average_price, cost_price, account, nature, analytic_account, sale_price;
};

Status read_product(const Document& document, int product, ProductRow& row)
{
    std::string columns = document.is_sales_side() ? "medide,tex,ivaide,prepma,pco,venide,natide,ingide,"
                                                   : "medide,tex,ivacomide,prepma,pco,comide,natide,gaside,";
    columns += document.header.tipalq ? "pvpalq" : "pvp";
    return document.database().table("pro").read_by_id(product, columns,
                                                       {&row.unit, &row.text, &row.vat, &row.average_price,
                                                        &row.cost_price, &row.account, &row.nature,
                                                        &row.analytic_account, &row.sale_price});
}

Status take_description(DocumentLine& line, int product, const ProductRow& row, ColumnValues& values)
{
    Document& document = line.document();
    const Read<Document::ProductTexts> known = document.entity_product_texts(product);
    if (!known)
        return Status::failed;
    Document::ProductTexts texts = *known;
    constexpr int reference_length = 24; // those of customers may be longer
    values.set("refent", str_left(texts.code, reference_length));
    if (texts.description.empty())
        texts.description = document.cache().get("con", "res", product).to_text();
    if (texts.unit.empty())
        texts.unit = document.cache().get("auxmed", "cod", row.unit.to_int()).to_text();
    values.set("res", texts.description);
    values.set("tex", texts.text.empty() ? row.text.to_text() : texts.text);
    constexpr int unit_length = 8; // codes of units may be longer
    values.set("unimed", str_left(texts.unit, unit_length));
    return Status::done;
}

Status take_costs(const DocumentLine& line, int product, const ProductRow& row, ColumnValues& values)
{
    const Document& document = line.document();
    double average = row.average_price.to_double();
    if (line.almide != 0) {
        const Read<double> in_warehouse =
            average_price_at(document.database(), product, line.almide, document.date(), document.header.hor);
        if (!in_warehouse)
            return Status::failed;
        average = *in_warehouse;
    }
    values.set("prepma", average);
    if (document.is_sales_side()) {
        double cost = row.cost_price.to_double();
        values.set("prepco", cost);
        if (!is_zero(cost) || document.parameter("ges_linpco") != 0)
            values.set("actpco", document.parameter("ges_linpmc") != 0 ? 0 : 1);
    }
    return Status::done;
}

// Where the product has none, it is that of the supplier.
int usual_nature(const Document& document, const ProductRow& row)
{
    const int own = row.nature.to_int();
    return own != 0 || document.is_sales_side()
               ? own
               : document.cache().get("prv", "natide", document.header.entide).to_int();
}

Read<int> usual_account(const DocumentLine& line, const ProductRow& row, int nature)
{
    const Document& document = line.document();
    const Read<int> account = account_for_line(document.database(), document.trade(), row.account.to_int(),
                                               nature, document.header.entide);
    return account ? line.used_goods_account(*account) : account;
}

// 0 leaves the line its own.
Read<int> usual_analytic_account(const DocumentLine& line, const ProductRow& row, int nature)
{
    const Document& document = line.document();
    if (line.cenide == 0 || document.uses_direct_analytics)
        return 0;
    return analytic_account_for_line(document.database(), document.trade(), line.cenide,
                                     {.account = row.analytic_account.to_int(),
                                      .nature = nature,
                                      .warehouse = line.almide,
                                      .product = line.proide});
}

Status take_accounts(DocumentLine& line, const ProductRow& row)
{
    const Read<int> account = usual_account(line, row, line.natide);
    if (!account || (*account != line.cueide && !line.set_account(*account)))
        return Status::failed;
    const Read<int> analytic = usual_analytic_account(line, row, line.natide);
    if (!analytic || *analytic == 0 || *analytic == line.caaide)
        return analytic;
    return line.set_column("caaide", *analytic);
}

Read<int> vat_at_document_date(const Document& document, int vat)
{
    int date = document.date();
    if (vat == 0 || date == 0)
        return vat;
    Read<int> in_force = vat_in_force_forward(vat, date, document.cache());
    if (in_force && *in_force == 0)
        in_force = vat_replacement_at(vat, date, document.cache());
    return in_force && *in_force == 0 ? vat : in_force;
}

// The columns that a rate brings along.
void take_vat(const Document& document, int vat, ColumnValues& values)
{
    values.set("ivaide", vat);
    if (document.needs_vat_operation())
        if (int operation = document.cache().get("iva", "tipope", vat).to_int(); operation != 0)
            values.set("ivaope", operation);
}

// Where the product has none, what the former one gave goes with it; any other stays.
Status take_vat_of_product(const DocumentLine& line, const ProductRow& row, ColumnValues& values)
{
    const Document& document = line.document();
    Read<int> vat = vat_at_document_date(document, row.vat.to_int());
    const Read<int> former = vat_at_document_date(document, line.product_vat());
    if (!vat || !former)
        return Status::failed;
    if (*vat == 0) {
        if (*former == 0 || line.ivaide != *former)
            return Status::done;
        vat = document.usual_vat(document.header.entide);
    }
    if (vat && !document.has_line_retentions)
        take_vat(document, *vat, values);
    return vat;
}

bool has_price(const LinePriceResult& tariff)
{
    return tariff.is_priced && tariff.tariff != 0;
}

Document::LinePrice price_of(const LinePriceResult& tariff, double quantity)
{
    bool is_net_only = is_zero(tariff.gross) && tariff.applied_discount.empty();
    return {.price = is_net_only ? tariff.net : tariff.gross,
            .quantity = quantity,
            .discount = tariff.applied_discount,
            .tariff = tariff.tariff == no_tariff::agreed ? no_tariff::typed : tariff.tariff,
            .in_document_currency = true};
}

// Yes, unless the owner says no.
Read<bool> owner_agrees(const Document& document, int product, const std::string& text)
{
    auto put = [text] { return Cvar{ask_question(translate("Confirmación"), text)}; };
    const Read<Cvar> button = document.ask({text_printf("%d %s", product, text), put});
    return button ? Read{button->to_int() == 0} : Read<bool>::failed();
}

Read<bool> wants_promotion(const Document& document, const ProductChange& change,
                           const LinePriceResult& tariff)
{
    if (tariff.promotional_product == 0 || !change.takes_promotion)
        return false;
    return owner_agrees(document, change.product,
                        translate("Se ha detectado un producto en promoción asociado a la tarifa\n"
                                  "¿Desea aplicar la promoción correspondiente?"));
}

bool has_offered_price(const DocumentLine& line, const Document::LinePrice& offered)
{
    return is_same(offered.price, line.document().is_foreign() ? line.tardiv : line.tar) &&
           offered.discount == line.dto;
}

// The price that a line has may have been agreed on, so another one does not replace it unseen.
Read<bool> wants_tariff(const DocumentLine& line, const Document::LinePrice& offered)
{
    const Document& document = line.document();
    if (has_offered_price(line, offered))
        return true;
    const DocumentDecimals decimals = document.decimals();
    std::string price = decimals.amount_text(offered.price);
    if (!offered.discount->empty())
        price += text_printf(" (%s %s)", translate("Dto."), *offered.discount);
    return owner_agrees(document, line.proide,
                        text_printf("%s\n(%s %s: %s)\n\n%s",
                                    translate("La tarifa da otro precio para esta cantidad"),
                                    decimals.quantity_text(offered.quantity), translate("Uds."), price,
                                    translate("¿Desea aplicarlo?")));
}

// Without a tariff: that of the product, but no less than the minimum price of its family.
Read<double> usual_price(const DocumentLine& line, const ProductRow& row, const LinePriceResult& tariff)
{
    const Document& document = line.document();
    const Read<double> price =
        document.is_sales_side()
            ? row.sale_price.to_double()
            : supplier_purchase_price(document.database(), line.proide, document.header.entide);
    return price && tariff.is_priced ? std::max(*price, tariff.net) : price;
}

// The price of a tariff, else the usual one of the product.
Status take_price(DocumentLine& line, const ProductRow& row, const LinePriceResult& tariff, double quantity)
{
    Document& document = line.document();
    if (has_price(tariff))
        return document.set_line_price(line, price_of(tariff, quantity));
    const Read<double> price = usual_price(line, row, tariff);
    if (!price)
        return Status::failed;
    ColumnValues values;
    if (document.is_sales_side() && document.header.entide == 0) // that of the customer is still to come
        values.set("taride", no_tariff::usual);
    if (document.is_foreign() && !is_same(*price, line.tardiv * document.header.divcam)) {
        double rate = document.header.divcam;
        line.tardiv = is_zero(rate) ? *price : *price / rate;
        values.set("tardiv", line.tardiv);
    }
    const double former_quantity = line.can;
    return line.compute_line_amounts(*price, quantity, values) ? line.save_amounts(values, former_quantity)
                                                               : Status::failed;
}

// What goods were bought at is their usual price by now, whoever typed it.
Read<bool> has_usual_price(const DocumentLine& line, const LinePriceResult& tariff)
{
    const Document& document = line.document();
    const Read<bool> was_bought = document.is_sales_side() ? false
                                  : document.moves_stock() || line.comes_from_source()
                                      ? true
                                      : line.has_destinations();
    ProductRow row;
    if (!was_bought.was_read() || !read_product(document, line.proide, row))
        return Read<bool>::failed();
    const Read<double> price = usual_price(line, row, tariff);
    return price ? Read{!*was_bought && is_same(*price, line.tar)} : Read<bool>::failed();
}

// Nothing else tells a price that was offered without a tariff, or by an agreement, from one typed by hand.
Status mark_offered_price(DocumentLine& line, const LinePriceResult& offered)
{
    if (line.taride != 0 || !line.dto.empty())
        return Status::done;
    const double price = line.document().is_foreign() ? line.tardiv : line.tar;
    const Read<bool> is_offered = offered.agreed.agreement != 0 ? is_same(offered.gross, price)
                                  : has_price(offered)          ? false
                                                                : has_usual_price(line, offered);
    return is_offered.was_read() && *is_offered ? line.set_column("taride", no_tariff::usual)
                                                : Status{is_offered};
}

// In the currency of its document
Document::LinePrice agreed_price(const DocumentLine& agreed, double quantity)
{
    return {.price = agreed.document().is_foreign() ? agreed.tardiv : agreed.tar,
            .quantity = quantity,
            .discount = agreed.dto,
            .in_document_currency = true};
}

// What goes to somebody else by now costs what it did.
Status take_agreed_price(DocumentLine& line, const DocumentLine& agreed)
{
    const DocumentHeader &own = line.document().header, &first = agreed.document().header;
    if (own.entide != first.entide || own.divcod != first.divcod)
        return Status::done;
    const Document::LinePrice price = agreed_price(agreed, line.can);
    if (!has_offered_price(line, price) && !line.document().set_line_price(line, price))
        return Status::failed;
    return line.taride == agreed.taride ? Status::done : line.set_column("taride", agreed.taride);
}

Status take_product(DocumentLine& line, const ProductChange& change, const LinePriceResult& tariff)
{
    const Document& document = line.document();
    ProductRow row;
    ColumnValues values{{"proide", change.product}};
    forget_tariff(line, values);
    forget_typed_vat(line, values);
    if (!read_product(document, change.product, row) ||
        !take_description(line, change.product, row, values) ||
        !take_costs(line, change.product, row, values) || !take_vat_of_product(line, row, values))
        return Status::failed;
    values.set("natide", usual_nature(document, row));
    const int former_vat = line.ivaide;
    if (!save_product(line, values) || !line.document().lead_surcharges(former_vat) ||
        !take_accounts(line, row))
        return Status::failed;
    return take_price(line, row, tariff, is_zero(line.can) ? change.quantity : line.can);
}

Status take_characteristics(const DocumentLine& line)
{
    const Document& document = line.document();
    if (!delete_element_characteristics(document.database(), line.ide, document.type()))
        return Status::failed;
    return copy_product_characteristics(document.database(), line.proide, line.ide, document.type());
}

// Those of its companions too, before any of them: two users may have them in opposite orders.
Status lock_all_products(const DocumentLine& line, const ProductChange& change)
{
    if (change.depth > 0)
        return Status::done;
    std::vector<int> products;
    if (!collect_products(line.document(), change.product, products))
        return Status::failed;
    products.push_back(line.proide);
    return lock_products(line.document().database(), products);
}

Status take_product_and_companions(DocumentLine& line, const ProductChange& change)
{
    const Read<LinePriceResult> tariff =
        read_line_price(line, change.product, is_zero(line.can) ? change.quantity : line.can);
    if (!tariff)
        return Status::failed;
    const Read<bool> is_promoted = wants_promotion(line.document(), change, *tariff);
    if (!is_promoted.was_read())
        return Status::failed;
    if (*is_promoted) {
        ProductChange promotion = change;
        promotion.product = tariff->promotional_product;
        promotion.takes_promotion = false;
        ++promotion.depth;
        return change_line_product(line, promotion);
    }
    ProductCompanions companions;
    const Document& document = line.document();
    if (!read_companions(document.database(), document.trade(), change.product, companions) ||
        !take_product(line, change, *tariff))
        return Status::failed;
    return add_companion_lines(line, companions, change.depth);
}

} // namespace

Status change_line_product(DocumentLine& line, const ProductChange& change)
{
    if (change.depth > most_levels_of_companions)
        return error_text(translate("No se pueden definir productos ligados recursivamente o con un nivel de "
                                    "anidamiento mayor de 20"));
    if (!line.document().is_loaded())
        return error_text("E0802181255");
    if (line.ide == 0)
        return Status::done;
    return line.document().store_change([&] {
        if (change.checks_links && !check_links(line))
            return Status::failed;
        if (change.product == 0)
            return remove_product(line);
        return lock_all_products(line, change) ? take_product_and_companions(line, change) : Status::failed;
    });
}

Status DocumentLine::replace_product(int product, double quantity)
{
    return document_.store_change([&]() -> Status {
        const int former = proide;
        if (!change_line_product(*this, {.product = product, .quantity = quantity}))
            return Status::failed;
        if (document_.line_index_by_id(ide) < 0)
            return error_text("081616-1");
        return proide == former || take_characteristics(*this) ? update_product_dates(*this) : Status::failed;
    });
}

Read<ColumnValues> DocumentLine::usual_columns()
{
    ProductRow row;
    ColumnValues values;
    if (!read_product(document_, proide, row) || !take_description(*this, proide, row, values))
        return Read<ColumnValues>::failed();
    const int nature = usual_nature(document_, row);
    Read<int> account = usual_account(*this, row, nature);
    if (account && *account == 0 && proide == 0)
        account = account_for_entity(document_.database(), document_.trade(), document_.header.entide);
    const Read<int> analytic = usual_analytic_account(*this, row, nature);
    if (!account || !analytic)
        return Read<ColumnValues>::failed();
    values.set("natide", nature);
    values.set("cueide", *account);
    if (cenide != 0 && !document_.uses_direct_analytics)
        values.set("caaide", *analytic != 0 ? *analytic : document_.header.caaide);
    return values;
}

Status DocumentLine::renew_usual_columns(const ColumnValues& former)
{
    const Read<ColumnValues> usual = usual_columns();
    if (!usual)
        return Status::failed;
    auto has = [&](const ColumnValues& values, std::string_view column) {
        const auto field = std::ranges::find(line_fields, column, &RecordField<LineRecord>::column);
        return agrees<LineRecord>(*this, *field, *values.find(column));
    };
    auto is_outdated = [&](std::string_view column) { return has(former, column) && !has(*usual, column); };
    const bool has_own_nature = natide != 0 && !has(former, "natide");
    const bool has_outdated_account = is_outdated("cueide") && !has_own_nature;
    ColumnValues changes;
    for (const auto& [column, value] : *usual)
        if (column != "cueide" && is_outdated(column) && !(column == "caaide" && has_own_nature))
            changes.set(column, value);
    if (!changes.empty() && !save(changes))
        return Status::failed;
    return has_outdated_account ? set_account(usual->find("cueide")->to_int()) : Status::done;
}

Status DocumentLine::note_offered_price(const DocumentLine* source)
{
    const DocumentLine& agreed = source ? *source : *this;
    if (taride != 0 || proide == 0 || agreed.proide != proide)
        return Status::done;
    if (source && has_offered_price(*this, agreed_price(agreed, can)))
        return set_column("taride", no_tariff::usual);
    const Read<LinePriceResult> offered =
        read_line_price(document_, agreed, proide, agreed.can, agreed.document().date());
    if (!offered)
        return Status::failed;
    if (source && agreed.taride == no_tariff::discount_only) { // the part of a kit
        Document::LinePrice fixed = agreed_price(agreed, can);
        fixed.discount = has_price(*offered) ? offered->applied_discount : "";
        return has_offered_price(*this, fixed) ? set_column("taride", no_tariff::discount_only)
                                               : Status::done;
    }
    // Whoever passes a line on gives it the price of that one, whatever a tariff says for a part.
    if (source && has_price(*offered))
        return has_offered_price(*this, price_of(*offered, can)) ? set_column("taride", no_tariff::usual)
                                                                 : Status::done;
    return mark_offered_price(*this, *offered);
}

Status DocumentLine::fix_price(double price)
{
    return document_.set_line_price(*this,
                                    {.price = price, .quantity = can, .tariff = no_tariff::discount_only});
}

Status DocumentLine::renew_tariff_price(const DocumentLine* source)
{
    if (taride == 0 || (source && source->proide != proide) || is_adjudicated())
        return Status::done;
    return document_.store_change([&] {
        if (source)
            return take_agreed_price(*this, *source);
        const Read<LinePriceResult> tariff = read_line_price(*this, proide, can);
        if (!tariff)
            return Status::failed;
        if (taride == no_tariff::discount_only)
            return document_.set_line_price(*this,
                                            {.price = document_.is_foreign() ? tardiv : tar,
                                             .quantity = can,
                                             .discount = has_price(*tariff) ? tariff->applied_discount : "",
                                             .in_document_currency = true})
                       ? set_column("taride", no_tariff::discount_only)
                       : Status::failed;
        ProductRow row;
        ColumnValues values;
        if (tariff->tariff <= 0) // else it replaces the former one
            forget_tariff(*this, values);
        if (!read_product(document_, proide, row) || (!values.empty() && !save(values)) ||
            !take_price(*this, row, *tariff, can))
            return Status::failed;
        return taride != 0 ? Status::done : set_column("taride", no_tariff::usual);
    });
}

Status DocumentLine::renew_price_after(const std::function<Status()>& change)
{
    if (proide == 0 || comes_from_source() || is_adjudicated())
        return document_.store_change(change);
    return document_.store_change([&] {
        const Read<LinePriceResult> former = read_line_price(*this, proide, can);
        if (!former || !change())
            return Status::failed;
        const Read<LinePriceResult> next = read_line_price(*this, proide, can);
        if (!next)
            return Status::failed;
        auto terms = [](const LinePriceResult& price) {
            return std::tie(price.tariff, price.net, price.gross, price.applied_discount);
        };
        if (terms(*next) == terms(*former))
            return Status::done;
        return mark_offered_price(*this, *former) ? renew_tariff_price() : Status::failed;
    });
}

Status DocumentLine::set_quantity(double quantity)
{
    const bool is_offered =
        document_.owner == Owner::user && proide != 0 && !document_.ges_cannotar_applies();
    const Read<LinePriceResult> tariff =
        is_offered ? read_line_price(*this, proide, quantity) : LinePriceResult{};
    if (!tariff)
        return Status::failed;
    const Read<bool> takes_tariff =
        has_price(*tariff) ? wants_tariff(*this, price_of(*tariff, quantity)) : false;
    if (!takes_tariff.was_read())
        return Status::failed;
    Document::LinePrice price =
        *takes_tariff ? price_of(*tariff, quantity) : Document::LinePrice{.price = tar, .quantity = quantity};
    price.updates_planning = false;
    return document_.store_change([&] { return reprice_with_companions(*this, price); });
}

Status DocumentLine::set_vat(int vat, bool in_force_at_document_date)
{
    if (!document_.is_loaded())
        return error_text("E0802181251");
    if (ide == 0 || document_.has_line_retentions)
        return Status::done;
    constexpr int retention = 9;
    Cvar kind;
    if (vat != 0 && !document_.cache().lookup("iva", "tip", vat, kind))
        return Status::failed;
    if (kind.to_int() == retention &&
        !database::same_name(document_.database().parameters().get_parameter_text("pais_cod"), "mx"))
        return error_text(
            translate("Este tipo de iva (Retenciones) no se puede utilizar en líneas de detalle."));
    const Read<int> in_force = in_force_at_document_date ? vat_at_document_date(document_, vat) : vat;
    if (!in_force)
        return Status::failed;
    ColumnValues values;
    take_vat(document_, *in_force, values);
    if (!document_.is_sales_side()) // a sales invoice keeps what was typed, such as the amount of a rental
        forget_typed_vat(*this, values);
    return document_.store_change([&] {
        const int former = ivaide;
        return save(values) && document_.lead_surcharges(former) ? document_.compute_document_totals()
                                                                 : Status::failed;
    });
}

} // namespace business
