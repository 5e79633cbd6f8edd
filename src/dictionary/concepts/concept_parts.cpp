// What goes with a deleted concept: rows by table and column, and one function for each type that
// needs more.

#include "dictionary/concepts/concept_parts.hpp"

#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/store_all.hpp"

namespace dictionary {

using namespace core;

namespace {

struct PartTables {
    int type;                // of the concept
    std::string_view column; // holds its id
    std::string_view tables; // "cliobrpag cliweb"
};

constexpr int any_type = 0;

// Rows that go with all that refers to them.
constexpr PartTables dependents[] = {
    {type_code::customer, "conide", "cliobrpag cliweb"},
    {type_code::supplier, "conide", "prvobrpag"},
    {type_code::account_group, "cueide", "cuepre"},
    {type_code::account, "cueide", "cuepre"},
    {type_code::analytic_group, "cueide", "cuepre"},
    {type_code::analytic_account, "cueide", "cuepre"},
    {type_code::resource, "reside", "resmov"},
    {type_code::work, "obride",
     "obrparmre obrparfor obrparavi obrparpre obrparpar obrprediv obrpreincdiv obrape obrtecext"},
    {type_code::work, "obride",
     "obrtecint obrtecres obrdiv obrper obrlba obresh obreshtot obrsup obrcri obrpas obrest"},
    {type_code::work, "obride",
     "obrpar obrcer obrctr obrlit obrfas obramb obrfasamb obrofc obrrevpre obrctrrevpre obrpro"},
    {type_code::work, "obride", "obruni obrcosmed obrcosmeh obrcos obrcal obrtra obrprv obrusu"},
    {type_code::work, "ide", "obrx"},
    {type_code::purchase_contract, "ctride", "ctrrevpre obrtecext obrtecres"},
    {type_code::task, "taride", "tartar tarres"},
    {type_code::task, "tarpre", "tartar"},
    {type_code::rental_report, "dmmide", "dmmpro"},
    {type_code::provisional_return, "dmpide", "dmppro"},
    {type_code::media_document, "dogide", "k_acd"},
    {type_code::inventory_element, "invide", "iam ham"},
    {type_code::hierarchy, "jeride", "jeg jep"},
    {type_code::hierarchy_group, "padide", "jep"},
    {type_code::consolidation_company, "empide",
     "c_cns c_tcs c_ico c_icosal c_opeico c_car c_carcta c_elifp c_asp c_semopi"},
    {type_code::consolidation_company, "paride", "c_car c_carcta c_elifp"},
    {type_code::licence, "licide", "l_his"},
    {type_code::tender_offer, "ofeide", "k_mof k_mol k_ofl k_oli k_olc k_dap k_oval"},
    {type_code::board_meeting, "seside", "k_ace"},
    {type_code::contracting_file, "xpeide", "k_xval k_dcn k_ace"},
};

// Rows that nothing refers to.
constexpr PartTables parts_of_all[] = {
    {any_type, "com", "rcc"},
    {any_type, "des", "rcc"},
    {any_type, "conide", "rac conext conque concue conact conala"},
};
constexpr PartTables parts[] = {
    {type_code::sales_invoice, "ide", "conb2b confaceb2b conface"},
    {type_code::purchase_offer, "docide", "comprv"},
    {type_code::purchase_invoice, "ide", "conb2b confaceb2b conface"},
    {type_code::account_group, "cueide", "sal"},
    {type_code::account, "cueide", "sal"},
    {type_code::collection, "deside", "cypcyp"},
    {type_code::collection, "oriide", "cypcyp"},
    {type_code::payment, "deside", "cypcyp"},
    {type_code::payment, "oriide", "cypcyp"},
    {type_code::task, "taride", "obrlbatar"},
    {type_code::catalogue, "conide",
     "catidi catprolis catpli catpar catgeo catfct catmar catele catdog cataso catpropre catamb"},
    {type_code::catalogue, "conide", "catprocar catprored catprodog catprogra catgra catest catpro"},
    {type_code::budget, "conide",
     "ppoidi ppomar ppoambfas ppoele ppopropre ppofas ppoamb ppoprogra ppogra ppoestfas ppoest"},
    {type_code::budget, "conide", "ppoprocar ppoprored ppoorirel ppoestcop ppopro"},
    {type_code::survey, "ectide", "ectres"},
};
// Of cards, whose types the users define.
constexpr PartTables parts_of_cards[] = {{any_type, "com", "rcf rcl rcx"}, {any_type, "des", "rcf"}};

// Concepts of their own, which go by the same rules.
constexpr PartTables owned_concepts[] = {{type_code::cost_centre, "cenide", "caa"},
                                         {type_code::payslip, "conide", "pag"}};
// Groups go without questions: each would first see its subgroups gone.
constexpr PartTables owned_groups[] = {{type_code::cost_centre, "cenide", "cag"},
                                       {type_code::hierarchy, "jeride", "jeg"}};

// The accounting of a consolidated company, one table a row.
constexpr PartTables accounting_rows[] = {
    {type_code::accounting_entry, "asiide", "apu"},
    {type_code::accounting_entry, "ide", "asi"},
    {type_code::account_group, "cueide", "sal"},
    {type_code::account, "cueide", "sal"},
    {type_code::account, "ide", "cua"},
    {type_code::account_group, "ide", "cug"},
};

// What other rows took from the concept, and rows that do not name it by its id.
struct PartStatement {
    int type;
    std::string_view sql;
};
constexpr PartStatement statements[] = {
    {type_code::accounting_entry, "update nomasi set apuide=0,apaide=0 where asiide=?"},
    {type_code::accounting_entry, "update Movimientos set asiide=0,pun=0 where asiide=?"},
    {type_code::sales_contract,
     "update uve set estven=0 where ide in (select uveide from cveuve where cveide=?)"},
    {type_code::rental, "update uve set estven=0 where ide in (select uveide from alquve where alqide=?)"},
    {type_code::catalogue, "update clicat set catide=0 where catide=?"},
    {type_code::product, "delete from relelecar where tipele=3 and proide=?"},
    {type_code::catalogue,
     "delete from relelecar where tipele=73 and proide in (select ide from catpro where conide=?)"},
    {type_code::budget,
     "delete from relelecar where tipele=83 and proide in (select ide from ppopro where conide=?)"},
    {type_code::catalogue,
     "delete from tracam where tab='catpro' and regide in (select ide from catpro where conide=?)"},
    {type_code::budget,
     "delete from tracam where tab='ppopro' and regide in (select ide from ppopro where conide=?)"},
    {type_code::documentation_list,
     "delete from logdnt where exists (select c.ide from con c where c.ide=? and c.cod=logdnt.cod and "
     "c.tip=logdnt.tip and c.emp=logdnt.emp)"},
};

// Calls visit(table, column) until it does not allow to go on.
template <typename Visit>
Verdict for_each_part(std::span<const PartTables> all, int type, Visit visit)
{
    for (auto [of_type, column, tables] : all)
        while (auto table = of_type == type ? str_token(tables, ' ') : std::nullopt)
            if (Verdict verdict = visit(*table, column); verdict != Verdict::allowed)
                return verdict;
    return Verdict::allowed;
}

class PartsDeletion {
public:
    PartsDeletion(CompanyDatabase& database, int id, int type, const ConceptDeletion& deletion)
        : database_(database)
        , id_(id)
        , type_(type)
        , deletion_(deletion)
    {
    }

