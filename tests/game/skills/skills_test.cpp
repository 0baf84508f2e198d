#include "Classes/Requests/Skills.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/NextExploration.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Skills/LeadSkills.h"
#include "Classes/UI/Skills/SkillChangeListLayer.h"
#include "Classes/UI/Skills/SkillFusionLayer.h"
#include "Classes/UI/Skills/SkillMercenaryListLayer.h"
#include "tests/game/NextRequest.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

using peer::Body;
using testing::ElementsAre;
using testing::HasSubstr;

namespace texts {
constexpr uint32_t noFedSkill = 165, found = 177, replaceForIngots = 1174, tooFewPoints = 1212, skillIsKnown = 1214,
                   wastesExperience = 1469;
}

// Rows of the skill table. Each level of a skill has a row. Only partners learn the blade skill.
constexpr uint16_t kSwordSkillLv1 = 100, kSwordSkillLv2 = 101, kSwordSkillLv3 = 102, kSwordSkillLv4 = 150,
                   kSwordSkillLv5 = 151;
constexpr uint16_t kBladeSkillLv1 = 110, kBladeSkillLv2 = 111, kBladeSkillLv5 = 154;
constexpr uint16_t kLeafSkill = 103, kLeafSkillOfHighestLevel = 166, kLineSkill = 104, kWillowSkill = 105,
                   kQiSkill = 106, kStepSkill = 107, kWaterSkill = 113, kIronSkill = 115;

// Item ids. Each book teaches one level of a skill.
constexpr uint16_t kSkillPiece = 2;
constexpr uint16_t kSwordBookLv1 = 803, kSwordBookLv2 = 800, kSwordBookLv3 = 806, kSwordBookLv4 = 809,
                   kSwordBookLv5 = 812;
constexpr uint16_t kBladeBookLv2 = 801, kBladeBookLv4 = 810;

// A player of level 50 with some skills. The lead hero uses the first three of them, and a partner the last one.
class SkillsTest : public HeroesTest {
 protected:
  static constexpr uint16_t kHighLevel = 50;

  // Unique ids of the skills.
  enum Skill : uint64_t {
    SwordSkill = 100,
    LeafSkill,
    StepSkill,
    WillowSkill,
    LineSkill,
    WorseSwordSkill,
    WaterSkill,
    BladeSkill
  };

  void SetUp() override {
    HeroesTest::SetUp();
    Data::g_player.level = kHighLevel;
    addSkill(kSwordSkillLv2, SwordSkill);
    addSkill(kLeafSkill, LeafSkill);
    addSkill(kStepSkill, StepSkill);
    addSkill(kWillowSkill, WillowSkill);
    addSkill(kLineSkill, LineSkill);
    addSkill(kSwordSkillLv1, WorseSwordSkill);
    addSkill(kWaterSkill, WaterSkill);
    addSkill(kBladeSkillLv1, BladeSkill);
    lead().SetNewSkillInfo(0, skill(SwordSkill));
    lead().SetNewSkillInfo(1, skill(LeafSkill));
    lead().SetNewSkillInfo(2, skill(StepSkill));
    partnerHero().SetNewSkillInfo(0, skill(BladeSkill));
    Data::g_player.silverExplorationsLeft = 30;
    Data::g_player.ingotExplorationsLeft = 20;
    give(kSkillPiece, 10);
    for (const uint16_t book : {kSwordBookLv1, kSwordBookLv2, kSwordBookLv3, kSwordBookLv4, kSwordBookLv5}) {
      give(book, 3);
    }
  }
  static Data::CSkill* addSkill(uint16_t id, uint64_t uid = kFurtherSkill) {
    return Data::g_player.Put(Data::CSkill::CreateSkill(id, uid));
  }
  static constexpr uint64_t kFurtherSkill = 900;
  static Data::CSkill* skill(uint64_t uid) { return Data::g_player.GetSkill(uid); }
  static void removeSkill(uint64_t uid) { Data::g_player.DestoryAssignItem(uid, Data::EType::Skill); }
  static void removeAllSkills() {
    for (uint64_t uid = SwordSkill; uid <= BladeSkill; ++uid) {
      removeSkill(uid);
    }
  }

  // --- Pages and popups ---

