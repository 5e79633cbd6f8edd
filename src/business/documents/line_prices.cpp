#include "business/amounts.hpp"
#include "business/documents/document.hpp"
#include "business/documents/document_links.hpp"
#include "business/prices/tariffs.hpp"
#include "business/stock/serial_list.hpp"
#include "business/works/planned_prices.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/prices.hpp"
#include "dictionary/store_all.hpp"

#include <array>

namespace business {

using namespace core;

namespace {

double ratio(double value, double divisor)
{
    return is_zero(divisor) ? value : value / divisor;
}

} // namespace

Status DocumentLine::compute_line_amounts(double price, double quantity, ColumnValues& changes)
{
    const DocumentDecimals decimals = document_.decimals();
    const bool is_rental = document_.header.tipalq;
    const double units = is_rental ? quantity * dias : quantity;
    // Amounts that come from another currency keep what rounding would take from them, and "5$" is one in
    // that currency.
    auto rounded = [this](double value, int places) {
        return document_.is_foreign() ? value : round_to_decimals(places, value);
    };
    auto discounted = [&](double value, int places) {
        const double rate = document_.is_foreign() ? document_.header.divcam : 1;
        return rounded(is_zero(rate) ? apply_discount_chain(dto, -1, value)
                                     : rate * apply_discount_chain(dto, -1, value / rate),
                       places);
    };

    double net = price;
    double total = price * units;
    if (!dto.empty() && is_zero(total)) {
        if (!is_rental)
            net = discounted(price, decimals.price);
    } else if (!dto.empty() && is_rental) {
        total = discounted(total, decimals.amount);
        net = ratio(total, units);
    } else if (!dto.empty()) {
        const Read<bool> modifies_price =
            dictionary::discount_modifies_price(document_.database(), document_.header.entide);
        if (!modifies_price.was_read())
            return Status::failed;
        if (*modifies_price) {
            net = discounted(price, decimals.price);
            total = quantity * net;
        } else {
            net = ratio(discounted(total, 6), quantity);
            total = discounted(total, decimals.amount);
        }
    }
    total = rounded(total, decimals.amount);
    net = rounded(net, decimals.price);
    if (document_.keeps_more_price_decimals) {
        if (dto.empty())
            net = price;
        else
            net = is_zero(total) ? discounted(price, -1) : ratio(total, units);
    }

    tar = price;
    pre = net;
    can = quantity;
    tot = total;
    for (auto [column, value] : {std::pair{"tar", tar}, {"pre", pre}, {"can", can}, {"tot", tot}})
        changes.set(column, value);
    if (is_rental)
        changes.set("dias", dias);
    if (document_.is_foreign()) {
        totdiv = round_to_decimals(document_.currency_amount_decimals(),
                                   is_zero(units * tardiv) ? ratio(tot, document_.header.divcam)
                                                           : apply_discount_chain(dto, -1, units * tardiv));
        changes.set("totdiv", totdiv);
    }
    return Status::done;
}

// The cost budget's line went to a contract.
bool DocumentLine::is_adjudicated() const
{
    return dncproide != 0 && document_.cache().get("dncpro", "adjctride", dncproide).to_int() != 0;
}

namespace {

Status update_last_price(const DocumentLine& line)
{
    const Document& document = line.document();
    const bool is_credit = line.can < 0; // maybe of an older price
    if (document.type() != document_type::sales_invoice || !line.dto.empty() || is_credit)
        return Status::done;
    return update_customer_last_price(document.database(), line.tar, line.proide, document.header.entide,
                                      document.date());
}

Status update_planned_price(const Document& document, const DocumentLine& line)
{
    if (line.dncproide == 0 || line.obride == 0)
        return Status::done;
    const std::array<int, 1> changed{line.ide};
    if (document.type() == document_type::purchase_contract && document.parameter("obr_actplanif") != 0)
        return copy_contract_prices_to_planning(document.database(), line.obride, line.dncide,
                                                document.header.ide, changed);
    if (document.type() == document_type::purchase_order && document.parameter("obr_actplanifdcp") != 0)
        return copy_document_prices_to_planning(document.database(), line.obride, line.dncide, changed);
    return Status::done;
}

// Serial numbers and batches go the other way when a line becomes a return. Otherwise they stay, for some
// of their units may be sold.
Status save_with_serials(DocumentLine& line, const ColumnValues& changes, double former_quantity)
{
    const Document& document = line.document();
    if (!document.moves_stock() || (line.can < 0) == (former_quantity < 0))
        return line.save(changes);
    SerialList serials{document.database(), document.type()};
    if (!line.remove_lot() || !serials.load(line.ide) || !serials.move_stock(SerialEffect::undo) ||
        !line.save(changes) || !serials.move_stock(SerialEffect::apply))
        return Status::failed;
    return Status::done;
}

} // namespace

Status DocumentLine::save_amounts(const ColumnValues& changes, double former_quantity)
{
    if (document_.counts_from_beginning() && !is_same(can, former_quantity) && !renew_origin_quantity())
        return Status::failed;
    if (!save_with_serials(*this, changes, former_quantity) || (proide != 0 && !apply_stock_effects()))
        return Status::failed;
    if (document_.moves_stock() && !is_same(can, former_quantity) &&
        !update_reservations(can, former_quantity, document_.trade()))
        return Status::failed;
    return update_source_links(document_, *this) ? document_.compute_document_totals() : Status::failed;
}

Status Document::set_line_price(DocumentLine& line, const LinePrice& price)
{
    if (!is_loaded())
        return error_text("E0802181250");
    if (line.ide == 0)
        return Status::done;
    const double net_before = line.pre, price_before = line.tar;
    const std::string discount_before = line.dto;
    const double quantity_before = line.can;
    return store_change([&]() -> Status {
        if (type() == document_type::purchase_offer && line.is_adjudicated())
            return error_text(
                translate("Esta línea ya ha sido adjudicada en algún contrato.\nNo se puede continuar."));
        if (line.almide == 0 && line.needs_warehouse())
            return error_text(translate("No se ha indicado almacén en la línea"));
        ColumnValues changes;
        double local_price = price.price;
        if (is_foreign()) {
            if (price.in_document_currency) {
                line.tardiv = price.price;
                local_price = is_zero(header.divcam) ? price.price : price.price * header.divcam;
            } else if (!is_same(price.price, line.tardiv * header.divcam)) {
                line.tardiv = ratio(price.price, header.divcam); // the totals in that currency count on it
            }
            changes.set("tardiv", line.tardiv);
        }
        if (price.discount) {
            line.dto = *price.discount;
            changes.set("dto", line.dto);
        }
        if (!line.compute_line_amounts(local_price, price.quantity, changes))
            return Status::failed;
        if (price.tariff != no_tariff::typed)
            changes.set("taride", price.tariff);
        else if (!is_same(line.pre, net_before) && // which may also be rounded for another quantity
                 (!is_same(line.tar, price_before) || line.dto != discount_before))
            changes.set("taride", 0); // the tariff no longer gives the price
        if (!line.save_amounts(changes, quantity_before) || !update_last_price(line))
            return Status::failed;
        return price.updates_planning ? update_planned_price(*this, line) : Status::done;
    });
}

bool Document::ges_cannotar_applies() const
{
    return is_one_of(type(), document_type::sales_delivery, document_type::sales_invoice) &&
           parameter("ges_cannotar") != 0;
}

Status DocumentLine::reprice(double price, double quantity)
{
    return document_.set_line_price(*this, {.price = price, .quantity = quantity});
}

Status DocumentLine::set_price(double price)
{
    return reprice(price, can);
}

Verdict DocumentLine::set_cost_price(double cost)
{
    if (!check_action_permission(document_.database().user(), "GESMODPCO", dictionary::UserAction::modify))
        return Verdict::refused;
    return dictionary::verdict_after(set_column("prepco", cost));
}

Status DocumentLine::remove_discount()
{
    return document_.set_line_price(*this, {.price = tar, .quantity = can, .discount = ""});
}

} // namespace business
