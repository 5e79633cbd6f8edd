#include "business/documents/document_links.hpp"

#include "business/amounts.hpp"
#include "business/documents/document_locks.hpp"
#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>

namespace business {

using namespace core;

namespace {

// Whether quantities that came back are free again for the documents after them.
bool frees_returns(CompanyDatabase& database)
{
    return database.parameters().get_parameter_int("ges_abounipas") != 0;
}

LineLink link_of(const Document& document, const DocumentLine& line)
{
    return {document.type(), document.header.ide, line.ide};
}

struct PassedOn {
    double ordered;
    double served;
    double invoiced;
};

PassedOn quantities_passed_on(CompanyDatabase& database, const LinkGraph& graph, const LineLink& line)
{
    bool ignores_credits = line.type == document_type::sales_delivery &&
                           database.parameters().get_parameter_int("ges_abonoapas") != 0;
    int type_without_returns = ignores_credits ? document_type::sales_invoice : 0;
    PassedOn passed{graph.stage_quantity(Stage::order, line, type_without_returns),
                    graph.stage_quantity(Stage::delivery, line, type_without_returns),
                    graph.stage_quantity(Stage::invoice, line, type_without_returns)};
    if (!frees_returns(database))
        return passed;
    double returned = graph.own_type_quantity(line.type, line);
    Stage stage = document_stage(line.type);
    passed.ordered += stage == Stage::offer ? returned : 0;
    passed.served += stage <= Stage::order ? returned : 0;
    passed.invoiced += returned;
    return passed;
}

// Writes them where they differ. The line is in memory when its document is.
int write_quantities(CompanyDatabase& database, const LineLink& line, PassedOn passed, Document* document)
{
    TableDefinition table = database.table(line_table_name(line.type));
    Cvar ordered, served, invoiced;
    if (table.read_by_id(line.line, "canped,canser,canfac", {&ordered, &served, &invoiced}) != 0)
        return -1;
    if (document && document->parameter("ges_almpos") != 0)
        passed.invoiced = std::abs(passed.invoiced);
    ColumnValues changes;
    if (!is_same(ordered.to_double(), passed.ordered))
        changes.set("canped", passed.ordered);
    if (!is_same(served.to_double(), passed.served))
        changes.set("canser", passed.served);
    if (!is_same(invoiced.to_double(), passed.invoiced))
        changes.set("canfac", passed.invoiced);
    if (changes.empty())
        return 0;
    if (!document)
        return table.write_columns(line.line, changes);
    int index = document->line_index_by_id(line.line);
    return index < 0 ? error_text("E09020301") : document->lines[index]->save(changes);
}

int update_quantities(CompanyDatabase& database, const LineLink& line, const LinkGraph& graph,
                      Document* document)
{
    if (!is_commercial_document_type(line.type) || is_invoice_type(line.type) || line.document == 0)
        return 0;
    if (write_quantities(database, line, quantities_passed_on(database, graph, line), document) != 0)
        return -1;
    return document ? update_document_states(*document)
                    : update_document_states(database, line.type, line.document);
}

// What went on of the lines before this one, as if it had this quantity.
int update_ancestors(Document& document, const LineLink& line, double quantity)
{
    CompanyDatabase& database = document.database();
    LinkGraph graph{database};
    if (graph.load_from_origin(line, quantity) != 0)
        return -1;
    bool updates_own_type = frees_returns(database);
    for (const LinkGraph::Record& record : graph.records()) {
        const LineLink& other = record.destination;
        bool is_source =
            document_stage(other.type) < document_stage(line.type) && graph.is_ancestor(other, line);
        if (!is_source && !(updates_own_type && other.type == line.type))
            continue;
        if (update_quantities(database, other, graph,
                              other.document == line.document ? &document : nullptr) != 0)
            return -1;
    }
    return 0;
}

// Keeps the row in which the source remembers how much of it this line took.
int update_link_row(CompanyDatabase& database, const LineLink& line, int source_type, double quantity)
{
    if (!is_commercial_document_type(source_type))
        return 0;
    return database.execute_sql({text_printf("update %s set can=? where docdestip=? and lindeside=?",
                                             line_table_name(source_type, "des")),
                                 quantity, line.type, line.line});
}

int delete_link_rows(CompanyDatabase& database, int type, const Statement& condition)
{
    return database.execute_sql(
        Statement{text_printf("delete from %s where ", line_table_name(type, "des"))}.add(condition));
}

// The lines that were made from another one stand for themselves from now on.
int forget_origin(CompanyDatabase& database, int type, int line)
{
    if (!is_commercial_document_type(type))
        return error_text("28111303");
    return database.execute_sql(
        {text_printf("update %s set docoritip=0,docoriide=0,linoriide=0,docoricod=null where ide=?",
                     line_table_name(type)),
         line});
}

int refuse_passed_line(const Document& document, const DocumentLine& line)
{
    return error_printf("%s\n\n%s\n%s",
                        translate("La línea de detalle se pasó a otro documento destino.\n"
                                  "No se puede eliminar la línea.\n"
                                  "Debe antes eliminar la línea destino"),
                        dictionary::concept_code_and_description(document.database(), document.header.ide),
                        text_printf("%s · %s", line.product_code(), line.res));
}

} // namespace

int update_pending_quantities(CompanyDatabase& database, const LineLink& line)
{
    return store_all(database, [&] {
        LinkGraph graph{database};
        if (lock_with_sources(database, line.type, line.document) != 0 || graph.load(line) != 0)
            return -1;
        return update_quantities(database, line, graph, nullptr);
    });
}

int update_source_links(Document& document, const DocumentLine& line)
{
    if (!document.updates_sources)
        return 0;
    CompanyDatabase& database = document.database();
    return document.store_change([&] {
        LineLink link = link_of(document, line);
        LinkGraph graph{database};
        if (update_link_row(database, link, line.docoritip, line.can) != 0 ||
            update_ancestors(document, link, line.can) != 0 || graph.load(link) != 0)
            return -1;
        return update_quantities(database, link, graph, &document);
    });
}

int release_line_links(Document& document, const DocumentLine& line, Document::PassedOn passed_on)
{
    CompanyDatabase& database = document.database();
    LineLink link = link_of(document, line);
    if (!is_commercial_document_type(link.type) || link.document == 0 || link.line == 0)
        return 0;
    return document.store_change([&] {
        database::ValueRows made_from_it;
        if (database.query_values(
                {text_printf("select docdestip,docdeside,lindeside from %s where docproide=? and docdeside>0",
                             line_table_name(link.type, "des")),
                 link.line},
                made_from_it) != 0)
            return -1;
        if (passed_on == Document::PassedOn::refuse && !made_from_it.empty())
            return refuse_passed_line(document, line);
        for (const auto& made : made_from_it)
            if (forget_origin(database, made[0].to_int(), made[2].to_int()) != 0)
                return -1;
        // Its own links go first, or its sources would still count what was made from it.
        if (delete_link_rows(database, link.type, {"docproide=?", link.line}) != 0 ||
            (document.updates_sources && update_ancestors(document, link, 0) != 0))
            return -1;
        return is_commercial_document_type(line.docoritip)
                   ? delete_link_rows(database, line.docoritip,
                                      {"docdestip=? and lindeside=?", link.type, link.line})
                   : 0;
    });
}

} // namespace business
