#include "business/works/work_orders.hpp"

#include "business/amounts.hpp"
#include "business/record_fields.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text_printf.hpp"

#include <algorithm>

namespace business {

using namespace core;

namespace {

using Item = FabricationItem;
constexpr RecordField<Item> item_fields[] = {
    {"ide", &Item::ide}, {"cod", &Item::cod}, {"res", &Item::res}, {"secide", &Item::secide}};

using Line = WorkOrderLine;
constexpr RecordField<Line> line_fields[] = {
    {"ide", &Line::ide},   {"item", &Line::item}, {"lintip", &Line::lintip},
    {"res", &Line::res},   {"can", &Line::can},   {"lon1", &Line::lon1},
    {"lon2", &Line::lon2}, {"lon3", &Line::lon3}, {"tex", &Line::tex},
};

using Delivery = WorkOrderDelivery;
constexpr RecordField<Delivery> delivery_fields[] = {
    {"ide", &Delivery::ide}, {"fec", &Delivery::fec}, {"cod", &Delivery::cod}, {"res", &Delivery::res}};

using Delivered = WorkOrderDeliveredLine;
constexpr RecordField<Delivered> delivered_fields[] = {
    {"ide", &Delivered::ide},       {"docide", &Delivered::docide}, {"ortproide", &Delivered::ortproide},
    {"item", &Delivered::item},     {"can", &Delivered::can},       {"tex", &Delivered::tex},
    {"unimed", &Delivered::unimed}, {"cod2", &Delivered::cod2},
};

Status read_product(CompanyDatabase& database, WorkOrder& order)
{
    Cvar product, rule, unit;
    if (database.query_row({"select p.ide,p.caldim,m.cod from ort o join pro p on p.ide=o.proide"
                            " left join auxmed m on m.ide=p.medide where o.ide=?",
                            order.ide},
                           {&product, &rule, &unit}) != 0)
        return Status::failed;
    if (product.is_empty())
        return Status::done;
    order.caldim = rule.to_int();
    order.unit = unit.to_text();
    auto read_steps = [&](std::string_view table, std::vector<Item>& steps) {
        return read_records(database,
                            {text_printf("select f.ide,f.cod,f.res,f.secide from auxfabpro f, %s s"
                                         " where s.proide=? and f.ide=s.fabproide order by s.pos",
                                         table),
                             product},
                            steps, item_fields);
    };
    return read_steps("profab", order.making) ? read_steps("proobr", order.placing) : Status::failed;
}

// Whether the list has the step, be it beyond those that have a place.
bool note_quantity(const std::vector<Item>& steps, int step, double quantity, Line::Quantities& quantities)
{
    std::size_t position = std::ranges::find(steps, step, &Item::ide) - steps.begin();
    if (position < std::min(steps.size(), quantities.size()))
        quantities[position] = quantity;
    return position < steps.size();
}

Status read_made_quantities(CompanyDatabase& database, WorkOrder& order)
{
    database::ValueRows rows;
    if (database.query_values(
            {"select c.ortproide,c.fabproide,sum(c.canrea-c.canrot) from ortprocan c, ortpro l"
             " where l.ortide=? and c.ortproide=l.ide group by c.ortproide,c.fabproide",
             order.ide},
            rows) != 0)
        return Status::failed;
    for (const auto& row : rows) {
        auto line = std::ranges::find(order.lines, row[0].to_int(), &Line::ide);
        int step = row[1].to_int();
        double quantity = row[2].to_double();
        if (line != order.lines.end() && !note_quantity(order.making, step, quantity, line->made))
            note_quantity(order.placing, step, quantity, line->placed);
    }
    return Status::done;
}

// "2×3": those that are missing are 0.
std::array<double, 3> dimensions_of(std::string_view text)
{
    constexpr std::string_view times = "×";
    std::array<double, 3> dimensions{};
    for (double& dimension : dimensions) {
        std::size_t end = text.find(times);
        dimension = text_to_double(text.substr(0, end));
        if (end == text.npos)
            break;
        text.remove_prefix(end + times.size());
    }
    return dimensions;
}

void count_pieces(Delivered& line, int rule)
{
    line.pieces = line.can;
    if (line.unimed.empty())
        return;
    line.measured = line.can;
    auto [first, second, third] = dimensions_of(line.cod2);
    if (double factor = dimension_factor(rule, first, second, third); !is_zero(factor))
        line.pieces /= factor;
}

Status read_deliveries(CompanyDatabase& database, WorkOrder& order)
{
    if (!read_records(database,
                      {"select ide,fec,cod,res from con where tip=? and ide in (select d.docide"
                       " from dvapro d, ortpro l where l.ortide=? and d.ortproide=l.ide) order by fec,cod",
                       document_type::sales_delivery, order.ide},
                      order.deliveries, delivery_fields) ||
        !read_records(database,
                      {"select d.ide,d.docide,d.ortproide,d.item,d.can,d.tex,d.unimed,d.cod2"
                       " from dvapro d, ortpro l where l.ortide=? and d.ortproide=l.ide order by d.pos,d.ide",
                       order.ide},
                      order.delivered_lines, delivered_fields))
        return Status::failed;
    for (Delivered& line : order.delivered_lines)
        count_pieces(line, order.caldim);
    return Status::done;
}

} // namespace

Status WorkOrder::load(CompanyDatabase& database, int id)
{
    *this = {};
    dimension_decimals = database.parameters().get_parameter_int_or("obr_decmd", 4);
    ide = id;
    if (id == 0)
        return Status::done;
    if (!read_records(database, {"select * from ortpro where ortide=? order by pos", id}, lines,
                      line_fields) ||
        !read_product(database, *this) || !read_made_quantities(database, *this))
        return Status::failed;
    return read_deliveries(database, *this);
}

double dimension_factor(int rule, double first, double second, double third)
{
    const double factors[] = {
        1, first, second, third, first * second, first * third, second * third, first * second * third};
    return rule >= 0 && rule < std::ssize(factors) ? factors[rule] : 0;
}

Read<int> work_order_of_order_line(CompanyDatabase& database, int order_line)
{
    return order_line == 0 ? 0 : database.table("ort").find_id({"dvpproide=?", order_line});
}

} // namespace business
