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

void create_roots(Upgrade& upgrade, const ProductTree& tree)
{
    CompanyDatabase& database = upgrade.database;
    std::vector<int> without_root;
    upgrade.report(
        database.query_int_list({text_printf("select ide from con where tip=? and not exists (select 1 from "
                                             "%s p where p.conide=con.ide and p.cod='.') order by ide",
                                             tree.products),
                                 tree.concept_type},
                                without_root),
        tree.products);
    auto products = database.table(tree.products);
    for (int id : without_root)
        upgrade.convert_row(row_name("con", id), [&] {
            return Status{
                products.create_with_keys(id, {}, {{"tip", 0}, {"cla", 0}, {"cod", "."}, {"res", "Raíz"}})};
        });
    std::string root = text_printf("%s.ide=(select min(p.ide) from %s p where p.conide=%s.conide and "
                                   "p.cod='.')",
                                   tree.products, tree.products, tree.structure);
    upgrade.update_join(tree.structure, {.table = tree.structure,
                                         .source = tree.products,
                                         .join = root,
                                         .assignments = "padide=ide",
                                         .condition = "padide=0"});
}

} // namespace

void check_root_concepts(Upgrade& upgrade)
{
    for (const ProductTree& tree : product_trees)
        create_roots(upgrade, tree);
}

} // namespace upgrade
