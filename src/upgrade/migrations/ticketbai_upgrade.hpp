#pragma once

namespace upgrade {

class Upgrade;

// What the Basque tax offices are told of a document was in two tables, one with the document's data and
// one with a row for each time that it was sent. Now each of these rows has both.
void migrate_ticketbai(Upgrade& upgrade);

// The same for documents that were moved without the times that they were sent, because the upgrade did not
// see those.
void recover_ticketbai(Upgrade& upgrade);

} // namespace upgrade
