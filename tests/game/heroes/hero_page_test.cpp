#include "Classes/GameLogic/Gear.h"
#include "Classes/UI/Heroes/HeroDetailLayer.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using testing::HasSubstr;

constexpr engine::Point kFirstPartnersHead{140, 656};  // in the strip at the top of the page

// Rows of the equipment table. Each list begins with the worst piece.
constexpr uint16_t kPlainSword = 101, kVioletSword = 104, kFireSword = 105;
constexpr uint16_t kWickerShield = 201, kRiverShield = 203, kVioletShield = 204, kFireShield = 205;
constexpr uint16_t kPlainCoat = 301;

using HeroPage = HeroesTest;

// Adds a shield that is better than those of all heroes.
void giveFireShield() { Data::UpdateBlink(*Data::g_player.Put(Data::CEquip::CreateEquip(kFireShield, 710))); }

TEST_F(HeroPage, PlayerSeesTheLeadHeroOrAPartner) {
  wear(lead(), kPlainSword, 700).enhanceLevel = 12;
  wear(lead(), kPlainCoat, 701);
  wear(partnerHero(), kWickerShield, 702);
  giveFireShield();  // adds red points to the pictures
  goHome(kPlayerLevel);
  Game::OpenInterface(Page::Heroes);
  saveGalleryPicture("heroes_lead.png");
  EXPECT_THAT(text("m_PRoleName"), HasSubstr(Data::g_player.name));
  tap(kFirstPartnersHead);
  EXPECT_FALSE(find("m_PRoleName")) << "the partner replaces the lead hero";
  EXPECT_THAT(text("m_pTtfRoleName"), HasSubstr(partnerHero().GetItemName()));
  saveGalleryPicture("heroes_partner.png");
  root()->updateScreens();
  EXPECT_TRUE(find("m_pTtfRoleName")) << "a refresh doesn't change the chosen hero";
  tap("m_pBtnLead");
  EXPECT_TRUE(find("m_PRoleName"));
}

TEST_F(HeroPage, RedPointsLeadToABetterShieldUntilThePlayerTapsItsSlot) {
  constexpr const char* kShieldSlot = "m_pBtnEquip1";
  wear(partnerHero(), kWickerShield, 700);
  giveFireShield();
  goHome(kPlayerLevel);
  Game::OpenInterface(Page::Heroes);
  run(0.1f);
  EXPECT_TRUE(isMarked("partner0", Marker::RedPoint)) << "the bag has a better shield for a hero of the lineup";
  EXPECT_FALSE(isMarked("partner2", Marker::RedPoint)) << "this partner is in the reserve";

  tap(kFirstPartnersHead);
  run(0.1f);
  EXPECT_TRUE(isMarked(kShieldSlot, Marker::RedPoint));
  tap(kShieldSlot);
  root()->ClosePopups();
  EXPECT_FALSE(isMarked(kShieldSlot, Marker::RedPoint));
  EXPECT_FALSE(isMarked("partner0", Marker::RedPoint));
  EXPECT_TRUE(isMarked("m_pBtnLead", Marker::RedPoint)) << "the shield is also recommended to the lead hero";
}

TEST_F(HeroPage, AcupointsOfTheNextMeridianAreBehindAnArrow) {
  constexpr engine::Point kAcupoint{240, 690}, kElsewhere{};
  goHome(kPlayerLevel);
  Game::OpenInterface(Page::Heroes);
  tap("m_pBtnJingmai");
  saveGalleryPicture("heroes_acupoints.png");
  EXPECT_TRUE(find("m_pBtnChongmai")) << "the popup has a button that opens acupoints";
  auto& touches = engine::director().touches();
  touches.began(0, kAcupoint);
  saveGalleryPicture("heroes_acupoint_held.png");
  touches.ended(0, kElsewhere);
  tap("m_arrowRight");
  run(1);
  EXPECT_TRUE(find("m_arrowLeft")) << "there is a meridian before the shown one";
}

