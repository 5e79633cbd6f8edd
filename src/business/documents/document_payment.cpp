#include "business/documents/document.hpp"

#include "business/master_data/bank_accounts.hpp"
#include "core/text/wildcards.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_lookup.hpp"

namespace business {

using namespace core;
using database::DbCursor;
using database::ValueRows;

namespace {

constexpr int own_company_concept = 88;

// A bank account as entities and documents keep it.
struct BankAccount {
    int banban = 0, bansuc = 0, bantipide = 0; // bank, branch, account type
    std::string bandig, bancue;                // control digits, number
    std::string ban;                           // the whole account: empty when there is none
};

// How a document is paid. Many records may say so: of each member the first that is given counts.
struct Payment {
    int pagide = 0;     // payment form
    int efeide = 0;     // bill type
    int cypnatide = 0;  // nature
    int banide = 0;     // account of the company: a bank or the cash
    BankAccount bank{}; // of the entity

    void add(const Payment& other)
    {
        take_first(pagide, other.pagide);
        take_first(efeide, other.efeide);
        take_first(cypnatide, other.cypnatide);
        take_first(banide, other.banide);
        if (bank.ban.empty())
            bank = other.bank;
    }

    static void take_first(int& member, int value) { member = member != 0 ? member : value; }
};

constexpr RecordField<BankAccount> bank_columns[] = {
    {"banban", &BankAccount::banban},       {"bansuc", &BankAccount::bansuc},
    {"bantipide", &BankAccount::bantipide}, {"bandig", &BankAccount::bandig},
    {"bancue", &BankAccount::bancue},       {"ban", &BankAccount::ban},
};
constexpr RecordField<Payment> payment_columns[] = {
    {"pagide", &Payment::pagide},
    {"efeide", &Payment::efeide},
    {"cypnatide", &Payment::cypnatide},
    {"banide", &Payment::banide},
};

Status read_bank(CompanyDatabase& database, const Statement& query, BankAccount& bank)
{
    DbCursor row{database};
    if (row.open_cursor(query) != 0)
        return Status::failed;
    if (!row.at_end())
        read_record(bank, row, bank_columns);
    return Status::done;
}

Status add_row(CompanyDatabase& database, const Statement& query, Payment& payment)
{
    DbCursor row{database};
    if (row.open_cursor(query) != 0)
        return Status::failed;
    if (row.at_end())
        return Status::done;
    Payment found;
    read_record(found, row, payment_columns);
    read_record(found.bank, row, bank_columns);
    payment.add(found);
    return Status::done;
}

Status add_contract_and_work(Document& document, Payment& payment)
{
    const DocumentHeader& header = document.header;
    CompanyDatabase& database = document.database();
    if (!document.is_sales_side())
        return add_row(
            database,
            {"select pagide,efeide from ctr where ide=? and pagide<>0 and efeide<>0", header.ctride},
            payment);
    if (!add_row(database, {"select pagide from obrctr where ide=?", header.ctride}, payment))
        return Status::failed;
    return add_row(database, {"select pagide from obr where ide=?", header.obride}, payment);
}

// What an entity agreed for some works, whose code or a pattern ("OBR*") its rows name, and for
// delegations.
std::string_view agreements_table(const Document& document)
{
    return document.is_sales_side() ? "cliobrpag" : "prvobrpag";
}

Status work_payment_row(Document& document, int& found)
{
    found = 0;
    std::string work = document.cache().get("con", "cod", document.header.obride).to_text();
    if (work.empty() || document.header.entide == 0)
        return Status::done;
    ValueRows rows;
    if (document.database().query_values(
            {text_printf("select ide,obr from %s where conide=? order by pos", agreements_table(document)),
             document.header.entide},
            rows) != 0)
        return Status::failed;
    for (const auto& row : rows) {
        std::string pattern = row[1].to_text();
        if (pattern == work) {
            found = row[0].to_int();
            break;
        }
        if (found == 0 && !pattern.empty() && pattern_compare(work, pattern) == 0)
            found = row[0].to_int();
    }
    return Status::done;
}

Status add_agreements(Document& document, int delegation, Payment& payment)
{
    CompanyDatabase& database = document.database();
    std::string query = text_printf("select * from %s where ", agreements_table(document));
    int row = 0;
    if (!work_payment_row(document, row) ||
        (row != 0 && !add_row(database, Statement{query}.add("ide=?", row), payment)))
        return Status::failed;
    if (delegation == 0)
        return Status::done;
    return add_row(
        database,
        Statement{query}.add("conide=? and delide=? order by pos", document.header.entide, delegation),
        payment);
}

// Parameters name the usual rows by their codes.
Status add_defaults(Document& document, Payment& payment)
{
    CompanyDatabase& database = document.database();
    bool sales = document.is_sales_side();
    auto code = [&](std::string_view of_sales, std::string_view of_purchases) {
        return database.parameters().get_parameter_text(sales ? of_sales : of_purchases);
    };
    const Read<int> form =
        database.table(sales ? "auxcob" : "auxpag").find_id_by_code(code("fac_formacob", "fac_formapag"));
    const Read<int> bank = dictionary::find_account_by_code(database, code("cuevenban", "cuecomban"));
    const Read<int> nature =
        database.table(sales ? "auxnac" : "auxnap").find_id_by_code(code("fac_natcodcob", "fac_natcodpag"));
    if (!form || !bank || !nature)
        return Status::failed;
    payment.add({.pagide = *form, .cypnatide = *nature, .banide = *bank});
    return Status::done;
}

Status choose_payment(Document& document, Payment& payment)
{
    CompanyDatabase& database = document.database();
    const DocumentHeader& header = document.header;
    bool sales = document.is_sales_side();
    DbCursor entity{database};
    if (!dictionary::read_concept_subtype_record(database, header.entide, entity))
        return Status::failed;
    auto of_entity = [&](std::string_view column) { // 0 where its type does not have it
        Cerror_mute mute;
        return entity.value(column).to_int();
    };
    Payment own;
    read_record(own, entity, payment_columns);
    read_record(own.bank, entity, bank_columns);
    own.banide = of_entity("cuebanide");
    Payment::take_first(own.pagide, of_entity(sales ? "clipagide" : "prvpagide"));

    int delegation = header.delide != 0 ? header.delide : of_entity("delide");
    if (!add_contract_and_work(document, payment) || !add_agreements(document, delegation, payment))
        return Status::failed;
    payment.add(own);
    if (!add_defaults(document, payment))
        return Status::failed;
    Cvar usual_bill_type, account_of_centre;
    if (!database.table(sales ? "auxcob" : "auxpag").read_column(payment.pagide, "efeide", usual_bill_type) ||
        !database.table("cen").read_column(header.cenide, "cuebanide", account_of_centre))
        return Status::failed;
    Payment::take_first(payment.efeide, usual_bill_type.to_int());
    Payment::take_first(payment.banide, account_of_centre.to_int());
    return Status::done;
}

// The company's account that an accounting account stands for.
Status own_bank_data(Document& document, int account, BankAccount& bank)
{
    CompanyDatabase& database = document.database();
    Cvar text, type;
    if (database.query_row({"select ban,cuetipide from auxcue where bancue=? and"
                            " (numemp=? or numemp=0 or numemp is null) order by numemp desc",
                            document.cache().get("con", "cod", account).to_text(),
                            database.current_company()},
                           {&text, &type}) != 0)
        return Status::failed;
    if (text.to_text().empty())
        return Status::done;
    bank.ban = text.to_text();
    bank.bantipide = type.to_int();
    AccountParts parts;
    // One that does not keep to its format is paid to as it stands.
    if (Verdict verdict = split_account(database, bank.bantipide, bank.ban, parts);
        verdict != Verdict::allowed)
        return verdict == Verdict::refused ? Status::done : Status::failed;
    AccountBank found;
    if (!find_bank_ids(database, bank.bantipide, bank.ban, found))
        return Status::failed;
    bank.banban = found.bank;
    bank.bansuc = found.branch;
    bank.bandig = found.control;
    bank.bancue = found.account;
    return Status::done;
}

// Contracts of periodic sales and rentals may have an account of the customer for themselves.
Status bank_of_entity(Document& document, const Payment& payment, BankAccount& bank)
{
    const DocumentHeader& header = document.header;
    bool periodic = header.cvpide != 0;
    if (document.is_sales_side() &&
        !read_bank(document.database(),
                   {text_printf("select * from %s where ide=?", periodic ? "cvp" : "alq"),
                    periodic ? header.cvpide : header.alqide},
                   bank))
        return Status::failed;
    if (bank.ban.empty())
        bank = payment.bank;
    return Status::done;
}

// The bank account that stands on the document: where the company wants its money, or whom it collects from.
Status take_bank(Document& document, const Payment& payment, BankClass bank_class, ColumnValues& changes)
{
    BankAccount bank;
    switch (bank_class) {
    case BankClass::none:
        if (const Read<int> type = document.database().default_bank_type())
            bank.bantipide = *type;
        else
            return Status::failed;
        break;
    case BankClass::company:
        if (!own_bank_data(document, payment.banide, bank))
            return Status::failed;
        break;
    case BankClass::entity:
        if (!bank_of_entity(document, payment, bank))
            return Status::failed;
    }
    if (bank_class != BankClass::none && bank.ban.empty())
        return Status::done; // one typed by hand stays
    changes.set("banban", bank.banban);
    changes.set("bansuc", bank.bansuc);
    changes.set("bandig", bank.bandig);
    changes.set("bancue", bank.bancue);
    changes.set("ban", bank.ban);
    changes.set("bantipide", bank.bantipide);
    return bank.bantipide < 0 ? Status::failed : Status::done;
}

// The same where payment channels take the place of bank accounts. One that is not the only one is
// for people to choose.
Status take_payment_channel(Document& document, Payment& payment, BankClass bank_class, ColumnValues& changes)
{
    CompanyDatabase& database = document.database();
    if (bank_class == BankClass::none) {
        changes.set("banide", 0);
        changes.set("cpacue2", "");
        return Status::done;
    }
    Cvar owner = document.header.entide;
    if (bank_class == BankClass::company &&
        database.query_scalar(
            Statement{"select min(c.ide) from con c where c.tip=?", own_company_concept}.add(
                database.company_filter("c", CompanyDatabase::SharedRows::leave_out)),
            owner) != 0)
        return Status::failed;
    constexpr std::string_view columns[] = {"cpapai", "cpaban", "cpasuc",  "cpaswi",
                                            "cpatip", "cpadiv", "cpacue1", "cpacue2"};
    ValueRows rows;
    if (database.query_values({"select cpapai,cpaban,cpasuc,cpaswi,cpatip,cpadiv,cpacue1,cpacue2,cueide"
                               " from concpa where conide=? and tipescob=? and coalesce(tipesdet,0)=0"
                               " and tipact=1 and coalesce(cpadiv,'')=?",
                               owner.to_int(), document.is_sales_side() ? 1 : 0, document.header.divcod},
                              rows) != 0)
        return Status::failed;
    if (rows.size() != 1)
        return Status::done;
    for (std::size_t i = 0; i < std::size(columns); ++i)
        changes.set(columns[i], rows[0][i]);
    payment.banide = bank_class == BankClass::company ? rows[0].back().to_int() : 0;
    return Status::done;
}

Status take_payment_form(Document& document, int form, ColumnValues& changes)
{
    constexpr std::string_view typed_by_hand = "!";
    Cvar bill_type, text, formula;
    if (!document.database()
             .table(document.is_sales_side() ? "auxcob" : "auxpag")
             .read_by_id(form, "efeide,res,formul", {&bill_type, &text, &formula}))
        return Status::failed;
    changes.set("pagide", form);
    changes.set("efeide", bill_type);
    changes.set("pagtex", text);
    if (document.header.pagfor != typed_by_hand)
        changes.set("pagfor", formula);
    return Status::done;
}

Status take_terms(Document& document, const Payment& payment, ColumnValues& changes)
{
    if (payment.pagide != 0 && !take_payment_form(document, payment.pagide, changes))
        return Status::failed;
    for (auto [column, value] :
         {std::pair{"efeide", payment.efeide}, {"cypnatide", payment.cypnatide}, {"banide", payment.banide}})
        if (value != 0)
            changes.set(column, value);
    return Status::done;
}

// The bank account, or the payment channel, that a document has in its place.
Status take_account(Document& document, Payment& payment, BankClass bank_class, ColumnValues& changes)
{
    return document.parameter("cyp_concpa") != 0
               ? take_payment_channel(document, payment, bank_class, changes)
               : take_bank(document, payment, bank_class, changes);
}

// A mandate is for one account of one customer.
Status drop_foreign_mandate(Document& document, ColumnValues& changes)
{
    if (document.header.mndide == 0)
        return Status::done;
    const Cvar* account = changes.find("ban");
    Verdict fits = check_sepa_mandate(document.database(), document.header.mndide, document.header.entide,
                                      account ? account->to_text() : document.header.ban);
    if (fits == Verdict::refused)
        changes.set("mndide", 0);
    return fits == Verdict::failed ? Status::failed : Status::done;
}

// Another form may need an account of another kind, or none. One that was typed before any form needed it
// stays.
Status renew_account(Document& document, BankClass former, BankClass next, ColumnValues& changes)
{
    if (former == next)
        return Status::done;
    Cvar account;
    const char* column = document.parameter("cyp_concpa") != 0 ? "cpacue1" : "ban";
    if (!document.table().read_column(document.header.ide, column, account))
        return Status::failed;
    if (former == BankClass::none && !account.to_text().empty())
        return Status::done;
    document.forget_account(changes);
    Payment payment;
    if (!choose_payment(document, payment))
        return Status::failed;
    if (document.header.banide != 0)
        payment.banide = document.header.banide;
    if (!take_account(document, payment, next, changes) || !drop_foreign_mandate(document, changes))
        return Status::failed;
    if (payment.banide != 0)
        changes.set("banide", payment.banide);
    return Status::done;
}

} // namespace

void Document::forget_account(ColumnValues& changes) const
{
    if (parameter("cyp_concpa") != 0) {
        for (std::string_view column :
             {"cpapai", "cpaban", "cpasuc", "cpaswi", "cpadiv", "cpacue1", "cpacue2"})
            changes.set(column, "");
        changes.set("cpatip", Cvar{});
        return;
    }
    for (std::string_view column : {"banban", "bansuc", "bantipide"})
        changes.set(column, 0);
    for (std::string_view column : {"bandig", "bancue", "ban"})
        changes.set(column, "");
}

Read<ColumnValues> Document::usual_payment()
{
    const database::Readings readings{database_};
    Payment payment;
    BankClass bank_class = BankClass::none;
    ColumnValues changes;
    if (!choose_payment(*this, payment) ||
        !collection_type_bank_class(database_, trade(), payment.efeide, bank_class))
        return Read<ColumnValues>::failed();
    if (!take_account(*this, payment, bank_class, changes) || !take_terms(*this, payment, changes) ||
        !drop_foreign_mandate(*this, changes) || !readings.status())
        return Read<ColumnValues>::failed();
    return changes;
}

Status Document::set_document_payment()
{
    const Read<ColumnValues> payment = usual_payment();
    return payment ? save_header(*payment) : Status::failed;
}

Status Document::set_payment_form(int form)
{
    if (!is_loaded())
        return error_text("E0802181276");
    const database::Readings readings{database_};
    ColumnValues changes;
    BankClass former = BankClass::none, next = BankClass::none;
    if (!take_payment_form(*this, form, changes) ||
        !collection_type_bank_class(database_, trade(), header.efeide, former) ||
        !collection_type_bank_class(database_, trade(), changes.find("efeide")->to_int(), next) ||
        !renew_account(*this, former, next, changes) || !readings.status())
        return Status::failed;
    return save_header(changes);
}

} // namespace business
