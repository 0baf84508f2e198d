#include "Classes/Core/LocalFiles.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/MercenaryPeiyangLayer.h"
#include "Classes/UI/Heroes/Partners.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

using peer::Body;
using testing::HasSubstr;
using testing::StartsWith;

namespace texts {
constexpr uint32_t chooseHero = 146, neededLevel = 224;
constexpr uint32_t tooFewTrainingsToday = 60, tooFewIngotsForAttributes = 78, notApplied = 1313;
constexpr uint32_t tooFewLeft = 170, tooFewIngots = 172, tooLittlePotential = 175;
constexpr uint32_t tooFewItemsForSpirit = 169, highestSpiritReached = 173;
constexpr uint32_t tooFewItemsToEvolve = 176, neededVipLevelToPay = 267, neededVipLevel = 1316;
constexpr uint32_t breakthroughFailed = 403, allLocked = 1186, allAtLimit = 2213;
}  // namespace texts

using TrainingPage = CHeroPYBaseLayer;

// Item ids.
constexpr uint16_t kSpiritEssence = 508, kEvolutionToken = 509, kTrainingPill = 1500, kBreakthroughStone = 6001;

// A player who trains his heroes on the training page, and in the popup for a partner's training. The test plays the
// server.
class Training : public HeroesTest {
 protected:
  // Tabs of the training page.
  enum Tab { Aptitude, Spirit, Evolution, Breakthrough };
  static constexpr const char *kTrainAptitude = "mBtn2", *kFeedSpirit = "mBtnPY", *kBreakThrough = "btnTupo";
  static constexpr const char* kOwnedDuplicates = "mHeroCountHave";  // "owned/needed"

  // Modes of attribute training, and the buttons that train in the chosen mode.
  static constexpr const char *kSilverMode = "m_pBtnSliverOpt", *kMasterMode = "m_pBtnGoldOpt";
  static constexpr const char *kTrainOnce = "m_pBtnOnePY", *kTrainTenTimes = "m_pBtnTenPY";

  // Tab for special training, and its parts.
  static constexpr const char* kSpecialTrainingTab = "m_pBtnSpecialPY";
  static constexpr const char* kTrainSpecially = "m_pBtnPY";
  static constexpr const char *kAcceptOffer = "m_pBtnSave", *kDeclineOffer = "m_pBtnCancle";
  static constexpr const char* kPriceOfLocks = "m_pIngots";
  // Returns the button that locks one of the five values. `index` is from 0 to 4.
  static std::string lockOfValue(int index) { return formatText("row%d/m_pBtnSelect", index); }

  void SetUp() override {
    HeroesTest::SetUp();
    Data::g_declinedOffers.clear();  // former tests may have declined some
    openHub(kPlayerLevel);
    connectTo(server_);
  }

  // Opens a tab of the training page. "Back" on this page leads to the list of heroes.
  static void open(int tab, uint64_t heroUid = kPartner) {
    forgetRequest();
    Game::OpenInterface(Page::HeroList);
    openPage<TrainingPage>(heroUid, tab);
    run(0.1f);
  }
  // Opens the popup for a partner's training. Its first tab is for attribute training.
  static void openAttributeTraining(uint64_t heroUid = kPartner) {
    openPopup<CMercenaryPeiyangLayer>(heroUid);
    run(0.4f);
  }
  static void openSpecialTraining() {
    openAttributeTraining();
    tap(kSpecialTrainingTab);
  }

  // Prices of aptitude training, as players see them.
  static constexpr const char *kFree = "免费", *kTooFewLeft = "今日次数不足";
  static std::string ingots(int price) { return formatText("需%d元宝", price); }

  // --- Requests and replies ---

  // Returns the next request that doesn't belong to the login, or "" if none arrives in time.
  std::string receivedRequest(int milliseconds = 5000) {
    const auto belongsToLogin = [](const std::string& request) {
      return request.starts_with("1/") || request.starts_with("2/");  // main ids of the login and of the role
    };
    run(0.1f);
    std::string request;
    do {
      request = server_.request(milliseconds);
    } while (belongsToLogin(request));
    return request;
  }
  // Returns whether the server gets no request within a moment.
  bool serverGetsNothing() { return receivedRequest(100).empty(); }

