// What goes with a deleted concept: rows by table and column, and one function for each type that
// needs more.

#include "dictionary/concepts/concept_parts.hpp"

#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_types.hpp"

namespace dictionary {

using namespace core;

namespace {

struct PartTables {
    int type;                // of the concept
    std::string_view column; // holds its id
    std::string_view tables; // "cliobrpag cliweb"
};

// Rows that go with all that refers to them.
constexpr PartTables dependents[] = {
    {4, "conide", "cliobrpag cliweb"},
    {5, "conide", "prvobrpag"},
    {16, "cueide", "cuepre"},
    {17, "cueide", "cuepre"},
    {18, "cueide", "cuepre"},
    {19, "cueide", "cuepre"},
    {33, "reside", "resmov"},
    {42, "obride",
     "obrparmre obrparfor obrparavi obrparpre obrparpar obrprediv obrpreincdiv obrape obrtecext"},
    {42, "obride", "obrtecint obrtecres obrdiv obrper obrlba obresh obreshtot obrsup obrcri obrpas obrest"},
    {42, "obride",
     "obrpar obrcer obrctr obrlit obrfas obramb obrfasamb obrofc obrrevpre obrctrrevpre obrpro"},
    {42, "obride", "obruni obrcosmed obrcosmeh obrcos obrcal obrtra obrprv obrusu"},
    {42, "ide", "obrx"},
    {44, "ctride", "ctrrevpre"},
    {47, "taride", "tartar tarres"},
    {47, "tarpre", "tartar"},
    {50, "dmmide", "dmmpro"},
    {56, "dmpide", "dmppro"},
    {61, "dogide", "k_acd"},
    {100, "invide", "iam ham"},
    {300, "jeride", "jeg jep"},
    {301, "padide", "jep"},
    {400, "empide", "c_cns c_tcs c_ico c_icosal c_opeico c_car c_carcta c_elifp c_asp c_semopi"},
    {400, "paride", "c_car c_carcta c_elifp"},
    {500, "licide", "l_his"},
    {601, "ofeide", "k_mof k_mol k_ofl k_oli k_olc k_dap k_oval"},
    {602, "seside", "k_ace"},
    {605, "xpeide", "k_xval k_dcn k_ace"},
};

// Rows that nothing refers to.
constexpr PartTables parts_of_all[] = {
    {0, "com", "rcc"},
    {0, "des", "rcc"},
    {0, "conide", "rac conext conque concue conact conala"},
};
constexpr PartTables parts[] = {
    {11, "ide", "conb2b confaceb2b conface"},
    {12, "docide", "comprv"},
    {15, "ide", "conb2b confaceb2b conface"},
    {16, "cueide", "sal"},
    {17, "cueide", "sal"},
    {24, "deside", "cypcyp"},
    {24, "oriide", "cypcyp"},
    {25, "deside", "cypcyp"},
    {25, "oriide", "cypcyp"},
    {44, "ctride", "obrtecext obrtecres"},
    {47, "taride", "obrlbatar"},
    {73, "conide",
     "catidi catprolis catpli catpar catgeo catfct catmar catele catdog cataso catpropre catamb"},
    {73, "conide", "catprodog catprogra catgra catest catpro"},
    {83, "conide",
     "ppoidi ppomar ppoambfas ppoele ppopropre ppofas ppoamb ppoprogra ppogra ppoestfas ppoest"},
    {83, "conide", "ppopro"},
    {310, "ectide", "ectres"},
};
// Of cards, whose types the users define.
constexpr PartTables parts_of_cards[] = {{0, "com", "rcf rcl rcx"}, {0, "des", "rcf"}};

// Concepts of their own, which go by the same rules.
constexpr PartTables owned_concepts[] = {{21, "cenide", "caa"}, {306, "conide", "pag"}};
// Groups go without questions: each would first see its subgroups gone.
constexpr PartTables owned_groups[] = {{21, "cenide", "cag"}, {300, "jeride", "jeg"}};

// What other rows took from the concept, and rows that do not name it by its id.
struct PartStatement {
    int type;
    std::string_view sql;
};
constexpr PartStatement statements[] = {
    {3, "delete from relelecar where tipele=3 and proide=?"},
    {20, "update nomasi set apuide=0,apaide=0 where asiide=?"},
    {20, "update Movimientos set asiide=0,pun=0 where asiide=?"},
    {28, "update uve set estven=0 where ide in (select uveide from cveuve where cveide=?)"},
    {45, "update uve set estven=0 where ide in (select uveide from alquve where alqide=?)"},
    {73, "update clicat set catide=0 where catide=?"},
    {73, "delete from tracam where tab='catpro' and regide in (select ide from catpro where conide=?)"},
    {83, "delete from tracam where tab='ppopro' and regide in (select ide from ppopro where conide=?)"},
    {92, "delete from logdnt where exists (select c.ide from con c where c.ide=? and c.cod=logdnt.cod and "
         "c.tip=logdnt.tip and c.emp=logdnt.emp)"},
};

// Calls visit(table, column) until it answers anything but 0.
template <typename Visit>
int for_each_part(std::span<const PartTables> all, int type, Visit visit)
{
    for (auto [of_type, column, tables] : all)
        while (auto table = of_type == type ? str_token(tables, ' ') : std::nullopt)
            if (int result = visit(*table, column); result != 0)
                return result;
    return 0;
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

    int remove()
    {
        for (auto step : {&PartsDeletion::remove_lines, &PartsDeletion::remove_payments,
                          &PartsDeletion::remove_owned_concepts, &PartsDeletion::remove_consumption_report,
                          &PartsDeletion::remove_consolidated_accounting, &PartsDeletion::run_statements,
                          &PartsDeletion::remove_rows, &PartsDeletion::remove_dependents})
            if (int result = (this->*step)(); result != 0)
                return result;
        return 0;
    }

private:
    int remove_lines() { return line_rules().delete_lines(database_, type_, id_, deletion_); }

    // An invoice goes with its collections or payments, unless it leaves them to others.
    int remove_payments()
    {
        if (!is_one_of(type_, type_code::sales_invoice, type_code::purchase_invoice))
            return 0;
        bool is_sale = type_ == type_code::sales_invoice;
        Cvar payment_form;
        if (database_.table(is_sale ? "dvf" : "dcf").read_column(id_, "pagfor", payment_form) != 0)
            return -1;
        return payment_form.to_text() == "!" ? 0
                                             : remove_concepts(is_sale ? "cob" : "pag", "conide", deletion_);
    }

    int remove_owned_concepts()
    {
        auto remove_by = [&](const ConceptDeletion& deletion) {
            return [&](std::string_view table, std::string_view column) {
                return remove_concepts(table, column, deletion);
            };
        };
        ConceptDeletion unquestioned{
            .is_audited = false, .follows_rules = false, .minds_references = deletion_.minds_references};
        int result = for_each_part(owned_concepts, type_, remove_by(deletion_));
        return result != 0 ? result : for_each_part(owned_groups, type_, remove_by(unquestioned));
    }

    int remove_consumption_report()
    {
        if (type_ != type_code::work_report)
            return 0;
        Cvar report;
        if (database_.table("hmo").read_column(id_, "hpcide", report) != 0)
            return -1;
        return delete_concept(database_, report.to_int(), {.is_audited = false, .follows_rules = false});
    }

    // The companies that were consolidated into number 7 are 7, 1007, 2007 and so on.
    int remove_consolidated_accounting()
    {
        if (type_ != type_code::consolidation_company)
            return 0;
        Cvar number;
        if (database_.table("c_emp").read_column(id_, "numdes", number) != 0)
            return -1;
        if (number.to_int() == 0) // that is the company of the database itself
            return 0;
        const std::pair<std::string_view, std::string_view> rows[] = {
            {"auxemp", "%s"},
            {"apu", "asiide in (select ide from con where tip=20 and %s)"},
            {"asi", "ide in (select ide from con where tip=20 and %s)"},
            {"sal", "cueide in (select ide from con where tip in (16,17) and %s)"},
            {"cua", "ide in (select ide from con where tip=17 and %s)"},
            {"cug", "ide in (select ide from con where tip=16 and %s)"},
            {"con", "tip in (16,17,20) and %s"},
        };
        for (auto [table, condition] : rows)
            if (database_.table(table).delete_where(
                    {text_printf(condition, belongs_to_number(table == "auxemp" ? "numemp" : "emp")),
                     number}) != 0)
                return -1;
        return 0;
    }

    int run_statements()
    {
        for (auto [type, sql] : statements)
            if (type == type_ && database_.execute_sql({sql, id_}) != 0)
                return -1;
        return 0;
    }

    int remove_rows()
    {
        bool is_card = type_ >= 10000 && type_ < 11000;
        auto remove = [&](std::string_view table, std::string_view column) {
            return database_.table(table).delete_where({text_printf("%s=?", column), id_});
        };
        if (for_each_part(parts_of_all, 0, remove) != 0 || for_each_part(parts, type_, remove) != 0 ||
            (is_card && for_each_part(parts_of_cards, 0, remove) != 0) ||
            delete_concept_graphics(database_, id_) != 0)
            return -1;
        return delete_concept_keys(database_, id_);
    }

    int remove_dependents()
    {
        return for_each_part(dependents, type_, [&](std::string_view name, std::string_view column) {
            std::vector<int> rows;
            if (read_ids(name, column, rows) != 0)
                return -1;
            return database_.table(name).delete_records(rows,
                                                        {.clear_references = deletion_.minds_references});
        });
    }

    int remove_concepts(std::string_view table, std::string_view column, const ConceptDeletion& deletion)
    {
        std::vector<int> ids;
        return read_ids(table, column, ids) != 0 ? -1 : delete_concept_list(database_, ids, deletion);
    }

    int read_ids(std::string_view table, std::string_view column, std::vector<int>& ids)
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
int delete_shared_parts(CompanyDatabase& database, int id, std::string_view relation, std::string_view table)
{
    Statement only_here{text_printf("ide in (select r.%s from %s r where r.con=? and not exists "
                                    "(select o.ide from %s o where o.%s=r.%s and o.con<>r.con))",
                                    table, relation, relation, table, table),
                        id};
    if (database.table(table).delete_where(only_here) != 0)
        return -1;
    return database.table(relation).delete_where({"con=?", id});
}

} // namespace

std::vector<std::string_view> dependent_tables(int type)
{
    std::vector<std::string_view> tables;
    for_each_part(dependents, type, [&](std::string_view table, std::string_view) {
        tables.push_back(table);
        return 0;
    });
    return tables;
}

int delete_concept_parts(CompanyDatabase& database, int id, int type, const ConceptDeletion& deletion)
{
    return PartsDeletion{database, id, type, deletion}.remove();
}

int delete_concept_graphics(CompanyDatabase& database, int id)
{
    return delete_shared_parts(database, id, "rcg", "gra");
}

int delete_concept_keys(CompanyDatabase& database, int id)
{
    return delete_shared_parts(database, id, "rca", "cla");
}

} // namespace dictionary
