#pragma once

namespace upgrade {

class Upgrade;

// A field of a record card may be a list. Such fields get a signature, which the rows of their lists
// carry too. Done for all of them, or for none, as long as one lacks it.

void sign_concept_lists(Upgrade& upgrade); // rows of rcf
void sign_code_lists(Upgrade& upgrade);    // rows of rcx

} // namespace upgrade