  // Passes a reply to the game, and runs until its handling has ended.
  static void reply(peer::MessageId id, const Body& body) {
    receive(id, body);
    EXPECT_TRUE(runUntil([] { return Data::g_Loading != Data::WaitPhase::ReplyHandled; }));
  }
  // Simulates the reply to an aptitude training, if one was requested.
  static void replyToTraining() {
    if (Data::isWaiting()) receive(message::TrainHero, Body().zeros(3));
  }
  // Returns the body of the reply after the first partner's spirit was fed.
  static Body fedSpirit(int itemsLeft, uint8_t newLevel) {
    constexpr uint32_t kGainedExperience = 3;
    const auto pileSize = static_cast<uint16_t>(itemsLeft);
    return Body().u64(kPartner).u64(pileUid(kSpiritEssence)).u16(pileSize).u8(newLevel).u32(kGainedExperience);
  }
  // Returns the body of the message that offers five new values after a special training.
  static Body offeredValues(uint64_t heroUid) {
    return Body().u64(heroUid).u8(kFirstOfferedValue).u8(10).u8(5).u8(30).u8(90);
  }
  static constexpr uint8_t kFirstOfferedValue = 50;  // players see 0.50
  static void receiveOfferedValues(uint64_t heroUid) { reply(message::TrainSpecially, offeredValues(heroUid)); }

  // Returns a point on the button, just inside its right edge.
  static engine::Point rightEdgeOf(const char* button) {
    const engine::Node* node = find(button);
    return node->toWorldSpace({node->size().width - 5, 10});
  }
  // Taps a button that sends a request, and simulates a late reply. Returns 0.2 seconds later.
  static void tapAndReplyLate(engine::Point button, peer::MessageId id, const Body& body = {}) {
    run(1);
    tapImpatiently(button);
    EXPECT_TRUE(hasSentRequest()) << "the tap must send a request";
    run(0.8f);
    receive(id, body);
    run(0.2f);
  }
  static void setMallStock(uint16_t itemId, uint16_t stock) {
    Data::g_player.SetSJMBParam({{.goodsId = 1, .id = itemId, .stock = stock}});
  }

  // --- Attribute training in the silver mode ---

  static constexpr uint8_t kNumberOfSilverMode = 1;

  // Returns the request for one training that must raise the strength of the first partner.
  static std::string trainingForStrength() {
    constexpr uint8_t kTimes = 1;
    constexpr uint16_t kStrengthMustRise = 1 << 1;  // mask of wishes
    const Body training = Body().u64(kPartner).u8(kNumberOfSilverMode).u8(kTimes).zeros(1).u16(kStrengthMustRise);
    return requestText(message::TrainHero, training);
  }
  struct TrainingResult {
    int16_t strengthChange;
    bool isApplied;
  };
  static void receiveTrainingResults(const std::vector<TrainingResult>& results) {
    constexpr int16_t kAgilityChange = 1, kIntelligenceChange = 0, kStaminaChange = -1;
    constexpr uint8_t kWerePillsUsed = 0;
    Body body = Body().u8(kNumberOfSilverMode).u8(static_cast<uint8_t>(results.size()));
    for (const auto& [strengthChange, isApplied] : results) {
      body.zeros(8).i16(strengthChange).i16(kAgilityChange).i16(kIntelligenceChange).i16(kStaminaChange).u8(isApplied);
    }
    reply(message::TrainHero, body.u8(kWerePillsUsed));
  }

  // Simulates the reply to a training in the master mode that has used up the player's pills. It contains no results.
  static void receiveTrainingThatUsedAllPills() {
    constexpr uint8_t kNumberOfMasterMode = 3, kNoResults = 0, kWerePillsUsed = 1;
    constexpr uint32_t kPillsLeft = 0;
    reply(message::TrainHero, Body()
                                  .u8(kNumberOfMasterMode)
                                  .u8(kNoResults)
                                  .u8(kWerePillsUsed)
                                  .u64(pileUid(kTrainingPill))
                                  .zeros(1)
                                  .u32(kPillsLeft));
  }

  // --- Breakthroughs of the first partner, which consume two duplicates of him ---

  static Data::CHero& addDuplicate(uint64_t uid) {
    return *Data::g_player.Put(Data::CHero::CreateDropHero(kBeggar, uid));
  }
  static std::string breakthroughRequest(uint64_t firstDuplicate, uint64_t secondDuplicate) {
    constexpr uint16_t kStones = 10;
    constexpr uint8_t kDuplicates = 2;
    const Body price = Body().u16(kStones).u8(kDuplicates).u64(firstDuplicate).u64(secondDuplicate);
    return requestText(message::BreakThrough, Body().u64(kPartner).zeros(8).raw(price.bytes()));
  }
  // Requests a breakthrough for which the player has everything that it needs.
  static constexpr uint64_t kFirstDuplicate = 101, kSecondDuplicate = 102;
  void requestBreakthrough() {
    give(kBreakthroughStone, 10);
    addDuplicate(kFirstDuplicate);
    addDuplicate(kSecondDuplicate);
    open(Breakthrough);
    tap(kBreakThrough);
    EXPECT_EQ(receivedRequest(), breakthroughRequest(kFirstDuplicate, kSecondDuplicate));
  }
  // Simulates the reply that the breakthrough has succeeded. A hero of the next quality replaces the partner.
  static void receiveBreakthrough(uint64_t newHeroUid) {
    constexpr uint16_t kSucceeded = 0, kStonesLeft = 0;
    constexpr uint64_t kNewSkill = 201;
    const Body newHero = Body().u64(newHeroUid).zeros(2).u64(kNewSkill);
    reply(message::BreakThrough, Body().u16(kSucceeded).zeros(16).u16(kStonesLeft).raw(newHero.bytes()));
  }
  // Simulates the reply that the breakthrough has failed. The player loses only one of the two duplicates.
  static void receiveFailureThatConsumes(uint64_t lostDuplicate) {
    constexpr uint16_t kFailed = 1, kStonesLeft = 10;
    constexpr uint8_t kLostDuplicates = 1;
    const Body loss = Body().u16(kStonesLeft).u8(kLostDuplicates).u64(lostDuplicate);
    reply(message::BreakThrough, Body().u16(kFailed).zeros(16).raw(loss.bytes()));
  }

