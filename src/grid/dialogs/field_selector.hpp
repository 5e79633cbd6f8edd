#pragma once

namespace grid {

class CvenH;

// Check boxes by which the user shows and hides columns; every click counts at once.
void open_field_selector(CvenH& header);

} // namespace grid
