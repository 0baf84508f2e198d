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

// Rows of the skill table. Each level of a skill has a row.
constexpr uint16_t kSword1 = 100, kSword2 = 101, kSword3 = 102, kSword4 = 150, kSword5 = 151;
constexpr uint16_t kBlade1 = 110, kBlade2 = 111, kBlade5 = 154;  // only partners learn the blade skill
constexpr uint16_t kLeaves = 103, kLeavesOfHighestLevel = 166, kLine = 104, kWillow = 105, kQi = 106, kCloudStep = 107,
                   kWaterCut = 113, kIronShirt = 115;

// Item ids. A book's name ends with the level that it teaches.
constexpr uint16_t kSkillPiece = 2;
constexpr uint16_t kSwordBook1 = 803, kSwordBook2 = 800, kSwordBook3 = 806, kSwordBook4 = 809, kSwordBook5 = 812;
constexpr uint16_t kBladeBook2 = 801, kBladeBook4 = 810;

// A player of level 50 with some skills. The lead hero uses the first three of them, and a partner the last one.
class SkillsTest : public HeroesTest {
 protected:
  static constexpr uint16_t kHighLevel = 50;

  // Unique ids of the skills.
  enum Skill : uint64_t { Sword = 100, Leaves, CloudStep, Willow, Line, WorseSword, WaterCut, Blade };

  void SetUp() override {
    HeroesTest::SetUp();
    Data::g_player.level = kHighLevel;
    addSkill(kSword2, Sword);
    addSkill(kLeaves, Leaves);
    addSkill(kCloudStep, CloudStep);
    addSkill(kWillow, Willow);
    addSkill(kLine, Line);
    addSkill(kSword1, WorseSword);
    addSkill(kWaterCut, WaterCut);
    addSkill(kBlade1, Blade);
    lead().SetNewSkillInfo(0, skill(Sword));
    lead().SetNewSkillInfo(1, skill(Leaves));
    lead().SetNewSkillInfo(2, skill(CloudStep));
    partnerHero().SetNewSkillInfo(0, skill(Blade));
    Data::g_player.silverExplorationsLeft = 30;
    Data::g_player.ingotExplorationsLeft = 20;
    give(kSkillPiece, 10);
    for (const uint16_t book : {kSwordBook1, kSwordBook2, kSwordBook3, kSwordBook4, kSwordBook5}) {
      give(book, 3);
    }
  }
  static Data::CSkill* addSkill(uint16_t id, uint64_t uid) {
    return Data::g_player.Put(Data::CSkill::CreateSkill(id, uid));
  }
  static Data::CSkill* skill(uint64_t uid) { return Data::g_player.GetSkill(uid); }
  static void removeSkill(uint64_t uid) { Data::g_player.DestoryAssignItem(uid, Data::EType::Skill); }

  // --- Pages and popups ---

  static void open(int page) {
    Game::OpenInterface(page);
    skipPendingReplies();
  }
  // Opens the popup in which the player chooses the skills that the lead hero uses.
  static void openSkillChoice() {
    openPopup<CSkillChangeListLayer>(GameNet::SkillSet::Normal);
    run(0.2f);
  }
  static constexpr const char* kSaveChoice = "m_BtnSave";
  static constexpr const char* kDrawBooks = "m_pBtnSkillUpdate";  // opens the popups for skill books

  // On one page, the player feeds skills to another one. The *fed skill* gains experience, and its *food* disappears.
  static void chooseFedSkill(uint64_t uid) { Data::g_skills.NowUpSkillUID = uid; }
  // Returns the unique ids of the food. Tests can change the list.
  static std::vector<uint64_t>& food() { return Data::g_skills.EatedSkillVector; }
  static void openFeeding(uint64_t fedSkill) {
    open(Page::SkillUpgrade);
    chooseFedSkill(fedSkill);
  }
  static constexpr const char *kPickFood = "m_BtnPush", *kFeed = "m_BtnLianHua", *kExperienceOfFood = "m_pLianHuaExp";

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
  static void exploreAndFindQi() {
    const char* const exploreForSilver = "m_SilverBtn";
    tap(exploreForSilver);
    receiveDrop(kSkillDrop, kQi, kFoundQi);
    receiveExploration({});
    skipPendingReplies();
  }
  static constexpr uint64_t kFoundQi = 71;
  static constexpr const char* kNameOfQi = "剑气纵横";
  static constexpr engine::Point kCloseRewards{240, 270};