  Server server_;
};

// --- Aptitude training ---

// Each day, the first trainings are free. Some more cost two ingots each.
TEST_F(Training, AptitudeTrainingShowsThePriceOfOneAndOfTen) {
  const char *priceOfOne = "mTTFPY1", *priceOfTen = "mTTFPY10";
  struct Case {
    const char* name;
    uint16_t freeLeft, forIngotsLeft;  // trainings left today
    std::string one, ten;              // expected prices
  };
  const Case cases[] = {
      {.name = "only seven are left", .freeLeft = 3, .forIngotsLeft = 4, .one = kFree, .ten = kTooFewLeft},
      {.name = "none is left", .freeLeft = 0, .forIngotsLeft = 0, .one = kTooFewLeft, .ten = kTooFewLeft},
      {.name = "none is free", .freeLeft = 0, .forIngotsLeft = 10, .one = ingots(2), .ten = ingots(10 * 2)},
      {.name = "four are free", .freeLeft = 4, .forIngotsLeft = 10, .one = kFree, .ten = ingots(6 * 2)},
      {.name = "999 are left, more than any day has, so the game has no price and must show 0",
       .freeLeft = 0,
       .forIngotsLeft = 999,
       .one = ingots(0),
       .ten = ingots(0)}};
  for (const Case& test : cases) {
    SCOPED_TRACE(test.name);
    Data::g_player.freeAptitudeTrainingsLeft = test.freeLeft;
    Data::g_player.ingotAptitudeTrainingsLeft = test.forIngotsLeft;
    open(Aptitude);
    EXPECT_EQ(text(priceOfOne), test.one);
    EXPECT_THAT(text(priceOfTen), HasSubstr(test.ten));
  }
}

// Besides the ingots, each training costs 5 potential.
TEST_F(Training, AptitudeTrainingIsRequestedOnlyIfThePlayerCanPay) {
  const char* const chooseTen = "mBtnYuanBao";
  struct Case {
    const char* name;
    uint16_t freeLeft = 0, forIngotsLeft = 0;  // trainings left today
    int times = 1;                             // 1 or 10 trainings at once
    uint16_t potential = 100;
    uint32_t ingots = 1000;
    uint32_t refusal = 0;  // text id of the tip, or 0 if the game sends the request
  };
  using namespace texts;
  const Case cases[] = {
      {.name = "one is free", .freeLeft = 3, .forIngotsLeft = 4},
      {.name = "ten, but only seven are left", .freeLeft = 3, .forIngotsLeft = 4, .times = 10, .refusal = tooFewLeft},
      {.name = "one, but none is left", .refusal = tooFewLeft},
      {.name = "one needs 5 potential", .forIngotsLeft = 10, .potential = 4, .refusal = tooLittlePotential},
      {.name = "ten need 50 potential",
       .forIngotsLeft = 10,
       .times = 10,
       .potential = 49,
       .refusal = tooLittlePotential},
      {.name = "50 potential are enough for ten", .forIngotsLeft = 10, .times = 10, .potential = 50},
      {.name = "ten, of which six cost 12 ingots",
       .freeLeft = 4,
       .forIngotsLeft = 10,
       .times = 10,
       .ingots = 11,
       .refusal = tooFewIngots},
      {.name = "12 ingots are enough for six", .freeLeft = 4, .forIngotsLeft = 10, .times = 10, .ingots = 12},
      {.name = "more are left than the table has prices for", .forIngotsLeft = 999, .ingots = 0},
  };
  for (const Case& test : cases) {
    SCOPED_TRACE(test.name);
    Data::g_player.freeAptitudeTrainingsLeft = test.freeLeft;
    Data::g_player.ingotAptitudeTrainingsLeft = test.forIngotsLeft;
    Data::g_player.ingots = test.ingots;
    partnerHero().potential = test.potential;
    open(Aptitude);
    const bool isTenTimes = test.times == 10;
    if (isTenTimes) tap(chooseTen);
    forgetTips();
    tap(kTrainAptitude);
    if (test.refusal) {
      EXPECT_TRUE(wasTipShown(test.refusal));
      EXPECT_TRUE(serverGetsNothing());
      continue;
    }

    constexpr uint8_t kOnce = 1, kTenTimes = 2;
    constexpr uint32_t kAptitudeTraining = 0;  // isn't 0 in requests for attribute training
    const Body training = Body().u64(kPartner).u8(isTenTimes ? kTenTimes : kOnce).u32(kAptitudeTraining);
    EXPECT_EQ(receivedRequest(), requestText(message::TrainHero, training));
    reply(message::TrainHero, Body().zeros(3));
    const int trainingsLeft = Data::g_player.freeAptitudeTrainingsLeft + Data::g_player.ingotAptitudeTrainingsLeft;
    EXPECT_EQ(trainingsLeft, test.freeLeft + test.forIngotsLeft - test.times);
  }
}

