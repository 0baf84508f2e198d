#include "Classes/GameLogic/Gear.h"
#include "Classes/UI/Heroes/HeroDetailLayer.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using testing::HasSubstr;

namespace texts {
constexpr uint32_t neededLevelForPartners = 651, neededLevelForAcupoints = 1206;
}

// Ids in the equipment table. Each line has the swords, shields or coats from the worst to the best one.
constexpr uint16_t kPlainSword = 101, kVioletSword = 104, kFireSword = 105;
constexpr uint16_t kWickerShield = 201, kRiverShield = 203, kVioletShield = 204, kFireShield = 205;
constexpr uint16_t kPlainCoat = 301;

// The properties of a hero that are whole numbers, with their names. The nominal ones are missing, because they have no
// effect in battles. The properties after the toughness are fractions.
constexpr std::pair<const char*, Data::EHeroProperty> kWholeNumberProperties[] = {
    {"strength", Data::PROPERTY_STRENGTH},
    {"agility", Data::PROPERTY_AGILITY},
    {"intelligence", Data::PROPERTY_INTELLIGENCE},
    {"stamina", Data::PROPERTY_STAMINA},
    {"life", Data::PROPERTY_LIFE},
    {"energy", Data::PROPERTY_ENERGY},
    {"lowest damage", Data::PROPERTY_LOW_ATTACK},
    {"highest damage", Data::PROPERTY_HIGH_ATTACK},
    {"defence", Data::PROPERTY_DEFENCE},
    {"block", Data::PROPERTY_BLOCK},
    {"resistance", Data::PROPERTY_RESISTANCE},
    {"critical hits", Data::PROPERTY_CRITICAL},
    {"hitting", Data::PROPERTY_HITTING},
    {"dodging", Data::PROPERTY_DODGING},
    {"toughness", Data::PROPERTY_TOUGHNESS},
};

// The page shows either the lead hero or a partner. The player chooses the hero in the strip at the top.
class HeroPage : public HeroesTest {
 protected:
  static constexpr const char *kLeadsHead = "m_pBtnLead", *kFirstPartnersHead = "partner0";
  static constexpr const char* kLastPartnersHead = "partner5";
  static constexpr const char *kLeadsName = "m_PRoleName", *kPartnersName = "m_pTtfRoleName";
  static constexpr const char *kAcupointsButton = "m_pBtnJingmai", *kShieldSlot = "m_pBtnEquip1";

  static void openHeroPage() {
    openHub(kPlayerLevel);
    Game::OpenInterface(Page::Heroes);
  }
  // Opens the information about the lead hero. Returns its line about his affinity for swords.
  static std::string openSwordAffinity() {
    openHub(kPlayerLevel);
    openPopup<CHeroInfoBgLayer>(Thing{Thing::Hero, lead().GetID(), 1, kLead});
    return text("mWwapon1");
  }
  // Adds a shield to the bag.
  static Data::CEquip& giveShield(uint16_t id) {
    constexpr uint64_t kUid = 710;
    return *Data::g_player.Put(Data::CEquip::CreateEquip(id, kUid));
  }
  // Adds a shield that is better than those of all heroes. The game marks it with red points.
  static void giveFireShield() { Data::UpdateBlink(giveShield(kFireShield)); }
  // Gives the player a level at which all partners in the reserve are still locked.
  static void lockReserve() {
    constexpr uint16_t kLowLevel = 10;
    constexpr int kFirstInReserve = 2;
    Data::g_player.level = kLowLevel;
    for (int partner = kFirstInReserve; partner < kPartners; ++partner) {
      ASSERT_GT(partnerHero(partner).GetOpenLevel(), kLowLevel);
    }
  }
};

