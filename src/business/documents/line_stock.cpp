#include "business/amounts.hpp"
#include "business/documents/store_change.hpp"
#include "business/stock/serial_list.hpp"
#include "core/text/text_printf.hpp"
#include "dictionary/concepts/concept_types.hpp"

// What a line does to stock: deliveries move it, orders announce their product to the warehouse.
namespace business {

using namespace core;

namespace {

constexpr int warehouse_type = 2;
constexpr int class_without_stock = 142;

int register_delivery(const DocumentLine& line)
{
    const Document& document = line.document();
    const bool is_sale = document.is_sales_side();
    const Place warehouse{line.almide, warehouse_type};
    const Place partner{document.header.entide,
                        is_sale ? dictionary::type_code::customer : dictionary::type_code::supplier};
    const bool moves = line.proide != 0 && line.lintip == 0;
    return StockMovements{document.database()}.register_line_movement({
        .document_type = document.type(),
        .document = document.header.ide,
        .line = line.ide,
        .type = !moves    ? Movement::none
                : is_sale ? Movement::exit
                          : Movement::entry,
        .product = line.proide,
        .origin = is_sale ? warehouse : partner,
        .destination = is_sale ? partner : warehouse,
        .quantity = line.can,
        .new_or_used = line.nueusa,
        .price = line.pre,
        .average_price = line.prepma,
    });
}

} // namespace

int DocumentLine::apply_stock_effects(bool regenerating)
{
    const DocumentHeader& header = document_.header;
    if (header.tipsininv != 0 || header.cla == class_without_stock || ortproide != 0)
        return 0;
    CompanyDatabase& database = document_.database();
    if (is_order_type(document_.type()))
        return proide != 0 && almide != 0 && stock_row(database, proide, almide) < 0 ? -1 : 0;
    if (!document_.moves_stock())
        return 0;

    return store_change(*this, [&] {
        if (register_delivery(*this) != 0)
            return -1;
        if (document_.is_sales_side()) {
            if (!regenerating || proide == 0)
                return 0;
            std::optional<double> average =
                average_price_at(database, proide, almide, document_.date(), header.hor);
            return average ? set_column("prepma", *average) : -1;
        }
        constexpr int controlled_by_batch = 1;
        bool is_batch = can >= negligible && document_.parameter("ges_lotescom") != 0 &&
                        product_value("tipcns").to_int() == controlled_by_batch;
        return is_batch ? assign_lot(can) : 0;
    });
}

// All that came with a purchase delivery is one batch, until somebody says more: then the first
// takes what the others leave.
int DocumentLine::assign_lot(double quantity)
{
    return store_change(*this, [&] {
        SerialList serials{document_.database(), document_.type()};
        if (serials.load(ide) != 0)
            return -1;
        SerialRecord lot;
        lot.ser = text_printf("#dca.%d#", ide);
        lot.can = quantity;
        for (std::size_t other = 1; other < serials.serials().size(); ++other)
            lot.can -= serials.serials()[other].can;
        return (serials.serials().empty() ? serials.add(lot) : serials.set_quantity(0, lot.can)) != 0
                   ? -1
                   : set_column("serdes", quantity);
    });
}

int DocumentLine::set_warehouse(int warehouse)
{
    return store_change(*this, [&] {
        CompanyDatabase& database = document_.database();
        const bool is_another = warehouse != almide;
        SerialList serials{database, document_.type()};
        if (is_another && warehouse != 0 && almide != 0 && document_.moves_stock() && !is_zero(serdes) &&
            (serials.load(ide) != 0 || serials.move_stock(SerialEffect::undo) != 0))
            return -1;
        if (set_column("almide", warehouse) != 0 || serials.move_stock(SerialEffect::apply) != 0 ||
            apply_stock_effects() != 0)
            return -1;
        return is_another && document_.has_logistics && document_.type() == document_type::sales_order
                   ? database.execute_sql({"update dvpprores set almide=? where docproide=?", warehouse, ide})
                   : 0;
    });
}

} // namespace business