TEST_F(Training, QuickTapsUseOnlyFreeAptitudeTrainings) {
  Data::g_player.freeAptitudeTrainingsLeft = 2;
  Data::g_player.ingotAptitudeTrainingsLeft = 10;
  Data::g_player.ingots = 1000;
  partnerHero().potential = 100;  // enough for all trainings
  open(Aptitude);
  run(0.4f);

  const engine::Point trainButton = pointOn(kTrainAptitude);
  for (int taps = 0; taps < 10; ++taps) {
    tapImpatiently(trainButton);
    run(0.1f);
    replyToTraining();
    run(0.1f);
  }
  EXPECT_EQ(Data::g_player.freeAptitudeTrainingsLeft, 0) << "both free trainings must be used";
  EXPECT_EQ(Data::g_player.ingotAptitudeTrainingsLeft, 10)
      << "the game must ignore the further taps, because the player hasn't seen yet that the next training has a price";
}

// --- Feeding the spirit ---

TEST_F(Training, SpiritIsFedRepeatedlyUntilItReachesItsHighestLevel) {
  constexpr uint8_t kFormerLevel = 1, kHighestLevel = 2;  // spirit levels of a partner who hasn't evolved
  constexpr uint16_t kItemsPerFeeding = 4, kItems = 10 * kItemsPerFeeding;
  const char *checkBoxForTenFeedings = "mBtnTenTimes", *experience = "mTTFExpVal";
  const Body food = Body().u64(kPartner).u64(pileUid(kSpiritEssence)).u16(kItemsPerFeeding);
  give(kSpiritEssence, kItems);
  Data::CHero& hero = partnerHero();
  hero.spiritLevel = kFormerLevel;
  open(Spirit);
  tap(checkBoxForTenFeedings);
  tap(kFeedSpirit);
  EXPECT_EQ(receivedRequest(), requestText(message::FeedSpirit, food));

  // The first feeding only adds experience. A refresh must not end the series.
  root()->updateScreens();
  reply(message::FeedSpirit, fedSpirit(kItems - kItemsPerFeeding, kFormerLevel));
  EXPECT_EQ(receivedRequest(), requestText(message::FeedSpirit, food)) << "the series must continue";
  reply(message::FeedSpirit, fedSpirit(kItems - 2 * kItemsPerFeeding, kHighestLevel));
  EXPECT_TRUE(wasTipShown(texts::highestSpiritReached));
  EXPECT_TRUE(serverGetsNothing()) << "eight feedings are left, but they would be useless";
  EXPECT_EQ(hero.spiritLevel, kHighestLevel);
  EXPECT_EQ(text(experience), "MAX");
}

TEST_F(Training, MallIsOfferedForMissingSpiritEssencesUnlessTheyAreSoldOutThere) {
  const char* const goToMall = kYesButton;
  give(kSpiritEssence, 3);
  partnerHero().spiritLevel = 1;  // at this level, a feeding takes four essences
  open(Spirit);
  tap(kFeedSpirit);
  EXPECT_TRUE(wasTipShown(texts::tooFewItemsForSpirit));
  EXPECT_TRUE(find(goToMall)) << "the server hasn't sent the mall's offers yet, so the mall may have essences";
  tap(kNoButton);

  setMallStock(kSpiritEssence, 0);
  tap(kFeedSpirit);
  EXPECT_FALSE(find(goToMall)) << "the essences are sold out";
}

// --- Evolution and breakthrough ---

