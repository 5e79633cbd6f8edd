/*
 * Declares one conversion, which works on an Upgrade and returns a bool.
 */
#pragma once

namespace upgrade {

class Upgrade;

bool convert_certifications(Upgrade& upgrade);

} // namespace upgrade
