#pragma once

namespace upgrade {

class Upgrade;

// Public procurement, until 2013: offers, the meetings of its board and administrative acts.

// Amounts stood where offers are linked to meetings, and go to the offers.
void move_offer_amounts(Upgrade& upgrade);
void move_meeting_dates(Upgrade& upgrade); // to the concept of the meeting
// The remarks of offers were a flag. Its values go; texts that somebody wrote stay.
void make_room_for_offer_remarks(Upgrade& upgrade);
// Who made an offer had been invited to it.
void invite_bidders(Upgrade& upgrade);
// Acts get names for the kinds of meeting that they belong to.
void name_administrative_acts(Upgrade& upgrade);
// Posts of the members of a board are texts, no longer codes.
void name_posts_of_board_members(Upgrade& upgrade);

} // namespace upgrade
