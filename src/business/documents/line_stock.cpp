#include "business/amounts.hpp"
#include "business/documents/document.hpp"
#include "business/stock/product_locks.hpp"
#include "business/stock/serial_list.hpp"
#include "core/text/text_printf.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>

// What a line does to stock: deliveries move it, orders announce their product to the warehouse.
namespace business {

using namespace core;

namespace {

constexpr int class_without_stock = 142;

bool has_stock_effects(const DocumentLine& line)
{
    const DocumentHeader& header = line.document().header;
    return header.tipsininv == 0 && header.cla != class_without_stock && line.ortproide == 0;
}

// What such goods cost in its warehouse, as is known by now.
Read<double> average_price(const DocumentLine& line)
{
    const Document& document = line.document();
    return average_price_at(document.database(), line.proide, line.almide, document.date(),
                            document.header.hor);
}

// Parts whose composite product has the price of them all, also where they were ordered before.
Read<bool> is_part_without_price(const DocumentLine& line)
{
    if (!is_zero(line.tar) || line.taride == no_tariff::discount_only)
        return is_zero(line.tar);
    Cvar price, tariff;
    if (is_commercial_document_type(line.docoritip) &&
        !line.document()
             .database()
             .table(line_table_name(line.docoritip))
             .read_by_id(line.linoriide, "tar,taride", {&price, &tariff}))
        return Read<bool>::failed();
    return is_zero(price.to_double()) && tariff.to_int() == no_tariff::discount_only;
}

// Goods that come back from a customer are, too.
Read<bool> is_worth_average(const DocumentLine& line)
{
    return line.document().is_sales_side() ? Read{line.can < 0} : is_part_without_price(line);
}

Status register_delivery(StockMovements& movements, DocumentLine& line)
{
    const Document& document = line.document();
    const bool is_sale = document.is_sales_side();
    const Place warehouse{line.almide, dictionary::type_code::warehouse};
    const Place partner{document.header.entide,
                        is_sale ? dictionary::type_code::customer : dictionary::type_code::supplier};
    const bool moves = has_stock_effects(line) && line.proide != 0 && line.lintip == 0;
    const Read<bool> is_at_average = moves ? is_worth_average(line) : Read{false};
    if (!is_at_average.was_read())
        return Status::failed;
    if (*is_at_average) {
        Read<double> average = average_price(line);
        if (average && is_zero(*average) && !is_sale) // they are the first ones there
            average = document.database().table("pro").column(line.proide, "prepma").to_double();
        if (!average || (!is_zero(*average) && !line.set_column("prepma", *average)))
            return Status::failed;
    }
    return movements.register_line_movement({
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
        .is_at_average = *is_at_average,
    });
}

// The first takes what the others leave; where they hold too much, they give it up in their order. Those
// that stay as they are do not move, for some of their units may be sold.
Status fit_batches(SerialList& batches, double quantity)
{
    double missing = quantity;
    for (const SerialRecord& batch : batches.serials())
        missing -= batch.can;
    for (std::size_t index = 0; index < batches.serials().size() && !is_zero(missing); ++index) {
        const double held = batches.serials()[index].can;
        const double fitted = std::max(held + missing, 0.0);
        if (!batches.set_quantity(index, fitted))
            return Status::failed;
        missing -= fitted - held;
    }
    return Status::done;
}

std::string lot_of_purchase(const DocumentLine& line)
{
    return text_printf("#dca.%d#", line.ide);
}

// By choice, what is bought is a batch where its product has batches, and is none where it has not, is in no
// stock or goes back.
Status renew_lot_of_purchase(DocumentLine& line)
{
    constexpr int controlled_by_batch = 1;
    const Document& document = line.document();
    if (document.is_sales_side())
        return Status::done;
    const bool is_batch = line.can >= negligible && has_stock_effects(line) &&
                          line.product_value("tipcns").to_int() == controlled_by_batch;
    if (!is_batch)
        return line.remove_lot();
    return document.parameter("ges_lotescom") != 0 ? line.assign_lot(line.can) : Status::done;
}

// What follows from goods that have moved.
Status follow_stock(DocumentLine& line)
{
    if (!line.document().is_sales_side())
        return renew_lot_of_purchase(line);
    const Read<double> average = line.proide != 0 ? average_price(line) : line.prepma;
    return average ? line.set_column("prepma", *average) : Status::failed;
}

} // namespace

bool DocumentLine::needs_warehouse() const
{
    return document_.moves_stock() && document_.header.tipsininv == 0 &&
           (product_value("tipinv").to_bool() || product_value("tipmov").to_bool());
}

Status DocumentLine::apply_stock_effects()
{
    if (!has_stock_effects(*this))
        return Status::done;
    CompanyDatabase& database = document_.database();
    if (is_order_type(document_.type()) && proide != 0 && almide != 0)
        return document_.store_change([&] { return Status{stock_row(database, proide, almide)}; });
    if (!document_.moves_stock())
        return Status::done;
    return document_.store_change([&] {
        StockMovements movements{database};
        return register_delivery(movements, *this) ? renew_lot_of_purchase(*this) : Status::failed;
    });
}

// Moves the goods of lines anew: from or to another customer or supplier, say.
Status Document::move_goods(const std::function<bool(const DocumentLine&)>& moves)
{
    std::vector<DocumentLine*> moved;
    for (const auto& line : lines)
        if (moves(*line))
            moved.push_back(line.get());
    auto each = [&](auto effect) {
        return std::ranges::all_of(moved, [&](DocumentLine* line) { return bool{effect(*line)}; })
                   ? Status::done
                   : Status::failed;
    };
    if (moved.empty())
        return Status::done;
    return store_change([&] {
        if (!lock_document_products(database_, type(), header.ide))
            return Status::failed;
        if (!moves_stock())
            return each([](DocumentLine& line) { return line.apply_stock_effects(); });
        StockMovements movements{database_};
        auto move = [&](DocumentLine& line) { return register_delivery(movements, line); };
        return movements.update_stock_after([&] { return each(move); }) ? each(follow_stock) : Status::failed;
    });
}

Status Document::refresh_stock_effects()
{
    return move_goods(has_stock_effects);
}

Status Document::set_stock_mark(int mark)
{
    return store_change([&] {
        return set_header_field("tipsininv", mark) ? move_goods([](auto&) { return true; }) : Status::failed;
    });
}

// All that came with a purchase delivery is one batch, until somebody says more.
Status DocumentLine::assign_lot(double quantity)
{
    return document_.store_change([&] {
        SerialList serials{document_.database(), document_.type()};
        if (!serials.load(ide))
            return Status::failed;
        SerialRecord lot;
        lot.ser = lot_of_purchase(*this);
        lot.can = quantity;
        const Status is_noted =
            serials.serials().empty() ? serials.add(lot) : Status{fit_batches(serials, quantity)};
        return is_noted ? set_column("serdes", quantity) : Status::failed;
    });
}

Status DocumentLine::remove_lot()
{
    if (document_.is_sales_side() || serdes == 0)
        return Status::done;
    SerialList batches{document_.database(), document_.type()};
    if (!batches.load(ide))
        return Status::failed;
    if (batches.serials().size() != 1 || batches.serials().front().ser != lot_of_purchase(*this))
        return Status::done; // somebody has named them
    return batches.remove_all() ? set_column("serdes", 0) : Status::failed;
}

Status DocumentLine::set_warehouse(int warehouse)
{
    return document_.store_change([&] {
        CompanyDatabase& database = document_.database();
        const bool is_another = warehouse != almide;
        SerialList serials{database, document_.type()};
        if (is_another && document_.moves_stock() &&
            (!serials.load(ide) || !serials.move_stock(SerialEffect::undo)))
            return Status::failed;
        if (!set_column("almide", warehouse) || !serials.move_stock(SerialEffect::apply) ||
            !apply_stock_effects())
            return Status::failed;
        return is_another && document_.has_logistics && document_.type() == document_type::sales_order
                   ? database.execute_sql({"update dvpprores set almide=? where docproide=?", warehouse, ide})
                   : Status::done;
    });
}

} // namespace business
