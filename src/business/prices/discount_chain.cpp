#include "business/amounts.hpp"
#include "business/prices/tariffs.hpp"
#include "business/prices/typed_number.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"

namespace business {

double apply_discount_chain(std::string_view discounts, int decimals, double value)
{
    for (const std::string& discount : core::split_to_list(discounts, ' ', core::Trim::both_sides)) {
        bool is_amount = discount.find('$') != discount.npos || discount.find("€") != discount.npos;
        double number = typed_number(discount, is_amount ? Typed::amount : Typed::percentage);
        if (is_zero(number))
            continue;
        value -= is_amount ? number : value * number / 100;
    }
    return core::round_to_decimals(decimals, value);
}

} // namespace business
