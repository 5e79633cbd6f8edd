/*
 * Places account and hierarchy codes in a tree by counting their characters. init reads how long a
 * code is at each level, from the owner's row or from the parameters, and has to run before the
 * rest is asked. level_of_code turns a length into a level; parent_code and code_type build on it,
 * and parent_concept uses both to look up the group above. copy_levels needs no such object and
 * works on the tables alone.
 */
#include "dictionary/account_structure.hpp"

#include "core/text/characters.hpp"
#include "core/text/text_printf.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>

namespace dictionary {

using namespace core;

namespace {

constexpr const char* level_columns = "niv1,niv2,niv3,niv4,niv5,niv6,niv7,niv8";

std::size_t owner_length(std::string_view code)
{
    // Without a dot find gives npos, and adding 1 wraps it to 0. In "C01.430" the dot is at 3, so
    // 4 characters belong to the owner.
    return code.find('.') + 1; // 0 without an owner
}

} // namespace

Status AccountStructure::init(CompanyDatabase& database, Chart chart, int owner)
{
    *this = {};
    database_ = &database;
    chart_ = chart;
    ParameterCache& parameters = database.parameters();
    const database::Readings readings{database};
    if (has_owner()) {
        const char* table = chart == Chart::hierarchy ? "jer" : "cen";
        database::ValueRows rows;
        if (database.query_values({text_printf("select %s from %s where ide=?", level_columns, table), owner},
                                  rows) != 0)
            return Status::failed;
        // An owner without a row leaves every digit count at 0, so there are no levels and
        // level_of_code answers 0 for any code.
        if (!rows.empty())
            std::ranges::transform(rows[0], digits_.begin(), &Cvar::to_int);
        allows_more_digits_ = chart == Chart::cost_centre &&
                              parameters.get_parameter_int("ana_directa") != 0 &&
                              parameters.get_parameter_int("cue_pgc_masdig") != 0;
    } else {
        const char* prefix = chart == Chart::public_accounts ? "cuep" : "cue";
        for (int level = 1; int& digits : digits_)
            digits = parameters.get_parameter_int(text_printf("%s_nivel%d", prefix, level++));
        allows_more_digits_ = parameters.get_parameter_int(text_printf("%s_pgc_masdig", prefix)) != 0;
    }
    // The first 0 ends the list: 1, 3, 8, 0 gives 3 levels, and whatever stands after that 0 is
    // not counted.
    levels_ = static_cast<int>(std::ranges::find(digits_, 0) - digits_.begin());
    return readings.status();
}

int AccountStructure::code_length(std::string_view code) const
{
    if (has_owner())
        code.remove_prefix(owner_length(code));
    // In a hierarchy an '@' at the end counts as part of the code.
    if (chart_ != Chart::hierarchy && code.ends_with('@')) // of an account that was converted
        code.remove_suffix(1);
    return static_cast<int>(character_count(code));
}

int AccountStructure::level_of_code(std::string_view code) const
{
    int length = code_length(code);
    auto end = digits_.begin() + levels_;
    auto level = std::find(digits_.begin(), end, length);
    if (length == 0 || (level == end && !allows_more_digits_))
        return 0;
    if (level != end)
        return static_cast<int>(level - digits_.begin()) + 1;
    // No level has just this length, but longer codes are allowed. With levels of 1, 3 and 8
    // digits, a code of 10 goes past them all and gets level 3. The search relies on the lengths
    // ascending.
    return static_cast<int>(std::upper_bound(digits_.begin(), end, length) - digits_.begin());
}

std::string AccountStructure::parent_code(std::string_view code) const
{
    int level = level_of_code(code);
    if (level <= 1)
        return {};
    std::size_t owner = has_owner() ? owner_length(code) : 0;
    // level counts from 1, so the level above is at level - 2. "C01.43000001" is at level 3: 4
    // characters of owner and digits_[1] = 3 more give "C01.430".
    return std::string{code.substr(0, owner + character_position(code.substr(owner), digits_[level - 2]))};
}

int AccountStructure::code_type(std::string_view code) const
{
    int level = level_of_code(code);
    if (level == 0)
        return 0;
    bool is_group = level < levels_;
    switch (chart_) {
    case Chart::accounts:
        return is_group ? type_code::account_group : type_code::account;
    case Chart::cost_centre:
        return is_group ? type_code::analytic_group : type_code::analytic_account;
    case Chart::public_accounts:
        return is_group ? type_code::public_account_group : type_code::public_account;
    default:
        return type_code::hierarchy_group;
    }
}

Read<int> AccountStructure::parent_concept(std::string_view code) const
{
    std::string parent = parent_code(code);
    // The type is worked out from the parent's code, as a group has another type than the account
    // below it.
    return find_concept_by_code(*database_, parent, code_type(parent));
}

bool AccountStructure::is_detail_code(std::string_view code) const
{
    int length = code_length(code);
    // Without levels detail_digits() is 0, which an empty code would match; hence the test for
    // length 0.
    return length != 0 && (length == detail_digits() || (allows_more_digits_ && length > detail_digits()));
}

Status copy_levels(CompanyDatabase& database, std::string_view table, int target, int source)
{
    database::ValueRows rows;
    if (database.query_values(
            {text_printf("select %s,aux from %s where ide=?", level_columns, table), source}, rows) != 0)
        return Status::failed;
    if (rows.empty())
        return Status::done;
    // The placeholders follow the order of the select, niv1 to niv8 and then aux, so the row that
    // was read serves as the values and only the target is added for the where. A change to
    // level_columns must be made here too.
    Statement update{
        text_printf("update %s set niv1=?,niv2=?,niv3=?,niv4=?,niv5=?,niv6=?,niv7=?,niv8=?,aux=? "
                    "where ide=?",
                    table)};
    update.values = rows[0];
    update.values.emplace_back(target);
    return database.execute_sql(update);
}

} // namespace dictionary
