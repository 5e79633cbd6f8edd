#pragma once

#include "database/engine.hpp"

#include <string>

// SQLite that takes the statements of an engine which cannot be run here, and refuses words that
// the engine lacks. It shows what a program says to that engine, not what the engine does with it:
// types, locks and the letter case of quoted names remain those of SQLite.
// This is the connection text of a file, whose next connections get that engine.
std::string pretended_database(database::EngineType engine, const std::string& path);