  // Simulates the server's messages after the lead hero has learned a skill from one of three books.
  static void receiveSkillFromBook(uint16_t bookId, uint16_t skillId) {
    constexpr uint64_t kNewSkill = 70;
    constexpr uint16_t kBooksLeft = 2;
    receiveDrop(kSkillDrop, skillId, kNewSkill);
    receive(message::UseItem, Body().u64(pileUid(bookId)).u16(kBooksLeft).zeros(3));
    allowNextTap();
  }
  // Opens the popup in which the player chooses the skills that the lead hero uses.
  static void openSkillChoice() {
    openPopup<CSkillChangeListLayer>(GameNet::SkillSet::Normal);
    run(0.2f);
  }
  static constexpr const char* kSaveChoice = "m_BtnSave";
  static constexpr const char* kOwnedSkillPieces = "m_PileSumNim";
  static constexpr const char* kDrawBooks = "m_pBtnSkillUpdate";  // opens the popups for skill books

  // On one page, the player feeds skills to another one. The *fed skill* gains experience, and its *food* disappears.
  // These functions use the unique ids of the food.
  static const std::vector<uint64_t>& food() { return Data::g_skills.EatedSkillVector; }
  static void pickFood(const std::vector<uint64_t>& uids) { Data::g_skills.EatedSkillVector = uids; }
  static void openFeeding(uint64_t fedSkill) {
    open(Page::SkillUpgrade);
    Data::g_skills.NowUpSkillUID = fedSkill;
  }
  // Opens the page as another screen can do it, which has already chosen the fed skill.
  static void openFeedingWithChosenSkill(uint64_t fedSkill) {
    Data::g_skills.SkillEnterLabel = 1;
    Data::g_skills.qwSkillGradeID = fedSkill;
    open(Page::SkillUpgrade);
  }
  // Opens the page for a skill that needs 100 points to its highest level. Each of three other skills gives 80 points.
  static void openFeedingWith100PointsMissing() {
    constexpr uint64_t kFedSkill = 800;
    constexpr uint32_t kExperienceForHighestLevel = 300;
    openHub(kHighLevel);
    removeAllSkills();
    addSkill(kWaterSkill, kFedSkill)->experience = kExperienceForHighestLevel - 100;
    for (uint64_t other = 1; other <= 3; ++other) {
      addSkill(kIronSkill, kFedSkill + other);
    }
    openFeeding(kFedSkill);
  }
  // Frees a learned skill, because skills that the lead hero uses can't be food.
  static void stopUsingLeafSkill() { lead().SetNewSkillInfo(1, nullptr); }
  static constexpr const char *kPickFood = "m_BtnPush", *kFeed = "m_BtnLianHua", *kExperienceOfFood = "m_pLianHuaExp";

  // Adds a hero who uses a skill. Returns whether this skill then counts as learned.
  static bool isLearnedIfUsedBy(uint16_t heroId) {
    Data::CHero& hero = *Data::g_player.Put(Data::CHero::CreateDropHero(heroId, 900u + heroId));
    hero.SetNewSkillInfo(0, skill(WaterSkill));
    return isLevelLearned(*skill(WaterSkill)->GetBase());
  }

  // --- Messages of the server ---

  // A skill that has reached a new level by its food. The server replaces it by a skill with another unique id.
  struct RaisedSkill {
    uint16_t newId;
    uint64_t newUid, formerUid;
    uint64_t firstSkillOfLead = 0;  // unique id; 0 means that the lead hero's first slot stays as it is
  };
  static void receiveRaisedSkill(const RaisedSkill& skill) {
    constexpr size_t kOtherSlotsOfLead = 72;  // bytes
    Body reply = Body().u32(skill.newId).u64(skill.newUid).u64(skill.formerUid);
    receive(message::FeedSkill, reply.u64(skill.firstSkillOfLead).zeros(kOtherSlotsOfLead));
  }
  struct ExplorationReply {
    uint64_t cooldown = 0;      // seconds
    bool isNextBetter = false;  // whether the next exploration will find more than usual
  };
  static void receiveExploration(const ExplorationReply& exploration) {
    constexpr uint8_t kCave = 2;
    constexpr uint16_t kLeftForSilver = 29, kLeftForIngots = 20;
    Body reply = Body().u64(exploration.cooldown).u8(kCave).zeros(1).u16(kLeftForSilver).u16(kLeftForIngots);
    receive(message::Explore, reply.u8(exploration.isNextBetter));
  }
  // Explores a cave on the open page. A popup then shows the valuable skill that the player has found.
  static void exploreAndFindSkill() {
    const char* const exploreForSilver = "m_SilverBtn";
    tap(exploreForSilver);
    receiveDrop(kSkillDrop, kQiSkill, kFoundSkill);
    receiveExploration({});
    allowNextTap();
  }
  static constexpr uint64_t kFoundSkill = 71;
  static constexpr const char* kNameOfFoundSkill = "剑气纵横";
  static constexpr engine::Point kCloseRewards{240, 270}, kOpenLog{416, 288};
  static constexpr const char* kRewardsInLog = "list";
  static void addNewerRewardsToLog(int rewards) {
    for (int i = 0; i < rewards; ++i) {
      Data::g_player.explorationDrops.push_back(
          {.id = kSkillPiece, .count = 1, .kind = kItemDrop, .uid = pileUid(kSkillPiece)});
    }
  }

