#pragma once

#include "dictionary/company_database.hpp"

#include <gtest/gtest.h>

namespace business {

// Concepts of which a test needs the ids alone, since nobody stores a reference to none.
inline void add_ids(dictionary::CompanyDatabase& company, std::initializer_list<int> ids)
{
    for (int id : ids)
        EXPECT_EQ(company.execute_sql({"insert into con (ide,emp,tip,cod) values (?,0,-1,?)", id, id}), 0);
}

} // namespace business
