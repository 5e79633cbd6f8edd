#include "business/accounts/budget_accounting.hpp"

#include "business/amounts.hpp"
#include "business/confirmations.hpp"
#include "core/dates/date.hpp"
#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "dictionary/concepts/concept_checks.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_locks.hpp"
#include "dictionary/prices.hpp"
#include "dictionary/store_all.hpp"

#include <vector>

namespace business {

using namespace core;
using database::Statement;
using dictionary::concept_code_and_description;
using dictionary::format_amount;

namespace {

struct FiscalYear {
    int year = 0; // in which it begins
    int first_day = 0;
    int last_day = 0;
};

int month_of(CompanyDatabase& database, std::string_view parameter, int otherwise)
{
    int month = database.parameters().get_parameter_int(parameter);
    return month >= 1 && month <= 12 ? month : otherwise;
}

FiscalYear fiscal_year(CompanyDatabase& database, int year)
{
    int first_month = month_of(database, "eje_mes1", 1);
    int last_month = month_of(database, "eje_mes2", 12);
    return {year, date_make(1, first_month, year),
            date_make(0, last_month, first_month == 1 ? year : year + 1, MissingParts::last)};
}

FiscalYear fiscal_year_of(CompanyDatabase& database, int date)
{
    bool has_begun = date / 100 % 100 >= month_of(database, "eje_mes1", 1);
    return fiscal_year(database, date / 10000 - (has_begun ? 0 : 1));
}

// What one line of an entry is about.
struct BudgetEntryLine {
    int id = 0;
    int account = 0;
    int expense_file = 0;
    int date = 0;                 // of the expense file, if there is one
    bool may_be_negative = false; // the account
    int department = 0;
};

class BudgetChecks {
public:
    explicit BudgetChecks(CompanyDatabase& database)
        : database_(database)
    {
    }

    Verdict check_line(const BudgetEntryLine& line)
    {
        for (auto check : {&BudgetChecks::check_account_balance, &BudgetChecks::check_commitment,
                           &BudgetChecks::confirm_department_balance})
            if (Verdict verdict = (this->*check)(line); verdict != Verdict::allowed)
                return verdict;
        return Verdict::allowed;
    }

    Verdict check_payments(int expense_file)
    {
        double expenses = 0, payments = 0;
        if (!read_sum({"select sum(deb-hab) from apu where pexide=? and pcatip=1", expense_file}, expenses) ||
            !read_sum({"select sum(hab-deb) from apu where pexide=? and pcatip=2", expense_file}, payments))
            return Verdict::failed;
        if (covers(expenses, payments))
            return Verdict::allowed;
        error_printf("%s\n%s\n( %s > %s )", name(expense_file),
                     translate("El importe de los pagos del expediente supera el de los gastos"),
                     amount(payments), amount(expenses));
        return Verdict::refused;
    }

private:
    // Of the line's account in its fiscal year, with one department or, for 0, with all. The text
    // that tells of a negative one stays empty for any other.
    Status read_negative_balance(const BudgetEntryLine& line, int department, std::string& text)
    {
        FiscalYear year = fiscal_year_of(database_, line.date);
        Statement query{"select sum(deb-hab) from pasapu where pcaide=? and fec between ? and ?",
                        line.account, year.first_day, year.last_day};
        if (department != 0)
            query.add(" and pdpide=?", department);
        double balance = 0;
        if (!read_sum(query, balance))
            return Status::failed;
        if (!line.may_be_negative && !covers(balance, 0))
            text = text_printf("%s %d (%s - %s) = %s", translate("Saldo ejercicio"), year.year,
                               date_to_text(year.first_day), date_to_text(year.last_day), amount(balance));
        return Status::done;
    }

