#include "Classes/GameLogic/Gear.h"
#include "Classes/UI/Heroes/HeroDetailLayer.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using testing::HasSubstr;

// Ids in the equipment table. Each line has the swords, shields or coats from the worst to the best one.
constexpr uint16_t kPlainSword = 101, kVioletSword = 104, kFireSword = 105;
constexpr uint16_t kWickerShield = 201, kRiverShield = 203, kVioletShield = 204, kFireShield = 205;
constexpr uint16_t kPlainCoat = 301;

// The page shows either the lead hero or a partner. The player chooses the hero in the strip at the top.
class HeroPage : public HeroesTest {
 protected:
  static constexpr const char* kLeadsHead = "m_pBtnLead";
  static constexpr engine::Point kFirstPartnersHead{140, 656};
  static constexpr const char* kLastPartnersHead = "partner5";
  static constexpr const char *kLeadsName = "m_PRoleName", *kPartnersName = "m_pTtfRoleName";
  static constexpr const char* kAcupoints = "m_pBtnJingmai";

  static void openHeroPage() {
    openHub(kPlayerLevel);
    Game::OpenInterface(Page::Heroes);
  }
  // Adds a shield that is better than those of all heroes. The game marks it with red points.
  static void giveFireShield() {
    const Data::CEquip& shield = *Data::g_player.Put(Data::CEquip::CreateEquip(kFireShield, 710));
    Data::UpdateBlink(shield);
  }
};

TEST_F(HeroPage, PlayerSeesTheLeadHeroOrAPartner) {
  // The equipment is only for the pictures.
  wear(lead(), kPlainSword, 700).enhanceLevel = 12;
  wear(lead(), kPlainCoat, 701);
  wear(partnerHero(), kWickerShield, 702);
  giveFireShield();

  openHeroPage();
  saveGalleryPicture("heroes_lead.png");
  EXPECT_THAT(text(kLeadsName), HasSubstr(Data::g_player.name)) << "the page must begin with the lead hero";

  tap(kFirstPartnersHead);
  EXPECT_FALSE(find(kLeadsName)) << "the partner must replace the lead hero";
  EXPECT_THAT(text(kPartnersName), HasSubstr(partnerHero().GetItemName()));
  saveGalleryPicture("heroes_partner.png");
  root()->updateScreens();
  EXPECT_TRUE(find(kPartnersName)) << "a refresh must not change the chosen hero";

  tap(kLeadsHead);
  EXPECT_TRUE(find(kLeadsName));
}

TEST_F(HeroPage, RedPointsLeadToABetterShieldUntilThePlayerTapsItsSlot) {
  const char *headInLineup = "partner0", *headInReserve = "partner2", *shieldSlot = "m_pBtnEquip1";
  const auto hasRedPoint = [](const char* button) { return isMarked(button, Marker::RedPoint); };
  wear(partnerHero(), kWickerShield, 700);
  giveFireShield();
  openHeroPage();
  run(0.1f);
  EXPECT_TRUE(hasRedPoint(headInLineup)) << "the bag has a better shield for this partner";
  EXPECT_FALSE(hasRedPoint(headInReserve)) << "this partner is in the reserve, so the shield isn't for him";

  tap(kFirstPartnersHead);
  run(0.1f);
  EXPECT_TRUE(hasRedPoint(shieldSlot));
  tap(shieldSlot);
  root()->ClosePopups();
  EXPECT_FALSE(hasRedPoint(shieldSlot)) << "the player has seen the better shield";
  EXPECT_FALSE(hasRedPoint(headInLineup)) << "the player has seen the better shield";
  EXPECT_TRUE(hasRedPoint(kLeadsHead)) << "the lead hero should wear the shield, too, and the player hasn't seen this";
}

TEST_F(HeroPage, PlayerCanOpenAcupointsAndTurnToTheNextMeridian) {
  constexpr engine::Point kAcupoint{240, 690}, kElsewhere{};
  const char *openAcupoint = "m_pBtnChongmai", *nextMeridian = "m_arrowRight", *previousMeridian = "m_arrowLeft";
  openHeroPage();
  tap(kAcupoints);
  saveGalleryPicture("heroes_acupoints.png");
  EXPECT_TRUE(find(openAcupoint)) << "the popup offers the next acupoint";

  // Only saves a picture of the box that describes an acupoint while a finger is on it.
  auto& touches = engine::director().touches();
  touches.began(0, kAcupoint);
  saveGalleryPicture("heroes_acupoint_held.png");
  touches.ended(0, kElsewhere);

  tap(nextMeridian);
  run(1);
  EXPECT_TRUE(find(previousMeridian)) << "the popup must show the second meridian, from which the player can turn back";
}

TEST_F(HeroPage, StripScrollsToThePartnerForWhomTheBagHasBetterEquipment) {
  openHeroPage();
  EXPECT_FALSE(find(kLastPartnersHead)) << "at first, the last partner is beyond the edge of the strip";

  // Three partners are in the lineup now. Only the last one has no shield, and the river shield is worse than those of
  // the other two.
  partnerHero(5).position = 3;
  wear(partnerHero(0), kVioletShield, 700);
  wear(partnerHero(1), kVioletShield, 701);
  Data::g_player.Put(Data::CEquip::CreateEquip(kRiverShield, 702));
  openHeroPage();
  run(0.1f);
  EXPECT_TRUE(isMarked(kLastPartnersHead, Marker::RedPoint));
  EXPECT_TRUE(find(kLastPartnersHead)) << "the strip must have scrolled to him";
}

