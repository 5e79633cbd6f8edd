#pragma once

namespace upgrade {

class Upgrade;

// Public contracting files shared their id with an annual expense file. They become concepts of their
// own, and acts, offers, meetings and documents refer to these.
void convert_contracting_files(Upgrade& upgrade);
// The offer of a presented guarantee stood in a table between the two.
void link_guarantees_to_offers(Upgrade& upgrade);

} // namespace upgrade
