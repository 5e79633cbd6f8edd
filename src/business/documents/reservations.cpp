#include "business/amounts.hpp"
#include "business/documents/document.hpp"
#include "core/dates/date.hpp"
#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>
#include <array>

// What of a sales order is reserved for the customer (table dvpprores). Each of its lines has up to
// three rows: what is still open, what deliveries have served, and what keeps both as they are.
namespace business {

using namespace core;

namespace {

enum State { open, served, frozen };

struct Reservation {
    int id = 0;
    double quantity = 0;
};
using Reservations = std::array<Reservation, 3>; // by their state

Status read_reservations(CompanyDatabase& database, int order_line, Reservations& reservations)
{
    database::ValueRows rows;
    if (database.query_values({"select ide,can,est from dvpprores where docproide=?", order_line}, rows) != 0)
        return Status::failed;
    for (const auto& row : rows)
        if (int state = row[2].to_int(); state >= open && state <= frozen)
            reservations[state] = {row[0].to_int(), row[1].to_double()};
    return Status::done;
}

ColumnValues reserved(CompanyDatabase& database, double quantity)
{
    return {{"can", quantity},
            {"fec", date_today_cached()},
            {"hor", time_now()},
            {"usu", str_left(database.user().name, 24)}};
}

// The reservation that a line of a sales order has for its product in a warehouse.
struct OrderLine {
    int line = 0;
    int product = 0;
    int warehouse = 0;
};

// Purchases add to what is open, sales take it from there.
Status adjust_reservation(CompanyDatabase& database, const OrderLine& order, Trade trade, double growth)
{
    Reservations reservations;
    if (!read_reservations(database, order.line, reservations))
        return Status::failed;
    if (reservations[open].id == 0 || !is_zero(reservations[frozen].quantity))
        return Status::done;
    TableDefinition table = database.table("dvpprores");
    double still_open = reservations[open].quantity + (trade == Trade::purchases ? growth : -growth);
    return store_all(database, [&] {
        if (!table.write_columns(reservations[open].id, reserved(database, still_open)))
            return Status::failed;
        if (trade == Trade::sales) {
            ColumnValues values = reserved(database, reservations[served].quantity + growth);
            if (reservations[served].id != 0) {
                if (!table.write_columns(reservations[served].id, values))
                    return Status::failed;
            } else {
                values.set("docproide", order.line);
                values.set("proide", order.product);
                values.set("almide", order.warehouse);
                values.set("est", static_cast<int>(served));
                if (!table.create_record(std::move(values)))
                    return Status::failed;
            }
        }
        return Status::done;
    });
}

// The order line that a line of a delivery comes from, maybe through other deliveries that it gives
// back, and what all of them delivered. Without an order the line is 0.
struct TracedOrder {
    int line = 0;
    double delivered = 0;
};

Status trace_to_order(CompanyDatabase& database, int delivery_type, int delivery_line, TracedOrder& order)
{
    constexpr int deepest = 20;
    const int order_type = delivery_type - 1;
    for (int depth = 0; depth < deepest; ++depth) {
        Cvar source_type, source_line, quantity;
        if (!database.table(line_table_name(delivery_type))
                 .read_by_id(delivery_line, "docoritip,linoriide,can",
                             {&source_type, &source_line, &quantity}))
            return Status::failed;
        order.delivered += quantity.to_double();
        if (source_type.to_int() == order_type)
            order.line = source_line.to_int();
        if (source_type.to_int() != delivery_type)
            return Status::done;
        delivery_line = source_line.to_int();
    }
    return Status::done;
}

Status served_by_delivery(const DocumentLine& line, double growth)
{
    CompanyDatabase& database = line.document().database();
    TracedOrder order;
    if (line.docoritip == document_type::sales_order)
        order.line = line.linoriide;
    else if (line.docoritip == document_type::sales_delivery &&
             !trace_to_order(database, document_type::sales_delivery, line.linoriide, order))
        return Status::failed;
    if (order.line == 0)
        return Status::done;
    Cvar document, product, warehouse;
    if (!database.table("dvppro").read_by_id(order.line, "docide,proide,almide",
                                             {&document, &product, &warehouse}))
        return Status::failed;
    if (adjust_reservation(database, {order.line, product.to_int(), warehouse.to_int()}, Trade::sales,
                           growth))
        return Status::done;
    return error_printf(
        "%s.\n%s: %s\n%s", translate("Error en las reservas del pedido origen"), translate("Pedido origen"),
        dictionary::concept_code_and_description(database, document.to_int()), last_error().message);
}

// What a purchase order has received goes to the sales orders that it was made for, the first one first.
// When more went back than came, the last one bears it.
Status share_out(Document& document, int purchase_line, double received)
{
    CompanyDatabase& database = document.database();
    database::ValueRows rows;
    if (database.query_values(
            {text_printf("select r.ide,r.can,p.can-p.cancan-p.canser from dvppro p,dvpprores r"
                         " where p.dcpproide=? and r.docproide=p.ide and r.est=0 order by r.ide%s",
                         received < 0 ? " desc" : ""),
             purchase_line},
            rows) != 0)
        return Status::failed;
    return store_all(database, [&] {
        double left = received;
        for (const auto& row : rows) {
            double pending = round_to_decimals(document.decimals().quantity, row[2].to_double());
            double share = std::min(left, std::max(pending, 0.0));
            left -= share;
            if (!is_same(share, row[1].to_double()) &&
                !database.table("dvpprores").write_columns(row[0].to_int(), reserved(database, share)))
                return Status::failed;
        }
        return Status::done;
    });
}

Status received_by_delivery(const DocumentLine& line, double quantity)
{
    Document& document = line.document();
    CompanyDatabase& database = document.database();
    TracedOrder order;
    if (line.docoritip == document_type::purchase_delivery) {
        if (!trace_to_order(database, document_type::purchase_delivery, line.linoriide, order))
            return Status::failed;
    } else if (line.docoritip == document_type::purchase_order) {
        Cvar delivered;
        if (database.query_scalar({"select sum(can) from dcapro where docoritip=? and linoriide=? and ide<>?",
                                   document_type::purchase_order, line.linoriide, line.ide},
                                  delivered) != 0)
            return Status::failed;
        order = {line.linoriide, delivered.to_double()};
    }
    double received = order.delivered + quantity;
    return order.line == 0 ? Status::done : share_out(document, order.line, received);
}

} // namespace

Status DocumentLine::update_reservations(double new_quantity, double old_quantity, Trade trade)
{
    if (!document_.has_logistics)
        return Status::done;
    double growth = new_quantity - old_quantity;
    switch (document_.type()) {
    case document_type::sales_order:
        // What was ordered for the customer is reserved when it arrives.
        return trade == Trade::purchases && dcpproide != 0
                   ? Status::done
                   : adjust_reservation(document_.database(), {ide, proide, almide}, trade, growth);
    case document_type::sales_delivery:
        return served_by_delivery(*this, growth);
    case document_type::purchase_delivery:
        return received_by_delivery(*this, new_quantity);
    default:
        return Status::done;
    }
}

} // namespace business
