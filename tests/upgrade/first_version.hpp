/*
 * Builds, for the upgrade tests, a database in the shape it had before the first upgrade step,
 * with a few rows for later conversions to work on. Tables that no step makes are created from
 * today's schema. Of the others, some come from the SQL statements listed here, and the rest stay
 * absent until a step makes them. The names gathered from the steps decide which way a table goes,
 * so a step that gains a sync or check action also changes what is built here.
 */
#pragma once

#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "database/transaction_scope.hpp"
#include "upgrade/upgrade.hpp"

#include <set>
#include <string>
#include <string_view>

namespace upgrade {

// Folders were type 0 then, and mail type 1. Nothing belonged to a company.
inline constexpr std::string_view first_version[] = {
    "create table ver (ide integer, ver varchar(8))",
    "insert into ver values (1,'20000000')",
    "create table cab (ide integer, cod varchar(32), dat text)",
    "create table con (ide integer, tip integer, cod varchar(24), res varchar(64), fec integer)",
    "insert into con values (1,0,'.','',0),(2,1,'mail','',0),(3,21,'PGC','',0),(4,4,'C1','Cliente',0),"
    "(5,7,'A1','Ana',0),(6,42,'W1','Obra',0),(7,41,'V1','Visita',0)",
    "create table car (ide integer, cla integer, tex text)",
    "create table cen (ide integer)",
    "insert into cen values (3)",
    "insert into con values (11,3,'P1','Producto',0)",
    "create table cli (ide integer, prodef integer)", // the product that its documents begin with
    "insert into cli values (4,11)",
    "insert into dir (ide,tip,via) values (1,0,'Mayor 1')",
    "insert into rcd (ide,con,dir) values (1,4,1)",
    "create table age (ide integer)",
    "insert into age values (5)",
    "create table act (ide integer, ageide integer)",
    "insert into act values (7,5)",
    "create table tar (ide integer, can float)",
    "insert into tar values (1,1.5)",
    "create table obr (ide integer, entide integer, coegen float, coeben float, coebaj float,"
    " coe1 float, coe2 float, coe3 float, coe4 float)",
    "insert into obr values (6,4,13,0,0,0,0,0,0)",
    "create table obrcer (ide integer, obride integer, entide integer, fas integer, fec integer, cerobr "
    "float)",
    "insert into obrcer values (1,6,4,1,20000131,100),(2,6,4,2,20000229,250)",
    "insert into con values (8,43,'E1','Eva',0),(9,43,'E2','Luis',0),(10,73,'CAT','Precios',0)",
    "insert into dir (ide,tip,via,per) values (2,1,'Puerto 2','Mar')",
    "insert into rcd (ide,con,dir) values (2,4,2)",
    "create table emp (ide integer, cla integer default 0, traedi varchar(20), nummat integer)",
    "insert into emp values (8,1,'Sede',1),(9,2,'',2)",
    "create table emphis (ide integer, nundia integer)",
    "insert into emphis values (1,1)",
    "create table prvblo (ide integer)",
    "insert into prvblo values (3)",
    "create table apu (ide integer, cla integer)",
    "insert into apu values (1,2),(2,3)",
    "create table cob (ide integer, bandig varchar(2), bancue varchar(10))",
    "insert into cob values (1,'06','2110352612')",
    "create table mov (ide integer, tip integer, oriide integer, deside integer)",
    "insert into mov values (1,3,1,2)",
    "create table obrparpar (ide integer, obride integer, cod varchar(24))",
    "insert into obrparpar values (1,6,'1'),(2,6,'1.1')",
    "create table obrfas (ide integer, obride integer, fecini integer)",
    "insert into obrfas values (5,6,20000201),(6,6,20000101)",
    "create table alqcon (ide integer, codcli varchar(24))",
    "insert into alqcon values (1,'C1')",
    "create table contbai (ide integer, conide integer, fecope integer)",
    "insert into contbai values (1,4,20211117)",
    "create table congeacam (ide integer, est varchar(2))",
    "insert into congeacam values (1,'1')",
};

// Two kinds of action count as making tables: sync names one in its table member, and check lists
// several in its text, separated by commas. The text "uve, cuepre" yields "uve" and "cuepre";
// without the trim, the second name would keep its blank and never match a table. Names that
// several steps mention are stored once.
inline std::set<std::string> tables_that_steps_make()
{
    std::set<std::string> names;
    for (Steps steps : upgrade_steps())
        for (const UpgradeStep& step : steps)
            for (const Action& action : step.actions)
                if (action.word == Action::Word::sync)
                    names.emplace(action.table);
                else if (action.word == Action::Word::check)
                    for (const std::string& name : core::split_at(action.text, ','))
                        names.insert(core::str_trim(name));
    return names;
}

// What no step makes has always been as it is today.
inline int create_first_version(const std::string& connection)
{
    CompanyDatabase old;
    // Everything up to the commit is one transaction. The early returns of -1 leave it
    // uncommitted, so a caller must not go on with the database after a non-zero result.
    database::TransactionScope scope{old};
    if (old.connect_database(connection, CompanyDatabase::Missing::create) != 0 ||
        scope.begin_transaction() != 0)
        return -1;
    std::set<std::string> later = tables_that_steps_make();
    // The first statement of the list creates ver in its old form, so the loop below must not
    // create it from today's schema.
    later.insert("ver");
    // These tables have to exist before the statements run: the list inserts into dir and rcd, for
    // example, but does not create them.
    for (const database::TableRecord& table : old.schema().tables)
        if (!later.contains(std::string{table.name}) &&
            database::create_table(old, table, database::WithIndexes::yes) != 0)
            return -1;
    // The statements run in the order of the list, which matters because each insert relies on a
    // table created further up or by the loop above.
    for (std::string_view statement : first_version)
        if (old.execute_sql(statement) != 0)
            return -1;
    // A long text, 1200 characters, bound as a parameter instead of being written into the list.
    // It needs cab, which the list has just created.
    if (old.execute_sql({"insert into cab values (1,'dirfis_tex',?)", std::string(1200, '0')}) != 0)
        return -1;
    // The result of the commit is passed on, so that a failure at this last moment is also seen as
    // non-zero.
    return scope.commit_transaction();
}

} // namespace upgrade