TEST_F(HeroPage, LineupIsMarkedWhileAPartnerCanTakeAFreeSlot) {
  constexpr uint16_t kLowLevel = 10;
  constexpr int kFirstInReserve = 2;
  const char* const lineupButton = "lineup";
  openHeroPage();
  EXPECT_TRUE(isMarked(lineupButton, Marker::RedPoint)) << "three of the six slots are free";
  Data::g_player.openLineupSlots = 3;
  root()->updateScreens();
  EXPECT_FALSE(isMarked(lineupButton, Marker::RedPoint)) << "all three slots are taken";

  Data::g_player.openLineupSlots = 4;
  Data::g_player.level = kLowLevel;
  for (int partner = kFirstInReserve; partner < kPartners; ++partner) {
    ASSERT_GT(partnerHero(partner).GetOpenLevel(), kLowLevel);
  }
  root()->updateScreens();
  EXPECT_FALSE(isMarked(lineupButton, Marker::RedPoint)) << "all partners in the reserve are still locked";
}

TEST_F(HeroPage, ShieldIsRecommendedOnlyIfThePartnerCanWearItAndHasNoEqualOne) {
  constexpr uint8_t kShield = 2;  // kind of equipment
  const Data::CEquip& shield = *Data::g_player.Put(Data::CEquip::CreateEquip(kFireShield, 700));
  const int requiredLevel = shield.GetRequiredHeroLevel();
  partnerHero().SetLevel(static_cast<uint16_t>(requiredLevel - 1));
  EXPECT_FALSE(Data::findRecommendedPiece(partnerHero(), kShield)) << "the partner's level is too low for the shield";
  partnerHero().SetLevel(static_cast<uint16_t>(requiredLevel));
  EXPECT_TRUE(Data::findRecommendedPiece(partnerHero(), kShield));

  wear(partnerHero(), kFireShield, 701);
  EXPECT_FALSE(Data::findRecommendedPiece(partnerHero(), kShield)) << "the partner already wears an equal shield";
}

TEST_F(HeroPage, InformationListsThePropertiesOfAHero) {
  using enum Data::EHeroProperty;

  // The properties up to the toughness are whole numbers: 71000, 71001 and so on. The others are fractions.
  constexpr int kFirstValue = 71000;
  lead().properties.fill(0.123f);
  for (size_t property = 0; property <= PROPERTY_TOUGHNESS; ++property) {
    lead().properties[property] = static_cast<float>(kFirstValue + property);
  }

  openHeroPage();
  openPopup<CHeroInfoLayer>(kLead);
  saveGalleryPicture("heroes_info.png");
  const std::string shownText = text("m_pContainer");
  for (int property = 0; property <= PROPERTY_TOUGHNESS; ++property) {
    const bool hasNoEffect = property >= PROPERTY_NOMINAL_HITTING && property <= PROPERTY_NOMINAL_HIGH_ATTACK;
    if (hasNoEffect) continue;  // the popup omits them
    EXPECT_THAT(shownText, HasSubstr(std::to_string(kFirstValue + property)));
  }
  EXPECT_THAT(shownText, HasSubstr("+12.3%")) << "fractions must appear as percentages";
}

// An affinity is a bonus that a hero has for wearing certain pieces of equipment.
TEST_F(HeroPage, InformationNamesTheWeaponForWhichTheHeroHasAnAffinity) {
  const auto shownWeapon = [] {
    openPopup<CHeroInfoBgLayer>(Thing{Thing::Hero, lead().GetID(), 1, kLead});
    return text("mWwapon1");
  };
  openHub(kPlayerLevel);
  EXPECT_THAT(shownWeapon(), HasSubstr(lookOf({Thing::Equip, kFireSword}).name))
      << "for a hero without a weapon, the popup must name the best one for his level";
  wear(lead(), kVioletSword, 700);
  EXPECT_THAT(shownWeapon(), HasSubstr(lookOf({Thing::Equip, kVioletSword}).name)) << "the hero wears this sword now";
  EXPECT_THAT(shownWeapon(), testing::EndsWith("+6.6")) << "the affinity adds a tenth of the sword's damage, 66";
  saveGalleryPicture("heroes_suiting.png");
}

TEST_F(HeroPage, BeginnersSeeWhichLevelTheyNeed) {
  constexpr uint32_t kAcupointsNeedLevel = 1206, kPartnersNeedLevel = 651;  // text ids
  constexpr int kLevelForAcupoints = 30, kLevelForPartners = 15;
  openHub(1);  // level 1
  Game::OpenInterface(Page::Heroes);
  tap(kAcupoints);
  EXPECT_TRUE(wasTipShown(gameText(kAcupointsNeedLevel, kLevelForAcupoints)));
  tap(kFirstPartnersHead);
  EXPECT_TRUE(wasTipShown(gameText(kPartnersNeedLevel, kLevelForPartners)));
  saveGalleryPicture("heroes_newcomer.png");
}

}  // namespace
}  // namespace Halvorn