  // A skill with which the server has replaced a skill of the first partner.
  struct PartnerSkill {
    uint8_t slot;
    uint32_t id;
    uint64_t uid;
  };
  static void receivePartnerSkills(const std::vector<PartnerSkill>& skills) {
    constexpr uint16_t kReplacementsToday = 1;
    Body reply = Body().u64(kPartner).u16(kReplacementsToday).u8(static_cast<uint8_t>(skills.size()));
    for (const PartnerSkill& skill : skills) {
      reply.u8(skill.slot).u32(skill.id).u64(skill.uid);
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
  receive(message::ArrangeSkills, Body().u64(kLead).u64(Leaves).u64(Sword).u64(CloudStep).u64(kEmptySlot));
  EXPECT_EQ(lead().GetSkill(0), skill(Leaves)) << "the second skill must now be the first one";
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
  skipPendingReplies();

  openSkillChoice();
  tap(kSaveChoice);
  EXPECT_TRUE(hasSentNothing()) << "the player has changed nothing";
}

TEST_F(SkillsTest, InformationAboutASkillShowsItsLevelAndExperience) {
  const char *level = "m_pSkillLevel", *experience = "m_pSkillExp", *iconOfSword = "row0/m_pSpriteSkillNode";
  openHub(kHighLevel);
  openThingInfo({Thing::Skill, kLine});
  run(0.1f);
  EXPECT_EQ(text(level), "LV:1") << "the popup must show the level, not the quality, which is 4";
  root()->ClosePopups();

  skill(Sword)->experience = 25;
  open(Page::Skills);
  tap(iconOfSword);
  run(0.1f);
  EXPECT_THAT(text(experience), testing::StartsWith("25/"));
}

TEST_F(SkillsTest, LeadHeroLearnsASkillFromABookOnlyOnce) {
  openHub(kHighLevel);

  // The lead hero has only the first level of the sword skill, and the book teaches the second one.
  removeSkill(Sword);
  removeSkill(WorseSword);
  addSkill(kSword1, Sword);

  const char* const useBook = "m_pBtnUse";
  openThingInfo(Thing::of(*Data::g_player.GetItemById(kSwordBook2)));
  run(0.1f);
  tap(useBook);
  EXPECT_TRUE(hasSentRequest());

  constexpr uint16_t kBooksLeft = 2;
  receiveDrop(kSkillDrop, kSword2, 70);
  receive(message::UseItem, Body().u64(pileUid(kSwordBook2)).u16(kBooksLeft).zeros(3));
  skipPendingReplies();
  tap(useBook);
  EXPECT_TRUE(hasSentNothing()) << "another book would be wasted, because he has learned the second level";
  EXPECT_TRUE(wasTipShown(texts::skillIsKnown));
}

// --- Feeding skills to another one ---

// After a breakthrough, the lead hero has another hero id. Skills that a partner uses don't count as learned.
TEST_F(SkillsTest, SkillsOfTheLeadHeroCountAsLearnedInEachOfHisForms) {
  constexpr uint16_t kLeadHeroOfNextQuality = 9;
  struct Case {
    uint16_t heroId;
    bool isLead;
  };
  for (const auto& [heroId, isLead] : {Case{kLeadId, true}, {kLeadHeroOfNextQuality, true}, {kBeggar, false}}) {
    Data::CHero& owner = *Data::g_player.Put(Data::CHero::CreateDropHero(heroId, 900u + heroId, kPlayerLevel));
    owner.SetNewSkillInfo(0, skill(WaterCut));
    const bool isLearned = findBestCopy(*skill(WaterCut)->GetBase()) != nullptr;
    EXPECT_EQ(isLearned, isLead) << "the skill belongs to " << owner.GetItemName();
  }
}

TEST_F(SkillsTest, PlayerMustChooseTheFedSkillFirst) {
  openHub(kHighLevel);
  open(Page::SkillUpgrade);
  tap(kFeed);
  EXPECT_TRUE(wasTipShown(texts::noFedSkill));
}

TEST_F(SkillsTest, SkillRisesWhenOthersAreFedToIt) {
  constexpr uint64_t kRaisedSword = 500;
  const char* const levelOfFedSkill = "m_MainLevel";
  openHub(kHighLevel);
  openFeeding(Sword);
  tap(kPickFood);
  EXPECT_THAT(food(), ElementsAre(WorseSword, WaterCut))
      << "the game must pick the weakest skills first, and leave out the lead hero's best copies";
  EXPECT_EQ(text(kExperienceOfFood), "100") << "the two skills give 20 and 80 points";
  saveGalleryPicture("skills_upgrade.png");

  tap(kFeed);
  receiveRaisedSkill({.newId = kSword3, .newUid = kRaisedSword, .formerUid = Sword, .firstSkillOfLead = kRaisedSword});
  EXPECT_FALSE(skill(Sword) || skill(WorseSword) || skill(WaterCut)) << "the former skill and its food must be gone";
  ASSERT_TRUE(lead().GetSkill(0));
  EXPECT_EQ(lead().GetSkill(0)->uid, kRaisedSword) << "the lead hero must use the raised skill";
  EXPECT_EQ(text(kExperienceOfFood), "0") << "no food is picked now";
  EXPECT_EQ(text(levelOfFedSkill), "LV3");
}

TEST_F(SkillsTest, PartnerUsesHisRaisedSkillInBattlesAndDuels) {
  constexpr uint64_t kFormerSword = 700, kRaisedSword = 701;
  Data::CSkill* sword = addSkill(kSword2, kFormerSword);
  partnerHero().SetNewSkillInfo(0, sword);
  partnerHero().SetNewPVPSkillInfo(0, sword);
  receiveRaisedSkill({.newId = kSword3, .newUid = kRaisedSword, .formerUid = kFormerSword});
  EXPECT_EQ(partnerHero().getSkillId(0), kSword3) << "in battles, the partner must use the raised skill";
  EXPECT_EQ(partnerHero().getPVPSkillId(0), kSword3) << "in duels, the partner must use it, too";
}

TEST_F(SkillsTest, GamePicksJustEnoughFoodAndAsksBeforeItWastesExperience) {
  constexpr uint64_t kFedSkill = 800;
  constexpr uint32_t kHighestLevel = 300, kMissing = 95;  // experience
  openHub(kHighLevel);
  addSkill(kWaterCut, kFedSkill)->experience = kHighestLevel - kMissing;
  for (uint64_t uid = kFedSkill + 1; uid <= kFedSkill + 3; ++uid) {
    addSkill(kIronShirt, uid);
  }
  openFeeding(kFedSkill);
  tap(kPickFood);
  EXPECT_EQ(text(kExperienceOfFood), "100") << "two skills give 20 and 80 points, and a third one would be wasted";

  tap(kFeed);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because 5 of the 100 points would be lost";
  EXPECT_EQ(text(kQuestion), GameString(texts::wastesExperience));
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(SkillsTest, PlayerConfirmsTheLossOfSkillsThatTheLeadHeroHasLearned) {
  openHub(kHighLevel);

  // These fields make the page open with the sword as the fed skill.
  Data::g_skills.SkillEnterLabel = 1;
  Data::g_skills.qwSkillGradeID = Sword;
  open(Page::SkillUpgrade);

  lead().SetNewSkillInfo(1, nullptr);  // the lead hero no longer uses the leaves
  tap(kPickFood);
  EXPECT_THAT(food(), ElementsAre(WorseSword, WaterCut))
      << "the game must not pick the leaves by itself, because the lead hero may use them again";

  food() = {Leaves};  // the player picks them by hand
  tap(kFeed);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because the lead hero has learned this skill";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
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
    const char* shownSkill;
    uint64_t requestedCopy;      // copy that the lead hero shall use, or kNoRequest
    std::vector<uint64_t> food;  // copies picked for another skill
  };
  Server server;
  connectTo(server);
  for (const Case& test :
       {Case{"a worse copy was found later", {kSword4, kSword3}, false, "秋水剑 Lv.4", kFirstCopy, {kSecondCopy}},
        Case{"he uses the better copy", {kSword5, kSword3}, true, "秋水剑 Lv.5", kNoRequest, {kSecondCopy}},
        Case{"a book has taught a better copy", {kSword1, kSword5}, true, "秋水剑 Lv.5", kSecondCopy, nothing}}) {
    for (const uint16_t playerLevel : {49, 50}) {  // the player's level makes no difference
      SCOPED_TRACE(formatText("%s, player level %d", test.name, playerLevel));
      openHub(playerLevel);
      for (uint64_t uid = Sword; uid <= Blade; ++uid) {
        removeSkill(uid);
      }
      for (size_t i = 0; i < test.copies.size(); ++i) {
        addSkill(test.copies[i], kFirstCopy + i);
      }
      if (test.isFirstUsed) lead().SetNewSkillInfo(0, skill(kFirstCopy));
      openSkillChoice();
      EXPECT_EQ(text("row0/m_Name"), test.shownSkill);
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
      skipPendingReplies();

      addSkill(kBlade5, kFedSkill);
      openFeeding(kFedSkill);
      tap(kPickFood);
      EXPECT_EQ(food(), test.food);
    }
  }
}

// --- Exploration ---

TEST_F(SkillsTest, PopupShowsAValuableSkillBeforeTheTipAboutIt) {
  constexpr uint16_t kWine = 500;
  const std::string tipAboutSkill = gameText(texts::found, kNameOfQi);
  openHub(kHighLevel);
  open(Page::SkillExploration);
  saveGalleryPicture("skills_caves.png");
  receiveDrop(kItemDrop, kWine, 70);  // from an idle battle
  exploreAndFindQi();
  EXPECT_FALSE(wasTipShown(tipAboutSkill)) << "the popup with the skill must come first";
  EXPECT_EQ(Data::g_player.explorationDrops.size(), 1u) << "only the skill is a reward, not the item from the battle";
  saveGalleryPicture("skills_found.png");
  tap(kCloseRewards);
  run(0.2f);
  EXPECT_TRUE(wasTipShown(tipAboutSkill));
}

TEST_F(SkillsTest, TimeUntilTheNextExplorationPasses) {
  constexpr int kCooldown = 1801;  // seconds
  int32_t& cooldown = Data::g_skills.iTSCDTime;
  engine::setClock(1000);
  openHub(kHighLevel);
  receiveExploration({.cooldown = kCooldown});
  EXPECT_EQ(cooldown, kCooldown);
  sleep(1);
  EXPECT_EQ(cooldown, kCooldown - 1);
}

TEST_F(SkillsTest, LogListsAllRewardsOfExplorations) {
  constexpr engine::Point kOpenLog{416, 288};
  const char *pageNumber = "m_pageLabel", *nextPage = "m_BtnNext", *rewards = "list";
  openHub(kHighLevel);
  open(Page::SkillExploration);
  exploreAndFindQi();
  tap(kCloseRewards);
  run(0.2f);
  removeSkill(kFoundQi);  // as if the player had fed it

  // Further rewards, so that the log has a second page. The newest reward comes first.
  for (uint16_t count = 0; count < 12; ++count) {
    Data::g_player.explorationDrops.push_back(
        {.id = kSkillPiece, .count = count, .kind = kItemDrop, .uid = pileUid(kSkillPiece)});
  }
  tap(kOpenLog);
  run(0.2f);
  EXPECT_EQ(text(pageNumber), "1/2") << "13 rewards need two pages";
  saveGalleryPicture("skills_log.png");
  tap(nextPage);
  EXPECT_THAT(text(rewards), HasSubstr(kNameOfQi)) << "the log must keep a reward that the player no longer owns";
}

// The reply to an exploration says whether the next one will find more than usual. The game stores this in a file.
TEST_F(SkillsTest, BetterExplorationBelongsToOneRole) {
  constexpr uint32_t kRole = 7, kOtherRole = 8;
  Data::g_player.roleId = kRole;
  receiveExploration({.isNextBetter = true});
  Data::ReInitializeData();  // happens before each login
  EXPECT_TRUE(Data::isNextExplorationBetter()) << "the game must have stored it";
  EXPECT_TRUE(std::filesystem::exists(folder_.path / "omens.txt")) << "the game must remember it after a restart";

  Data::g_player.roleId = kOtherRole;
  EXPECT_FALSE(Data::isNextExplorationBetter()) << "another role of the player has made no exploration";
  Data::g_player.roleId = kRole;
  ++GameNet::g_SelectedServerId;
  EXPECT_FALSE(Data::isNextExplorationBetter()) << "on another server, the same id belongs to another role";
  --GameNet::g_SelectedServerId;

  receiveExploration({.isNextBetter = false});
  EXPECT_FALSE(Data::isNextExplorationBetter());
}

TEST_F(SkillsTest, LastFiftyExplorationsOfADayHaveAnotherPrice) {
  const auto priceWithExplorationsLeft = [](uint16_t left) {
    Data::g_player.ingotExplorationsLeft = left;
    root()->updateScreens();
    return text("m_SpendGold");
  };
  openHub(kHighLevel);
  open(Page::SkillExploration);
  EXPECT_NE(priceWithExplorationsLeft(51), priceWithExplorationsLeft(50));
  EXPECT_EQ(priceWithExplorationsLeft(501), "Error!") << "the table has prices for only 500 explorations";
}

// --- Buying skills, and skill books ---

TEST_F(SkillsTest, PlayerBuysSkillsForSkillPieces) {
  const char *leavesAreKnown = "row0/known", *cloudStepIsKnown = "row1/known", *nameOfThirdSkill = "row2/m_Name";
  const char *buyLeaves = "row0/m_pBtnExchange", *ownedPieces = "m_PileSumNim";
  openHub(kHighLevel);
  addSkill(kLeavesOfHighestLevel, 900);
  open(Page::SkillExchange);
  saveGalleryPicture("skills_exchange.png");
  EXPECT_TRUE(find(leavesAreKnown));
  EXPECT_FALSE(find(cloudStepIsKnown)) << "the player has only the first level of this skill";
  EXPECT_EQ(text(nameOfThirdSkill), "回风拂柳") << "the list must omit the skills of other classes";

  tap(buyLeaves);
  saveGalleryPicture("skills_exchange_grown.png");
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because the player's own copy can't get better";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());

  constexpr uint32_t kPiecesLeft = 0;
  receive(message::BuySkillOrBook, Body().u32(kSkillPiece).u64(pileUid(kSkillPiece)).u32(kPiecesLeft));
  EXPECT_FALSE(Data::g_player.GetItemById(kSkillPiece));
  EXPECT_EQ(text(ownedPieces), "X0");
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

// The player has three sword books of each level. The sword book and the blade book of level 2 have quality 2, and so
// on.
TEST_F(SkillsTest, PlayerConfirmsTheFusionOfBooksThatAHeroNeeds) {
  const auto fuseBooksOfQuality = [](int quality) {
    forgetRequest();
    tap(formatText("m_BtnSelect%d", quality - 1));
    tap("m_BtnSureFuse");
  };
  const auto expectQuestionAbout = [](uint16_t book, const char* reason) {
    EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because " << reason;
    EXPECT_THAT(text(kQuestion), HasSubstr(lookOf({Thing::Item, book}).name));
    tap(kNoButton);
  };
  openHub(kHighLevel);
  openPopup<CSkillFusionLayer>();
  run(0.2f);
  fuseBooksOfQuality(2);
  EXPECT_TRUE(hasSentRequest()) << "the lead hero has learned the level that this book teaches, so nobody needs it";

  fuseBooksOfQuality(3);
  saveGalleryPicture("books_missed.png");
  expectQuestionAbout(kSwordBook3, "the lead hero can learn the next level from this book");

  Data::g_player.GetItemById(kSwordBook3)->SetPileNum(6);
  fuseBooksOfQuality(3);
  EXPECT_TRUE(hasSentRequest()) << "a fusion uses five books, so one of six is left for the lead hero";

  give(kBladeBook2, 1);
  fuseBooksOfQuality(2);
  expectQuestionAbout(kBladeBook2, "the book can raise the blade skill of the first partner");

  give(kBladeBook4, 1);
  fuseBooksOfQuality(4);
  expectQuestionAbout(kBladeBook4, "the book can raise the same skill later");
}

// --- Skills of partners ---

TEST_F(SkillsTest, PartnerGetsNewSkillsAndABookRaisesThem) {
  constexpr uint8_t kSlot = 1;
  constexpr uint64_t kNewBlade = 600;
  const char* const raiseNewSkill = "row1/m_pBtnSkillUp";
  openHub(kHighLevel);
  openPopup<CSkillMercenaryListLayer>(kPartner);
  run(0.2f);
  saveGalleryPicture("partner_skills.png");
  receivePartnerSkills({{.slot = kSlot, .id = kBlade1, .uid = kNewBlade}});
  ASSERT_TRUE(partnerHero().GetSkill(kSlot));

  give(kBladeBook2, 1);
  tap(raiseNewSkill);
  run(0.2f);
  tap(kYesButton);
  receive(message::RaisePartnerSkill, Body().u8(kSlot).u16(kBlade2));
  EXPECT_EQ(partnerHero().getSkillId(kSlot), kBlade2);
  EXPECT_EQ(partnerHero().GetSkill(kSlot)->uid, kNewBlade) << "a raised skill keeps its unique id";
  EXPECT_FALSE(Data::g_player.GetItemById(kBladeBook2)) << "the book is used up";
}

TEST_F(SkillsTest, QuestionBeforeAReplacementNamesTheRaisedSkills) {
  constexpr uint16_t kStaff = 130, kKnives = 140;
  constexpr int kPrice = 20;
  openHub(kHighLevel);
  openPopup<CSkillMercenaryListLayer>(kPartner);
  receivePartnerSkills({{.slot = 0, .id = kBlade1, .uid = 600},
                        {.slot = 1, .id = kStaff, .uid = 601},
                        {.slot = 2, .id = kKnives, .uid = 602}});
  const auto questionBeforeReplacement = [] {
    const char* const replaceSkills = "m_pBtnRefreshSkill";
    tap(replaceSkills);
    const std::string question = text(kQuestion);
    tap(kNoButton);
    return question;
  };
  EXPECT_EQ(questionBeforeReplacement(), gameText(texts::replaceForIngots, kPrice)) << "all skills have level 1";

  receivePartnerSkills({{.slot = 0, .id = kBlade2, .uid = 603}});
  const std::string nameOfBlade = "开山刀", separatorOfNames = "、";
  EXPECT_THAT(questionBeforeReplacement(),
              testing::AllOf(HasSubstr(nameOfBlade), testing::Not(HasSubstr(separatorOfNames))))
      << "the question must name only the raised skill";
}

}  // namespace
}  // namespace Halvorn
