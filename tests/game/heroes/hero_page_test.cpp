#include "Classes/GameLogic/Gear.h"
#include "Classes/UI/Heroes/HeroDetailLayer.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using testing::HasSubstr;

constexpr engine::Point kFirstPartnersHead{140, 656};  // position in the strip at the top of the page
constexpr uint8_t kShield = 2;                         // kind of equipment

// Rows of the equipment table, from worse to better.
constexpr uint16_t kPlainSword = 101, kVioletSword = 104, kFireSword = 105;
constexpr uint16_t kWickerShield = 201, kRiverShield = 203, kVioletShield = 204, kFireShield = 205;
constexpr uint16_t kPlainCoat = 301;

using HeroPage = HeroesTest;

TEST_F(HeroPage, ShowsTheLeadHeroOrOnePartner) {
  wear(lead(), kPlainSword, 700).enhanceLevel = 12;
  wear(lead(), kPlainCoat, 701);
  wear(partnerHero(), kWickerShield, 702);
  Data::UpdateBlink(*Data::g_player.Put(Data::CEquip::CreateEquip(kFireShield, 703)));  // better than anybody's shield
  goHome(kPlayerLevel);
  Game::OpenInterface(Page::Heroes);
  saveGalleryPicture("heroes_lead.png");
  EXPECT_THAT(text("m_PRoleName"), HasSubstr("Li"));
  EXPECT_TRUE(isMarked("partner0", Marker::RedPoint)) << "the bag has a better shield for a hero of the lineup";
  EXPECT_FALSE(isMarked("partner2", Marker::RedPoint)) << "this partner is in the reserve";

  tap(kFirstPartnersHead);
  EXPECT_FALSE(find("m_PRoleName"));
  EXPECT_THAT(text("m_pTtfRoleName"), HasSubstr(partnerHero().GetItemName()));
  saveGalleryPicture("heroes_partner.png");
  root()->updateScreens();
  EXPECT_TRUE(find("m_pTtfRoleName")) << "a refresh doesn't change the chosen hero";
  EXPECT_TRUE(isMarked("m_pBtnEquip1", Marker::RedPoint));
  tap("m_pBtnEquip1");
  root()->ClosePopups();
  EXPECT_FALSE(isMarked("m_pBtnEquip1", Marker::RedPoint)) << "the player has tapped the slot";
  EXPECT_FALSE(isMarked("partner0", Marker::RedPoint));
  EXPECT_TRUE(isMarked("m_pBtnLead", Marker::RedPoint)) << "the shield is also recommended to the lead hero";
  tap("m_pBtnLead");
  EXPECT_TRUE(find("m_PRoleName"));
}

TEST_F(HeroPage, OpensTheAcupoints) {
  goHome(kPlayerLevel);
  Game::OpenInterface(Page::Heroes);
  tap("m_pBtnJingmai");
  saveGalleryPicture("heroes_acupoints.png");
  EXPECT_TRUE(find("m_pBtnChongmai"));
  auto& touches = engine::director().touches();
  touches.began(0, {240, 690});
  saveGalleryPicture("heroes_acupoint_held.png");
  touches.ended(0, {});
  tap("m_arrowRight");
  run(1);
  EXPECT_TRUE(find("m_arrowLeft")) << "the second page is shown";
}

TEST_F(HeroPage, ScrollsToThePartnerForWhomTheBagHasBetterEquipment) {
  goHome(kPlayerLevel);
  Game::OpenInterface(Page::Heroes);
  EXPECT_FALSE(find("partner5")) << "the last partner is beyond the edge of the strip";
  partnerHero(5).position = 3;  // joins the lineup
  wear(partnerHero(0), kVioletShield, 700);
  wear(partnerHero(1), kVioletShield, 701);
  Data::g_player.Put(Data::CEquip::CreateEquip(kRiverShield, 702));
  goHome(kPlayerLevel);
  Game::OpenInterface(Page::Heroes);
  run(0.1f);
  EXPECT_TRUE(isMarked("partner5", Marker::RedPoint));
  EXPECT_TRUE(find("partner5"));
}

