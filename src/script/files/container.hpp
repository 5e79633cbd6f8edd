#pragma once

#include <string>

namespace script {

// A ".xjs" file may be a container: a stamp with the version of its format, then the script, both usually
// compressed. The stamp proves nothing about who wrote it.
// Answers 0 when the bytes are now the script, 1 when they are no container, or -1 with the reason.
int read_certified_container(std::string& bytes);

} // namespace script