TEST_F(HeroPage, TapOnAHeadShowsThisHero) {
  // The equipment is only for the pictures.
  wear(lead(), kPlainSword).enhanceLevel = 12;
  wear(lead(), kPlainCoat);
  wear(partnerHero(), kWickerShield);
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

TEST_F(HeroPage, HeroHasRedPointsForABetterShieldUntilThePlayerTapsHisShieldSlot) {
  const char* const headOfPartnerInReserve = "partner2";
  const auto hasRedPoint = [](const char* button) { return isMarked(button, Marker::RedPoint); };
  wear(partnerHero(), kWickerShield);
  giveFireShield();
  openHeroPage();
  run(0.1f);
  EXPECT_TRUE(hasRedPoint(kFirstPartnersHead)) << "the bag has a better shield for this partner";
  EXPECT_FALSE(hasRedPoint(headOfPartnerInReserve)) << "the shield is only for heroes in the lineup";

  tap(kFirstPartnersHead);
  run(0.1f);
  EXPECT_TRUE(hasRedPoint(kShieldSlot));
  tap(kShieldSlot);
  root()->ClosePopups();
  EXPECT_FALSE(hasRedPoint(kShieldSlot)) << "the player has seen the better shield";
  EXPECT_FALSE(hasRedPoint(kFirstPartnersHead)) << "the player has seen the better shield";
  EXPECT_TRUE(hasRedPoint(kLeadsHead)) << "the player hasn't tapped the shield slot of the lead hero yet";
}

TEST_F(HeroPage, AcupointPopupOffersTheNextAcupoint) {
  const char* const openNextAcupoint = "m_pBtnChongmai";
  openHeroPage();
  tap(kAcupointsButton);
  saveGalleryPicture("heroes_acupoints.png");
  EXPECT_TRUE(find(openNextAcupoint));
}

TEST_F(HeroPage, AcupointPopupCanShowTheNextMeridian) {
  const char *nextMeridian = "m_arrowRight", *previousMeridian = "m_arrowLeft";
  openHeroPage();
  tap(kAcupointsButton);
  tap(nextMeridian);
  run(1);
  EXPECT_TRUE(find(previousMeridian)) << "from the second meridian, the player can turn back to the first one";
}

// Checks nothing, but saves a picture for people to look at. An acupoint is described while a finger is on it.
TEST_F(HeroPage, PictureOfAnAcupointsDescription) {
  constexpr engine::Point kFirstAcupoint{240, 690}, kElsewhere{};
  openHeroPage();
  tap(kAcupointsButton);
  run(0.1f);
  engine::director().touches().began(0, kFirstAcupoint);
  saveGalleryPicture("heroes_acupoint_held.png");
  engine::director().touches().ended(0, kElsewhere);
}

// The strip at the top of the page has the heads of all heroes.
TEST_F(HeroPage, StripOfHeadsScrollsToThePartnerForWhomTheBagHasBetterEquipment) {
  openHeroPage();
  EXPECT_FALSE(find(kLastPartnersHead)) << "at first, the last partner is beyond the edge of the strip";

  // Three partners are in the lineup now, but only the last one needs the river shield. The others wear better shields.
  Data::CHero& lastPartner = partnerHero(5);
  lastPartner.position = 3;
  wear(partnerHero(0), kVioletShield);
  wear(partnerHero(1), kVioletShield);
  giveShield(kRiverShield);
  openHeroPage();
  run(0.1f);
  EXPECT_TRUE(isMarked(kLastPartnersHead, Marker::RedPoint));
  EXPECT_TRUE(find(kLastPartnersHead)) << "the strip must have scrolled to him";
}

TEST_F(HeroPage, LineupIsMarkedWhileAPartnerCanTakeAFreeSlot) {
  const char* const lineupButton = "lineup";
  openHeroPage();
  EXPECT_TRUE(isMarked(lineupButton, Marker::RedPoint)) << "three of the six slots are free";

  setLineupSize(3);
  root()->updateScreens();
  EXPECT_FALSE(isMarked(lineupButton, Marker::RedPoint)) << "all three slots are taken";

  setLineupSize(4);
  lockReserve();
  root()->updateScreens();
  EXPECT_FALSE(isMarked(lineupButton, Marker::RedPoint)) << "all partners in the reserve are still locked";
}

TEST_F(HeroPage, ShieldIsRecommendedOnlyIfThePartnerCanWearItAndDoesNotWearTheSameAlready) {
  const auto isShieldRecommended = [] {
    constexpr uint8_t kKindOfShields = 2;
    return Data::findRecommendedPiece(partnerHero(), kKindOfShields) != nullptr;
  };
  const Data::CEquip& shieldInBag = giveShield(kFireShield);
  const int requiredLevel = shieldInBag.GetRequiredHeroLevel();
  partnerHero().SetLevel(static_cast<uint16_t>(requiredLevel - 1));
  EXPECT_FALSE(isShieldRecommended()) << "the partner's level is too low for the shield";
  partnerHero().SetLevel(static_cast<uint16_t>(requiredLevel));
  EXPECT_TRUE(isShieldRecommended());

  wear(partnerHero(), kFireShield);  // a second one
  EXPECT_FALSE(isShieldRecommended()) << "the partner wears an equal shield now, so the one in the bag is no better";
}

TEST_F(HeroPage, InformationListsThePropertiesOfAHero) {
  const auto valueOf = [](size_t property) { return 71000 + property; };  // different for each property
  lead().properties.fill(0.123f);  // the loop replaces those that are whole numbers
  for (const auto& [name, property] : kWholeNumberProperties) {
    lead().properties[property] = static_cast<float>(valueOf(property));
  }

  openHeroPage();
  openPopup<CHeroInfoLayer>(kLead);
  saveGalleryPicture("heroes_info.png");
  const std::string shownText = text("m_pContainer");
  for (const auto& [name, property] : kWholeNumberProperties) {
    EXPECT_THAT(shownText, HasSubstr(std::to_string(valueOf(property)))) << name;
  }
  EXPECT_THAT(shownText, HasSubstr("+12.3%")) << "fractions must appear as percentages";
}

// The lead hero has an affinity for certain swords: while he wears one of them, it gives him a tenth more damage.
TEST_F(HeroPage, InformationAboutTheLeadHeroShowsHisAffinityForTheWornSword) {
  wear(lead(), kVioletSword);
  const std::string affinity = openSwordAffinity();
  EXPECT_THAT(affinity, HasSubstr(lookOf({Thing::Equip, kVioletSword}).name));
  EXPECT_THAT(affinity, testing::EndsWith("+6.6")) << "the damage of this sword is 66";
  saveGalleryPicture("heroes_suiting.png");
}

// The lead hero has an affinity for certain swords, but wears none of them.
TEST_F(HeroPage, InformationSuggestsTheBestSwordForTheHerosLevel) {
  EXPECT_THAT(openSwordAffinity(), HasSubstr(lookOf({Thing::Equip, kFireSword}).name));
}

TEST_F(HeroPage, BeginnersSeeFromWhichLevelTheyCanUseAcupointsAndPartners) {
  constexpr uint16_t kBeginnersLevel = 1;
  openHub(kBeginnersLevel);
  Game::OpenInterface(Page::Heroes);
  tap(kAcupointsButton);
  EXPECT_TRUE(wasTipShown(gameText(texts::neededLevelForAcupoints, 30)));
  tap(kFirstPartnersHead);
  EXPECT_TRUE(wasTipShown(gameText(texts::neededLevelForPartners, 15)));
  saveGalleryPicture("heroes_newcomer.png");
}

}  // namespace
}  // namespace Halvorn
