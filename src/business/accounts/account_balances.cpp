#include "business/accounts/account_balances.hpp"

#include "business/amounts.hpp"
#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_locks.hpp"

#include <algorithm>

namespace business {

using namespace core;
using database::ColumnValues;
using database::Statement;

namespace {

constexpr int months = 12;
constexpr int deepest_level = 8; // of a chart of accounts

struct FiscalMonth {
    int year;
    int month; // from 1
};

FiscalMonth fiscal_month(int date, int first_month)
{
    int year = date / 10000;
    int month = std::clamp(date / 100 % 100, 1, months);
    if (first_month <= 1 || first_month > months)
        return {year, month};
    return month < first_month ? FiscalMonth{year - 1, month - first_month + months + 1}
                               : FiscalMonth{year, month - first_month + 1};
}

Status interruption(std::string_view progress)
{
    return progress_text(progress) == 0 ? 0 : error_text(translate("Proceso cancelado"));
}

Status interruption(std::string_view what, std::size_t done, std::size_t total, std::size_t step = 100)
{
    return done % step != 0 ? Status::done
                            : interruption(text_printf("%s %d / %d", translate(what), done, total));
}

} // namespace

bool BalanceAccumulator::Amounts::are_zero() const
{
    return std::ranges::all_of(debit, is_zero) && std::ranges::all_of(credit, is_zero);
}

void BalanceAccumulator::add_line(int date, int account, double debit, double credit, Negative negative)
{
    auto [year, month] = fiscal_month(date, database_.settings().first_fiscal_month);
    if (year == 0 || account == 0)
        return;
    if (negative == Negative::change_side && database_.parameters().get_parameter_int("asiapunoneg") != 0) {
        double changed = std::max(-debit, 0.0) + std::max(credit, 0.0);
        debit = std::max(debit, 0.0) + std::max(-credit, 0.0);
        credit = changed;
    }
    int period = month;
    if (entry_ == Entry::special && month == 1)
        period = 0;
    else if (entry_ == Entry::special && month == months)
        period = months + 1;

    Amounts amounts;
    std::fill(amounts.debit.begin() + period, amounts.debit.end(), debit);
    std::fill(amounts.credit.begin() + period, amounts.credit.end(), credit);
    add(balances_[{year, account}], amounts);
}

void BalanceAccumulator::add(Amounts& sum, const Amounts& amounts) const
{
    auto add_rounded = [&](double left, double right) {
        return left + round_to_decimals(database_.amount_decimals(), right);
    };
    std::ranges::transform(sum.debit, amounts.debit, sum.debit.begin(), add_rounded);
    std::ranges::transform(sum.credit, amounts.credit, sum.credit.begin(), add_rounded);
}

Status BalanceAccumulator::read_parents()
{
    std::vector<int> accounts, parents;
    const char* query = ledger_ == Ledger::accounts
                            ? "select ide,padide from cua union all select ide,padide from cug"
                            : "select ide,padide from caa union all select ide,padide from cag";
    if (!interruption(translate("Leyendo datos")) || database_.query_lists(query, accounts, parents) != 0)
        return Status::failed;
    constexpr std::size_t step = 1000;
    for (std::size_t i = 0; i < accounts.size(); ++i) {
        if (!interruption("Leyendo cuentas padres", i + 1, accounts.size(), step))
            return Status::failed;
        parents_[accounts[i]] = parents[i];
    }
    return Status::done;
}

Status BalanceAccumulator::parent(int account, int& parent)
{
    auto known = parents_.find(account);
    if (known == parents_.end() && rows_ == Rows::add_to) {
        const char* query =
            ledger_ == Ledger::accounts
                ? "select padide from cua where ide=? union all select padide from cug where ide=?"
                : "select padide from caa where ide=? union all select padide from cag where ide=?";
        Cvar found;
        if (database_.query_scalar({query, account, account}, found) != 0)
            return Status::failed;
        known = parents_.emplace(account, found.to_int()).first;
    }
    parent = known == parents_.end() ? 0 : known->second;
    return Status::done;
}

Status BalanceAccumulator::add_to_groups()
{
    if (rows_ == Rows::make_anew && !read_parents())
        return Status::failed;
    const std::map<Key, Amounts> lines = balances_;
    for (std::size_t done = 0; auto& [key, amounts] : lines) {
        if (!interruption("Acumulando cuentas padres", ++done, lines.size()))
            return Status::failed;
        int account = key.second;
        std::vector<int> reached{account}; // a damaged chart may lead in a circle
        for (int level = 1; level < deepest_level; ++level) {
            if (!parent(account, account))
                return Status::failed;
            if (account == 0 || std::ranges::count(reached, account) != 0)
                break;
            reached.push_back(account);
            add(balances_[{key.first, account}], amounts);
        }
    }
    return Status::done;
}

Status BalanceAccumulator::write()
{
    std::erase_if(balances_, [](const auto& balance) { return balance.second.are_zero(); });
    // Or two users would each make the first balance of a year.
    std::set<int> accounts;
    if (!add_to_groups())
        return Status::failed;
    for (const auto& [key, amounts] : balances_)
        accounts.insert(key.second);
    if (!dictionary::lock_concepts(database_, accounts))
        return Status::failed;
    for (std::size_t done = 0; auto& [key, amounts] : balances_) {
        if (!interruption("Grabando registros de saldo", ++done, balances_.size()))
            return Status::failed;
        if (!amounts.are_zero() && !write_row(key, amounts)) {
            trace_printf("%d) FALLO en update: %s\n", done, last_error().message);
            return Status::failed;
        }
    }
    balances_.clear();
    return Status::done;
}

Status BalanceAccumulator::write_row(const Key& key, const Amounts& amounts)
{
    int changed = 0;
    if (rows_ == Rows::add_to && !change_row(key, amounts, changed))
        return Status::failed;
    if (changed != 0)
        return Status::done;
    ColumnValues values{{"cueide", key.second}, {"eje", key.first}};
    for (int period = 0; period < periods; ++period) {
        values.set(text_printf("deb%d", period), amounts.debit[period]);
        values.set(text_printf("hab%d", period), amounts.credit[period]);
    }
    const char* table = ledger_ == Ledger::accounts ? "sal" : "salapa";
    return Status{database_.table(table).create_record(std::move(values))};
}

// The database adds, not we: another entry may be written at the same time.
Status BalanceAccumulator::change_row(const Key& key, const Amounts& amounts, int& changed)
{
    Statement update{ledger_ == Ledger::accounts ? "update sal set " : "update salapa set "};
    auto increase = [&](const char* column, int period, double amount) {
        if (!is_zero(amount))
            update.add(text_printf("%s%s%d=coalesce(%s%d,0)+?", update.values.empty() ? "" : ",", column,
                                   period, column, period),
                       amount);
    };
    for (int period = 0; period < periods; ++period) {
        increase("deb", period, amounts.debit[period]);
        increase("hab", period, amounts.credit[period]);
    }
    return database_.execute_sql(update.add(" where cueide=? and eje=?", key.second, key.first), &changed);
}

} // namespace business
