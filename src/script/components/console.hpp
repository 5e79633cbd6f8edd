#pragma once

namespace script {

class Corbex;

// A modal form whose commands run among the variables of the script that waits for it.
void show_script_console(Corbex& host);

} // namespace script
