#include "business/documents/document.hpp"
#include "business/documents/document_links.hpp"
#include "business/master_data/product_characteristics.hpp"
#include "business/stock/product_locks.hpp"
#include "business/stock/serial_list.hpp"
#include "business/works/work_orders.hpp"
#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"

namespace business {

using namespace core;
using namespace document_type;

namespace {

int refuse_deletion(const DocumentLine& line)
{
    CompanyDatabase& database = line.document().database();
    if (line.document().type() == sales_order) {
        const Read<int> work_order = work_order_of_order_line(database, line.ide);
        if (!work_order)
            return -1;
        if (*work_order != 0)
            return error_text(translate("La linea de detalle está pasada a una OT no se puede eliminar"));
    }
    if (line.canorilin != 0 &&
        !check_action_permission(database.user(), "GESORIELI", dictionary::UserAction::create))
        return error_printf("%s\n\n%s",
                            translate("No se pueden eliminar lineas de detalle que provienen de un documento "
                                      "a origen"),
                            last_error().message);
    return 0;
}

int delete_rows(const DocumentLine& line, std::string_view suffix)
{
    return line.document().database().execute_sql(
        {text_printf("delete from %s where docproide=?", line_table_name(line.document().type(), suffix)),
         line.ide});
}

int delete_stock_movements(StockMovements& movements, const DocumentLine& line)
{
    const Document& document = line.document();
    // Serial numbers are in stock also where their line has no movement.
    SerialList serials{document.database(), document.type()};
    if (serials.load(line.ide) != 0 || serials.move_stock(SerialEffect::undo) != 0 ||
        (!serials.serials().empty() && delete_rows(line, "ser") != 0))
        return -1;
    return movements.delete_line_movements(document.type(), document.header.ide, line.ide);
}

// What the contract was awarded in the purchase planning, and in the comparison of its offers, may be
// awarded again.
int release_award(const DocumentLine& line)
{
    CompanyDatabase& database = line.document().database();
    if (database.execute_sql({"update dncpro set adjctride=0,adjctrlin=0 where adjctrlin=?", line.ide}) != 0)
        return -1;
    if (line.dncide == 0 || line.dncproide == 0)
        return 0;
    return database.execute_sql(
        {"update comlin set ctride=0 where dncproide=? and dncide=? and ctride=? and comide=?",
         line.dncproide, line.dncide, line.document().header.ide, line.comide});
}

// Ids are given out again: what stays of a line would be the next one's. Not every type has them all:
// items of a work, taxes, reservations, what a contract has activated.
int delete_parts(const DocumentLine& line)
{
    CompanyDatabase& database = line.document().database();
    const int type = line.document().type();
    for (std::string_view suffix : {"par", "imp", "res", "act"})
        if (auto table = database.find_table(line_table_name(type, suffix));
            table && database.execute_sql(
                         {text_printf("delete from %s where %s=?", table->name(), table->record().key1),
                          line.ide}) != 0)
            return -1;
    if (type == sales_order)
        return database.execute_sql({"update dcppro set dvpproide=0 where dvpproide=?", line.ide});
    return type == purchase_order
               ? database.execute_sql({"update dvppro set dcpproide=0 where dcpproide=?", line.ide})
               : 0;
}

int delete_what_hangs_on(StockMovements& movements, DocumentLine& line, Document::PassedOn passed_on)
{
    Document& document = line.document();
    const int type = document.type();
    const bool is_delivery = type == sales_delivery || type == purchase_delivery;
    if (line.anades != 0 && delete_rows(line, "ana") != 0)
        return -1;
    if (is_delivery && delete_stock_movements(movements, line) != 0)
        return -1;
    if (type == purchase_contract && release_award(line) != 0)
        return -1;
    if (is_delivery && line.update_reservations(0, line.can, document.trade()) != 0)
        return -1;
    return release_line_links(document, line, passed_on) != 0 ? -1 : delete_parts(line);
}

// Everything but the line in memory.
int delete_line(StockMovements& movements, DocumentLine& line, Document::PassedOn passed_on)
{
    Document& document = line.document();
    if (refuse_deletion(line) != 0 || delete_what_hangs_on(movements, line, passed_on) != 0 ||
        document.line_table().delete_record(line.ide) != 0)
        return -1;
    return delete_element_characteristics(document.database(), line.ide, document.type()) != 0 ? -1 : 0;
}

// The documents that this one was made from as a whole are free again.
int release_whole_sources(const Document& document)
{
    const int source_type = document.type() == purchase_contract ? purchase_offer : document.type() - 1;
    if (document.header.pasori != 1 || !is_commercial_document_type(source_type) ||
        trade_of(source_type) != document.trade())
        return 0;
    CompanyDatabase& database = document.database();
    TableDefinition table = dictionary::table_of_concept_type(database, source_type);
    std::vector<int> sources;
    if (database.query_int_list(
            {text_printf("select ide from %s where pasdeside=?", table.name()), document.header.ide},
            sources) != 0)
        return -1;
    for (int source : sources)
        if (table.write_column(source, "pasdeside", 0) != 0 ||
            (document.updates_sources && update_document_states(database, source_type, source) != 0))
            return -1;
    return 0;
}

} // namespace

int Document::check_line_delete(int position, PassedOn passed_on)
{
    if (position < 0 || position >= std::ssize(lines))
        return 0;
    StockMovements movements{database_};
    return store_change([&] {
        if (delete_line(movements, *lines[position], passed_on) != 0)
            return -1;
        lines.erase(lines.begin() + position);
        return update_document_states(*this) != 0 ? -1 : compute_document_totals();
    });
}

int Document::delete_lines(PassedOn passed_on)
{
    StockMovements movements{database_};
    auto delete_all = [&] {
        if (moves_stock() && lock_document_products(database_, type(), header.ide) != 0)
            return -1;
        for (auto line = lines.rbegin(); line != lines.rend(); ++line)
            if (delete_line(movements, **line, passed_on) != 0)
                return -1;
        for (auto& surcharge : surcharges)
            if (surcharge_table().delete_record(surcharge->ide) != 0)
                return -1;
        return release_whole_sources(*this);
    };
    if (store_change([&] { return movements.update_stock_after(delete_all); }) != 0)
        return -1;
    lines.clear();
    surcharges.clear();
    return 0;
}

int Document::delete_surcharge(int position, bool recompute)
{
    if (position < 0 || position >= std::ssize(surcharges))
        return 0;
    return store_change([&] {
        if (surcharge_table().delete_record(surcharges[position]->ide) != 0)
            return -1;
        surcharges.erase(surcharges.begin() + position);
        return recompute ? compute_document_totals() : 0;
    });
}

} // namespace business
