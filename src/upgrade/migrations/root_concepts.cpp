#include "upgrade/migrations/root_concepts.hpp"

#include "core/text/text_printf.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using core::text_printf;

namespace {

struct ProductTree {
    int concept_type;
    std::string_view products;
    std::string_view structure;
};
constexpr ProductTree product_trees[] = {{dictionary::type_code::budget, "ppopro", "ppoest"},
                                         {dictionary::type_code::catalogue, "catpro", "catest"}};

int create_roots(CompanyDatabase& database, const ProductTree& tree)
{
    std::vector<int> without_root;
    if (database.query_int_list({text_printf("select ide from con where tip=? and not exists (select 1 from "
                                             "%s p where p.conide=con.ide and p.cod='.') order by ide",
                                             tree.products),
                                 tree.concept_type},
                                without_root) != 0)
        return -1;
    auto products = database.table(tree.products);
    for (int id : without_root)
        if (products.create_with_keys(id, {}, {{"tip", 0}, {"cla", 0}, {"cod", "."}, {"res", "Raíz"}}) == 0)
            return -1;
    std::string root = text_printf("%s.ide=(select min(p.ide) from %s p where p.conide=%s.conide and "
                                   "p.cod='.')",
                                   tree.products, tree.products, tree.structure);
    if (database::update_join(database, {.table = tree.structure,
                                         .source = tree.products,
                                         .join = root,
                                         .assignments = "padide=ide",
                                         .condition = "padide=0"}) != 0)
        return -1;
    return 0;
}

} // namespace

void check_root_concepts(Upgrade& upgrade)
{
    for (const ProductTree& tree : product_trees)
        upgrade.report(create_roots(upgrade.database, tree), tree.products);
}

} // namespace upgrade