  // Returns the price in ingots that the open page shows for the next exploration.
  static std::string priceWithExplorationsLeft(uint16_t explorationsLeftToday) {
    Data::g_player.ingotExplorationsLeft = explorationsLeftToday;
    root()->updateScreens();
    return text("m_SpendGold");
  }

  static void openFusion() {
    openPopup<CSkillFusionLayer>();
    run(0.2f);
  }
  // Fuses as many books as possible that teach this level of a skill. Only books for the same level can be fused.
  static void fuseBooksThatTeachLevel(int level) {
    forgetRequest();
    tap(formatText("m_BtnSelect%d", level - 1));
    tap("m_BtnSureFuse");
  }

  static void openPartnerSkills() {
    openPopup<CSkillMercenaryListLayer>(kPartner);
    run(0.2f);
  }
  // A skill with which the server has replaced a skill of the first partner.
  struct PartnerSkill {
    uint8_t slot;
    uint32_t id;
  };
  static void receivePartnerSkills(const std::vector<PartnerSkill>& skills) {
    constexpr uint16_t kReplacementsToday = 1;
    Body reply = Body().u64(kPartner).u16(kReplacementsToday).u8(static_cast<uint8_t>(skills.size()));
    for (const PartnerSkill& skill : skills) {
      const uint64_t newUid = 1000 + skill.id;
      reply.u8(skill.slot).u32(skill.id).u64(newUid);
    }
    receive(message::RefreshPartnerSkills, reply);
  }
};

TEST_F(SkillsTest, PlayerArrangesTheSkillsOfTheLeadHero) {
  constexpr uint64_t kEmptySlot = 0;
  const char* const moveSecondUp = "row1/m_pBtnUp";
  openHub(kHighLevel);
  open(Page::Skills);
  saveGalleryPicture("skills.png");
  tap(moveSecondUp);
  EXPECT_TRUE(hasSentRequest());
  receive(message::ArrangeSkills, Body().u64(kLead).u64(LeafSkill).u64(SwordSkill).u64(StepSkill).u64(kEmptySlot));
  EXPECT_EQ(lead().GetSkill(0), skill(LeafSkill)) << "the second skill must now be the first one";
}

TEST_F(SkillsTest, ChoiceOfSkillsIsSentOnlyIfThePlayerHasChangedIt) {
  const char* const checkBoxOfThirdSkill = "row2/m_pBtnSelect";
  openHub(kHighLevel);
  open(Page::Skills);
  openSkillChoice();
  saveGalleryPicture("skills_change.png");
  tap(checkBoxOfThirdSkill);
  tap(kSaveChoice);
  EXPECT_TRUE(hasSentRequest()) << "the player has removed a skill";
  allowNextTap();

  openSkillChoice();
  tap(kSaveChoice);
  EXPECT_TRUE(hasSentNothing()) << "the player has changed nothing";
}

TEST_F(SkillsTest, InformationAboutASkillShowsItsLevelNotItsQuality) {
  constexpr uint16_t kSkillOfLevel1AndQuality4 = 104;  // id in the skill table
  openHub(kHighLevel);
  openThingInfo({Thing::Skill, kSkillOfLevel1AndQuality4});
  run(0.1f);
  EXPECT_EQ(text("m_pSkillLevel"), "LV:1");
}

TEST_F(SkillsTest, InformationAboutAnOwnedSkillShowsItsExperience) {
  const char *iconOfSwordSkill = "row0/m_pSpriteSkillNode", *experience = "m_pSkillExp";
  openHub(kHighLevel);
  skill(SwordSkill)->experience = 25;
  open(Page::Skills);
  tap(iconOfSwordSkill);
  run(0.1f);
  EXPECT_THAT(text(experience), testing::StartsWith("25/"));
}

