#pragma once

namespace grid {

class CvenH;

// The current row of the header's list as a field for each column. Each entry goes to the list's window at
// once.
void open_record_card(CvenH& header);

} // namespace grid
