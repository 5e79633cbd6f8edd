#include "business/lives/certification_life.hpp"
#include "business/lives/correction_life.hpp"
#include "business/lives/document_life.hpp"
#include "business/lives/stock_life.hpp"

namespace business::lives {
namespace {

TEST(LivesTest, StockIsWhatAllThatHappenedComesTo)
{
    EXPECT_EQ(find_fault<StockLife>(story_of({}, 300)), "");
}

TEST(LivesTest, DocumentsAreWhatTheirCorrectionsComeTo)
{
    EXPECT_EQ(find_fault<DocumentLife>(story_of({}, 300)), "");
}

TEST(LivesTest, CorrectedDocumentsAreLikeThoseMadeRightAtOnce)
{
    EXPECT_EQ(find_fault<CorrectionLife>(story_of({}, 300)), "");
}

TEST(LivesTest, CertificationsCountFromTheBeginningWhateverIsCorrected)
{
    EXPECT_EQ(find_fault<CertificationLife>(story_of({}, 300)), "");
}

} // namespace
} // namespace business::lives