    Verdict check_account_balance(const BudgetEntryLine& line)
    {
        std::string balance;
        if (!read_negative_balance(line, 0, balance))
            return Verdict::failed;
        if (balance.empty())
            return Verdict::allowed;
        error_printf("%s: %s\n\n%s\n\n%s", translate("Cuenta"), name(line.account),
                     translate("El saldo de la cuenta presupuestaria queda en valor negativo. No se graban "
                               "los cambios"),
                     balance);
        return Verdict::refused;
    }

    // A department may overdraw its share, unless somebody at a screen says no.
    Verdict confirm_department_balance(const BudgetEntryLine& line)
    {
        std::string balance;
        if (line.department == 0 || no_window_mode())
            return Verdict::allowed;
        if (!read_negative_balance(line, line.department, balance))
            return Verdict::failed;
        if (balance.empty())
            return Verdict::allowed;
        std::string question = text_printf(
            "%s: %s\n%s: %s\n\n%s\n\n%s\n\n%s", translate("Cuenta"), name(line.account),
            translate("Departamento"), name(line.department),
            translate("El saldo del departamento con la cuenta presupuestaria queda en valor negativo."),
            balance, translate("¿Desea continuar?"));
        auto put = [question] { return Cvar{ask_question(translate("Aviso"), question)}; };
        constexpr int yes = 0;
        if (const Read<Cvar> button = answer_to({question, put, yes}); button && button->to_int() == yes)
            return Verdict::allowed;
        error_text(translate("NO se graban los cambios, el usuario ha cancelado."));
        return Verdict::refused;
    }

    // What is spent on a file must have been committed to it.
    Verdict check_commitment(const BudgetEntryLine& line)
    {
        double committed = 0, spent = 0;
        if (line.account == 0 || line.expense_file == 0)
            return Verdict::allowed;
        if (!read_sum({"select sum(hab-deb) from pasapu where pexide=? and pcaide=?", line.expense_file,
                       line.account},
                      committed) ||
            !read_sum({"select sum(deb-hab) from apu where pexide=? and pcaide=? and pcatip=1",
                       line.expense_file, line.account},
                      spent))
            return Verdict::failed;
        if (covers(committed, spent))
            return check_authorisation(line);
        if (line.may_be_negative)
            return Verdict::allowed;
        error_printf("%s\n%s\n%s ( %s > %s )", name(line.expense_file),
                     translate("El importe de los gastos del expediente supera el comprometido"),
                     name(line.account), amount(spent), amount(committed));
        return Verdict::refused;
    }

    // What is committed in a year must have been authorised to the multi-year file.
    Verdict check_authorisation(const BudgetEntryLine& line)
    {
        Cvar multiyear_file;
        if (database_.parameters().get_parameter_int("cuep_verpdp") == 0)
            return Verdict::allowed;
        if (!database_.table("pex").read_column(line.expense_file, "pplide", multiyear_file))
            return Verdict::failed;
        if (multiyear_file.to_int() == 0)
            return Verdict::allowed;
        FiscalYear year = fiscal_year_of(database_, line.date);
        double authorised = 0, committed = 0;
        if (!read_sum({"select sum(totaut) from pplpca where pplide=? and pcaide=? and ano=?", multiyear_file,
                       line.account, year.year},
                      authorised) ||
            !read_sum(
                {"select sum(p.hab-p.deb) from pasapu p, pex x, con c where x.pplide=? and p.pexide=x.ide "
                 "and c.ide=x.ide and p.pcaide=? and c.fec between ? and ?",
                 multiyear_file, line.account, year.first_day, year.last_day},
                committed))
            return Verdict::failed;
        authorised = round_to_decimals(database_.amount_decimals(), authorised);
        committed = round_to_decimals(database_.amount_decimals(), committed);
        if (covers(authorised, committed))
            return Verdict::allowed;
        error_printf(
            "%s: %s\n%s: %s\n%s: %d\n\n%s\n( %s > %s )", translate("Expediente plurianual"),
            name(multiyear_file.to_int()), translate("Cuenta presupuestaria"), name(line.account),
            translate("Ejercicio"), year.year,
            translate("Lo comprometido de los expedientes anuales es superior al\nimporte autorizado "
                      "de su expediente plurianual, en la cuenta y año."),
            amount(committed), amount(authorised));
        return Verdict::refused;
    }