    Verdict remove()
    {
        for (auto step : {&PartsDeletion::remove_lines, &PartsDeletion::remove_payments,
                          &PartsDeletion::remove_owned_concepts, &PartsDeletion::remove_consumption_report,
                          &PartsDeletion::remove_consolidated_accounting, &PartsDeletion::run_statements,
                          &PartsDeletion::remove_rows, &PartsDeletion::remove_dependents})
            if (Verdict verdict = (this->*step)(); verdict != Verdict::allowed)
                return verdict;
        return Verdict::allowed;
    }

private:
    Verdict remove_lines() { return line_rules().delete_lines(database_, type_, id_, deletion_); }

    // An invoice goes with its collections or payments, unless it leaves them to others.
    Verdict remove_payments()
    {
        if (!is_one_of(type_, type_code::sales_invoice, type_code::purchase_invoice))
            return Verdict::allowed;
        bool is_sale = type_ == type_code::sales_invoice;
        Cvar payment_form;
        if (!database_.table(is_sale ? "dvf" : "dcf").read_column(id_, "pagfor", payment_form))
            return Verdict::failed;
        return payment_form.to_text() == "!" ? Verdict::allowed
                                             : remove_concepts(is_sale ? "cob" : "pag", "conide", deletion_);
    }

    Verdict remove_owned_concepts()
    {
        auto remove_by = [&](const ConceptDeletion& deletion) {
            return [&](std::string_view table, std::string_view column) {
                return remove_concepts(table, column, deletion);
            };
        };
        ConceptDeletion unquestioned{
            .is_audited = false, .follows_rules = false, .minds_references = deletion_.minds_references};
        Verdict verdict = for_each_part(owned_concepts, type_, remove_by(deletion_));
        return verdict != Verdict::allowed ? verdict
                                           : for_each_part(owned_groups, type_, remove_by(unquestioned));
    }

    Verdict remove_consumption_report()
    {
        if (type_ != type_code::work_report)
            return Verdict::allowed;
        Cvar report;
        if (!database_.table("hmo").read_column(id_, "hpcide", report))
            return Verdict::failed;
        return delete_concept(database_, report.to_int(), {.is_audited = false, .follows_rules = false});
    }

