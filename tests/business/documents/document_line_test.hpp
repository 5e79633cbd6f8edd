#pragma once

#include "business/business_test.hpp"
#include "business/documents/document.hpp"

namespace business {

// Documents whose lines change, with a product and those who trade in it.
class DocumentLineTest : public BusinessTest {
protected:
    DocumentLineTest()
        : BusinessTest(with_price_tables(
              {"alm",       "cen",       "cua",       "caa",       "iva",       "obrx",      "auxdel",
               "rec",       "proalm",    "proalmser", "procli",    "procom",    "proidi",    "mov",
               "auxmed",    "auxpronat", "auxobramb", "obramb",    "dvo",       "dvopro",    "dvorec",
               "dvoprodes", "dva",       "dvapro",    "dvarec",    "dvaprodes", "dvaproser", "dca",
               "dcapro",    "dcarec",    "dcaprodes", "dcaproser", "cer",       "cerpro",    "cerrec",
               "cerprodes", "dncpro",    "ctr",       "ctrrec",    "ctrprodes", "ctrproact", "dnc",
               "rqs",       "rqspro",    "auxfam",    "ctrpro",    "relelecar", "concue",    "dvp",
               "dvppro",    "dvpprodes", "dvpprores"}))
    {
    }

    // The first line of a document in memory.
    DocumentLine& open_line(int type, ColumnValues header, ColumnValues line)
    {
        int id = add_document(type, std::move(header), core::text_printf("D%d", ++documents_));
        add_line(id, std::move(line));
        EXPECT_TRUE(document.load_document(id)) << error();
        return *document.lines.at(0);
    }

    // Columns of the document's lines in their order, as they are stored: "2 10|1 5".
    std::string stored_lines(std::string_view columns)
    {
        return rows({core::text_printf("select %s from %s where docide=? order by pos", columns,
                                       document.table_name("pro")),
                     document.header.ide});
    }

    Document document{company};

private:
    int documents_ = 0;
};

} // namespace business
