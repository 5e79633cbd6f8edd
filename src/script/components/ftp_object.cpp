#include "script/components/ftp_object.hpp"

#include "core/text/encoding.hpp"

namespace script {

namespace {

using exchange::Cine;

Outcome open(Cine& session, Call& call)
{
    return call.answer(session.connect(call.text(0), call.text(1), call.text(2)));
}

Outcome close(Cine& session, Call& call)
{
    session.close();
    return call.answer(0);
}

Outcome get(Cine& session, Call& call)
{
    if (call.count() == 2)
        return call.answer(session.get_file(call.text(0), call.text(1)));
    std::string bytes;
    return call.answer(session.get_to_list(call.text(0), bytes) == 0 ? core::as_utf8(std::move(bytes)) : "");
}

Outcome put(Cine& session, Call& call)
{
    const bool is_content = call.integer(2) != 0;
    return call.answer(is_content ? session.put_from_list(core::utf8_to_ansi(call.text(0)), call.text(1))
                                  : session.put_file(call.text(0), call.text(1)));
}

Outcome current_folder(Cine& session, Call& call)
{
    return call.count() == 0 ? call.answer(session.pwd()) : call.answer(session.cd(call.text(0)));
}

// An array of [name, is a folder, size, date, time]; empty after a failure.
Outcome list(Cine& session, Call& call)
{
    using enum core::ListKind;
    const int mode = call.integer(1);
    std::vector<exchange::FtpEntry> entries;
    if (session.list(call.text(0).empty() ? "*" : call.text(0), entries,
                     mode == 0   ? files
                     : mode == 1 ? folders
                                 : files_and_folders) != 0)
        entries.clear();
    Value::Array rows;
    for (const exchange::FtpEntry& entry : entries)
        rows.emplace_back(Value::Array{entry.name, entry.is_folder ? 1 : 0, static_cast<double>(entry.size),
                                       entry.date, entry.time});
    return call.answer(std::move(rows));
}

constexpr Member<Cine> table[] = {
    {"open", "ttt", open},
    {"close", "", close},
    {"get", "t|tt", get},
    {"put", "tt|ttv", put},
    {"del", "t", [](Cine& session, Call& call) { return call.answer(session.remove(call.text(0))); }},
    {"ren", "tt",
     [](Cine& session, Call& call) { return call.answer(session.rename(call.text(0), call.text(1))); }},
    {"cd", "|t", current_folder},
    {"md", "t", [](Cine& session, Call& call) { return call.answer(session.mkdir(call.text(0))); }},
    {"rd", "t", [](Cine& session, Call& call) { return call.answer(session.rmdir(call.text(0))); }},
    {"ls", "|t|ti", list},
};

} // namespace

Members<Cine> Cgesftp::members()
{
    return table;
}

} // namespace script
