#include "drawing/images/type_icons.hpp"

#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "drawing/images/image_reference.hpp"

namespace drawing {

namespace {

struct TypeIcon {
    const char* name;
    std::vector<int> cells;
};

// A type's cell is its number up to 37 and one less up to 98; `dictionary::concept_type_icon` has the rest.
// clang-format off
const TypeIcon type_icons[] = {
    {"folder", {1}},
    {"package", {2, 30, 81}},                  // warehouses, their movements and inventories
    {"brick", {3, 67}},                        // products
    {"user", {4, 39, 83, 189}},                // customers, contacts
    {"lorry", {5}},                            // suppliers
    {"cog", {6, 33, 56}},                      // manufacturers, resources, machines
    {"user_suit", {7, 66, 156}},               // agents, shareholders, bidders
    {"user_orange", {42, 115, 116}},           // employees, candidates
    {"page_white_edit", {8, 12, 157}},         // offers
    {"cart", {9, 13, 47}},                     // orders, requisitions
    {"lorry_go", {10, 14}},                    // delivery notes
    {"page_green", {11, 53}},                  // invoices of sales, certifications
    {"page_red", {15}},                        // invoices of purchases
    {"book", {16, 17, 18, 19, 73, 74}},        // accounts and their groups
    {"book_open", {20, 32, 75, 184}},          // entries, cash books
    {"chart_organisation", {21, 108, 109}},    // cost centres, hierarchies
    {"calculator", {22, 23, 71, 82}},          // charges, taxes, declarations, budgets
    {"money_add", {24, 26, 69}},               // collections
    {"money_delete", {25, 27, 70}},            // payments
    {"coins", {34, 68, 113, 114}},             // expenses, treasury, payrolls
    {"script", {28, 29, 43, 44, 54, 62}},      // contracts
    {"clock", {35, 46, 86}},                   // time sheets, tasks, work orders
    {"email", {37}},                           // mails; developments have the same cell
    {"house", {38, 79, 187}},                  // units for sale and after it, communities
    {"building", {41, 87, 111, 144}},          // works, companies, workplaces
    {"report", {51, 84, 88, 94, 95, 97, 183, 185}}, // summaries
    {"shield", {52, 61, 89, 159}},             // guarantees, safety at work
    {"picture", {60}},
    {"world", {65}},
    {"disk", {80}},
    {"chart_bar", {92}},
};
// clang-format on

Bitmap load_strips()
{
    const std::string language = core::state_get("estado", "lenguaje");
    const std::string small_path = core::graphics_path("tipos16_" + language, "bmp");
    const std::string large_path = core::graphics_path("tipos32_" + language, "bmp");
    if (!core::file_exists(small_path) || !core::file_exists(large_path))
        return {};
    Ctira small{small_path}, large{large_path};
    return small.load() == 0 && large.load() == 0 ? small.bitmap() : Bitmap{};
}

} // namespace

bool type_icon_bitmaps_available()
{
    return !installed_type_icons().empty();
}

Bitmap installed_type_icons()
{
    static const Bitmap strip = load_strips();
    return strip;
}

const char* type_icon_name(int cell)
{
    for (const TypeIcon& icon : type_icons)
        if (std::ranges::count(icon.cells, cell) != 0)
            return icon.name;
    return "page_white_text";
}

} // namespace drawing
