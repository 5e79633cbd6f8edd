#include "dictionary/concepts/concept_states.hpp"

#include "dictionary/test_company.hpp"
#include "dictionary/user_security.hpp"

namespace dictionary {

using ConceptStates = CompanyTest;
INSTANTIATE_TEST_SUITE_P(Engines, ConceptStates, database::all_and_pretended_engines);

TEST_P(ConceptStates, DecideWhereAConceptMayBeUsed)
{
    EXPECT_TRUE(company.table("conest").create_record({{"tip", 3}, {"est", 1}, {"cod", "A"}}));
    EXPECT_TRUE(
        company.table("conest").create_record({{"tip", 3}, {"est", 2}, {"cod", "B"}, {"tab", "dvo,dvp"}}));
    auto may_be_used = [&](int state) {
        int product = *company.table("con").create_record({{"tip", 3}, {"cod", state}, {"est", state}});
        return check_concept_state(company, product, 11) == Verdict::allowed;
    };
    EXPECT_TRUE(may_be_used(1));
    EXPECT_FALSE(may_be_used(2));
    EXPECT_TRUE(error().ends_with("en esta tabla (dvf)\n[Sólo se puede utilizar en la(s) tabla(s): dvo,dvp]"))
        << error();
    EXPECT_FALSE(may_be_used(3)); // a state that nobody defined
    EXPECT_EQ(company.execute_sql("delete from conest"), 0);
    EXPECT_TRUE(may_be_used(4)) << "a type without states";
}

TEST(UserSecurity, RefusesWithTheReason)
{
    UserSecurity user;
    EXPECT_TRUE(check_role(user, " "));
    EXPECT_FALSE(check_role(user, "JEFE,ADMIN"));
    EXPECT_TRUE(core::last_error().message.ends_with("(Usu:defecto   Roles: <> JEFE,ADMIN)"));
    user.roles = {"admin"};
    EXPECT_TRUE(check_role(user, "JEFE, ADMIN"));

    EXPECT_TRUE(check_action_permission(user, "TIPTIPCLI", UserAction::remove));
    user.permissions = {{"TIPTIPCLI", "E"}};
    EXPECT_FALSE(check_action_permission(user, "TIPTIPCLI", UserAction::remove));
    EXPECT_TRUE(core::last_error().message.ends_with("Acción:TIPTIPCLI.E)"));
    user.permission_mode = UserSecurity::PermissionMode::list_grants;
    EXPECT_TRUE(check_action_permission(user, "TIPTIPCLI", UserAction::remove));
    EXPECT_FALSE(check_action_permission(user, "TIPTIPCLI", UserAction::create));
    EXPECT_FALSE(check_action_permission(user, "TIPTIPPRV", UserAction::remove));
}

} // namespace dictionary
