/*
 * Empties the lists of a cube's definition; totals_off keeps its value as well.
 */
#include "cube/definition.hpp"

namespace cube {

void Ccubo::clear()
{
    for (std::vector<CubeItem>* items : {&horizontal, &vertical, &outside, &base_facts, &facts})
        items->clear();
    member_captions.clear();
    names.clear();
    rows.clear();
}

} // namespace cube
