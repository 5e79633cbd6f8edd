#pragma once

#include "core/progress.hpp"
#include "script/host.hpp"

#include <optional>

namespace report {

class Cimp;

// Runs a report, with declarations such as "var destino=1041;" ahead of it. One that mentions "(pagtotal)"
// is run twice: first to count its pages. Its file is where its includes are looked for. Answers 0, or
// less with the reason in the last error.
[[nodiscard]] int run_report_script(std::string_view script, std::string_view declarations = {},
                                    int* pages = nullptr, std::string_view file = {});

// The host of one run of a report: it adds the globals that make the document, charts and the like.
class Cimppag : public script::Corbex {
public:
    enum class Pass { counting, real }; // counting writes, prints and opens nothing

    const Pass pass;
    std::string pdf_file;                        // without one, the script or else the user is asked
    std::optional<core::ProgressScope> progress; // closed while the preview shows a page

    explicit Cimppag(Pass pass = Pass::real);
    ~Cimppag() override;

    int finish() override; // ends the document
    int pages_ended() const;

private:
    script::Outcome impresor(script::Call& call);

    static const script::Member<Cimppag> globals_table[5];
    script::MemberTable<Cimppag> globals_;
    std::unique_ptr<Cimp> device_;
    std::shared_ptr<script::ScriptObject> device_object_;
};

} // namespace report