TEST_F(HeroPage, StripScrollsToThePartnerForWhomTheBagHasBetterEquipment) {
  goHome(kPlayerLevel);
  Game::OpenInterface(Page::Heroes);
  EXPECT_FALSE(find("partner5")) << "the last partner is beyond the edge of the strip";
  partnerHero(5).position = 3;  // joins the lineup
  wear(partnerHero(0), kVioletShield, 700);
  wear(partnerHero(1), kVioletShield, 701);
  Data::g_player.Put(Data::CEquip::CreateEquip(kRiverShield, 702));  // worse than the others' shields
  goHome(kPlayerLevel);
  Game::OpenInterface(Page::Heroes);
  run(0.1f);
  EXPECT_TRUE(isMarked("partner5", Marker::RedPoint));
  EXPECT_TRUE(find("partner5"));
}

TEST_F(HeroPage, LineupIsMarkedWhileAPartnerCanTakeAFreeSlot) {
  constexpr uint16_t kLowLevel = 10;
  goHome(kPlayerLevel);
  Game::OpenInterface(Page::Heroes);
  EXPECT_TRUE(isMarked("lineup", Marker::RedPoint));
  Data::g_player.openLineupSlots = 3;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("lineup", Marker::RedPoint)) << "all three slots are taken";

  Data::g_player.openLineupSlots = 4;
  Data::g_player.level = kLowLevel;
  for (int inReserve = 2; inReserve < kPartners; ++inReserve) {
    ASSERT_GT(partnerHero(inReserve).GetOpenLevel(), kLowLevel);
  }
  root()->updateScreens();
  EXPECT_FALSE(isMarked("lineup", Marker::RedPoint)) << "all partners in the reserve are still locked";
}

TEST_F(HeroPage, EquipmentIsRecommendedOnlyForThePartnersLevel) {
  constexpr uint8_t kShield = 2;  // kind of equipment
  const Data::CEquip& shield = *Data::g_player.Put(Data::CEquip::CreateEquip(kFireShield, 700));
  const int requiredLevel = shield.GetRequiredHeroLevel();
  partnerHero().SetLevel(static_cast<uint16_t>(requiredLevel - 1));
  EXPECT_FALSE(Data::findRecommendedPiece(partnerHero(), kShield));
  partnerHero().SetLevel(static_cast<uint16_t>(requiredLevel));
  EXPECT_TRUE(Data::findRecommendedPiece(partnerHero(), kShield));
  wear(partnerHero(), kFireShield, 701);
  EXPECT_FALSE(Data::findRecommendedPiece(partnerHero(), kShield)) << "the partner already wears an equal shield";
}

TEST_F(HeroPage, InformationListsThePropertiesOfAHero) {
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
  for (const int property : {0, 1, 2, 3, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17}) {  // 4 to 6 have no meaning
    EXPECT_THAT(shownText, HasSubstr(std::to_string(kFirstValue + property)));
  }
  EXPECT_THAT(shownText, HasSubstr("+12.3%"));
}

TEST_F(HeroPage, InformationNamesTheWeaponForWhichTheHeroHasAnAffinity) {
  const auto shownWeapon = [] {
    openPopup<CHeroInfoBgLayer>(Thing{Thing::Hero, lead().GetID(), 1, kLead});
    return text("mWwapon1");
  };
  goHome(kPlayerLevel);
  EXPECT_THAT(shownWeapon(), HasSubstr(lookOf({Thing::Equip, kFireSword}).name))
      << "without a weapon, it is the best one for the hero's level";
  wear(lead(), kVioletSword, 700);
  EXPECT_THAT(shownWeapon(), HasSubstr(lookOf({Thing::Equip, kVioletSword}).name)) << "the hero wears this one";
  EXPECT_THAT(shownWeapon(), testing::EndsWith("+6.6")) << "the affinity adds a tenth of the sword's damage, 66";
  saveGalleryPicture("heroes_suiting.png");
}

TEST_F(HeroPage, BeginnersSeeWhichLevelTheyNeed) {
  constexpr uint32_t kAcupointsNeedLevel = 1206, kPartnersNeedLevel = 651;  // text ids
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
