#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace dictionary {

// What the tax authorities of a country call the classes of invoices and similar documents, from
// the file definiciones/<country>/doccla.txt of the program, or definiciones/doccla.txt:
//   ES <tab> concept type <tab> class <tab> official code <tab> description
//   #ES Facturas recibidas (15) DEFECTO=1     the class of documents that come without one
class DocumentClassDefinitions {
public:
    DocumentClassDefinitions() = default;
    DocumentClassDefinitions(std::string_view country, std::string_view text);

    std::string code_for_class(int type, int document_class) const; // empty when there is none
    int default_class(int type) const;                              // 0 when there is none

private:
    struct Entry {
        int type;
        int document_class;
        std::string code;
    };
    void read_default(std::string_view line, std::string_view country);
    void read_class(std::string_view line, std::string_view country);

    std::vector<Entry> classes_;
    std::vector<Entry> defaults_;
};

// Read once for each country ("ES").
const DocumentClassDefinitions& document_classes(std::string_view country);

} // namespace dictionary
