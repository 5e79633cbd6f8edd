#pragma once

#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/line_accounts.hpp"

#include <string>
#include <string_view>

namespace business {

using dictionary::Trade;

// Commercial documents, by their concept type.
namespace document_type {
using dictionary::type_code::purchase_contract;
using dictionary::type_code::purchase_delivery;
using dictionary::type_code::purchase_invoice;
using dictionary::type_code::purchase_offer;
using dictionary::type_code::purchase_order;
using dictionary::type_code::sales_delivery;
using dictionary::type_code::sales_invoice;
using dictionary::type_code::sales_offer;
using dictionary::type_code::sales_order;
using dictionary::type_code::work_certification;
} // namespace document_type

// How far a deal has come with a document.
enum class Stage { none, offer, order, delivery, invoice };
constexpr Stage document_stage(int type)
{
    switch (type) {
    case document_type::sales_offer:
    case document_type::purchase_offer:
    case document_type::purchase_contract:
        return Stage::offer;
    case document_type::sales_order:
    case document_type::purchase_order:
        return Stage::order;
    case document_type::sales_delivery:
    case document_type::purchase_delivery:
    case document_type::work_certification:
        return Stage::delivery;
    case document_type::sales_invoice:
    case document_type::purchase_invoice:
        return Stage::invoice;
    default:
        return Stage::none;
    }
}

constexpr bool is_commercial_document_type(int type)
{
    return document_stage(type) != Stage::none;
}

// Whose lines wait for deliveries.
constexpr bool is_order_type(int type)
{
    return document_stage(type) == Stage::order || type == document_type::purchase_contract;
}

constexpr bool is_invoice_type(int type)
{
    return document_stage(type) == Stage::invoice;
}

constexpr Trade trade_of(int type)
{
    return type < document_type::purchase_offer || type == document_type::work_certification
               ? Trade::sales
               : Trade::purchases;
}

// The table of the lines of a type of document, or one that belongs to it: "dvapro", "dvaproser" for
// their serial numbers, "dvaprodes" for where they went. Empty for a type that there is not.
std::string line_table_name(int document_type, std::string_view suffix = {});

} // namespace business
