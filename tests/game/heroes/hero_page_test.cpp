#include "Classes/GameLogic/Gear.h"
#include "Classes/UI/Heroes/HeroDetailLayer.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using HeroPage = HeroesTest;

TEST_F(HeroPage, ShowsTheLeadHeroAndOnePartnerAtATime) {
  wear(lead(), 101, 700).enhanceLevel = 12;
  wear(lead(), 301, 701);
  wear(partnerHero(), 201, 702);
  Data::UpdateBlink(*Data::g_player.Put(Data::CEquip::CreateEquip(205, 703)));  // better than what anybody has
  goHome(40);
  Game::OpenInterface(Page::Heroes);
  saveGalleryPicture("heroes_lead.png");
  EXPECT_THAT(text("m_PRoleName"), testing::HasSubstr("Li"));
  EXPECT_TRUE(isMarked("partner0", Marker::RedPoint)) << "he fights";
  EXPECT_FALSE(isMarked("partner2", Marker::RedPoint)) << "he rests";

  tap(engine::Point{140, 656});
  EXPECT_FALSE(find("m_PRoleName"));
  EXPECT_THAT(text("m_pTtfRoleName"), testing::HasSubstr(partnerHero().GetItemName()));
  saveGalleryPicture("heroes_partner.png");
  root()->updateScreens();  // a battle has ended: the choice stays
  EXPECT_TRUE(find("m_pTtfRoleName"));
  EXPECT_TRUE(isMarked("m_pBtnEquip1", Marker::RedPoint));
  tap("m_pBtnEquip1");
  root()->ClosePopups();
  EXPECT_FALSE(isMarked("m_pBtnEquip1", Marker::RedPoint)) << "it has been looked into";
  EXPECT_FALSE(isMarked("partner0", Marker::RedPoint));
  EXPECT_TRUE(isMarked("m_pBtnLead", Marker::RedPoint)) << "what lights the tab up is his";

  tap("m_pBtnLead");
  EXPECT_TRUE(find("m_PRoleName"));
  tap("m_pBtnJingmai");
  saveGalleryPicture("heroes_acupoints.png");
  EXPECT_TRUE(find("m_pBtnChongmai"));
  auto& touches = engine::director().touches();
  touches.began(0, {240, 690});
  saveGalleryPicture("heroes_acupoint_held.png");
  touches.ended(0, {});
  tap("m_arrowRight");
  run(1);
  EXPECT_TRUE(find("m_arrowLeft")) << "on the second page";
}

TEST_F(HeroPage, BeginsWithThePartnerForWhomGearWaits) {
  goHome(40);
  Game::OpenInterface(Page::Heroes);
  EXPECT_FALSE(find("partner5")) << "beyond the edge";
  partnerHero(5).position = 3;
  wear(partnerHero(0), 204, 700);
  wear(partnerHero(1), 204, 701);
  Data::g_player.Put(Data::CEquip::CreateEquip(203, 702));
  goHome(40);
  Game::OpenInterface(Page::Heroes);
  run(0.1f);
  EXPECT_TRUE(isMarked("partner5", Marker::RedPoint));
  EXPECT_TRUE(find("partner5"));
}

TEST_F(HeroPage, TellsOfAFreePlaceAsLongAsSomebodyCouldTakeIt) {
  goHome(40);
  Game::OpenInterface(Page::Heroes);
  EXPECT_TRUE(isMarked("lineup", Marker::RedPoint));
  Data::g_player.openLineupSlots = 3;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("lineup", Marker::RedPoint)) << "all three fight";
  Data::g_player.openLineupSlots = 4;
  Data::g_player.level = 10;
  for (int rests = 2; rests < 6; ++rests) {
    ASSERT_GT(partnerHero(rests).GetOpenLevel(), 10);
  }
  root()->updateScreens();
  EXPECT_FALSE(isMarked("lineup", Marker::RedPoint)) << "nobody else would come";
}

TEST_F(HeroPage, MarksOnlyPiecesThatAPartnerCanWear) {
  constexpr uint8_t kKind = 2;
  const Data::CEquip& piece = *Data::g_player.Put(Data::CEquip::CreateEquip(205, 700));
  for (const int missing : {1, 0}) {
    partnerHero().SetLevel(static_cast<uint16_t>(piece.GetRequiredHeroLevel() - missing));
    EXPECT_EQ(Data::findRecommendedPiece(partnerHero(), kKind) != nullptr, missing == 0);
  }
  wear(partnerHero(), 205, 701);
  EXPECT_FALSE(Data::findRecommendedPiece(partnerHero(), kKind)) << "he wears one like that";
}

TEST_F(HeroPage, TellsEveryNumberOfAHero) {
  lead().properties.fill(0.123f);
  for (size_t i = 0; i < 18; ++i) {
    lead().properties[i] = static_cast<float>(71000 + i);
  }
  goHome(40);
  Game::OpenInterface(Page::Heroes);
  openPopup<CHeroInfoLayer>(kLead);
  saveGalleryPicture("heroes_info.png");
  const std::string told = text("m_pContainer");
  for (const int property : {0, 1, 2, 3, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17}) {
    EXPECT_THAT(told, testing::HasSubstr(std::to_string(71000 + property)));
  }
  EXPECT_THAT(told, testing::HasSubstr("+12.3%"));
}

TEST_F(HeroPage, NamesThePieceThatSuitsTheHeroAndThatHeWears) {
  constexpr uint16_t kBest = 105, kWorn = 104;  // swords
  const auto told = [] {
    openPopup<CHeroInfoBgLayer>(Thing{Thing::Hero, lead().GetID(), 1, kLead});
    return text("mWwapon1");
  };
  goHome(40);
  EXPECT_THAT(told(), testing::HasSubstr(lookOf({Thing::Equip, kBest}).name)) << "that he can wear";
  wear(lead(), kWorn, 700);
  EXPECT_THAT(told(), testing::HasSubstr(lookOf({Thing::Equip, kWorn}).name));
  EXPECT_THAT(told(), testing::EndsWith("+6.6")) << "a tenth of its damage";
  saveGalleryPicture("heroes_suiting.png");
}

TEST_F(HeroPage, GatesNameTheirLevel) {
  Data::g_player.level = 1;
  goHome(1);
  Game::OpenInterface(Page::Heroes);
  tap("m_pBtnJingmai");
  EXPECT_TRUE(wasTipShown(gameText(1206, 30)));
  tap(engine::Point{140, 656});
  EXPECT_TRUE(wasTipShown(gameText(651, 15)));
  saveGalleryPicture("heroes_newcomer.png");
}

}  // namespace
}  // namespace Halvorn
