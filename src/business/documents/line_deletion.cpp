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

Verdict check_deletion(const DocumentLine& line)
{
    CompanyDatabase& database = line.document().database();
    if (line.document().type() == sales_order) {
        const Read<int> work_order = work_order_of_order_line(database, line.ide);
        if (!work_order)
            return Verdict::failed;
        if (*work_order != 0) {
            error_text(translate("La linea de detalle está pasada a una OT no se puede eliminar"));
            return Verdict::refused;
        }
    }
    if (line.canorilin == 0 ||
        check_action_permission(database.user(), "GESORIELI", dictionary::UserAction::create))
        return Verdict::allowed;
    error_printf("%s\n\n%s",
                 translate("No se pueden eliminar lineas de detalle que provienen de un documento a origen"),
                 last_error().message);
    return Verdict::refused;
}

Status delete_stock_movements(StockMovements& movements, const DocumentLine& line)
{
    const Document& document = line.document();
    // Serial numbers are in stock also where their line has no movement.
    SerialList serials{document.database(), document.type()};
    return serials.load(line.ide) && serials.remove_all()
               ? movements.delete_line_movements(document.type(), document.header.ide, line.ide)
               : Status::failed;
}

// What the contract was awarded in the purchase planning, and in the comparison of its offers, may be
// awarded again.
Status release_award(const DocumentLine& line)
{
    CompanyDatabase& database = line.document().database();
    if (database.execute_sql({"update dncpro set adjctride=0,adjctrlin=0 where adjctrlin=?", line.ide}) != 0)
        return Status::failed;
    if (line.dncide == 0 || line.dncproide == 0)
        return Status::done;
    return database.execute_sql(
        {"update comlin set ctride=0 where dncproide=? and dncide=? and ctride=? and comide=?",
         line.dncproide, line.dncide, line.document().header.ide, line.comide});
}

Status undo_effects(StockMovements& movements, DocumentLine& line)
{
    Document& document = line.document();
    const int type = document.type();
    const bool is_delivery = type == sales_delivery || type == purchase_delivery;
    if (is_delivery && !delete_stock_movements(movements, line))
        return Status::failed;
    if (type == purchase_contract && !release_award(line))
        return Status::failed;
    return is_delivery ? line.update_reservations(0, line.can, document.trade()) : Status::done;
}

// Everything but the line in memory.
Verdict delete_line(StockMovements& movements, DocumentLine& line, Document::PassedOn passed_on)
{
    Document& document = line.document();
    if (Verdict verdict = check_deletion(line); verdict != Verdict::allowed)
        return verdict;
    if (!undo_effects(movements, line))
        return Verdict::failed;
    if (Verdict verdict = release_line_links(document, line, passed_on); verdict != Verdict::allowed)
        return verdict;
    if (!line.release_followers())
        return Verdict::failed;
    // Ids are given out again: what still named this line would name the next one.
    if (!document.line_table().delete_record(line.ide, {.clear_references = true}))
        return Verdict::failed;
    return verdict_after(delete_element_characteristics(document.database(), line.ide, document.type()));
}

// The documents that this one was made from as a whole are free again.
Status release_whole_sources(const Document& document)
{
    const int source_type = document.type() == purchase_contract ? purchase_offer : document.type() - 1;
    if (document.header.pasori != 1 || !is_commercial_document_type(source_type) ||
        trade_of(source_type) != document.trade())
        return Status::done;
    CompanyDatabase& database = document.database();
    TableDefinition table = dictionary::table_of_concept_type(database, source_type);
    std::vector<int> sources;
    if (database.query_int_list(
            {text_printf("select ide from %s where pasdeside=?", table.name()), document.header.ide},
            sources) != 0)
        return Status::failed;
    for (int source : sources)
        if (!table.write_column(source, "pasdeside", 0) ||
            (document.updates_sources && !update_document_states(database, source_type, source)))
            return Status::failed;
    return Status::done;
}

} // namespace

Verdict Document::check_line_delete(int position, PassedOn passed_on)
{
    if (position < 0 || position >= std::ssize(lines))
        return Verdict::allowed;
    StockMovements movements{database_};
    return store_change([&] {
        if (Verdict verdict = delete_line(movements, *lines[position], passed_on);
            verdict != Verdict::allowed)
            return verdict;
        const int former_vat = lines[position]->ivaide;
        lines.erase(lines.begin() + position);
        if (!lead_surcharges(former_vat) || !update_document_states(*this))
            return Verdict::failed;
        return verdict_after(compute_document_totals());
    });
}

Verdict Document::delete_lines(PassedOn passed_on)
{
    StockMovements movements{database_};
    auto delete_all = [&] {
        if (moves_stock() && !lock_document_products(database_, type(), header.ide))
            return Verdict::failed;
        for (auto line = lines.rbegin(); line != lines.rend(); ++line)
            if (Verdict verdict = delete_line(movements, **line, passed_on); verdict != Verdict::allowed)
                return verdict;
        for (auto& surcharge : surcharges)
            if (!surcharge_table().delete_record(surcharge->ide))
                return Verdict::failed;
        return verdict_after(release_whole_sources(*this));
    };
    const Verdict verdict = store_change([&] { return movements.update_stock_after(delete_all); });
    if (verdict == Verdict::allowed) {
        lines.clear();
        surcharges.clear();
    }
    return verdict;
}

Status Document::delete_surcharge(int position, bool recompute)
{
    if (position < 0 || position >= std::ssize(surcharges))
        return Status::done;
    return store_change([&] {
        if (!surcharge_table().delete_record(surcharges[position]->ide))
            return Status::failed;
        surcharges.erase(surcharges.begin() + position);
        return recompute ? compute_document_totals() : Status::done;
    });
}

} // namespace business
