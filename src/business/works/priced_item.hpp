#pragma once

#include "business/works/work.hpp"

namespace business {

// The amounts of an item of a work at its prices in the work's scope. What cannot be read counts as 0
// and raises has_failed.
struct PricedItem {
    Work& work;
    const WorkItem& item;
    const WorkItemPrice& price;
    int date; // at which the situation of contracts counts
    bool& has_failed;

    double as_price(double value) const;
    double as_quantity(double value) const;
    double unless_left_out(double value) const { return price.tipdes ? 0 : value; }
    double amount(double unit_price, double quantity) const;
    double amount_at(double other_price) const; // income keeps its own

    double earlier_quantity() const { return price.antcan + price.antcanedi; }
    double phase_quantity() const;
    double total_amount() const { return amount(price.pre, price.can); }
    double earlier_amount() const { return amount(price.antpre, earlier_quantity()); }
    double phase_amount() const;

    double as_shown(double value) const; // with the coefficients, where the work shows them everywhere

    // As they were certified, or with the coefficients of the contract
    double charged_phase_amount() const;
    double charged_total_amount() const;
    // and as far as the situation of the contract's file lets expect them
    double expected_total_amount() const;
    double expected_earlier_amount() const;

private:
    double rounded_amount(double unit_price, double quantity) const;
    bool is_certified() const;
    double with_coefficients(double value) const;
    double with_coefficients(double value, int decimals) const;
    double expected(double value, int at_date) const;
    int first_value(std::string_view key, const database::Statement& query) const;
};

} // namespace business
