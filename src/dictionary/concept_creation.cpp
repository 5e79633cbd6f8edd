#include "dictionary/concept_creation.hpp"

#include "database/transaction_scope.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concept_types.hpp"

namespace dictionary {

int create_concept(CompanyDatabase& database, const ConceptRequest& request)
{
    const ConceptType* type = find_concept_type(request.type);
    database::TransactionScope scope{database};
    if (!type || scope.begin_transaction() != 0)
        return 0;
    int id = database.table("con").create_record({{"emp", database.current_company()},
                                                  {"tip", request.type},
                                                  {"cod", request.code},
                                                  {"res", request.description},
                                                  {"fec", request.date}});
    if (id == 0 || database.table(type->table).create_record({}, id) == 0 || scope.commit_transaction() != 0)
        return 0;
    return id;
}

} // namespace dictionary