    // The companies that were consolidated into number 7 are 7, 1007, 2007 and so on.
    Verdict remove_consolidated_accounting()
    {
        if (type_ != type_code::consolidation_company)
            return Verdict::allowed;
        Cvar number;
        if (!database_.table("c_emp").read_column(id_, "numdes", number))
            return Verdict::failed;
        if (number.to_int() == 0) // that is the company of the database itself
            return Verdict::allowed;
        // So is one that has more than accounts and entries: somebody works in it.
        Cvar others;
        if (database_.query_scalar(Statement{"select count(*) from con where "}
                                       .add(belongs_to_number("emp"), number)
                                       .add(" and tip not in (?,?,?)", type_code::account_group,
                                            type_code::account, type_code::accounting_entry),
                                   others) != 0)
            return Verdict::failed;
        if (others.to_int() != 0)
            return Verdict::allowed;
        auto concepts = [&](int type) {
            return Statement{text_printf("tip=? and %s", belongs_to_number("emp")), type, number};
        };
        if (!database_.table("auxemp").delete_where({belongs_to_number("numemp"), number}))
            return Verdict::failed;
        for (auto [type, column, table] : accounting_rows)
            if (!database_.table(table).delete_where(
                    Statement{text_printf("%s in (select ide from con where ", column)}
                        .add(concepts(type))
                        .add(")")))
                return Verdict::failed;
        for (int type : {type_code::account_group, type_code::account, type_code::accounting_entry})
            if (!database_.table("con").delete_where(concepts(type)))
                return Verdict::failed;
        return Verdict::allowed;
    }

    Verdict run_statements()
    {
        for (auto [type, sql] : statements)
            if (type == type_ && database_.execute_sql({sql, id_}) != 0)
                return Verdict::failed;
        return Verdict::allowed;
    }

    Verdict remove_rows()
    {
        bool is_card = type_ >= type_code::first_card && type_ <= type_code::last_card;
        auto remove = [&](std::string_view table, std::string_view column) {
            return verdict_after(database_.table(table).delete_where({text_printf("%s=?", column), id_}));
        };
        if (for_each_part(parts_of_all, any_type, remove) != Verdict::allowed ||
            for_each_part(parts, type_, remove) != Verdict::allowed ||
            (is_card && for_each_part(parts_of_cards, any_type, remove) != Verdict::allowed) ||
            !delete_concept_graphics(database_, id_))
            return Verdict::failed;
        return verdict_after(delete_concept_keys(database_, id_));
    }

    Verdict remove_dependents()
    {
        return for_each_part(dependents, type_, [&](std::string_view name, std::string_view column) {
            std::vector<int> rows;
            if (!read_ids(name, column, rows))
                return Verdict::failed;
            return verdict_after(
                database_.table(name).delete_records(rows, {.clear_references = deletion_.minds_references}));
        });
    }

    Verdict remove_concepts(std::string_view table, std::string_view column, const ConceptDeletion& deletion)
    {
        std::vector<int> ids;
        return !read_ids(table, column, ids) ? Verdict::failed
                                             : delete_concept_list(database_, ids, deletion);
    }

    Status read_ids(std::string_view table, std::string_view column, std::vector<int>& ids)
    {
        return database_.query_int_list({text_printf("select ide from %s where %s=?", table, column), id_},
                                        ids);
    }

    std::string belongs_to_number(std::string_view company) const
    {
        switch (database_.engine_type()) {
        case EngineType::access:
            return text_printf("%s mod 1000=?", company);
        case EngineType::oracle:
            return text_printf("mod(%s,1000)=?", company);
        default:
            return text_printf("%s %% 1000=?", company);
        }
    }

    CompanyDatabase& database_;
    int id_;
    int type_;
    const ConceptDeletion& deletion_;
};

// Graphics and keys may belong to several concepts.
Status delete_shared_parts(CompanyDatabase& database, int id, std::string_view relation,
                           std::string_view table)
{
    Statement only_here{text_printf("ide in (select r.%s from %s r where r.con=? and not exists "
                                    "(select o.ide from %s o where o.%s=r.%s and o.con<>r.con))",
                                    table, relation, relation, table, table),
                        id};
    if (!database.table(table).delete_where(only_here))
        return Status::failed;
    return database.table(relation).delete_where({"con=?", id});
}

} // namespace

std::vector<std::string_view> dependent_tables(int type)
{
    std::vector<std::string_view> tables{"rcg", "rca"}; // graphics and keys
    auto add = [&](std::string_view table, std::string_view) {
        if (!is_one_of(table, "rcc", "rac")) // children and accounting
            tables.push_back(table);
        return Verdict::allowed;
    };
    std::ignore = for_each_part(dependents, type, add);
    std::ignore = for_each_part(parts_of_all, any_type, add);
    return tables;
}

Verdict delete_concept_parts(CompanyDatabase& database, int id, int type, const ConceptDeletion& deletion)
{
    return PartsDeletion{database, id, type, deletion}.remove();
}

Status delete_concept_graphics(CompanyDatabase& database, int id)
{
    return delete_shared_parts(database, id, "rcg", "gra");
}

Status delete_concept_keys(CompanyDatabase& database, int id)
{
    return delete_shared_parts(database, id, "rca", "cla");
}

} // namespace dictionary
