#include "dictionary/concepts/line_tables.hpp"

#include <algorithm>

namespace dictionary {

namespace {

constexpr LineTable line_tables[] = {
    {8, "dvopro", "docide"},  {9, "dvppro", "docide"},  {10, "dvapro", "docide"},  {11, "dvfpro", "docide"},
    {12, "dcopro", "docide"}, {13, "dcppro", "docide"}, {14, "dcapro", "docide"},  {15, "dcfpro", "docide"},
    {20, "apu", "asiide"},    {30, "dmapro", "dmaide"}, {32, "apa", "conide"},     {36, "dncpro", "dncide"},
    {44, "ctrpro", "docide"}, {48, "rqspro", "rqside"}, {49, "hpcpro", "hpcide"},  {50, "dmmpro", "dmmide"},
    {54, "cerpro", "docide"}, {55, "ctapro", "docide"}, {56, "dmppro", "dmpide"},  {76, "pasapu", "paside"},
    {82, "inapro", "inaide"}, {87, "ortpro", "ortide"}, {306, "nomcon", "nomide"},
};

} // namespace

const LineTable* find_line_table(int type)
{
    auto found = std::ranges::find(line_tables, type, &LineTable::type);
    return found == std::end(line_tables) ? nullptr : found;
}

} // namespace dictionary
