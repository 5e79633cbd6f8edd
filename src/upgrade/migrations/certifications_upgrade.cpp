#include "upgrade/migrations/certifications_upgrade.hpp"

#include "business/amounts.hpp"
#include "business/documents/document.hpp"
#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_creation.hpp"
#include "dictionary/concepts/concept_delegation.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using namespace core;
using business::is_zero;

namespace {

constexpr int certification_type = business::document_type::work_certification;

struct OldCertification {
    int id = 0;
    int work = 0; // none: it is gone
    int contract = 0;
    int customer = 0;
    int phase = 0;
    int date = 0;
    double amount = 0; // both from the beginning of the work
    double production = 0;
    std::string description; // of the work
    std::string code;
    bool has_deferred_vat = false;
    int company = 0;
};

Status read_pending(CompanyDatabase& database, std::vector<OldCertification>& pending)
{
    database::DbCursor row{database};
    if (row.open_cursor(
            "select r.ide,w.ide as obride,r.ctride,r.entide,r.fas,r.fec,r.cerobr,r.prorea,w.cod as workcod,"
            "w.res as workres,w.emp,t.cod as contractcod,t.ivadif from obrcer r"
            " left join con w on w.ide=r.obride left join obrctr t on t.ide=r.ctride"
            " where r.pasado=0 or r.pasado is null order by r.obride,r.pos,r.ide") != 0)
        return Status::failed;
    for (; !row.at_end(); row.move_next()) {
        int contract = row.value("ctride").to_int();
        int phase = row.value("fas").to_int();
        pending.push_back({
            .id = row.value("ide").to_int(),
            .work = row.value("obride").to_int(),
            .contract = contract,
            .customer = row.value("entide").to_int(),
            .phase = phase,
            .date = row.value("fec").to_int(),
            .amount = row.value("cerobr").to_double(),
            .production = row.value("prorea").to_double(),
            .description = row.value("workres").to_text(),
            .code = text_printf("%s.%s.%02d", row.value("workcod").to_text(),
                                contract != 0 ? row.value("contractcod").to_text() : "SC", phase),
            .has_deferred_vat = row.value("ivadif").to_bool(),
            .company = row.value("emp").to_int(),
        });
    }
    return Status::done;
}

// The certification of the phase before, with the line that the next one goes on from.
struct PreviousPhase {
    int document = 0; // 0: there is none
    int line = 0;
    double amount = 0;
    double production = 0;
};

Status read_previous_phase(CompanyDatabase& database, const OldCertification& old, PreviousPhase& previous)
{
    if (old.phase <= 1)
        return Status::done;
    // "+0" keeps the engine from the index of contracts: most certifications have none.
    Cvar document, line, amount, production;
    if (database.query_row(
            {"select c.ide,l.ide,l.imporiori,l.impproori from cer c"
             " left join cerpro l on l.docide=c.ide where c.obride=? and c.fas=? and c.ctride+0=?"
             " order by c.ide,l.pos,l.ide",
             old.work, old.phase - 1, old.contract},
            {&document, &line, &amount, &production}) != 0)
        return Status::failed;
    previous = {document.to_int(), line.to_int(), amount.to_double(), production.to_double()};
    return Status::done;
}

Status write_header(business::Document& document, const OldCertification& old, const PreviousPhase& previous)
{
    constexpr int is_source = 2;
    ColumnValues header{
        {"fecdoc", old.date}, {"ctride", old.contract}, {"fas", old.phase}, {"docoritip", is_source}};
    if (old.has_deferred_vat)
        header.set("ivadif", 1);
    if (previous.document != 0)
        header.set("docoriide", previous.document);
    if (!document.save_header(header) || !document.set_work(old.work))
        return Status::failed;
    // The work has brought its own customer.
    return old.customer == 0 || old.customer == document.header.entide
               ? Status::done
               : document.set_document_entity(old.customer);
}

// What this phase adds; all of it where one of them has nothing.
double added(double now, double before)
{
    return is_zero(now) || is_zero(before) ? now : now - before;
}

Status write_line(business::Document& document, const OldCertification& old, const PreviousPhase& previous)
{
    if (document.lines.empty() && !document.add_line())
        return Status::failed;
    business::DocumentLine& line = *document.lines.back();
    ColumnValues values{{"res", translate("Importe certificación")}, {"canorilin", previous.line}};
    for (auto [column, amount] : {std::pair{"imporiori", old.amount},
                                  {"impproori", old.production},
                                  {"imppropar", added(old.production, previous.production)}})
    {
        values.set(column, amount);
        if (document.is_foreign())
            values.set(text_printf("%sdiv", column), document.to_document_currency(amount));
    }
    return line.save(values) ? line.reprice(added(old.amount, previous.amount), 1) : Status::failed;
}

// The first line of an invoice comes from the certification's line.
Status link_invoices(const business::Document& document, const OldCertification& old)
{
    CompanyDatabase& database = document.database();
    const int line = document.lines.back()->ide;
    ValueRows invoices;
    if (database.query_values({"select f.ide,c.cod,(select min(l.ide) from dvfpro l where l.docide=f.ide)"
                               " from dvf f join con c on c.ide=f.ide where f.ceride=? order by f.ide",
                               old.id},
                              invoices) != 0)
        return Status::failed;
    for (const auto& invoice : invoices)
        if (!database.table("cerprodes")
                 .create_with_keys(line, {},
                                   {{"can", 1.0},
                                    {"docdestip", business::document_type::sales_invoice},
                                    {"docdescod", invoice[1]},
                                    {"docdeside", invoice[0]},
                                    {"lindeside", invoice[2].to_int()}}) ||
            !database.table("dvfpro").write_columns(invoice[2].to_int(), {{"docoritip", certification_type},
                                                                          {"docoricod", old.code},
                                                                          {"docoriide", document.header.ide},
                                                                          {"linoriide", line}}))
            return Status::failed;
    constexpr int billed = 99;
    if (invoices.empty())
        return Status::done;
    return database.table("con").write_column(document.header.ide, "est", billed);
}

Status convert(CompanyDatabase& database, const OldCertification& old)
{
    PreviousPhase previous;
    if (!read_previous_phase(database, old, previous))
        return Status::failed;
    const core::Read<int> id =
        dictionary::create_concept(database, {.type = certification_type,
                                              .code = old.code,
                                              .description = old.description,
                                              .date = old.date,
                                              .checks = dictionary::ConceptRequest::Checks::none});
    business::Document document{database};
    document.minds_closed_dates = false; // they are as old as they are
    if (!id || !dictionary::document_number_rewrite(database, old.work, *id) ||
        !document.load_document(*id) || !write_header(document, old, previous) ||
        !write_line(document, old, previous) || !link_invoices(document, old) ||
        !database.table("obrcer").write_column(old.id, "pasado", *id))
        return Status::failed;
    return Status::done;
}

// 0 when there is none. A long code is not the one that it was stored with.
core::Read<int> find_certification(CompanyDatabase& database, const OldCertification& old, bool has_long_code)
{
    if (has_long_code)
        return database.table("cer").find_id(
            {"obride=? and ctride+0=? and fas=?", old.work, old.contract, old.phase});
    return database.table("con").find_id_by_company_keys(old.company, certification_type, old.code);
}

// "OB-2005/00123.CONTR~1.02" for the second phase of a work and a contract whose codes leave no room.
Status shorten_code(const database::TableDefinition& concepts, OldCertification& old, std::size_t length)
{
    const std::string long_code = old.code;
    core::Read<int> other = 1;
    for (int number = 1; *other != 0; ++number) {
        std::string end = text_printf("~%d.%02d", number, old.phase);
        old.code = str_left(long_code, length - character_count(end)) + end;
        other = concepts.find_id_by_company_keys(old.company, certification_type, old.code);
        if (!other)
            return Status::failed;
    }
    return Status::done;
}

} // namespace

