#pragma once

#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "report/host.hpp"
#include "script/script_fixture.hpp"
#include "shell.hpp"

namespace report {

using Texts = std::vector<std::string>;

class ReportTest : public script::ScriptTest {
protected:
    const std::string pdf = home / "out.pdf";
    int pages = 0;

    // The script finds its document in `p`, unless it asks for one itself. Answers the error, if any.
    std::string run(int destination, const std::string& script, const std::string& declarations = {})
    {
        const std::string start = script.find("impresor") == script.npos ? "var p = impresor();" : "";
        const std::string all =
            core::text_printf("var destino=%d; var PDFfilsalida='%s';%s", destination, pdf, declarations);
        return run_report_script(start + script, all, &pages) == 0 ? "" : "!" + core::last_error().message;
    }

    // The words of each page in the order of drawing, separated by blanks.
    static Texts pages_of(const std::string& file)
    {
        Texts texts = core::split_to_list(shell("pdftotext -raw " + file + " -").output, '\f');
        if (!texts.empty() && texts.back().empty())
            texts.pop_back();
        for (std::string& text : texts)
            text = core::str_collapse_blanks(text);
        return texts;
    }

    Texts printed(const std::string& script, const std::string& declarations = {})
    {
        EXPECT_EQ(run(1041, script, declarations), "");
        return pages_of(pdf);
    }
};

} // namespace report
