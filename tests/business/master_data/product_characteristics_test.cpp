#include "business/master_data/product_characteristics.hpp"

#include "business/business_test.hpp"

namespace business {
namespace {

class ProductCharacteristicsTest : public BusinessTest {
protected:
    ProductCharacteristicsTest()
        : BusinessTest({"relelecar", "auxcartec", "pro", "catpro", "rqspro"})
    {
    }

    std::string characteristics(int element, int element_type)
    {
        return rows({"select codcar,codele,valtip,valt,valn,vali,valf,vallsel from relelecar where proide=? "
                     "and tipele=? order by pos",
                     element, element_type});
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, ProductCharacteristicsTest, all_engines);

TEST_P(ProductCharacteristicsTest, AreWrittenByTheirTypeAndCopiedToLines)
{
    struct {
        int type;
        std::string_view text;
    } const values[] = {{4, "roble"}, {1, "12"}, {2, "1.5"}, {2, "2,5"}, {3, "15/3/2024"}, {7, "3"}};
    int product = add_concept(3, "PUERTA");
    for (int number = 0; auto& [type, text] : values) {
        int characteristic =
            add_row("auxcartec", {{"cod", "C" + std::to_string(++number)}, {"valtip", type}});
        int row = *set_product_characteristic(company, characteristic, product, 3);
        EXPECT_EQ(*set_product_characteristic(company, characteristic, product, 3), row) << "made twice";
        EXPECT_TRUE(write_characteristic_value(company, row, text)) << error();
        EXPECT_EQ(*characteristic_value_type(company, characteristic), type);
        if (type == 3) {
            EXPECT_FALSE(write_characteristic_value(company, row, "abc")) << "no date";
        }
    }
    EXPECT_EQ(characteristics(product, 3),
              "C1 PUERTA 4 roble 0 0 0 0|C2 PUERTA 1  12 0 0 0|C3 PUERTA 2  0 1.5 0 0|"
              "C4 PUERTA 2  0 2.5 0 0|C5 PUERTA 3  0 0 20240315 0|C6 PUERTA 7  0 0 0 3");
    EXPECT_EQ(*set_product_characteristic(company, 99999, product, 3), 0) << "of no characteristic";

    int of_requisition = add_row("rqspro", {{"rqside", 1}, {"proide", product}});
    int of_catalogue = add_row("catpro", {{"conide", 1}});
    EXPECT_TRUE(copy_product_characteristics(company, product, of_requisition, 48)) << error();
    EXPECT_TRUE(copy_product_characteristics(company, product, of_catalogue, 73)) << error();
    EXPECT_EQ(characteristics(of_requisition, 48), characteristics(product, 3));
    EXPECT_TRUE(characteristics(of_catalogue, 73).starts_with("C1 C1 4 roble"));

    std::vector<int> copies;
    EXPECT_TRUE(element_characteristic_ids(company, of_catalogue, 73, copies)) << error();
    EXPECT_EQ(copies.size(), std::size(values));
    EXPECT_EQ(characteristic_type_name(7) + ", " + characteristic_type_name(8), "Lista Valores, Sin definir");

    EXPECT_TRUE(delete_element_characteristics(company, of_requisition, 48)) << error();
    EXPECT_EQ(characteristics(of_requisition, 48), "");
    EXPECT_NE(characteristics(of_catalogue, 73), "");

    create_referrers_of("catpro");
    create_tables({"tracam"});
    add_row("tracam", {{"tab", "catpro"}, {"regide", of_catalogue}});
    add_row("tracam", {{"tab", "ppopro"}, {"regide", of_catalogue}});
    EXPECT_TRUE(company.table("catpro").delete_record(of_catalogue, {.clear_references = true})) << error();
    EXPECT_EQ(characteristics(of_catalogue, 73), "");
    EXPECT_EQ(rows("select tab from tracam"), "ppopro");
    EXPECT_NE(characteristics(product, 3), "");
}

} // namespace
} // namespace business
