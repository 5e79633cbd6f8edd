#include "business/accounts/analytic_rules.hpp"
#include "business/documents/document.hpp"
#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "dictionary/concepts/concept_by_code.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_creation.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>

// The accounts that a line is booked on beside those of its product.
namespace business {

using namespace core;
using namespace dictionary;

namespace {

// A rule may name several accounts, "700;701": the code of the one that the owner chooses, else none.
Read<Cvar> choose_analytic_code(const Document& document, int cost_centre, std::string alternatives)
{
    if (document.owner == Owner::none)
        return Cvar{};
    constexpr std::string_view unknown_icon = "¡82BAR3";
    std::ranges::replace(alternatives, '|', ';');
    std::vector<std::string> codes = split_at(alternatives, ';');
    std::erase(codes, "");
    std::vector<Choice> choices;
    for (const std::string& code : codes) {
        int centre = 0;
        const Read<int> account = analytic_account_by_code(document.database(), cost_centre, code, &centre);
        if (!account)
            return Read<Cvar>::failed();
        choices.push_back(*account == 0 ? Choice{code, std::string{unknown_icon}}
                                        : Choice{concept_code_and_description(document.database(), *account),
                                                 concept_type_icon(type_code::analytic_account)});
    }
    auto put = [codes, choices] {
        auto chosen =
            user_interface().choose_from_list(translate("Seleccione una cuenta analítica"), choices);
        return chosen ? Cvar{codes[*chosen]} : Cvar{};
    };
    return document.ask({alternatives, put});
}

} // namespace

// Sales of used goods go to a sister of the account, whose code has another digit at one place.
Read<int> DocumentLine::used_goods_account(int account, bool force) const
{
    if (account <= 0 || !document_.is_sales_side() || document_.header.tipalq || (nueusa == 0 && !force))
        return account;
    CompanyDatabase& database = document_.database();
    int position = document_.parameter("cta_ctavenpos");
    std::string digit = database.parameters().get_parameter_text("cta_ctavendig");
    if (position < 1 || digit.empty())
        return account;

    Cvar code;
    Cvar description;
    if (!database.table("con").read_by_id(account, "cod,res", {&code, &description}))
        return Read<int>::failed();
    std::string used_code = code.to_text();
    if (static_cast<std::size_t>(position) > used_code.size())
        return account;
    used_code[position - 1] = digit.front();
    Read<int> used = find_concept_by_code(database, used_code, type_code::account);
    if (used && *used == 0)
        used = create_concept(database, {.type = type_code::account,
                                         .code = used_code,
                                         .description = description.to_text() + ' ' + translate("usado")});
    return used;
}

// Where analytic accounts follow directly from accounts: by the rules of the cost centre or of the
// company, else the one with the account's code.
Read<int> DocumentLine::direct_analytic_account(int cost_centre, int account, bool follow)
{
    if (!document_.uses_direct_analytics || cost_centre == 0 || account == 0)
        return 0;
    CompanyDatabase& database = document_.database();
    Cvar own_rules;
    Cvar centre_code;
    Cvar account_code;
    if (!database.table("cen").read_column(cost_centre, "anadir", own_rules) ||
        !database.table("con").read_column(cost_centre, "cod", centre_code) ||
        !database.table("con").read_column(account, "cod", account_code))
        return Read<int>::failed();
    std::vector<std::string> rules = split_lines(own_rules.to_text());
    if (rules.empty())
        rules = document_.analytic_rules;
    if (rules.empty())
        return analytic_account_by_code(database, cost_centre, account_code.to_text());

    std::string code = analytic_rule_lookup(rules, account_code.to_text(), centre_code.to_text());
    if (code.find_first_of(";|") != code.npos) {
        const Read<Cvar> chosen = choose_analytic_code(document_, cost_centre, code);
        if (!chosen)
            return Read<int>::failed();
        code = chosen->to_text();
    }
    int found_centre = cost_centre;
    const Read<int> analytic = analytic_account_by_code(database, cost_centre, code, &found_centre);
    if (follow && analytic && *analytic != 0 && found_centre != 0 && found_centre != cenide &&
        !set_cost_centre(found_centre, false))
        return Read<int>::failed();
    return analytic;
}

} // namespace business
