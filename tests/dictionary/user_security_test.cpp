#include "dictionary/user_security.hpp"

#include "core/error_record.hpp"

#include <gtest/gtest.h>

namespace dictionary {
namespace {

TEST(UserSecurity, TheHostMayLetEveryRolePass)
{
    const UserSecurity user;
    for (bool overrides : {true, false}) {
        set_role_override(overrides);
        EXPECT_EQ(check_role(user, "BOSS"), overrides);
    }
}

TEST(UserSecurity, AddingANewOneIsAnActionOfItsOwn)
{
    UserSecurity user;
    user.permissions = {{"OBJECT", "N"}};
    EXPECT_TRUE(check_action_permission(user, "OBJECT", UserAction::create));
    EXPECT_FALSE(check_action_permission(user, "OBJECT", UserAction::add_new));
    EXPECT_TRUE(core::last_error().message.ends_with("OBJECT.N)")) << core::last_error().message;
}

} // namespace
} // namespace dictionary
