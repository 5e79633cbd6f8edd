#include "dictionary/document_classes.hpp"

#include <gtest/gtest.h>

namespace dictionary {

TEST(DocumentClasses, HaveOfficialCodes)
{
    const DocumentClassDefinitions classes{"ES", "# Clases de documentos\r\n"
                                                 "#PT Facturas (15) DEFECTO=8\r\n"
                                                 "#es Facturas (recibidas) (15) defecto=1\r\n"
                                                 "#ES Otras (15) DEFECTO=2\r\n"
                                                 "PT\t15\t3\tP3\tFatura\r\n"
                                                 "ES\t15\t3\tF3\tFactura\r\n"
                                                 "ES\t11"};
    EXPECT_EQ(classes.default_class(15), 1);
    EXPECT_EQ(classes.default_class(11), 0);
    EXPECT_EQ(classes.code_for_class(15, 3), "F3");
    EXPECT_EQ(classes.code_for_class(11, 0), "");
}

} // namespace dictionary
