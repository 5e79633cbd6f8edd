#pragma once

#include <span>
#include <string>
#include <string_view>

namespace dictionary {

// What the system knows about a type of concept (the column tip of con). The texts are Spanish
// and pass translate before they are shown.
struct ConceptType {
    int type;
    std::string_view table;      // the columns of its own; its rows share the ide of the concept
    std::string_view identifier; // "TIPCLI"
    std::string_view group;
    std::string_view code_label;
    std::string_view description_label;
    std::string_view name;
    bool is_document = false; // documents and registers
    bool has_class = false;   // a new concept takes a class
};

std::span<const ConceptType> concept_types();

// The types that rules name.
namespace type_code {
inline constexpr int folder = 1;
inline constexpr int warehouse = 2;
inline constexpr int product = 3;
inline constexpr int customer = 4;
inline constexpr int supplier = 5;
inline constexpr int manufacturer = 6;
inline constexpr int agent = 7;
inline constexpr int sales_offer = 8;
inline constexpr int sales_order = 9;
inline constexpr int sales_delivery = 10;
inline constexpr int sales_invoice = 11;
inline constexpr int purchase_offer = 12;
inline constexpr int purchase_order = 13;
inline constexpr int purchase_delivery = 14;
inline constexpr int purchase_invoice = 15;
inline constexpr int account_group = 16;
inline constexpr int account = 17;
inline constexpr int analytic_group = 18;
inline constexpr int analytic_account = 19;
inline constexpr int accounting_entry = 20;
inline constexpr int cost_centre = 21;
inline constexpr int surcharge = 22;
inline constexpr int vat_rate = 23;
inline constexpr int collection = 24;
inline constexpr int payment = 25;
inline constexpr int sales_contract = 28;
inline constexpr int warehouse_document = 30;
inline constexpr int analytic_entry = 32;
inline constexpr int resource = 33;
inline constexpr int work_report = 35;
inline constexpr int purchase_planning = 36;
inline constexpr int promotion = 38;
inline constexpr int sales_unit = 39;
inline constexpr int reference = 40;
inline constexpr int activity = 41;
inline constexpr int work = 42;
inline constexpr int employee = 43;
inline constexpr int purchase_contract = 44;
inline constexpr int rental = 45;
inline constexpr int purchase_comparison = 46;
inline constexpr int task = 47;
inline constexpr int requisition = 48;
inline constexpr int consumption_report = 49;
inline constexpr int rental_report = 50;
inline constexpr int work_guarantee = 53;
inline constexpr int work_certification = 54;
inline constexpr int rental_contract = 55;
inline constexpr int provisional_return = 56;
inline constexpr int media_document = 61;
inline constexpr int web_content = 66;
inline constexpr int catalogue = 73;
inline constexpr int public_account_group = 74;
inline constexpr int public_account = 75;
inline constexpr int public_entry = 76;
inline constexpr int disk_file = 81;
inline constexpr int inventory = 82;
inline constexpr int budget = 83;
inline constexpr int contact_person = 84;
inline constexpr int work_order = 87;
inline constexpr int documentation_list = 92;
inline constexpr int inventory_element = 100;
inline constexpr int hierarchy = 300;
inline constexpr int hierarchy_group = 301;
inline constexpr int payroll = 305;
inline constexpr int payslip = 306;
inline constexpr int candidate = 307;
inline constexpr int external_employee = 308;
inline constexpr int survey = 310;
inline constexpr int consolidation_company = 400;
inline constexpr int licence = 500;
inline constexpr int bidder = 600;
inline constexpr int tender_offer = 601;
inline constexpr int board_meeting = 602;
inline constexpr int contracting_file = 605;
inline constexpr int customs_document = 706;
inline constexpr int internet_user = 709;
inline constexpr int first_card = 10000; // the types that users define
inline constexpr int last_card = 10999;
} // namespace type_code

// Null, with an error recorded, for a type that there is not.
const ConceptType* find_concept_type(int type);
const ConceptType* concept_type_of_table(std::string_view table); // in any letter case; null when none

// "CLI" of "TIPCLI", as it stands in the names of tables.
std::string_view short_identifier(const ConceptType& type);

// The column of the type's table that holds its class.
std::string_view class_column_of_type(int type);

// The reference of a type's icon for grids and lists: a cell of the picture strip "tipos16", or
// of a loaded strip when its handle is given.
enum class IconPrefix { none, star };
std::string concept_type_icon(int type, int column = 0, IconPrefix prefix = IconPrefix::none, int strip = 0);

} // namespace dictionary
