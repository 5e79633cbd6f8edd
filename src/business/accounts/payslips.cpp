#include "business/accounts/payslips.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "database/cursor.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_locks.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/store_all.hpp"

namespace business {

using namespace core;

Verdict check_payslip_state(CompanyDatabase& database, int payslip)
{
    Cvar forbids_changes;
    if (database.query_scalar(
            {"select s.edi from nom n, con l, conest s where n.ide=? and l.ide=n.rnoide and "
             "s.tip=? and s.est=l.est",
             payslip, dictionary::type_code::payroll},
            forbids_changes) != 0)
        return Verdict::failed;
    if (forbids_changes.to_int() == 0)
        return Verdict::allowed;
    error_printf(
        "%s:\n%s.", dictionary::concept_code_and_description(database, payslip),
        translate("La nómina no se puede eliminar porque está incluida en una relación cuyo estado no "
                  "permite la edición"));
    return Verdict::refused;
}

Status revert_payslip_retentions(CompanyDatabase& database, int payslip)
{
    database::DbCursor row{database};
    return store_all(database, [&] {
        if (!lock_concepts(database, {payslip}) ||
            row.open_cursor(
                {"select n.empide, n.cnvide, n.nivide, c.cnvconide, c.impconcot, c.impsincot, c.impded "
                 "from nom n, nomcon c where n.ide=? and c.nomide=n.ide",
                 payslip}) != 0)
            return Status::failed;
        for (; !row.at_end(); row.move_next()) {
            double amount = row.value("impconcot").to_double() + row.value("impsincot").to_double() +
                            row.value("impded").to_double();
            if (database.execute_sql({"update empcon set impret=impret-?, pdtret=pdtret+? where empide=? and "
                                      "cnvide=? and nivide=? and cnvconide=? and abs(totret)>=0.5",
                                      amount, amount, row.value("empide"), row.value("cnvide"),
                                      row.value("nivide"), row.value("cnvconide")}) != 0)
                return Status::failed;
        }
        return Status::done;
    });
}

} // namespace business