void convert_certifications(Upgrade& upgrade)
{
    CompanyDatabase& database = upgrade.database;
    std::vector<OldCertification> pending;
    if (!upgrade.report(read_pending(database, pending), "CHKcer1"))
        return;
    trace_printf("CHKcer1: Registros encontrados pendientes de convertir: %d\n", pending.size());
    const int company = database.current_company();
    auto concepts = database.table("con");
    const std::size_t code_length = concepts.record().find_field("cod")->length;
    for (int number = 0; OldCertification & old : pending) {
        auto log = [&](std::string_view text) {
            trace_printf("  %d : %s : %s (ide=%d)\n", number, text, old.code, old.id);
        };
        ++number;
        if (is_zero(old.amount) && is_zero(old.production)) {
            log("La certificación no tiene importes. Se omite");
            continue;
        }
        bool is_converted = upgrade.convert_row(row_name("obrcer", old.id), [&]() -> Status {
            if (old.work == 0)
                return error_text(translate("La obra no existe"));
            const bool has_long_code = character_count(old.code) > code_length;
            if (!database.set_current_company(old.company))
                return Status::failed;
            const core::Read<int> existing = find_certification(database, old, has_long_code);
            if (!existing)
                return Status::failed;
            if (*existing != 0)
                return error_printf("La certificación ya existe : %s", old.code);
            if (has_long_code && !shorten_code(concepts, old, code_length))
                return Status::failed;
            return convert(database, old);
        });
        if (is_converted)
            log("Conversión certificación");
    }
    upgrade.report(database.set_current_company(company));
}

} // namespace upgrade