TEST_F(Training, PlayerCanPayIngotsForMissingEvolutionItems) {
  struct State {
    uint8_t evolutions;
    uint16_t essences, tokens;
  };
  // Returns the body of the request, which has the state before the evolution. The body of the reply has the same form,
  // with the new state.
  const auto evolution = [](const State& state) {
    constexpr uint8_t kPiles = 2;
    Body body = Body().u8(kPiles).u64(kPartner).u8(state.evolutions);
    return body.u64(pileUid(kSpiritEssence)).u16(state.essences).u64(pileUid(kEvolutionToken)).u16(state.tokens);
  };
  constexpr int kVipLevelToPay = 5;
  const char *payIngots = "mPBtnYuanBao", *ownedAndNeededEssences = "mCell2";
  const engine::Point evolve = kBottomButton;
  give(kSpiritEssence, 1);
  give(kEvolutionToken, 5);
  Data::CHero& hero = partnerHero();
  const int formerPotential = hero.potential;
  open(Evolution);
  EXPECT_EQ(text(ownedAndNeededEssences), "1/2");
  tap(evolve);
  EXPECT_TRUE(wasTipShown(texts::tooFewItemsToEvolve))
      << "an essence is missing, and the player hasn't chosen to pay ingots for it";

  tap(payIngots);
  Data::g_player.ingots = 0;
  tap(evolve);
  EXPECT_TRUE(wasTipShown(gameText(texts::neededVipLevelToPay, kVipLevelToPay)))
      << "this tip must come before one about ingots, so that the player doesn't buy them in vain";
  EXPECT_TRUE(serverGetsNothing()) << "the player could pay neither with items nor with ingots";

  Data::g_player.ingots = 1000;
  Data::g_player.vipLevel = kVipLevelToPay;
  tap(evolve);
  EXPECT_EQ(receivedRequest(), requestText(message::Evolve, evolution({.evolutions = 0, .essences = 1, .tokens = 5})))
      << "the player can pay ingots for the missing essence now";
  reply(message::Evolve, evolution({.evolutions = 1, .essences = 0, .tokens = 4}));
  EXPECT_EQ(hero.evolutions, 1);
  EXPECT_EQ(hero.potential, formerPotential + 10) << "each evolution gives potential";
  EXPECT_FALSE(Data::g_player.GetItem(pileUid(kSpiritEssence))) << "the evolution has used up the only essence";
  EXPECT_EQ(text(ownedAndNeededEssences), "0/4") << "the next evolution takes four essences";

  const char *spiritTab = "mBtnYuanShen", *evolutionTab = "mBtnJinHua";
  tap(spiritTab);
  tap(evolutionTab);
  tap(evolve);
  EXPECT_TRUE(serverGetsNothing()) << "the player must choose ingots again after he has left the tab";
}

TEST_F(Training, BreakthroughConsumesNobodyFromTheLineup) {
  constexpr uint64_t kInLineup = 100, kFirstSpare = 101, kSecondSpare = 102;
  give(kBreakthroughStone, 20);
  addDuplicate(kInLineup).position = 3;  // slot of the lineup
  addDuplicate(kFirstSpare);
  addDuplicate(kSecondSpare);
  open(Breakthrough);
  EXPECT_EQ(text(kOwnedDuplicates), "2/2") << "the duplicate in the lineup must not count";
  tap(kBreakThrough);
  EXPECT_EQ(receivedRequest(), breakthroughRequest(kFirstSpare, kSecondSpare));
}

TEST_F(Training, FailedBreakthroughConsumesOnlyOneOfTwoDuplicates) {
  requestBreakthrough();
  receiveFailureThatConsumes(kSecondDuplicate);
  EXPECT_TRUE(wasTipShown(texts::breakthroughFailed));
  EXPECT_EQ(text(kOwnedDuplicates), "1/2") << "the player still has one of the two duplicates that he needs";
}

TEST_F(Training, HeroOfTheNextQualityReplacesThePartnerAfterABreakthrough) {
  constexpr uint16_t kIdOfNextQuality = 16;  // in the hero table
  constexpr uint64_t kNewHero = 200;
  const int16_t formerPosition = partnerHero().position;
  requestBreakthrough();
  receiveBreakthrough(kNewHero);
  const Data::CHero* newHero = Data::g_player.GetHero(kNewHero);
  ASSERT_TRUE(newHero);
  EXPECT_EQ(newHero->GetID(), kIdOfNextQuality);
  EXPECT_EQ(newHero->position, formerPosition) << "he must take the partner's slot in the lineup";
  EXPECT_EQ(findPartner(0), newHero) << "he must be the first partner now, as the former one was";
}

