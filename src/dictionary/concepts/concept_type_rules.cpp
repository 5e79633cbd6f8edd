#include "dictionary/concepts/concept_type_rules.hpp"

#include "core/text/text.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>

namespace dictionary {

using namespace core;

namespace {

struct SharedType {
    int type;
    std::string_view parameter;
};
constexpr SharedType shared_types[] = {{type_code::media_document, "emp_dogcomunes"},
                                       {type_code::resource, "emp_rescomunes"},
                                       {type_code::activity, "emp_actcomunes"},
                                       {type_code::reference, "emp_refcomunes"},
                                       {type_code::agent, "emp_agecomunes"}};

int usual_description_length(int type)
{
    if (is_one_of(type, type_code::account_group, type_code::account, type_code::analytic_group,
                  type_code::analytic_account))
        return 96;
    if (is_one_of(type, type_code::product, type_code::customer, type_code::supplier, type_code::manufacturer,
                  type_code::agent, type_code::reference, type_code::employee))
        return 64;
    return type == type_code::disk_file ? 128 : 48;
}

} // namespace

bool is_shared_by_companies(CompanyDatabase& database, int type)
{
    if (is_one_of(type, type_code::folder, type_code::consolidation_company))
        return true;
    auto found = std::ranges::find(shared_types, type, &SharedType::type);
    return found != std::end(shared_types) && database.parameters().get_database_int(found->parameter) != 0;
}

int max_description_length(CompanyDatabase& database, int type)
{
    int length = database.parameters().get_parameter_int(text_printf("restammax%d", type));
    return length == 0 ? usual_description_length(type) : std::clamp(length, 0, 128);
}

bool type_takes_delegation(CompanyDatabase& database, int type, DelegationRule rule)
{
    const ConceptType* known = find_concept_type(type);
    if (known && rule == DelegationRule::of_parameters) {
        int wanted = database.parameters().get_database_int(text_printf("tipddo_%s", known->identifier));
        if (wanted != 0)
            return wanted != 1;
    }
    return (known && known->is_document) ||
           is_one_of(type, type_code::cost_centre, type_code::promotion, type_code::work);
}

} // namespace dictionary
