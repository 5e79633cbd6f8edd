#pragma once

#include "dictionary/company_database.hpp"

#include <string>
#include <vector>

namespace business {

using core::Status;
using dictionary::CompanyDatabase;

// A line of an accounting entry (apu) or of a budget entry (pasapu). Members are called like the columns.
struct EntryLine {
    int ide = 0, fec = 0;
    int asiide = 0, paside = 0; // its entry, of one kind or the other,
    std::string cod;            // and the code of that
    int cueide = 0;             // the account; its code and name are those of pcaide in a budget entry
    std::string cuecod, cueres;
    int cuefecbaj = 0;
    double deb = 0, hab = 0;
    std::string res, tex;
    int pun = 0;                               // number that lines matched with each other share
    int concil = 0;                            // reconciled with the bank's statement
    int cenide = 0, empide = 0, anacueide = 0; // cost centre, entity and analytic account
    std::string cencod, cenres, empcod, empres, anacod, anares;
    int pexide = 0, pdpide = 0, pcaide = 0; // expense file, department, budget account
    int pcatip = 0, claasi = 0;
    std::string doc, jus, info, doctip, docser, docnum;
    int cptide = 0, fecven = 0, canal = 0, fec1 = 0, num1 = 0;
    std::string tex1;
};

struct LoadedEntry {
    int ide = 0;
    std::vector<EntryLine> lines;
    int current_line = -1; // the one that somebody edits; -1: none
};

Status load_journal_entry(CompanyDatabase& database, int id, LoadedEntry& entry);
Status load_budget_entry(CompanyDatabase& database, int id, LoadedEntry& entry);

// Entries that open, regularise or close a year are known by how their codes begin.
bool is_special_entry(CompanyDatabase& database, std::string_view code);

// Whether a line is matched or reconciled and the company keeps such lines; the reason is recorded.
enum class SpecialEntries { exempt, included };
bool is_locked(CompanyDatabase& database, int entry, const EntryLine& line, SpecialEntries special);

} // namespace business