    Status read_sum(const Statement& query, double& sum)
    {
        Cvar value;
        if (database_.query_scalar(query, value) != 0)
            return Status::failed;
        sum = value.to_double();
        return Status::done;
    }

    static bool covers(double available, double used) { return available > used || is_same(available, used); }
    std::string name(int id) { return concept_code_and_description(database_, id); }
    std::string amount(double value) { return format_amount(database_, value); }

    CompanyDatabase& database_;
};

Status read_lines(CompanyDatabase& database, const Statement& condition, std::vector<BudgetEntryLine>& lines)
{
    database::ValueRows rows;
    if (database.query_values(
            Statement{"select l.ide, l.pcaide, l.pexide, case when l.pexide<>0 then f.fec else l.fec end, "
                      "a.tipcon, l.pdpide from pasapu l left join con f on f.ide=l.pexide "
                      "left join pca a on a.ide=l.pcaide where "}
                .add(condition)
                .add(" order by l.pos"),
            rows) != 0)
        return Status::failed;
    for (auto& row : rows)
        lines.push_back({row[0].to_int(), row[1].to_int(), row[2].to_int(), row[3].to_int(), row[4].to_bool(),
                         row[5].to_int()});
    return Status::done;
}

Verdict delete_lines(CompanyDatabase& database, const Statement& condition)
{
    std::vector<BudgetEntryLine> lines;
    if (!read_lines(database, condition, lines))
        return Verdict::failed;
    // Or two users would each count on the line that the other deletes.
    std::set<int> summed;
    for (const BudgetEntryLine& line : lines)
        summed.insert({line.account, line.expense_file});
    if (!lock_concepts(database, summed))
        return Verdict::failed;
    const database::TableDefinition table = database.table("pasapu");
    for (const BudgetEntryLine& line : lines) {
        if (Verdict verdict = table.check_references(line.id); verdict != Verdict::allowed)
            return verdict;
        if (!table.delete_record(line.id))
            return Verdict::failed;
    }
    // Only now: the lines of one entry may balance each other.
    for (const BudgetEntryLine& line : lines)
        if (Verdict verdict = BudgetChecks{database}.check_line(line); verdict != Verdict::allowed)
            return verdict;
    return Verdict::allowed;
}

Verdict delete_asking(CompanyDatabase& database, const std::function<Verdict()>& deletion)
{
    return run_budget_deletion(database, [&] { return store_all(database, deletion); });
}

} // namespace

int fiscal_year_start(CompanyDatabase& database)
{
    return fiscal_year(database, database.settings().fiscal_year).first_day;
}

int fiscal_year_end(CompanyDatabase& database)
{
    return fiscal_year(database, database.settings().fiscal_year).last_day;
}

Verdict run_budget_deletion(CompanyDatabase& database, const std::function<Verdict()>& deletion)
{
    return run_asking(database, Owner::user, deletion);
}

Verdict delete_budget_entry_lines(CompanyDatabase& database, int entry)
{
    return delete_asking(database, [&] { return delete_lines(database, {"l.paside=?", entry}); });
}

Verdict delete_budget_entry_line(CompanyDatabase& database, int line)
{
    return delete_asking(database, [&] {
        const int entry = database.table("pasapu").column(line, "paside").to_int();
        Verdict open = dictionary::check_open_date(database, entry);
        return open == Verdict::allowed ? delete_lines(database, {"l.ide=?", line}) : open;
    });
}

Verdict check_expense_file_payments(CompanyDatabase& database, int expense_file)
{
    return expense_file == 0 ? Verdict::allowed : BudgetChecks{database}.check_payments(expense_file);
}

} // namespace business