// A breakthrough replaces the partner by a new hero, who has another unique id.
TEST_F(Training, TrainingPageShowsTheNewHeroEvenIfThePlayerHasLeftItDuringTheBreakthrough) {
  constexpr uint64_t kNewHero = 200;
  const char* const nameOfTrainedHero = "nowName";
  requestBreakthrough();
  Game::OpenInterface(Page::Hub);
  receiveBreakthrough(kNewHero);
  const Data::CHero* trainedHero = TrainingPage::findHero();
  ASSERT_TRUE(trainedHero) << "the page must not keep the former partner, who is gone";
  EXPECT_EQ(trainedHero->uid, kNewHero);

  Game::OpenInterface(Page::Training);
  run(0.1f);
  EXPECT_EQ(text(nameOfTrainedHero), Data::g_player.GetHero(kNewHero)->GetItemName());
  saveGalleryPicture("training_breakthrough_limit.png");
}

// A breakthrough consumes two duplicates of the hero.
TEST_F(Training, BreakthroughConsumesTrainedDuplicatesLastAndAfterAConfirmation) {
  constexpr uint64_t kTrained = 100, kFirstPlain = 101, kSecondPlain = 102;
  give(kBreakthroughStone, 20);
  addDuplicate(kTrained).evolutions = 1;  // heroes count as trained if they have evolved
  addDuplicate(kFirstPlain);
  addDuplicate(kSecondPlain);
  open(Breakthrough);
  tap(kBreakThrough);
  EXPECT_EQ(receivedRequest(), breakthroughRequest(kFirstPlain, kSecondPlain));

  receiveFailureThatConsumes(kFirstPlain);
  tap(kBreakThrough);
  EXPECT_TRUE(serverGetsNothing())
      << "the game must ask first, because only one plain duplicate is left, and the trained one would be lost, too";
  saveGalleryPicture("training_breakthrough_question.png");
  tap(kYesButton);
  EXPECT_EQ(receivedRequest(), breakthroughRequest(kSecondPlain, kTrained));
}

// --- The page without a hero, and a locked tab ---

TEST_F(Training, TrainingPageClosesAtOnceIfItOpensForALostHero) {
  constexpr uint64_t kLostHero = kPartner + 3;  // any partner
  removeHero(kLostHero);
  for (const auto& [tab, name] :
       {std::pair{Aptitude, "aptitude"}, {Spirit, "spirit"}, {Breakthrough, "breakthrough"}}) {
    open(tab, kLostHero);  // from the list of heroes
    EXPECT_EQ(shownPage(), Page::HeroList)
        << "the player must be back on the page from which he has opened the tab " << name;
  }
}

TEST_F(Training, NothingIsRequestedWithoutAHero) {
  constexpr uint64_t kNobody = 0;
  const char* const nameOfHero = "mTTFName";
  for (const auto& [tab, trainButton] :
       {std::pair{Aptitude, kTrainAptitude}, {Spirit, kFeedSpirit}, {Breakthrough, kBreakThrough}}) {
    SCOPED_TRACE(trainButton);
    open(tab, kNobody);
    EXPECT_EQ(text(nameOfHero), GameString(texts::chooseHero));
    tap(trainButton);
    EXPECT_TRUE(serverGetsNothing()) << "nobody is chosen";
  }
}

TEST_F(Training, TabStaysClosedBelowItsLevel) {
  constexpr uint16_t kLevelForSpirit = 24;
  const char* const spiritTab = "mBtnYuanShen";
  open(Breakthrough);
  Data::g_player.level = kLevelForSpirit - 1;
  tap(spiritTab);
  EXPECT_TRUE(wasTipShown(gameText(texts::neededLevel, kLevelForSpirit)));
  EXPECT_TRUE(find(kBreakThrough)) << "the former tab must stay open";
}

// --- Special training ---

// Before a special training, the player can lock some of the present values, which then stay as they are.
TEST_F(Training, ValuesStayLockedUntilTheSpecialTraining) {
  constexpr uint8_t kSecondValue = 1, kFourthValue = 3, kNumberOfLocks = 2;
  openSpecialTraining();
  tap(lockOfValue(kSecondValue));
  tap(lockOfValue(kFourthValue));
  EXPECT_EQ(text(kPriceOfLocks), "40") << "each lock costs 20 ingots";

  root()->ClosePopups();
  openSpecialTraining();
  EXPECT_EQ(text(kPriceOfLocks), "40") << "both locks must still be set";
  tap(kTrainSpecially);
  const Body training = Body().u64(kPartner).u8(kNumberOfLocks).u8(kSecondValue).u8(kFourthValue);
  EXPECT_EQ(receivedRequest(), requestText(message::TrainSpecially, training));
}

TEST_F(Training, SpecialTrainingChangesNothingIfThePlayerDeclinesTheOfferedValues) {
  constexpr std::array<uint8_t, 5> kFormerValues{45, 10, 20, 30, 40};
  partnerHero().specialTraining = kFormerValues;
  openSpecialTraining();
  receiveOfferedValues(kPartner);
  tap(kDeclineOffer);
  EXPECT_EQ(partnerHero().specialTraining, kFormerValues);
  EXPECT_TRUE(find(kTrainSpecially)) << "the player can train again";
}

