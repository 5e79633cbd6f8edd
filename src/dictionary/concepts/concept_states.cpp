#include "dictionary/concepts/concept_states.hpp"

#include "core/error_record.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_types.hpp"

namespace dictionary {

using namespace core;

Verdict check_concept_state(CompanyDatabase& database, int id, int using_type)
{
    if (id == 0 || using_type == 0)
        return Verdict::allowed;
    Cvar code, description, state, state_code, state_description, tables, states;
    if (database.query_row(
            {"select c.cod,c.res,e.ide,e.cod,e.res,e.tab,(select count(*) from conest s where"
             " s.tip=c.tip) from con c left join conest e on e.tip=c.tip and e.est=c.est"
             " where c.ide=?",
             id},
            {&code, &description, &state, &state_code, &state_description, &tables, &states}) != 0)
        return Verdict::failed;
    if (!states.is_empty() && states.to_int() == 0) // the company has none for the type
        return Verdict::allowed;
    const ConceptType* type = find_concept_type(using_type);
    std::string_view table = type ? type->table : "";
    std::string allowed = tables.to_text();
    if (!state.is_empty() && (allowed.empty() || text_list_contains(allowed, table)))
        return Verdict::allowed;
    error_printf("%s · %s\n%s: %s · %s\n\n%s (%s)\n[%s: %s]", code.to_text(), description.to_text(),
                 translate("ESTADO"), state_code.to_text(), state_description.to_text(),
                 translate("No se puede utilizar este concepto en el estado actual en esta tabla"), table,
                 translate("Sólo se puede utilizar en la(s) tabla(s)"), allowed);
    return Verdict::refused;
}

} // namespace dictionary
