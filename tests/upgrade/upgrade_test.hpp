#pragma once

#include "dictionary/test_company.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

// A company whose tables are those of today; a test adds the old columns and tables that its
// migration expects.
class UpgradeTest : public dictionary::CompanyTest {
protected:
    explicit UpgradeTest(const std::vector<std::string_view>& tables = {})
        : CompanyTest(tables)
    {
        core::set_trace_output([this](std::string_view text) { trace += text; });
        company.set_admin(true); // as during an upgrade
    }
    ~UpgradeTest() override { core::set_trace_output({}); }

    Status run_steps(std::string_view from, Steps steps)
    {
        Upgrade upgrade{company, from};
        return upgrade.run_steps({&steps, 1});
    }
    // The step of a list that begins and ends with these versions.
    Status run_step(Steps steps, std::string_view from, std::string_view to)
    {
        for (const UpgradeStep& step : steps)
            if (step.from == from && step.to == to)
                return run_steps(from, {&step, 1});
        ADD_FAILURE() << "no step " << from << " to " << to;
        return Status::failed;
    }
    void run_sql(const Statement& statement) { ASSERT_EQ(company.execute_sql(statement), 0) << error(); }

    std::string version() { return rows("select ver from ver"); }

    std::string trace;
};

} // namespace upgrade
