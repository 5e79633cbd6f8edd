#include "business/accounts/journal_entries.hpp"

#include "business/accounts/account_balances.hpp"
#include "business/accounts/budget_accounting.hpp"
#include "business/accounts/entry_lines.hpp"
#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_locks.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>

namespace business {

using namespace core;

namespace {

// Deletes the lines of an entry.
class EntryDeletion {
public:
    EntryDeletion(CompanyDatabase& database, int entry)
        : database_(database)
        , entry_(entry)
    {
    }

    Verdict run(Balances balances)
    {
        // Or two users would both take the same lines from the balances, or each count on the expenses
        // that the other deletes.
        Cvar expense_file;
        LoadedEntry entry;
        if (!database_.table("asi").read_column(entry_, "pexide", expense_file) ||
            !lock_concepts(database_, {entry_, expense_file.to_int()}) ||
            !load_journal_entry(database_, entry_, entry))
            return Verdict::failed;
        lines_ = std::move(entry.lines);
        for (auto check : {&EntryDeletion::check_locks, &EntryDeletion::check_converted_accounts,
                           &EntryDeletion::check_vat_register, &EntryDeletion::check_accruals})
            if (Verdict verdict = (this->*check)(); verdict != Verdict::allowed)
                return verdict;

        if (!unmatch_others() || (balances == Balances::update && !take_from_balances()) || !delete_rows())
            return Verdict::failed;
        return check_expense_file_payments(database_, expense_file.to_int());
    }

private:
    bool is_on(std::string_view parameter)
    {
        return database_.parameters().get_parameter_int(parameter) != 0;
    }

    Verdict refuse(std::string_view message)
    {
        error_text(translate(message));
        return Verdict::refused;
    }

    Verdict check_locks()
    {
        auto is_kept = [&](const EntryLine& line) {
            return is_locked(database_, entry_, line, SpecialEntries::exempt);
        };
        return std::ranges::any_of(lines_, is_kept) ? Verdict::refused : Verdict::allowed;
    }

    Verdict check_converted_accounts()
    {
        bool is_converted =
            std::ranges::any_of(lines_, [](const EntryLine& line) { return line.cuecod.ends_with('@'); });
        if (!is_converted || !is_on("cue_conarroba"))
            return Verdict::allowed;
        return refuse("No está permitida la eliminación de apuntes de cuentas terminadas en @ "
                      "(Conversión PGC2008)");
    }

    Verdict check_vat_register()
    {
        if (!database_.parameters().renew({"seg_bloivafecha"})) // which others may have changed
            return Verdict::failed;
        int locked_until = database_.parameters().get_parameter_int("seg_bloivafecha");
        Cvar first;
        if (locked_until == 0)
            return Verdict::allowed;
        if (database_.query_scalar({"select min(r.fec) from regiva r, apu a"
                                    " where r.apuide=a.ide and a.asiide=? and r.fec>0",
                                    entry_},
                                   first) != 0)
            return Verdict::failed;
        if (first.is_empty() || first.to_int() > locked_until)
            return Verdict::allowed;
        return refuse("No se puede eliminar el asiento.\nEl registro de iva está bloqueado por fechas.\n"
                      "Puede hacerlo cambiando la fecha de bloqueo de iva de parámetros generales.");
    }

    // What was spread over later months and booked there.
    Verdict check_accruals()
    {
        Cvar booked;
        if (database_.query_scalar({"select max(p.apuperide) from pertab p, apu a"
                                    " where p.apuide=a.ide and a.asiide=?",
                                    entry_},
                                   booked) != 0)
            return Verdict::failed;
        if (booked.to_int() == 0)
            return Verdict::allowed;
        return refuse("No se puede eliminar el asiento.\nDicho asiento, tiene apuntes con referencia en "
                      "asientos de periodificación y este a su vez a apuntes de desgloses de "
                      "periodificación.");
    }

    Status unmatch_others()
    {
        if (!is_on("may_elides"))
            return Status::done;
        for (const EntryLine& line : lines_)
            if (line.cueide != 0 && line.pun > 0 &&
                database_.execute_sql(
                    {"update apu set pun=0 where cueide=? and pun=?", line.cueide, line.pun}) != 0)
                return Status::failed;
        return Status::done;
    }

    Status take_from_balances()
    {
        Cvar code, date;
        if (database_.query_row({"select cod,fec from con where ide=?", entry_}, {&code, &date}) != 0)
            return Status::failed;
        using Entry = BalanceAccumulator::Entry;
        BalanceAccumulator balances{database_, BalanceAccumulator::Ledger::accounts,
                                    is_special_entry(database_, code.to_text()) ? Entry::special
                                                                                : Entry::ordinary};
        for (const EntryLine& line : lines_)
            balances.add_line(date.to_int(), line.cueide, -line.deb, -line.hab);
        return balances.write();
    }

    // The registers of taxes and amounts in currencies are parts of a line, and go with it.
    Status delete_rows()
    {
        constexpr database::Deletion with_parts{.clear_references = true};
        std::vector<int> lines;
        std::ranges::transform(lines_, std::back_inserter(lines), &EntryLine::ide);
        for (const char* table : {"apa", "pertab"}) {
            std::vector<int> rows;
            if (database_.query_int_list(
                    {text_printf("select d.ide from %s d, apu a where d.apuide=a.ide and a.asiide=?", table),
                     entry_},
                    rows) != 0 ||
                !database_.table(table).delete_records(rows, with_parts))
                return Status::failed;
        }
        return database_.table("apu").delete_records(lines, with_parts);
    }

    CompanyDatabase& database_;
    int entry_;
    std::vector<EntryLine> lines_;
};

} // namespace

Verdict delete_journal_entry_lines(CompanyDatabase& database, int entry, Balances balances)
{
    return entry == 0 ? Verdict::allowed : store_all(database, [&] {
        return EntryDeletion{database, entry}.run(balances);
    });
}

} // namespace business