// The book teaches level 2 of the sword skill.
TEST_F(SkillsTest, LeadHeroLearnsALevelOfASkillFromABookOnlyOnce) {
  const char* const useBook = "m_pBtnUse";
  openHub(kHighLevel);
  removeSkill(SwordSkill);  // this skill has level 2, which the lead hero must not know yet
  openThingInfo(Thing::of(*Data::g_player.GetItemById(kSwordBookLv2)));
  run(0.1f);
  tap(useBook);
  EXPECT_TRUE(hasSentRequest());

  receiveSkillFromBook(kSwordBookLv2, kSwordSkillLv2);
  tap(useBook);
  EXPECT_TRUE(hasSentNothing()) << "the lead hero has learned level 2 now, so another book would be wasted";
  EXPECT_TRUE(wasTipShown(texts::skillIsKnown));
}

// --- Feeding skills to another one ---

// A skill counts as learned if the lead hero uses it. His id in the hero table changes with each breakthrough.
TEST_F(SkillsTest, SkillsOfTheLeadHeroStayLearnedAfterABreakthrough) {
  constexpr uint16_t kLeadIdAfterTwoBreakthroughs = 9;  // a lead hero of another class
  EXPECT_TRUE(isLearnedIfUsedBy(kLeadId));
  EXPECT_TRUE(isLearnedIfUsedBy(kLeadIdAfterTwoBreakthroughs));
  EXPECT_FALSE(isLearnedIfUsedBy(kBeggar)) << "the beggar is a partner";
}

TEST_F(SkillsTest, PlayerMustChooseASkillBeforeHeFeedsOthersToIt) {
  openHub(kHighLevel);
  open(Page::SkillUpgrade);
  tap(kFeed);
  EXPECT_TRUE(wasTipShown(texts::noFedSkill));
}

// The player feeds skills to another one, which gains experience. The game can pick this food for him.
TEST_F(SkillsTest, GamePicksOnlyFoodThatTheLeadHeroDoesNotNeed) {
  openHub(kHighLevel);
  stopUsingLeafSkill();  // the lead hero may use this skill again, so it must not be food
  openFeeding(SwordSkill);
  tap(kPickFood);
  EXPECT_THAT(food(), ElementsAre(WorseSwordSkill, WaterSkill))
      << "the first one is a worse copy of the sword skill, and the lead hero can't learn the second one";
  EXPECT_EQ(text(kExperienceOfFood), "100") << "the two skills give 20 and 80 points";
  saveGalleryPicture("skills_upgrade.png");
}

// The player feeds two skills to another one, which rises to level 3. The server replaces the raised skill by a new one
// with another unique id.
TEST_F(SkillsTest, RaisedSkillReplacesTheFormerOneEverywhereAndItsFoodIsGone) {
  constexpr uint64_t kFormerUid = SwordSkill, kNewUid = 500;
  const char* const levelOfFedSkill = "m_MainLevel";
  openHub(kHighLevel);
  openFeeding(kFormerUid);
  pickFood({WorseSwordSkill, WaterSkill});
  tap(kFeed);
  receiveRaisedSkill(
      {.newId = kSwordSkillLv3, .newUid = kNewUid, .formerUid = kFormerUid, .firstSkillOfLead = kNewUid});
  EXPECT_FALSE(skill(kFormerUid)) << "the raised skill must replace this one";
  EXPECT_FALSE(skill(WorseSwordSkill) || skill(WaterSkill)) << "the food must be gone";
  EXPECT_EQ(lead().GetSkill(0), skill(kNewUid)) << "the lead hero must use the raised skill now";
  EXPECT_EQ(text(kExperienceOfFood), "0") << "no food is picked now";
  EXPECT_EQ(text(levelOfFedSkill), "LV3") << "the page must show the raised skill, which has level 3";
}

TEST_F(SkillsTest, PartnerUsesHisRaisedSkillInBattlesAndDuels) {
  constexpr size_t kFirstSlot = 0;
  constexpr uint64_t kFormerUid = 700, kNewUid = 701;
  Data::CSkill* formerSkill = addSkill(kSwordSkillLv2, kFormerUid);
  partnerHero().SetNewSkillInfo(kFirstSlot, formerSkill);
  partnerHero().SetNewPVPSkillInfo(kFirstSlot, formerSkill);
  receiveRaisedSkill({.newId = kSwordSkillLv3, .newUid = kNewUid, .formerUid = kFormerUid});
  EXPECT_EQ(partnerHero().getSkillId(kFirstSlot), kSwordSkillLv3) << "in battles, he must use the raised skill";
  EXPECT_EQ(partnerHero().getPVPSkillId(kFirstSlot), kSwordSkillLv3) << "in duels, he must use it, too";
}