TEST_F(Training, PlayerCanAcceptTheNewValuesThatASpecialTrainingOffers) {
  constexpr std::array<uint8_t, 5> kFormerValues{45, 10, 20, 30, 40};  // players see 0.45, 0.10 and so on
  const char* const firstRow = "row0/value";
  partnerHero().specialTraining = kFormerValues;
  openSpecialTraining();
  receiveOfferedValues(kPartner);
  EXPECT_THAT(text(firstRow), HasSubstr("0.45 → 0.50")) << "the first offered value is 50";
  saveGalleryPicture("training_special_offer.png");

  tap(kAcceptOffer);
  EXPECT_EQ(receivedRequest(), requestText(message::AcceptSpecialTraining, Body().u64(kPartner)));
  EXPECT_EQ(partnerHero().specialTraining, kFormerValues) << "the server hasn't replied yet";
  reply(message::AcceptSpecialTraining, {});
  EXPECT_EQ(partnerHero().specialTraining[0], kFirstOfferedValue);
  EXPECT_TRUE(find(kTrainSpecially)) << "the player can train again";
}

TEST_F(Training, SpecialTrainingIgnoresValuesThatAreOfferedToOtherHeroes) {
  constexpr uint64_t kOtherPartner = kPartner + 1;
  openSpecialTraining();
  receiveOfferedValues(kOtherPartner);
  EXPECT_FALSE(find(kAcceptOffer)) << "the offer isn't for the shown hero";

  receiveOfferedValues(kPartner);
  receiveOfferedValues(kOtherPartner);
  EXPECT_TRUE(find(kAcceptOffer)) << "the offer for the shown hero must stay";
}

// A special training offers new values for the hero. The server offers the last ones again at each login, even if the
// player has declined them.
TEST_F(Training, DeclinedValuesReturnOnlyAfterANewSpecialTraining) {
  openSpecialTraining();
  receiveOfferedValues(kPartner);
  tap(kDeclineOffer);
  receiveOfferedValues(kPartner);  // as at the next login
  EXPECT_FALSE(find(kAcceptOffer)) << "the player has declined these values already";

  tap(kTrainSpecially);
  receiveOfferedValues(kPartner);
  EXPECT_TRUE(find(kAcceptOffer)) << "the new training has led to the same values by chance";
}

TEST_F(Training, SpecialTrainingNeedsAnUnlockedValueBelowItsLimit) {
  constexpr uint8_t kLimit = 90;
  openSpecialTraining();
  for (int value = 0; value < 5; ++value) {
    tap(lockOfValue(value));
  }
  tap(kTrainSpecially);
  EXPECT_TRUE(wasTipShown(texts::allLocked));

  partnerHero().specialTraining.fill(kLimit);
  tap(lockOfValue(0));  // a second tap unlocks the value
  tap(kTrainSpecially);
  EXPECT_TRUE(wasTipShown(texts::allAtLimit)) << "the only unlocked value is at its limit";
  EXPECT_TRUE(serverGetsNothing());
}

// While there is an offer, the button that accepts it covers the right edge of the button for training. So a quick
// second tap there can hit a button that the player hasn't seen yet.
TEST_F(Training, QuickSecondTapNeitherAcceptsAnUnseenOfferNorTrainsAgain) {
  openSpecialTraining();
  const engine::Point sharedEdge = rightEdgeOf(kTrainSpecially);
  tapAndReplyLate(sharedEdge, message::TrainSpecially, offeredValues(kPartner));
  tapImpatiently(sharedEdge);  // just after the offer has appeared
  EXPECT_FALSE(hasSentRequest()) << "this tap must not accept the offer";

  tapAndReplyLate(sharedEdge, message::AcceptSpecialTraining);
  tapImpatiently(sharedEdge);  // just after the offer has disappeared
  EXPECT_FALSE(hasSentRequest()) << "this tap must not begin another training";
}

// At spirit level 1, a feeding takes four items. From level 2 on, it takes six.
TEST_F(Training, QuickSecondTapDoesNotPayAnUnseenHigherPriceForFeeding) {
  constexpr int kItemsLeft = 8;
  constexpr uint8_t kNewLevel = 2;
  give(kSpiritEssence, 12);
  partnerHero().spiritLevel = 1;
  partnerHero().evolvedSpiritLimit = 5;  // so that the spirit could rise further
  open(Spirit);
  tapAndReplyLate(pointOn(kFeedSpirit), message::FeedSpirit, fedSpirit(kItemsLeft, kNewLevel));
  tapImpatiently(pointOn(kFeedSpirit));  // just after the reply has raised the price
  EXPECT_FALSE(hasSentRequest()) << "this tap must not pay the new price";
}

