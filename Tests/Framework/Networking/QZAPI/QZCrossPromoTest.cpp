/*
 * Downloads a cross promotion from a test service with fixed answers: first the list of
 * promotions, then the documents of the promoted applications, then a picture, which ends as a
 * texture. The answers must be in place before Run(), because it starts the download and returns
 * when that is over. The tests then look at what is left: the promotion, the textures and the
 * counted requests.
 */
#include "Framework/Networking/QZAPI/QZCrossPromo.h"

#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Networking/FileClient/QZFileClient.h"
#include "Tests/Support/OnlineFixture.h"

namespace
{

class QZCrossPromoTest : public COnlineTest
{
protected:
    QZCrossPromoTest() { client.Init(&fileIO); }

    // The tags go in as they are, quotes and commas included. The assets end with a plain string,
    // which must not spoil the picture before it.
    void AnswerApp(int appID, const std::string& tags, const std::string& picture)
    {
        service.Answer("/appdocs/" + std::to_string(appID) + "/appdocs/cross_promotion", 200,
                       R"({"links":{"default":"https://store"},"assets":[{"tags":[)" + tags + R"(],"url":")" +
                           service.GetUrl() + picture + "\"},\"no object\"]}");
    }
    void Run(const std::string& entries)
    {
        service.Answer("/list", 200, R"({"promotions":{"9":[)" + entries + "]}}");
        promo.Download(service.GetUrl() + "/list");
        WaitUntil([&] { return !promo.IsBusy(); });
    }

    WinFileIO fileIO;
    CTextureLoader loader{fileIO};
    CTextureManager textures{loader, fileIO};
    QZFileClient client;
    QZCrossPromo promo{9, client, fileIO, textures, "win"};
};

constexpr const char* c_ours = R"("win","appid-9","landscape")";

} // namespace

TEST_F(QZCrossPromoTest, FindsAPictureForUs)
{
    AnswerApp(12, R"("win","appid-8")", "/images/other.png");
    AnswerApp(11, c_ours, "/images/promo_{{RES}}.png");
    AnswerApp(10, c_ours, "/images/late.png");
    service.Answer("/images/promo_LOW.png", 200, "picture");
    // Ours, one that is still to come, then from the end: one that has nothing for us, one with a picture.
    Run(R"("no object",{"startTime":0,"appid":10},{"startTime":0,"appid":11},{"startTime":0,"appid":12},
           {"startTime":0,"appid":9},{"startTime":99999999999999,"appid":13})");
    EXPECT_TRUE(promo.IsFinished());
    const SCrossPromotion* const promotion = promo.FindPromotionByTag("landscape");
    ASSERT_TRUE(promotion);
    EXPECT_EQ(promotion->appID, 11);
    // The texture is named after the file, without folder and ending, once {{RES}} has become LOW.
    EXPECT_EQ(promotion->textureName, "promo_LOW");
    EXPECT_EQ(promotion->storeUrl, "https://store");
    EXPECT_TRUE(textures.GetTexturePtr("promo_LOW"));
    EXPECT_FALSE(promo.FindPromotionByTag("portrait"));
    // Number 10 has a picture for us as well, but 11 stands behind it in the list and is reached
    // first.
    EXPECT_EQ(CountRequests("/images/late.png"), 0);
}

TEST_F(QZCrossPromoTest, EndsWhateverTheListSays)
{
    // Listed twice, with a picture that is missing at every size.
    AnswerApp(10, c_ours, "/images/missing.png");
    Run(R"({"startTime":0,"appid":10},{"startTime":0,"appid":10})");
    EXPECT_TRUE(promo.IsFinished());
    EXPECT_FALSE(promo.FindPromotionByTag("landscape"));
}

TEST_F(QZCrossPromoTest, AListThatDidNotComeIsAskedForAgain)
{
    service.Answer("/list", 404);
    promo.Download(service.GetUrl() + "/list");
    EXPECT_TRUE(promo.IsBusy());
    WaitUntil([&] { return !promo.IsBusy(); });
    // A list that failed ends the wait without counting as finished, so the next Download() asks
    // again. An empty list does count.
    EXPECT_FALSE(promo.IsFinished());
    Run("");
    EXPECT_TRUE(promo.IsFinished());
}

TEST_F(QZCrossPromoTest, TakesOnlyAFewOfManyPictures)
{
    std::string assets;
    for (int picture = 0; picture < 50; ++picture)
    {
        const std::string path = "/images/" + std::to_string(picture) + ".png";
        service.Answer(path, 200, "picture");
        assets += R"({"tags":["win","appid-9"],"url":")" + service.GetUrl() + path + "\"},";
    }
    service.Answer("/appdocs/11/appdocs/cross_promotion", 200,
                   R"({"links":{"default":"https://store"},"assets":[)" + assets + "{}]}");
    Run(R"({"startTime":0,"appid":11})");
    // The pictures are numbered from 0, so this is the eighth. The ninth is not asked for,
    // although all 50 carry our tags.
    EXPECT_TRUE(textures.GetTexturePtr("7"));
    EXPECT_EQ(CountRequests("/images/8.png"), 0);
}
