#pragma once

namespace upgrade {

class Upgrade;

// Who is who in personnel administration. Each looks whether its work is still to be done, and stores
// all of it or nothing.

// Candidates and external employees were classes of employees. Where more than a list of employees is
// kept, they get tables of their own.
void split_employee_classes(Upgrade& upgrade);
// Where nothing else is kept, all of them are employees after all.
void merge_candidates_into_employees(Upgrade& upgrade);
// Interviews name interviewers from a table of codes, no longer employees.
void migrate_interviewers(Upgrade& upgrade);

} // namespace upgrade