TEST_F(SkillsTest, GamePicksNoMoreFoodThanNeeded) {
  openFeedingWith100PointsMissing();
  tap(kPickFood);
  EXPECT_EQ(text(kExperienceOfFood), "160") << "two of the three other skills are enough, because each gives 80 points";
}

TEST_F(SkillsTest, PlayerConfirmsAFeedingThatWastesExperience) {
  openFeedingWith100PointsMissing();
  tap(kPickFood);  // picks two skills that give 160 points together
  tap(kFeed);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because only 100 of the 160 points are needed";
  EXPECT_EQ(text(kQuestion), GameString(texts::wastesExperience));
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(SkillsTest, PlayerConfirmsTheLossOfSkillsThatTheLeadHeroHasLearned) {
  openHub(kHighLevel);
  stopUsingLeafSkill();  // a skill in use can't be food
  openFeeding(SwordSkill);
  pickFood({LeafSkill});
  tap(kFeed);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because the lead hero may want to use this skill again";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(SkillsTest, FeedingPageCanOpenWithAChosenSkill) {
  const char* const levelOfFedSkill = "m_MainLevel";
  openHub(kHighLevel);
  openFeedingWithChosenSkill(SwordSkill);
  EXPECT_EQ(text(levelOfFedSkill), "LV2") << "the page must show the sword skill, which has this level";
}

// The player has two copies of the sword skill, and no other skills.
TEST_F(SkillsTest, OnlyTheBestCopyOfASkillCountsAndTheOthersAreFood) {
  constexpr uint64_t kFirstCopy = 100, kSecondCopy = 101, kFedSkill = 107, kNoRequest = 0;
  const std::vector<uint64_t> nothing;
  const char* const checkBox = "row0/m_pBtnSelect";
  struct Case {
    const char* name;
    std::vector<uint16_t> copies;  // skill ids of both copies
    bool isFirstUsed;              // whether the lead hero uses the first copy
    std::string shownLevel;        // level of the sword skill on the page
    uint64_t requestedCopy;        // copy that the lead hero shall use, or kNoRequest
    std::vector<uint64_t> food;    // copies picked for another skill
  };
  Server server;
  connectTo(server);
  for (const Case& test :
       {Case{"a worse copy came later", {kSwordSkillLv4, kSwordSkillLv3}, false, "Lv.4", kFirstCopy, {kSecondCopy}},
        Case{"he uses the better copy", {kSwordSkillLv5, kSwordSkillLv3}, true, "Lv.5", kNoRequest, {kSecondCopy}},
        Case{"a book taught a better copy", {kSwordSkillLv1, kSwordSkillLv5}, true, "Lv.5", kSecondCopy, nothing}}) {
    for (const uint16_t playerLevel : {49, 50}) {  // the player's level makes no difference
      SCOPED_TRACE(formatText("%s, player level %d", test.name, playerLevel));
      openHub(playerLevel);
      removeAllSkills();
      for (size_t i = 0; i < test.copies.size(); ++i) {
        addSkill(test.copies[i], kFirstCopy + i);
      }
      if (test.isFirstUsed) lead().SetNewSkillInfo(0, skill(kFirstCopy));
      openSkillChoice();
      EXPECT_EQ(text("row0/m_Name"), "秋水剑 " + test.shownLevel);
      if (test.isFirstUsed) tap(checkBox);  // removes the skill, and the next tap adds it again
      tap(checkBox);
      tap(kSaveChoice);
      if (test.requestedCopy != kNoRequest) {
        ASSERT_TRUE(hasSentRequest());
        constexpr size_t kFourEmptySlots = 32;  // bytes
        const Body arrangement = Body().u64(kLead).u64(test.requestedCopy).zeros(kFourEmptySlots);
        EXPECT_EQ(nextRequest(server, kAboutSkills), requestText(message::ArrangeSkills, arrangement));
      } else {
        ASSERT_TRUE(hasSentNothing());
      }
      allowNextTap();

      addSkill(kBladeSkillLv5, kFedSkill);
      openFeeding(kFedSkill);
      tap(kPickFood);
      EXPECT_EQ(food(), test.food);
    }
  }
}

// --- Exploration ---

TEST_F(SkillsTest, PopupShowsAValuableSkillBeforeTheTipAboutIt) {
  const std::string tipAboutSkill = gameText(texts::found, kNameOfFoundSkill);
  openHub(kHighLevel);
  open(Page::SkillExploration);
  saveGalleryPicture("skills_caves.png");
  exploreAndFindSkill();
  EXPECT_FALSE(wasTipShown(tipAboutSkill)) << "the popup with the skill must come first";
  saveGalleryPicture("skills_found.png");
  tap(kCloseRewards);
  run(0.2f);
  EXPECT_TRUE(wasTipShown(tipAboutSkill));
}

// The server sends the rewards of battles and of explorations with the same message. Here, an idle battle brings wine
// just before the player explores a cave.
TEST_F(SkillsTest, RewardsOfAnExplorationOmitItemsFromBattles) {
  constexpr uint16_t kWine = 500;
  constexpr uint64_t kAnyUid = 70;
  openHub(kHighLevel);
  open(Page::SkillExploration);
  receiveDrop(kItemDrop, kWine, kAnyUid);
  exploreAndFindSkill();
  EXPECT_EQ(Data::g_player.explorationDrops.size(), 1u) << "the player has only found a skill in the cave";
}

TEST_F(SkillsTest, TimeUntilTheNextExplorationPasses) {
  constexpr int kCooldown = 60;  // seconds
  int32_t& cooldown = Data::g_skills.iTSCDTime;
  constexpr double kAnyTime = 1000;
  engine::setClock(kAnyTime);  // stops the game's clock, which then only advances in GameTest::sleep
  openHub(kHighLevel);
  receiveExploration({.cooldown = kCooldown});
  EXPECT_EQ(cooldown, kCooldown);
  GameTest::sleep(1);
  EXPECT_EQ(cooldown, kCooldown - 1);
}

TEST_F(SkillsTest, LogOfExplorationsListsAllRewardsOnPagesOfTwelve) {
  const char *pageNumber = "m_pageLabel", *nextPage = "m_BtnNext";
  openHub(kHighLevel);
  open(Page::SkillExploration);
  exploreAndFindSkill();
  tap(kCloseRewards);
  run(0.2f);
  removeSkill(kFoundSkill);
  addNewerRewardsToLog(12);
  tap(kOpenLog);
  run(0.2f);
  EXPECT_EQ(text(pageNumber), "1/2");
  saveGalleryPicture("skills_log.png");
  tap(nextPage);
  EXPECT_THAT(text(kRewardsInLog), HasSubstr(kNameOfFoundSkill))
      << "the oldest reward must be the last one, even though the player no longer owns it";
}

// The reply to an exploration says whether the next one will find more than usual.
TEST_F(SkillsTest, GameStoresThatTheNextExplorationIsBetter) {
  const auto fileAboutNextExploration = folder_.path / "omens.txt";
  receiveExploration({.isNextBetter = true});
  Data::ReInitializeData();  // happens before each login
  EXPECT_TRUE(Data::isNextExplorationBetter());
  EXPECT_TRUE(std::filesystem::exists(fileAboutNextExploration)) << "after a restart, the game needs this file";

  receiveExploration({.isNextBetter = false});
  EXPECT_FALSE(Data::isNextExplorationBetter());
}

// A player can have several roles, which are his characters on the servers.
TEST_F(SkillsTest, NextExplorationIsBetterOnlyForTheRoleThatHasExplored) {
  const auto isBetterFor = [](uint32_t roleId, uint16_t serverId) {
    Data::g_player.roleId = roleId;
    GameNet::g_SelectedServerId = serverId;
    return Data::isNextExplorationBetter();
  };
  constexpr uint32_t kRole = 7;
  const uint16_t server = GameNet::g_SelectedServerId;
  Data::g_player.roleId = kRole;
  receiveExploration({.isNextBetter = true});
  EXPECT_FALSE(isBetterFor(kRole + 1, server));
  EXPECT_FALSE(isBetterFor(kRole, server + 1)) << "on another server, this id belongs to another role";
  EXPECT_TRUE(isBetterFor(kRole, server));
}

TEST_F(SkillsTest, PriceOfAnExplorationDependsOnHowManyAreLeftToday) {
  openHub(kHighLevel);
  open(Page::SkillExploration);
  EXPECT_NE(priceWithExplorationsLeft(51), priceWithExplorationsLeft(50)) << "the last fifty have another price";
  EXPECT_EQ(priceWithExplorationsLeft(501), "Error!")
      << "the page must show this instead of a price, because the table has none for more than 500";
}

// --- Buying skills, and skill books ---

// The page offers skills of the highest level.
TEST_F(SkillsTest, OfferedSkillIsMarkedAsKnownOnlyIfTheLeadHeroHasItAtThisLevel) {
  const char *markOnLeafSkill = "row0/known", *markOnStepSkill = "row1/known";
  addSkill(kLeafSkillOfHighestLevel);
  openHub(kHighLevel);
  open(Page::SkillExchange);
  saveGalleryPicture("skills_exchange.png");
  EXPECT_TRUE(find(markOnLeafSkill));
  EXPECT_FALSE(find(markOnStepSkill)) << "the lead hero only has the first level of this skill";
}

TEST_F(SkillsTest, OffersOmitTheSkillsOfOtherClasses) {
  const char *nameOfThirdOffer = "row2/m_Name", *thirdSkillForSwordsmen = "回风拂柳";
  openHub(kHighLevel);
  open(Page::SkillExchange);
  EXPECT_EQ(text(nameOfThirdOffer), thirdSkillForSwordsmen) << "the table has skills for another class before this one";
}

TEST_F(SkillsTest, PlayerConfirmsThePurchaseOfASkillIfHisOwnCopyHasTheHighestLevel) {
  const char* const buyLeafSkill = "row0/m_pBtnExchange";
  addSkill(kLeafSkillOfHighestLevel);
  openHub(kHighLevel);
  open(Page::SkillExchange);
  tap(buyLeafSkill);
  saveGalleryPicture("skills_exchange_grown.png");
  EXPECT_TRUE(hasSentNothing())
      << "the game must ask first, because the player can't improve his skill with a new copy";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

// After the purchase of a skill, the server sends the number of skill pieces that the player has left.
TEST_F(SkillsTest, BoughtSkillCostsSkillPieces) {
  constexpr uint32_t kPiecesLeft = 0;
  openHub(kHighLevel);
  open(Page::SkillExchange);
  receive(message::BuySkillOrBook, Body().u32(kSkillPiece).u64(pileUid(kSkillPiece)).u32(kPiecesLeft));
  EXPECT_FALSE(Data::g_player.GetItemById(kSkillPiece)) << "the empty pile must disappear";
  EXPECT_EQ(text(kOwnedSkillPieces), "X0");
}

TEST_F(SkillsTest, PlayerNeedsPointsToBuySkillBooks) {
  const char *booksForPoints = "m_pBtnExchange", *buyFirstBook = "row0/m_BtnExchange";
  openHub(kHighLevel);
  open(Page::Skills);
  tap(kDrawBooks);
  run(0.2f);
  saveGalleryPicture("books_draw.png");
  tap(booksForPoints);
  run(0.2f);
  saveGalleryPicture("books_exchange.png");
  tap(buyFirstBook);
  EXPECT_TRUE(wasTipShown(texts::tooFewPoints));
}

TEST_F(SkillsTest, EachFusedBookRaisesTheChanceOfABetterOne) {
  const char *fuseBooks = "m_pBtnFuse", *booksOfQuality1 = "m_BtnSelect0", *chance = "m_pSuccess";
  openHub(kHighLevel);
  open(Page::Skills);
  tap(kDrawBooks);
  run(0.2f);
  tap(fuseBooks);
  run(0.2f);
  tap(booksOfQuality1);
  EXPECT_THAT(text(chance), HasSubstr("60")) << "the player has three such books, and each adds 20 percent";
  saveGalleryPicture("books_fuse.png");
}

TEST_F(SkillsTest, PlayerConfirmsAFusionThatUsesUpABookForOneOfHisHeroes) {
  struct Case {
    int level;  // level that the fused books teach
    uint16_t neededBook;
    const char* reason;
  };
  openHub(kHighLevel);
  // Besides these books for the blade skill, the player has some for each level of the sword skill.
  give(kBladeBookLv2, 1);
  give(kBladeBookLv4, 1);
  openFusion();
  for (const Case& test :
       {Case{.level = 3, .neededBook = kSwordBookLv3, .reason = "the lead hero can learn the next level from it"},
        {.level = 2, .neededBook = kBladeBookLv2, .reason = "a partner's blade skill of level 1 needs this book next"},
        {.level = 4, .neededBook = kBladeBookLv4, .reason = "later, the same skill will need this book for level 4"}}) {
    fuseBooksThatTeachLevel(test.level);
    saveGalleryPicture(formatText("books_missed_%d.png", test.level));
    EXPECT_TRUE(hasSentNothing()) << "the game must ask first: " << test.reason;
    EXPECT_THAT(text(kQuestion), HasSubstr(lookOf({Thing::Item, test.neededBook}).name)) << test.reason;
    tap(kNoButton);
  }
}

TEST_F(SkillsTest, FusionNeedsNoConfirmationIfNobodyLosesANeededBook) {
  constexpr uint32_t kMaxBooksPerFusion = 5;
  openHub(kHighLevel);
  Data::g_player.GetItemById(kSwordBookLv3)->SetPileNum(kMaxBooksPerFusion + 1);
  openFusion();
  fuseBooksThatTeachLevel(2);
  EXPECT_TRUE(hasSentRequest()) << "the lead hero has learned the level that these books teach";
  allowNextTap();

  fuseBooksThatTeachLevel(3);
  EXPECT_TRUE(hasSentRequest()) << "the lead hero needs a book for this level, but one is left for him";
}

// --- Skills of partners ---

TEST_F(SkillsTest, PartnerGetsNewSkills) {
  constexpr uint8_t kSecondSlot = 1;
  openHub(kHighLevel);
  openPartnerSkills();
  receivePartnerSkills({{.slot = kSecondSlot, .id = kBladeSkillLv1}});
  EXPECT_EQ(partnerHero().getSkillId(kSecondSlot), kBladeSkillLv1);
  saveGalleryPicture("partner_skills.png");
}

TEST_F(SkillsTest, BookRaisesASkillOfAPartner) {
  constexpr uint8_t kSecondSlot = 1;
  const char* const raiseSecondSkill = "row1/m_pBtnSkillUp";
  Data::CSkill* bladeSkill = addSkill(kBladeSkillLv1);
  partnerHero().SetNewSkillInfo(kSecondSlot, bladeSkill);
  give(kBladeBookLv2, 1);
  openHub(kHighLevel);
  openPartnerSkills();
  tap(raiseSecondSkill);
  run(0.2f);
  tap(kYesButton);  // confirms the use of the book
  receive(message::RaisePartnerSkill, Body().u8(kSecondSlot).u16(kBladeSkillLv2));
  EXPECT_EQ(partnerHero().getSkillId(kSecondSlot), kBladeSkillLv2);
  EXPECT_EQ(partnerHero().GetSkill(kSecondSlot), bladeSkill) << "the skill itself must rise, and not be replaced";
  EXPECT_FALSE(Data::g_player.GetItemById(kBladeBookLv2)) << "the book is used up";
}

// For ingots, a partner gets random new skills in place of his present ones. All of them have level 1.
TEST_F(SkillsTest, PlayerIsWarnedIfAPartnerWouldLoseARaisedSkill) {
  constexpr uint16_t kStaffSkill = 130;
  constexpr int kPrice = 20;
  const char *nameOfBladeSkill = "开山刀", *nameOfStaffSkill = "棍扫一片";
  const auto askForNewSkillsAndDecline = [] {
    const char* const getNewSkills = "m_pBtnRefreshSkill";
    tap(getNewSkills);
    const std::string question = text(kQuestion);
    tap(kNoButton);
    return question;
  };
  openHub(kHighLevel);
  openPartnerSkills();
  receivePartnerSkills({{.slot = 0, .id = kBladeSkillLv1}, {.slot = 1, .id = kStaffSkill}});
  EXPECT_EQ(askForNewSkillsAndDecline(), gameText(texts::replaceForIngots, kPrice)) << "both skills only have level 1";

  receivePartnerSkills({{.slot = 0, .id = kBladeSkillLv2}});  // the staff skill stays in slot 1
  EXPECT_THAT(askForNewSkillsAndDecline(), HasSubstr(nameOfBladeSkill)) << "this skill has level 2 now";
  EXPECT_THAT(askForNewSkillsAndDecline(), testing::Not(HasSubstr(nameOfStaffSkill)));
}

}  // namespace
}  // namespace Halvorn
