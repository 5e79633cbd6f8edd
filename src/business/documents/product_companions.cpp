#include "business/documents/product_companions.hpp"

#include "business/amounts.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"

#include <algorithm>
#include <functional>
#include <set>

namespace business {

using namespace core;
using Pricing = ProductCompanions::Pricing;

namespace {

Status read_components(CompanyDatabase& database, int product,
                       std::vector<ProductCompanions::Product>& components)
{
    database::ValueRows rows;
    if (database.query_values(
            {"select pro2,can,pvp,pco from procom where pro1=? and pro2>0 order by pos", product}, rows) != 0)
        return Status::failed;
    for (const auto& row : rows)
        components.push_back({row[0].to_int(), row[1].to_double(), row[2].to_double(), row[3].to_double()});
    return Status::done;
}

// Prices of 0 leave the line as its product made it. A user may not be allowed to change costs.
Status set_prices(DocumentLine& line, const ProductCompanions::Product& product)
{
    const bool is_sale = line.document().is_sales_side();
    double price = is_sale ? product.sale : product.cost;
    if (!is_zero(price) && !line.fix_price(price))
        return Status::failed;
    return is_sale && !is_zero(product.cost) && line.set_cost_price(product.cost) == core::Verdict::failed
               ? Status::failed
               : Status::done;
}

Status clear_prices(DocumentLine& line)
{
    if (!line.fix_price(0) ||
        (line.document().is_sales_side() && line.set_cost_price(0) == core::Verdict::failed))
        return Status::failed;
    return Status::done;
}

// A line whose quantity is still to be typed stands for one.
double units_of(double quantity)
{
    return is_zero(quantity) ? 1 : quantity;
}

// The owner says how many the line has.
Read<double> take_units(DocumentLine& line)
{
    auto put = [proposal = double_to_text(units_of(line.can))] {
        auto typed = user_interface().ask_text(translate("Número de unidades"),
                                               translate("Especifique el número de unidades"), proposal);
        return Cvar{typed ? text_to_double(*typed) : 0.0};
    };
    const Read<Cvar> answer = line.document().ask({text_printf("units of %d", line.proide), put});
    if (!answer)
        return Read<double>::failed();
    const double units = answer->to_double();
    if (is_zero(units)) // nobody says
        return units_of(line.can);
    return line.reprice(line.tar, units) ? Read{units} : Read<double>::failed();
}

// Companions are charged to what the line is that brings them, and lie in its warehouse.
Status add_line_charged_like(const DocumentLine& line, int position)
{
    Document& document = line.document();
    return document.add_line(position) ? document.lines[position]->save({{"obride", line.obride},
                                                                         {"paride", line.paride},
                                                                         {"cenide", line.cenide},
                                                                         {"caaide", line.caaide},
                                                                         {"almide", line.almide}})
                                       : Status::failed;
}

// What a component costs: nothing where the composite product has the price, and that of its own parts where
// they have one.
Status price_component(Document& document, std::size_t position, Pricing pricing,
                       const ProductCompanions::Product& product)
{
    if (pricing == Pricing::composite) {
        for (; position < document.lines.size(); ++position) // with all that it has brought
            if (!clear_prices(*document.lines[position]))
                return Status::failed;
        return Status::done;
    }
    ProductCompanions own;
    if (!read_companions(document.database(), document.trade(), product.id, own))
        return Status::failed;
    return own.is_priced_by_parts() ? Status::done : set_prices(*document.lines[position], product);
}

Status add_components(DocumentLine& line, const ProductCompanions& companions, int depth)
{
    const Read<double> units =
        companions.asks_for_units && depth == 0 ? take_units(line) : units_of(line.can);
    if (!units)
        return Status::failed;
    Document& document = line.document();
    const Pricing pricing = companions.pricing;
    for (const ProductCompanions::Product& product : companions.components) {
        bool takes_line = pricing == Pricing::first_component && &product == &companions.components.front();
        const int position =
            takes_line ? document.line_index_by_id(line.ide) : static_cast<int>(document.lines.size());
        if (takes_line ? !line.set_column("can", 0) : !add_line_charged_like(line, position))
            return Status::failed;
        if (!change_line_product(
                *document.lines[position],
                {.product = product.id, .quantity = *units * product.quantity, .depth = depth + 1}) ||
            !price_component(document, position, pricing, product))
            return Status::failed;
    }
    return pricing == Pricing::components && companions.is_priced_by_parts() ? line.fix_price(0)
                                                                             : Status::done;
}

Status add_linked(DocumentLine& line, const ProductCompanions& companions, int depth)
{
    Document& document = line.document();
    int position = document.line_index_by_id(line.ide);
    for (const ProductCompanions::Product& product : companions.linked) {
        if (position < 0)
            return error_printf("%s (ide=%d)", translate("Línea no encontrada"), line.ide);
        if (!add_line_charged_like(line, ++position))
            return Status::failed;
        DocumentLine& added = *document.lines[position];
        if (!change_line_product(added, {.product = product.id, .quantity = line.can, .depth = depth + 1}) ||
            !set_prices(added, product))
            return Status::failed;
    }
    return Status::done;
}

// What tariffs may have put in the place of a product.
Status read_promoted(const Document& document, int product, std::vector<int>& promoted)
{
    const std::string_view tariffs = document.header.tipalq     ? "taralq"
                                     : document.is_sales_side() ? "tarcli"
                                                                : "tarprv";
    return document.database().query_int_list(
        {text_printf("select distinct propromo from %s where propromo>0 and coalesce(pro,0) in (0,?)",
                     tariffs),
         product},
        promoted);
}

// A line that comes with the product of another one, whose quantity changes.
struct Brought {
    int product = 0;
    double quantity = 0, next_quantity = 0;
    std::vector<int> promoted = {}; // in its place
};

// A component whose own first part has taken its line stands there by its parts.
Status read_brought(const Document& document, const Brought& owner, std::vector<Brought>& brought,
                    int levels = most_levels_of_companions)
{
    ProductCompanions companions;
    if (levels == 0)
        return Status::done;
    if (!read_companions(document.database(), document.trade(), owner.product, companions))
        return Status::failed;
    auto add = [&](const Brought& one) {
        brought.push_back(one);
        return read_promoted(document, one.product, brought.back().promoted);
    };
    for (const ProductCompanions::Product& linked : companions.linked)
        if (!add({linked.id, owner.quantity, owner.next_quantity}))
            return Status::failed;
    for (const ProductCompanions::Product& component : companions.components) {
        const Brought part{component.id, units_of(owner.quantity) * component.quantity,
                           owner.next_quantity * component.quantity};
        ProductCompanions own;
        if (!read_companions(document.database(), document.trade(), component.id, own))
            return Status::failed;
        const bool stands_by_its_parts = own.pricing == Pricing::first_component && !own.components.empty();
        if (!(stands_by_its_parts ? read_brought(document, part, brought, levels - 1) : add(part)))
            return Status::failed;
    }
    return Status::done;
}

// The lines that came with the product of one, null where one is gone or was corrected since. They stand
// behind it, and were made after it. Where several have the same product, the last one that was made takes
// its own first.
Status find_brought(const DocumentLine& line, const std::vector<Brought>& brought,
                    std::vector<DocumentLine*>& found)
{
    const Document& document = line.document();
    std::set<const DocumentLine*> taken;
    auto take = [&](const DocumentLine& owner, const Brought& one) -> DocumentLine* {
        const auto behind = std::span{document.lines}.subspan(document.line_index_by_id(owner.ide) + 1);
        for (const bool has_fixed_price : {true, false}) // a line that stood there before has none
            for (const auto& other : behind)
                if (other->ide > owner.ide &&
                    (!has_fixed_price || other->taride == no_tariff::discount_only) &&
                    (other->proide == one.product || std::ranges::count(one.promoted, other->proide) != 0) &&
                    (is_same(other->can, one.quantity) || (is_zero(owner.can) && is_zero(other->can))) &&
                    taken.insert(other.get()).second)
                    return other.get();
        return nullptr;
    };
    std::vector<const DocumentLine*> later;
    for (const auto& other : document.lines)
        if (other->ide > line.ide)
            later.push_back(other.get());
    std::ranges::sort(later, std::ranges::greater{}, &DocumentLine::ide);
    for (const DocumentLine* owner : later) {
        std::vector<Brought> its_own;
        if (!read_brought(document, {owner->proide, owner->can}, its_own))
            return Status::failed;
        for (const Brought& one : its_own)
            take(*owner, one);
    }
    for (const Brought& one : brought)
        found.push_back(take(line, one));
    // Parts go to 0 with their owner. Where one of them is still there, the others were put there alone.
    if (std::ranges::any_of(found, [](const DocumentLine* part) { return part && !is_zero(part->can); }))
        for (std::size_t index = 0; index < found.size(); ++index)
            if (found[index] && !is_same(found[index]->can, brought[index].quantity))
                found[index] = nullptr;
    return Status::done;
}

} // namespace

Status reprice_with_companions(DocumentLine& line, const Document::LinePrice& price)
{
    Document& document = line.document();
    if (is_same(line.can, price.quantity))
        return document.set_line_price(line, price);
    std::vector<Brought> brought;
    std::vector<DocumentLine*> companions;
    if (!read_brought(document, {line.proide, line.can, price.quantity}, brought) ||
        (!brought.empty() && !find_brought(line, brought, companions)) ||
        !document.set_line_price(line, price))
        return Status::failed;
    for (std::size_t index = 0; index < companions.size(); ++index) {
        DocumentLine* companion = companions[index];
        const double quantity = brought[index].next_quantity;
        if (companion && !is_same(companion->can, quantity) &&
            !reprice_with_companions(
                *companion, {.price = companion->tar, .quantity = quantity, .updates_planning = false}))
            return Status::failed;
    }
    return Status::done;
}

Status read_companions(CompanyDatabase& database, Trade trade, int product, ProductCompanions& companions)
{
    constexpr int composite = 5;
    Cvar kind, pricing, asks_for_units;
    struct Linked {
        Cvar id, sale, cost;
    } linked[2];
    if (!database.table("pro").read_by_id(
            product, "cla,comvirmod,comvirped,proligide,proligpvp,proligpco,proligide2,proligpvp2,proligpco2",
            {&kind, &pricing, &asks_for_units, &linked[0].id, &linked[0].sale, &linked[0].cost, &linked[1].id,
             &linked[1].sale, &linked[1].cost}) ||
        (kind.to_int() == composite && !read_components(database, product, companions.components)))
        return Status::failed;
    companions.pricing = static_cast<Pricing>(pricing.to_int());
    companions.asks_for_units = kind.to_int() == composite && asks_for_units.to_bool();

    const int other_trade_only = trade == Trade::sales ? 2 : 1; // column canmod
    for (const Linked& other : linked) {
        Cvar trades;
        if (other.id.to_int() == 0)
            continue;
        if (!database.table("pro").read_column(other.id.to_int(), "canmod", trades))
            return Status::failed;
        if (trades.to_int() != other_trade_only)
            companions.linked.push_back(
                {.id = other.id.to_int(), .sale = other.sale.to_double(), .cost = other.cost.to_double()});
    }
    return Status::done;
}

Status collect_products(const Document& document, int product, std::vector<int>& products)
{
    if (product == 0 || std::ranges::find(products, product) != products.end())
        return Status::done;
    products.push_back(product);
    ProductCompanions companions;
    std::vector<int> others;
    if (!read_companions(document.database(), document.trade(), product, companions) ||
        !read_promoted(document, product, others))
        return Status::failed;
    for (const auto* kind : {&companions.components, &companions.linked})
        for (const ProductCompanions::Product& companion : *kind)
            others.push_back(companion.id);
    for (int other : others)
        if (!collect_products(document, other, products))
            return Status::failed;
    return Status::done;
}

Status add_companion_lines(DocumentLine& line, const ProductCompanions& companions, int depth)
{
    return add_components(line, companions, depth) ? add_linked(line, companions, depth) : Status::failed;
}

} // namespace business
