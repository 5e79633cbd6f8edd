#include "ado/cluster_session.hpp"

#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"

namespace ado {

using core::text_printf;

namespace {

constexpr std::string_view savepoint = "whole_transaction";

RowBuffer run(Driver& node, std::string_view sql)
{
    RowBuffer rows;
    node.run(sql, {}, rows);
    return rows;
}

// Not when the table is there: a node that defines a table holds up all others.
void create_table(Driver& node)
{
    if (run(node, "show tables like 'cluster_commits'").size() == 0)
        run(node, "create table if not exists cluster_commits "
                  "(ide char(36) primary key, num integer not null, since datetime not null)");
}

void forget_old_sessions(Driver& node)
{
    constexpr std::string_view old = "from cluster_commits where since < now() - interval 1 day";
    if (run(node, text_printf("select ide %s limit 1", old)).size() != 0)
        run(node, text_printf("delete %s", old));
}

} // namespace

ClusterSession::ClusterSession(Driver& node)
    : node_(node)
    , id_(run(node, "select uuid()").value(0, 0).to_text())
{
    if (node.property("Current Catalog").empty())
        return;
    try {
        create_table(node);
        counts_commits_ = true;
        forget_old_sessions(node);
    } catch (const Error&) { // who may not create it learns less when a node dies
    }
}

void ClusterSession::begin()
{
    run(node_, text_printf("savepoint %s", savepoint));
}

bool ClusterSession::release()
{
    try {
        run(node_, text_printf("release savepoint %s", savepoint));
        return true;
    } catch (const Error&) {
        return false;
    }
}

bool ClusterSession::is_undone()
{
    if (!release())
        return true;
    begin();
    return false;
}

void ClusterSession::prepare_commit()
{
    if (counts_commits_)
        run(node_, text_printf("replace into cluster_commits values ('%s',%d,now())", id_, ++commits_));
    if (!release())
        throw deadlock(node_.property("DBMS Name"));
}

LostCommit ClusterSession::last_commit() const
{
    return {counts_commits_ ? id_ : "", commits_};
}

bool LostCommit::is_stored(Driver& other_node) const
{
    // It writes the same row: if it comes later, the cluster undoes it.
    run(other_node, text_printf("insert into cluster_commits values ('%s',0,now()) "
                                "on duplicate key update num=if(num=%d,num,0)",
                                session, number));
    return run(other_node,
               text_printf("select ide from cluster_commits where ide='%s' and num=%d", session, number))
               .size() != 0;
}

Error ClusterSession::deadlock(const std::string& engine)
{
    constexpr int deadlock_found = 1213;
    return {ErrorCode::other, engine, core::translate("La BD ha deshecho la transacción"), deadlock_found};
}

} // namespace ado
