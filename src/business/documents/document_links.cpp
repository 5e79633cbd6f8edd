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

LineLink link_of(const Document& document, const DocumentLine& line)
{
    return {document.type(), document.header.ide, line.ide};
}

using PassedOn = LinkGraph::PassedOn;

using Credits = LinkGraph::Credits;

// By choice what a credit takes back of a delivery stays invoiced. That of a return is its invoice.
Read<Credits> credits_of(CompanyDatabase& database, const LineLink& line)
{
    Cvar quantity;
    if (line.type != document_type::sales_delivery ||
        database.parameters().get_parameter_int("ges_abonoapas") == 0)
        return Credits::lessen;
    if (!database.table(line_table_name(line.type)).read_column(line.line, "can", quantity))
        return Read<Credits>::failed();
    return quantity.to_double() < 0 ? Credits::lessen : Credits::ignored;
}

PassedOn quantities_passed_on(CompanyDatabase& database, const LinkGraph& graph, const LineLink& line,
                              Credits credits)
{
    auto is_set = [&](std::string_view code) { return database.parameters().get_parameter_int(code) != 0; };
    PassedOn passed = graph.passed_on(line, credits);
    if (is_set("ges_abounipas")) { // what came back is free again for the documents after this one
        const Stage stage = document_stage(line.type);
        passed.ordered += stage == Stage::offer ? passed.returned : 0;
        passed.served += stage <= Stage::order ? passed.returned : 0;
        passed.invoiced += passed.returned;
    }
    if (is_set("ges_almpos"))
        passed.invoiced = std::abs(passed.invoiced);
    return passed;
}

// Writes them where they differ. The line is in memory when its document is.
Status write_quantities(CompanyDatabase& database, const LineLink& line, const PassedOn& passed,
                        Document* document)
{
    TableDefinition table = database.table(line_table_name(line.type));
    Cvar ordered, served, invoiced;
    if (!table.read_by_id(line.line, "canped,canser,canfac", {&ordered, &served, &invoiced}))
        return Status::failed;
    ColumnValues changes;
    if (!is_same(ordered.to_double(), passed.ordered))
        changes.set("canped", passed.ordered);
    if (!is_same(served.to_double(), passed.served))
        changes.set("canser", passed.served);
    if (!is_same(invoiced.to_double(), passed.invoiced))
        changes.set("canfac", passed.invoiced);
    if (changes.empty())
        return Status::done;
    if (!document)
        return table.write_columns(line.line, changes);
    int index = document->line_index_by_id(line.line);
    return index < 0 ? error_text("E09020301") : document->lines[index]->save(changes);
}

Status update_quantities(CompanyDatabase& database, const LineLink& line, const LinkGraph& graph,
                         Document* document)
{
    if (!is_commercial_document_type(line.type) || is_invoice_type(line.type) || line.document == 0)
        return Status::done;
    const Read<Credits> credits = credits_of(database, line);
    if (!credits ||
        !write_quantities(database, line, quantities_passed_on(database, graph, line, *credits), document))
        return Status::failed;
    return document ? update_document_states(*document)
                    : update_document_states(database, line.type, line.document);
}

// What went on of the lines that this one was made from. Those that never knew of it keep what they have.
Status update_sources(Document& document, const LineLink& line)
{
    CompanyDatabase& database = document.database();
    auto sources = lines_before(database, line);
    if (!sources || sources->empty())
        return sources ? Status::done : Status::failed;
    LinkGraph graph{database};
    if (!graph.load(sources->back()))
        return Status::failed;
    if (!graph.leads_to(line))
        return Status::done;
    for (const LineLink& source : *sources)
        if (!update_quantities(database, source, graph,
                               source.document == line.document ? &document : nullptr))
            return Status::failed;
    return Status::done;
}

// Keeps the row in which the source remembers how much of it this line took.
Status update_link_row(CompanyDatabase& database, const LineLink& line, int source_type, double quantity)
{
    if (!is_commercial_document_type(source_type))
        return Status::done;
    return database.execute_sql({text_printf("update %s set can=? where docdestip=? and lindeside=?",
                                             line_table_name(source_type, "des")),
                                 quantity, line.type, line.line});
}

Status delete_link_rows(CompanyDatabase& database, int type, const Statement& condition)
{
    return database.execute_sql(
        Statement{text_printf("delete from %s where ", line_table_name(type, "des"))}.add(condition));
}

// The lines that were made from another one stand for themselves from now on.
Status forget_origin(CompanyDatabase& database, int type, int line)
{
    if (!is_commercial_document_type(type))
        return error_text("28111303");
    return database.execute_sql(
        {text_printf("update %s set docoritip=0,docoriide=0,linoriide=0,docoricod=null,"
                     "taride=case when taride=? then 0 else taride end where ide=?",
                     line_table_name(type)),
         no_tariff::usual, line});
}

Verdict refuse_passed_line(const Document& document, const DocumentLine& line)
{
    error_printf("%s\n\n%s\n%s",
                 translate("La línea de detalle se pasó a otro documento destino.\n"
                           "No se puede eliminar la línea.\n"
                           "Debe antes eliminar la línea destino"),
                 dictionary::concept_code_and_description(document.database(), document.header.ide),
                 text_printf("%s · %s", line.product_code(), line.res));
    return Verdict::refused;
}

} // namespace

Status update_pending_quantities(CompanyDatabase& database, const LineLink& line)
{
    return store_all(database, [&] {
        LinkGraph graph{database};
        if (!lock_with_sources(database, line.type, line.document) || !graph.load(line))
            return Status::failed;
        return update_quantities(database, line, graph, nullptr);
    });
}

Status update_source_links(Document& document, const DocumentLine& line)
{
    if (!document.updates_sources)
        return Status::done;
    CompanyDatabase& database = document.database();
    return document.store_change([&] {
        LineLink link = link_of(document, line);
        LinkGraph graph{database};
        if (!update_link_row(database, link, line.docoritip, line.can) || !update_sources(document, link) ||
            !graph.load(link))
            return Status::failed;
        return update_quantities(database, link, graph, &document);
    });
}

Verdict release_line_links(Document& document, const DocumentLine& line, Document::PassedOn passed_on)
{
    CompanyDatabase& database = document.database();
    LineLink link = link_of(document, line);
    if (!is_commercial_document_type(link.type) || link.document == 0 || link.line == 0)
        return Verdict::allowed;
    return document.store_change([&] {
        database::ValueRows made_from_it;
        if (database.query_values(
                {text_printf("select docdestip,docdeside,lindeside from %s where docproide=? and docdeside>0",
                             line_table_name(link.type, "des")),
                 link.line},
                made_from_it) != 0)
            return Verdict::failed;
        if (passed_on == Document::PassedOn::refuse && !made_from_it.empty())
            return refuse_passed_line(document, line);
        for (const auto& made : made_from_it)
            if (!forget_origin(database, made[0].to_int(), made[2].to_int()))
                return Verdict::failed;
        // Its own links go first, or its sources would still count what was made from it.
        if (!delete_link_rows(database, link.type, {"docproide=?", link.line}) ||
            !update_link_row(database, link, line.docoritip, 0) ||
            (document.updates_sources && !update_sources(document, link)))
            return Verdict::failed;
        if (!is_commercial_document_type(line.docoritip))
            return Verdict::allowed;
        return verdict_after(delete_link_rows(database, line.docoritip,
                                              {"docdestip=? and lindeside=?", link.type, link.line}));
    });
}

} // namespace business
