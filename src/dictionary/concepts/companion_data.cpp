// What new concepts of some types begin with, beside their rows: one function for each kind.

#include "core/dates/date.hpp"
#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "database/records/code_texts.hpp"
#include "dictionary/account_structure.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_creation.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/concepts/new_concept.hpp"
#include "dictionary/taxes.hpp"

#include <algorithm>

namespace dictionary {

using namespace core;
using Chart = AccountStructure::Chart;

namespace {

Status write(const NewConcept& created, const ColumnValues& values)
{
    return created.database.table(created.type.table).write_columns(created.id, values);
}

Read<int> find_by_parameter(const NewConcept& created, std::string_view parameter, int type)
{
    return find_concept_by_code(created.database, created.database.parameters().get_parameter_text(parameter),
                                type);
}

// The place of a code in its chart, with further values.
Status write_place(const NewConcept& created, Chart chart, int owner = 0, ColumnValues values = {})
{
    AccountStructure structure;
    if (!structure.init(created.database, chart, owner))
        return Status::failed;
    const Read<int> parent = structure.parent_concept(created.code);
    if (!parent)
        return Status::failed;
    values.set("padide", *parent);
    values.set("niv", structure.level_of_code(created.code));
    return write(created, values);
}

// An account takes the class and the group for reports from its parent.
Status complete_account(const NewConcept& created)
{
    if (!write_place(created, Chart::accounts))
        return Status::failed;
    Cvar document_class;
    Cvar group;
    if (created.database.query_row({text_printf("select g.cla,g.codagr from cug g,%s a "
                                                "where g.ide=a.padide and a.ide=?",
                                                created.type.table),
                                    created.id},
                                   {&document_class, &group}) != 0)
        return Status::failed;
    ColumnValues inherited;
    if (document_class.to_int() != 0)
        inherited.set("cla", document_class);
    if (!group.to_text().empty())
        inherited.set("codagr", group);
    return write(created, inherited);
}

Status complete_public_account(const NewConcept& created)
{
    return write_place(created, Chart::public_accounts);
}

Status complete_analytic_account(const NewConcept& created)
{
    std::string_view code = database::code_before_dot(created.code);
    const Read<int> centre = find_concept_by_code(created.database, code, type_code::cost_centre);
    if (!centre)
        return Status::failed;
    if (*centre == 0)
        return error_printf("%s (%s)\n%s", translate("No se ha encontrado el centro de coste"), code,
                            translate("No se puede crear la cuenta"));
    Cvar is_virtual;
    if (!created.database.table("cen").read_column(*centre, "cuevir", is_virtual))
        return Status::failed;
    if (is_virtual.to_int() != 0)
        return error_text(translate("El centro de coste de la cuenta tiene un centro de coste modelo\n"
                                    "y utiliza cuentas virtuales.\n"
                                    "Debe crear la cuenta en el centro modelo"));
    return write_place(created, Chart::cost_centre, *centre, {{"cenide", *centre}});
}

// Cost centres may share the analytic accounts of a model.
Status complete_cost_centre(const NewConcept& created)
{
    int virtual_accounts = created.database.parameters().get_parameter_int("cue_virtuales");
    if (virtual_accounts == 0)
        return Status::done;
    const Read<int> model = find_by_parameter(created, "cue_modelo", type_code::cost_centre);
    if (!model || *model == 0 || *model == created.id)
        return model;
    return write(created, {{"cenide", *model}, {"cuevir", virtual_accounts}})
               ? copy_levels(created.database, "cen", created.id, *model)
               : Status::failed;
}

Status complete_hierarchy(const NewConcept& created)
{
    if (created.database.parameters().get_parameter_int("jer_virtuales") == 0)
        return Status::done;
    const Read<int> model = find_by_parameter(created, "jer_modelo", type_code::hierarchy);
    if (!model || *model == 0 || *model == created.id)
        return model;
    return write(created, {{"jeride", *model}}) ? copy_levels(created.database, "jer", created.id, *model)
                                                : Status::failed;
}

Status complete_hierarchy_group(const NewConcept& created)
{
    std::string_view code = database::code_before_dot(created.code);
    const Read<int> owner = find_concept_by_code(created.database, code, type_code::hierarchy);
    if (!owner)
        return Status::failed;
    if (*owner == 0)
        return error_printf("%s (%s)\n%s", translate("No se ha encontrado la jerarquía"), code,
                            translate("No se puede crear el grupo jerárquico"));
    return write_place(created, Chart::hierarchy, *owner, {{"jeride", *owner}});
}

// Records what was being done when an error happened.
int explain(std::string_view message)
{
    return error_printf("%s\n(%s)", message, last_error().message);
}

bool has_account_of_its_own(const NewConcept& created)
{
    switch (int wanted = created.database.parameters().get_parameter_int("grunueauto")) {
    case 2:
        return created.type.type == type_code::customer;
    case 3:
        return created.type.type == type_code::supplier;
    default:
        return wanted != 0;
    }
}

// "43000007" for client 7 when clients have group 430.
Status create_account_of_entity(const NewConcept& created)
{
    CompanyDatabase& database = created.database;
    std::string code = database.parameters().get_parameter_text(
        created.type.type == type_code::customer ? "grucli" : "gruprv");
    code += code_zero_fill(created.code, database.settings().account_digits - static_cast<int>(code.size()));
    const Read<int> existing = find_concept_by_code(database, code, type_code::account);
    if (!existing || *existing != 0)
        return existing;
    const Read<int> id = create_concept(
        database, {.type = type_code::account, .code = code, .description = created.description});
    if (!id)
        return explain(translate("Al intentar crear la nueva cuenta contable de la entidad") + ": " + code);
    if (!write(created, {{"cueide", *id}}))
        return explain(translate("Al intentar grabar la nueva cuenta contable de la entidad") + ": " + code);
    return Status::done;
}

Status complete_entity(const NewConcept& created)
{
    ParameterCache& parameters = created.database.parameters();
    if (!uses_typed_tax_ids(created.database) && parameters.get_parameter_int("grucifauto") != 0 &&
        !write(created, {{"cif", created.code}}))
        return explain(translate("Al intentar grabar el campo CIF de la entidad"));
    if (!write(created, {{"raz", created.description}}))
        return explain(translate("Al intentar grabar el campo Razón Social de la entidad"));
    return has_account_of_its_own(created) ? create_account_of_entity(created) : Status::done;
}

Status complete_resource(const NewConcept& created)
{
    const UserSecurity& user = created.database.user();
    ColumnValues values;
    const Read<int> account_of_resource = find_by_parameter(created, "cueprvvardef", type_code::account);
    const Read<int> centre = find_concept_by_code(created.database, user.work, type_code::cost_centre);
    if (!account_of_resource || !centre)
        return Status::failed;
    if (*account_of_resource != 0)
        values.set("cuaide", *account_of_resource);
    if (*centre != 0)
        values.set("cenide", *centre);
    if (const std::string& delegation = user.delegation_code(); !delegation.empty()) {
        values.set("del", delegation);
        if (!created.database.table("con").write_columns(
                created.id, {{"delo", delegation},
                             {"del", created.delegation.empty() ? user.delegation : created.delegation},
                             {"obr", created.work.empty() ? user.work : created.work}}))
            return Status::failed;
    }
    return write(created, values);
}

Status complete_activity(const NewConcept& created)
{
    const UserSecurity& user = created.database.user();
    bool is_of_agents = created.database.parameters().get_parameter_int("crm_usaage") != 0;
    Read<int> person = is_of_agents ? user.agent : user.employee;
    if (*person == 0)
        person = find_concept_by_code(created.database, user.code,
                                      is_of_agents ? type_code::agent : type_code::employee);
    if (!person)
        return Status::failed;
    return write(created, {{"fec", date_today_cached()}, {"hor", time_now()}, {"ageide", *person}});
}

// The work of the cost centre in which the user works.
Read<int> work_of_user_cost_centre(CompanyDatabase& database)
{
    if (database.settings().delegations_mode != delegations::works_are_cost_centres)
        return 0;
    const Read<int> centre = find_concept_by_code(database, database.user().work, type_code::cost_centre);
    return centre && *centre != 0 ? database.table("obr").find_id({"cenide=?", *centre}) : centre;
}

Status complete_purchase_planning(const NewConcept& created)
{
    ColumnValues values;
    const Read<int> work = work_of_user_cost_centre(created.database);
    if (!work)
        return Status::failed;
    if (*work != 0)
        values.set("obride", *work);
    if (int person = created.database.user().employee; person != 0)
        values.set("empide", person);
    return write(created, values);
}

struct TypeWork {
    int type;
    Status (*complete)(const NewConcept& created);
};

// Their place in a chart.
constexpr TypeWork structures[] = {
    {type_code::account_group, complete_account},
    {type_code::account, complete_account},
    {type_code::analytic_group, complete_analytic_account},
    {type_code::analytic_account, complete_analytic_account},
    {type_code::cost_centre, complete_cost_centre},
    {type_code::public_account_group, complete_public_account},
    {type_code::public_account, complete_public_account},
};

constexpr TypeWork companions[] = {
    {type_code::customer, complete_entity},
    {type_code::supplier, complete_entity},
    {type_code::bidder, complete_entity},
    {type_code::resource, complete_resource},
    {type_code::activity, complete_activity},
    {type_code::purchase_planning, complete_purchase_planning},
    {type_code::purchase_comparison, complete_purchase_planning},
    {type_code::hierarchy, complete_hierarchy},
    {type_code::hierarchy_group, complete_hierarchy_group},
};

Status run(std::span<const TypeWork> table, const NewConcept& created)
{
    auto work = std::ranges::find(table, created.type.type, &TypeWork::type);
    return work == table.end() ? Status::done : work->complete(created);
}

} // namespace

Status complete_structure(const NewConcept& created)
{
    return run(structures, created);
}

Status create_companion_data(const NewConcept& created)
{
    return run(structures, created) ? run(companions, created) : Status::failed;
}

} // namespace dictionary