// --- Attribute training ---

TEST_F(Training, SupremeModeOfAttributeTrainingNeedsAVipLevel) {
  constexpr uint8_t kNeededVipLevel = 8;
  const char* const supremeMode = "m_pBtnExtremeOpt";
  Data::g_player.vipLevel = kNeededVipLevel - 1;
  openAttributeTraining();
  tap(supremeMode);
  EXPECT_TRUE(wasTipShown(gameText(texts::neededVipLevel, kNeededVipLevel)));
}

// Here, one training costs 60 ingots. The player has only 30 of them, but each pill replaces 10.
TEST_F(Training, PillsReplaceMissingIngotsInTheMasterModeOfAttributeTraining) {
  Data::g_player.vipLevel = 5;  // needed for the master mode
  Data::g_player.ingots = 30;
  give(kTrainingPill, 3);
  openAttributeTraining();
  tap(kMasterMode);
  tap(kTrainTenTimes);
  EXPECT_TRUE(wasTipShown(texts::tooFewIngotsForAttributes)) << "the player can't pay for ten trainings";

  tap(kTrainOnce);
  EXPECT_TRUE(hasSentRequest());
  receiveTrainingThatUsedAllPills();
  EXPECT_FALSE(Data::g_player.GetItemById(kTrainingPill)) << "the bag must have no pills left";
}

TEST_F(Training, AttributeTrainingForSilverHasADailyLimit) {
  constexpr uint16_t kTrainingsPerDay = 500;
  Data::g_player.silverTrainingsToday = kTrainingsPerDay - 9;
  openAttributeTraining();
  tap(kSilverMode);
  tap(kTrainTenTimes);
  EXPECT_TRUE(wasTipShown(texts::tooFewTrainingsToday)) << "only nine trainings are left today";
}

// The player checks the attributes that must rise. A further box demands that all of them rise at once.
TEST_F(Training, BoxForAllAttributesAtOnceHasNoEffectIfOnlyOneAttributeIsChecked) {
  const char *allAtOnce = "m_pItemNode_1", *strength = "m_pItemNode_2", *agility = "m_pItemNode_3";
  openAttributeTraining();
  tap(kSilverMode);
  for (const char* checkBox : {strength, agility, allAtOnce}) {
    tap(checkBox);
  }
  tap(agility);  // unchecks it
  tap(kTrainOnce);
  EXPECT_EQ(receivedRequest(), trainingForStrength()) << "the request must only demand that the strength rises";
}

// The server applies only the results that fulfil the player's wishes.
TEST_F(Training, ResultsOfAttributeTrainingSumUpTheAppliedChanges) {
  const char *secondResult = "row1/status", *sumForStrength = "m_pResultNode/change0";
  openAttributeTraining();
  tap(kSilverMode);
  tap(kTrainOnce);
  receiveTrainingResults({{.strengthChange = 5, .isApplied = true},
                          {.strengthChange = -2, .isApplied = false},
                          {.strengthChange = 8, .isApplied = true}});
  saveGalleryPicture("training_results.png");
  EXPECT_THAT(text(secondResult), StartsWith(GameString(texts::notApplied)));
  EXPECT_EQ(text(sumForStrength), "+13") << "the sum of 5 and 8";
}

// Checks nothing. People can see in the pictures whether large numbers fit into their places.
TEST_F(Training, PicturesOfAllTabsWithLargeNumbers) {
  Data::CHero& hero = partnerHero(kPartners - 1);  // has the highest quality
  hero.potential = UINT16_MAX;
  hero.spiritLevel = 9;
  hero.evolvedSpiritLimit = 10;
  hero.properties.fill(9999999);
  hero.attributes.fill(999999);
  hero.specialTraining.fill(250);
  hero.SetLevel(100);
  Data::g_player.level = 100;
  Data::g_player.silver = 2000000000;
  Data::g_player.ingots = 2000000000;
  give(kSpiritEssence, 99999);
  give(kEvolutionToken, 99999);
  for (const auto& [tab, picture] : {std::pair{Aptitude, "training_aptitude.png"},
                                     {Spirit, "training_spirit.png"},
                                     {Evolution, "training_evolution.png"},
                                     {Breakthrough, "training_breakthrough.png"}}) {
    open(tab, hero.uid);
    saveGalleryPicture(picture);
  }
  openAttributeTraining(hero.uid);
  saveGalleryPicture("training_partner.png");
  tap(kSpecialTrainingTab);
  run(0.5f);
  saveGalleryPicture("training_special.png");
}

}  // namespace
}  // namespace Halvorn
