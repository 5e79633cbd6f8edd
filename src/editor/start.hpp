#pragma once

namespace editor {

// Gives forms their editors and viewers, and scripts the preview of RTF files.
void start_editors();

} // namespace editor
