#pragma once

#include "editor/viewers/mail_file.hpp"
#include "forms/types.hpp"

namespace editor {

// Under its name or, when that is taken, the next numbered one. The path, or nothing after an error.
std::optional<std::string> save_attachment(const Attachment& attachment, std::string_view folder);

// Common documents and pictures, which are opened without asking.
bool is_harmless_file(std::string_view name);

// A list below a button, from which the user opens or saves them. Answers 0 after saving.
int show_attachments(forms::Window& button, const std::vector<Attachment>& attachments);

} // namespace editor