TEST_F(HeroPage, MarksTheLineupWhileAPartnerCanTakeAFreeSlot) {
  goHome(kPlayerLevel);
  Game::OpenInterface(Page::Heroes);
  EXPECT_TRUE(isMarked("lineup", Marker::RedPoint));
  Data::g_player.openLineupSlots = 3;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("lineup", Marker::RedPoint)) << "all three slots are taken";
  constexpr uint16_t kLowLevel = 10;
  Data::g_player.openLineupSlots = 4;
  Data::g_player.level = kLowLevel;
  for (int inReserve = 2; inReserve < 6; ++inReserve) {
    ASSERT_GT(partnerHero(inReserve).GetOpenLevel(), kLowLevel);
  }
  root()->updateScreens();
  EXPECT_FALSE(isMarked("lineup", Marker::RedPoint)) << "all partners in the reserve are still locked";
}

TEST_F(HeroPage, RecommendsOnlyEquipmentForThePartnersLevel) {
  const Data::CEquip& shield = *Data::g_player.Put(Data::CEquip::CreateEquip(kFireShield, 700));
  for (const int missingLevels : {1, 0}) {
    partnerHero().SetLevel(static_cast<uint16_t>(shield.GetRequiredHeroLevel() - missingLevels));
    EXPECT_EQ(Data::findRecommendedPiece(partnerHero(), kShield) != nullptr, missingLevels == 0);
  }
  wear(partnerHero(), kFireShield, 701);
  EXPECT_FALSE(Data::findRecommendedPiece(partnerHero(), kShield)) << "the partner already wears an equal shield";
}

TEST_F(HeroPage, ListsAllPropertiesOfAHero) {
  constexpr size_t kWholeNumbers = 18;  // the other properties are percentages
  constexpr int kFirstValue = 71000;
  lead().properties.fill(0.123f);
  for (size_t i = 0; i < kWholeNumbers; ++i) {
    lead().properties[i] = static_cast<float>(kFirstValue + i);
  }
  goHome(kPlayerLevel);
  Game::OpenInterface(Page::Heroes);
  openPopup<CHeroInfoLayer>(kLead);
  saveGalleryPicture("heroes_info.png");
  const std::string shownText = text("m_pContainer");
  for (const int property : {0, 1, 2, 3, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17}) {
    EXPECT_THAT(shownText, HasSubstr(std::to_string(kFirstValue + property)));
  }
  EXPECT_THAT(shownText, HasSubstr("+12.3%"));
}

TEST_F(HeroPage, NamesTheWeaponForWhichTheHeroHasAnAffinity) {
  const auto shownWeapon = [] {
    openPopup<CHeroInfoBgLayer>(Thing{Thing::Hero, lead().GetID(), 1, kLead});
    return text("mWwapon1");
  };
  goHome(kPlayerLevel);
  EXPECT_THAT(shownWeapon(), HasSubstr(lookOf({Thing::Equip, kFireSword}).name)) << "the best one for the hero's level";
  wear(lead(), kVioletSword, 700);
  EXPECT_THAT(shownWeapon(), HasSubstr(lookOf({Thing::Equip, kVioletSword}).name)) << "the hero wears this one";
  EXPECT_THAT(shownWeapon(), testing::EndsWith("+6.6")) << "the affinity adds a tenth of the sword's damage";
  saveGalleryPicture("heroes_suiting.png");
}

TEST_F(HeroPage, TellsBeginnersWhichLevelTheyNeed) {
  constexpr uint32_t kAcupointsNeedLevel = 1206, kPartnersNeedLevel = 651;  // text ids
  Data::g_player.level = 1;
  goHome(1);
  Game::OpenInterface(Page::Heroes);
  tap("m_pBtnJingmai");
  EXPECT_TRUE(wasTipShown(gameText(kAcupointsNeedLevel, 30)));
  tap(kFirstPartnersHead);
  EXPECT_TRUE(wasTipShown(gameText(kPartnersNeedLevel, 15)));
  saveGalleryPicture("heroes_newcomer.png");
}

}  // namespace
}  // namespace Halvorn
