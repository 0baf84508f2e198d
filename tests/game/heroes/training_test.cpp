#include "Classes/Core/LocalFiles.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/MercenaryPeiyangLayer.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/peer/PlayerMessages.h"

namespace Halvorn {
namespace {

using peer::Body;
using testing::HasSubstr;
using testing::StartsWith;

namespace texts {
constexpr uint32_t chooseHero = 146, neededLevel = 224;
constexpr uint32_t tooFewTrainingsToday = 60, tooFewIngotsForAttributes = 78, notApplied = 1313;
constexpr uint32_t tooFewTrainingsLeft = 170, tooFewIngots = 172, tooLittlePotential = 175;
constexpr uint32_t tooFewItemsForSpirit = 169, highestSpiritReached = 173;
constexpr uint32_t tooFewItemsToEvolve = 176, neededVipLevelToPay = 267, neededVipLevel = 1316;
constexpr uint32_t breakthroughFailed = 403, allLocked = 1186, allAtLimit = 2213;
}  // namespace texts

// Item ids.
constexpr uint16_t kSpiritEssence = 508, kEvolutionToken = 509, kTrainingPill = 1500, kBreakthroughStone = 6001;

// The pages and popups on which a hero is trained. The test plays the server.
class Training : public HeroesTest {
 protected:
  enum Tab { Aptitude, Spirit, Evolution, Breakthrough };

  void SetUp() override {
    HeroesTest::SetUp();
    Data::g_declinedOffers.clear();  // former tests may have declined some
    goHome(kPlayerLevel);
    connectTo(server_);
  }

  // Opens a tab of the training page. "Back" on this page leads to the list of heroes.
  static void open(int tab, uint64_t heroUid = kPartner) {
    forgetRequest();
    Game::OpenInterface(Page::HeroList);
    openPage<CHeroPYBaseLayer>(heroUid, tab);
    run(0.1f);
  }
  // These functions open the popup for attribute training, and its tab for special training.
  static void openAttributeTraining() {
    openPopup<CMercenaryPeiyangLayer>(kPartner);
    run(0.4f);
  }
  static void openSpecialTraining() {
    openAttributeTraining();
    tap("m_pBtnSpecialPY");
  }

  // Returns the next request that doesn't belong to the login, or "" if none arrives in time.
  std::string receivedRequest(int milliseconds = 5000) {
    run(0.1f);
    std::string request;
    do {
      request = server_.request(milliseconds);
    } while (request.starts_with("1/") || request.starts_with("2/"));
    return request;
  }
  // Does the same, but waits only a moment, because the game shouldn't send anything.
  std::string unexpectedRequest() { return receivedRequest(100); }

  // Passes a reply to the game, and runs until its handling has ended.
  static void reply(peer::MessageId id, const Body& body) {
    receive(id, body);
    EXPECT_TRUE(runUntil([] { return Data::g_Loading != Data::WaitPhase::ReplyHandled; }));
  }
  static Body spiritFed(int itemsLeft, uint8_t newLevel) {
    constexpr uint32_t kGainedExperience = 3;
    const auto pileSize = static_cast<uint16_t>(itemsLeft);
    return Body().u64(kPartner).u64(pileUid(kSpiritEssence)).u16(pileSize).u8(newLevel).u32(kGainedExperience);
  }
  static void offerSpecialTraining(uint64_t heroUid) {
    reply(message::TrainSpecially, Body().u64(heroUid).u8(50).u8(10).u8(5).u8(30).u8(90));
  }

  // --- Breakthroughs of the first partner, who needs two duplicates of himself ---

  static Data::CHero& addDuplicate(uint64_t uid, uint16_t level = 1) {
    return *Data::g_player.Put(Data::CHero::CreateDropHero(kBeggar, uid, level));
  }
  static std::string breakthroughRequest(uint64_t firstDuplicate, uint64_t secondDuplicate) {
    constexpr uint16_t kStones = 10;
    const Body body = Body().u64(kPartner).zeros(8).u16(kStones).u8(2).u64(firstDuplicate).u64(secondDuplicate);
    return requestText(message::BreakThrough, body);
  }
  static void failBreakthrough(uint64_t lostDuplicate) {
    constexpr uint16_t kFailed = 1, kStonesLeft = 10;
    reply(message::BreakThrough, Body().u16(kFailed).zeros(16).u16(kStonesLeft).u8(1).u64(lostDuplicate));
  }
  Server server_;
};

TEST_F(Training, AptitudeTrainingIsRequestedOnlyIfThePlayerCanPay) {
  constexpr const char *kFree = "免费", *kTooFewLeft = "今日次数不足";
  struct Case {
    const char* name;
    uint16_t freeTrainings, ingotTrainings;  // left today
    int times;
    const char *priceOfOne, *priceOfTen;
    uint32_t refusal = 0;  // text id of the tip; 0 if the request is sent
    uint16_t potential = 100;
    uint32_t ingots = 1000;
  };
  const Case cases[] = {
      {"a free one", 3, 4, 1, kFree, kTooFewLeft},
      {"ten, but seven are left", 3, 4, 10, kFree, kTooFewLeft, texts::tooFewTrainingsLeft},
      {"none is left", 0, 0, 1, kTooFewLeft, "", texts::tooFewTrainingsLeft},
      {"one costs 5 potential", 0, 10, 1, "需2元宝", "需20元宝", texts::tooLittlePotential, 4},
      {"six of ten cost 12 ingots", 4, 10, 10, kFree, "需12元宝", texts::tooFewIngots, 100, 11},
      {"exactly 12 ingots", 4, 10, 10, kFree, "需12元宝", 0, 100, 12},
      {"ten cost 50 potential", 0, 10, 10, "需2元宝", "需20元宝", texts::tooLittlePotential, 49},
      {"exactly 50 potential", 0, 10, 10, "需2元宝", "需20元宝", 0, 50},
      {"more are left than have a price", 0, 999, 1, "需0元宝", "需0元宝", 0, 100, 0},
  };
  for (const Case& test : cases) {
    SCOPED_TRACE(test.name);
    Data::g_player.freeAptitudeTrainingsLeft = test.freeTrainings;
    Data::g_player.ingotAptitudeTrainingsLeft = test.ingotTrainings;
    Data::g_player.ingots = test.ingots;
    partnerHero().potential = test.potential;
    open(Aptitude);
    if (test.times == 10) tap("mBtnYuanBao");
    EXPECT_EQ(text("mTTFPY1"), test.priceOfOne);
    EXPECT_THAT(text("mTTFPY10"), HasSubstr(test.priceOfTen));
    run(6);  // the tip of the previous case disappears
    tap("mBtn2");
    if (test.refusal) {
      EXPECT_TRUE(wasTipShown(test.refusal));
      EXPECT_EQ(unexpectedRequest(), "");
      continue;
    }

    constexpr uint8_t kOnce = 1, kTenTimes = 2;
    constexpr uint32_t kIsAptitude = 0;  // the request for attribute training has other values here
    const Body training = Body().u64(kPartner).u8(test.times == 10 ? kTenTimes : kOnce).u32(kIsAptitude);
    EXPECT_EQ(receivedRequest(), requestText(message::TrainHero, training));
    reply(message::TrainHero, Body().zeros(3));
    const int trainingsLeft = Data::g_player.freeAptitudeTrainingsLeft + Data::g_player.ingotAptitudeTrainingsLeft;
    EXPECT_EQ(trainingsLeft, test.freeTrainings + test.ingotTrainings - test.times);
  }
}

TEST_F(Training, QuickTapsUseOnlyFreeAptitudeTrainings) {
  Data::g_player.freeAptitudeTrainingsLeft = 2;
  Data::g_player.ingotAptitudeTrainingsLeft = 10;
  Data::g_player.ingots = 1000;
  partnerHero().potential = 100;
  open(Aptitude);
  run(0.4f);
  const engine::Point trainButton = pointOn("mBtn2");
  for (int taps = 0; taps < 10; ++taps) {
    tapAtOnce(trainButton);
    run(0.1f);
    if (Data::isWaiting()) receive(message::TrainHero, Body().zeros(3));
    run(0.1f);
  }
  EXPECT_EQ(Data::g_player.freeAptitudeTrainingsLeft, 0);
  EXPECT_EQ(Data::g_player.ingotAptitudeTrainingsLeft, 10)
      << "the player hasn't seen yet that the next one has a price";
}

TEST_F(Training, SpiritIsFedRepeatedlyUntilItReachesItsLimit) {
  constexpr uint16_t kItems = 12, kItemsPerFeeding = 4;
  give(kSpiritEssence, kItems);
  Data::CHero& hero = partnerHero();
  hero.spiritLevel = 1;  // the partner's limit is 2
  open(Spirit);
  tap("mBtnTenTimes");
  tap("mBtnPY");
  for (uint8_t feeding = 1; feeding <= 2; ++feeding) {
    const Body food = Body().u64(kPartner).u64(pileUid(kSpiritEssence)).u16(kItemsPerFeeding);
    EXPECT_EQ(receivedRequest(), requestText(message::FeedSpirit, food)) << "feeding " << +feeding;
    root()->updateScreens();  // a refresh doesn't end the series
    reply(message::FeedSpirit, spiritFed(kItems - kItemsPerFeeding * feeding, feeding));
  }
  EXPECT_TRUE(wasTipShown(texts::highestSpiritReached));
  EXPECT_EQ(unexpectedRequest(), "");
  EXPECT_EQ(hero.spiritLevel, 2);
  EXPECT_EQ(text("mTTFExpVal"), "MAX");

  hero.evolvedSpiritLimit = 5;
  tap("mBtnPY");
  EXPECT_TRUE(wasTipShown(texts::tooFewItemsForSpirit)) << "four items are left, but the next level takes six";
  EXPECT_TRUE(find(kYesButton)) << "the mall sells the item, so the game offers to open it";
  tap(kNoButton);
  Data::g_player.SetSJMBParam({{.goodsId = 1, .id = kSpiritEssence, .stock = 0}});
  tap("mBtnPY");
  EXPECT_FALSE(find(kYesButton)) << "the item is sold out in the mall";
}

TEST_F(Training, PlayerCanPayIngotsForMissingEvolutionItems) {
  // The request has the number of items in each pile before the evolution, and the reply has those after it.
  const auto evolution = [](uint8_t evolutions, uint16_t essences, uint16_t tokens) {
    constexpr uint8_t kPiles = 2;
    const uint64_t essencePile = pileUid(kSpiritEssence), tokenPile = pileUid(kEvolutionToken);
    return Body().u8(kPiles).u64(kPartner).u8(evolutions).u64(essencePile).u16(essences).u64(tokenPile).u16(tokens);
  };
  give(kSpiritEssence, 1);
  give(kEvolutionToken, 5);
  Data::CHero& hero = partnerHero();
  const int formerPotential = hero.potential;
  open(Evolution);
  EXPECT_EQ(text("mCell2"), "1/2") << "one of two essences is missing";
  tap(kBottomButton);
  EXPECT_TRUE(wasTipShown(texts::tooFewItemsToEvolve));
  tap("mPBtnYuanBao");
  Data::g_player.ingots = 0;
  tap(kBottomButton);
  EXPECT_TRUE(wasTipShown(gameText(texts::neededVipLevelToPay, 5)))
      << "the player must know this before he buys ingots";
  Data::g_player.ingots = 1000;
  EXPECT_EQ(unexpectedRequest(), "");

  Data::g_player.vipLevel = 5;
  tap(kBottomButton);
  EXPECT_EQ(receivedRequest(), requestText(message::Evolve, evolution(0, 1, 5)));
  reply(message::Evolve, evolution(1, 0, 4));
  EXPECT_EQ(hero.evolutions, 1);
  EXPECT_EQ(hero.potential, formerPotential + 10);
  EXPECT_FALSE(Data::g_player.GetItem(pileUid(kSpiritEssence)));
  EXPECT_EQ(text("mCell2"), "0/4") << "the next evolution takes four essences";
  tap("mBtnYuanShen");
  tap("mBtnJinHua");
  tap(kBottomButton);
  EXPECT_EQ(unexpectedRequest(), "") << "the player must choose ingots again after he has left the tab";
}

TEST_F(Training, BreakthroughConsumesNobodyFromTheLineup) {
  constexpr uint64_t kInLineup = 100, kFirstSpare = 101, kSecondSpare = 102;
  give(kBreakthroughStone, 20);
  addDuplicate(kInLineup).position = 3;
  addDuplicate(kFirstSpare);
  addDuplicate(kSecondSpare);
  open(Breakthrough);
  EXPECT_EQ(text("mHeroCountHave"), "2/2");
  tap("btnTupo");
  EXPECT_EQ(receivedRequest(), breakthroughRequest(kFirstSpare, kSecondSpare));
  failBreakthrough(kSecondSpare);
  EXPECT_TRUE(wasTipShown(texts::breakthroughFailed));
  EXPECT_EQ(text("mHeroCountHave"), "1/2");
}

TEST_F(Training, HeroOfTheNextQualityReplacesThePartnerAfterABreakthrough) {
  constexpr uint16_t kBeggarOfNextQuality = 16;
  constexpr uint64_t kFirstSpare = 101, kSecondSpare = 102, kNewHero = 200, kNewSkill = 201;
  give(kBreakthroughStone, 10);
  addDuplicate(kFirstSpare);
  addDuplicate(kSecondSpare);
  const int16_t position = partnerHero().position;
  open(Breakthrough);
  tap("btnTupo");
  EXPECT_EQ(receivedRequest(), breakthroughRequest(kFirstSpare, kSecondSpare));
  Game::OpenInterface(Page::Hub);  // the player leaves the page before the reply, which still counts
  constexpr uint16_t kSucceeded = 0, kStonesLeft = 0;
  const Body success = Body().u16(kSucceeded).zeros(16).u16(kStonesLeft).u64(kNewHero).zeros(2).u64(kNewSkill);
  reply(message::BreakThrough, success);

  const Data::CHero* newHero = Data::g_player.GetHero(kNewHero);
  ASSERT_TRUE(newHero);
  EXPECT_EQ(newHero->GetID(), kBeggarOfNextQuality);
  EXPECT_EQ(newHero->position, position);
  EXPECT_EQ(Data::g_player.GetBag().getHero(1), newHero) << "he is still the first partner";
  ASSERT_EQ(CHeroPYBaseLayer::findHero(), newHero) << "the page that the player has left now shows the new hero";
  open(Breakthrough, kNewHero);
  EXPECT_EQ(text("nowName"), newHero->GetItemName());
  saveGalleryPicture("training_breakthrough_limit.png");
}

TEST_F(Training, BreakthroughConsumesTrainedDuplicatesLastAndAfterAConfirmation) {
  constexpr uint64_t kTrained = 100, kFirstPlain = 101, kSecondPlain = 102;
  give(kBreakthroughStone, 20);
  addDuplicate(kTrained, 39).evolutions = 6;
  addDuplicate(kFirstPlain);
  addDuplicate(kSecondPlain);
  open(Breakthrough);
  tap("btnTupo");
  EXPECT_EQ(receivedRequest(), breakthroughRequest(kFirstPlain, kSecondPlain));
  failBreakthrough(kFirstPlain);
  tap("btnTupo");
  EXPECT_EQ(unexpectedRequest(), "") << "the trained hero is needed now, so the player must confirm";
  saveGalleryPicture("training_breakthrough_question.png");
  tap(kYesButton);
  EXPECT_EQ(receivedRequest(), breakthroughRequest(kSecondPlain, kTrained));
}

TEST_F(Training, NothingIsRequestedWithoutAHero) {
  constexpr uint64_t kLostHero = kPartner + 3, kNobody = 0;
  removeHero(kLostHero);
  for (const auto& [tab, trainButton] : {std::pair{Aptitude, "mBtn2"}, {Spirit, "mBtnPY"}, {Breakthrough, "btnTupo"}}) {
    SCOPED_TRACE(trainButton);
    open(tab, kLostHero);
    EXPECT_EQ(shownPage(), Page::HeroList) << "the page of a lost hero closes";
    open(tab, kNobody);
    EXPECT_EQ(text("mTTFName"), GameString(texts::chooseHero));
    tap(trainButton);
    EXPECT_EQ(unexpectedRequest(), "");
  }
}

TEST_F(Training, TabStaysClosedBelowItsLevel) {
  open(Breakthrough);
  Data::g_player.level = 23;
  tap("mBtnYuanShen");
  EXPECT_TRUE(wasTipShown(gameText(texts::neededLevel, 24)));
  EXPECT_TRUE(find("btnTupo")) << "the former tab is still open";
}

TEST_F(Training, SpecialTrainingOffersNewValuesExceptForLockedOnes) {
  constexpr std::array<uint8_t, 5> kFormerValues{45, 10, 20, 30, 40};
  Data::CHero& hero = partnerHero();
  hero.specialTraining = kFormerValues;
  openSpecialTraining();
  tap("row1/m_pBtnSelect");
  tap("row3/m_pBtnSelect");
  EXPECT_EQ(text("m_pIngots"), "40") << "each lock costs 20 ingots";
  root()->ClosePopups();
  openSpecialTraining();
  EXPECT_EQ(text("m_pIngots"), "40") << "the locks are remembered";

  constexpr uint8_t kLocks = 2;
  const std::string training = requestText(message::TrainSpecially, Body().u64(kPartner).u8(kLocks).u8(1).u8(3));
  for (const char* answer : {"m_pBtnCancle", "m_pBtnSave"}) {
    tap("m_pBtnPY");
    EXPECT_EQ(receivedRequest(), training);
    offerSpecialTraining(kPartner);
    EXPECT_THAT(text("row0/value"), HasSubstr("0.45 → 0.50"));
    saveGalleryPicture("training_special_offer.png");
    tap(answer);
    EXPECT_EQ(hero.specialTraining, kFormerValues) << "the values change only with the server's reply";
  }
  EXPECT_EQ(receivedRequest(), requestText(message::AcceptSpecialTraining, Body().u64(kPartner)));
  reply(message::AcceptSpecialTraining, {});
  EXPECT_EQ(hero.specialTraining[0], 50);
  EXPECT_TRUE(find("m_pBtnPY")) << "the player can train again";
}

TEST_F(Training, SpecialTrainingShowsOnlyTheOpenOfferForThisHero) {
  openSpecialTraining();
  offerSpecialTraining(kPartner + 1);
  EXPECT_FALSE(find("m_pBtnSave")) << "the offer is for another hero";
  offerSpecialTraining(kPartner);
  offerSpecialTraining(kPartner + 1);
  EXPECT_TRUE(find("m_pBtnSave")) << "an offer for another hero doesn't replace this hero's offer";
  tap("m_pBtnCancle");
  offerSpecialTraining(kPartner);
  EXPECT_FALSE(find("m_pBtnSave")) << "servers repeat offers at each login, but the player has declined this one";
}

TEST_F(Training, SpecialTrainingNeedsAnUnlockedValueBelowItsLimit) {
  openSpecialTraining();
  for (const char* lock :
       {"row0/m_pBtnSelect", "row1/m_pBtnSelect", "row2/m_pBtnSelect", "row3/m_pBtnSelect", "row4/m_pBtnSelect"}) {
    tap(lock);
  }
  tap("m_pBtnPY");
  EXPECT_TRUE(wasTipShown(texts::allLocked));
  partnerHero().specialTraining.fill(90);
  tap("row0/m_pBtnSelect");
  tap("m_pBtnPY");
  EXPECT_TRUE(wasTipShown(texts::allAtLimit));
  EXPECT_EQ(unexpectedRequest(), "");
}

// The player taps again 0.2 seconds after a late reply. He can't have seen its result yet.
TEST_F(Training, TapJustAfterALateReplyIsIgnored) {
  const auto tapBeforeAndAfterReply = [](engine::Point button, peer::MessageId id, const Body& lateReply) {
    run(1);
    tapAtOnce(button);
    ASSERT_TRUE(Data::isWaiting());
    run(0.8f);
    receive(id, lateReply);
    run(0.2f);
    tapAtOnce(button);
    EXPECT_FALSE(Data::isWaiting()) << "after message 5/" << +id.second;
  };
  openSpecialTraining();
  // With an offer, the button to accept it covers this edge of the button for training.
  const engine::Point sharedEdge = find("m_pBtnPY")->toWorldSpace({find("m_pBtnPY")->size().width - 5, 10});
  const Body offer = Body().u64(kPartner).u8(50).u8(10).u8(5).u8(30).u8(90);
  tapBeforeAndAfterReply(sharedEdge, message::TrainSpecially, offer);
  tapBeforeAndAfterReply(sharedEdge, message::AcceptSpecialTraining, {});
  root()->ClosePopups();

  give(kSpiritEssence, 12);
  partnerHero().spiritLevel = 1;
  partnerHero().evolvedSpiritLimit = 5;
  open(Spirit);
  const Body nextLevel = spiritFed(8, 2);  // the next feeding takes six items instead of four
  tapBeforeAndAfterReply(pointOn("mBtnPY"), message::FeedSpirit, nextLevel);
}

TEST_F(Training, AttributeTrainingNeedsAVipLevelIngotsAndTrainingsLeftToday) {
  constexpr uint16_t kTrainingsPerDay = 500;
  Data::g_player.vipLevel = 5;
  Data::g_player.ingots = 30;
  openAttributeTraining();
  tap("m_pBtnExtremeOpt");
  EXPECT_TRUE(wasTipShown(gameText(texts::neededVipLevel, 8)));
  tap("m_pBtnGoldOpt");
  tap("m_pBtnTenPY");
  EXPECT_TRUE(wasTipShown(texts::tooFewIngotsForAttributes));
  root()->ClosePopups();
  Data::g_player.silverTrainingsToday = kTrainingsPerDay - 9;
  openAttributeTraining();
  tap("m_pBtnSliverOpt");
  tap("m_pBtnTenPY");
  EXPECT_TRUE(wasTipShown(texts::tooFewTrainingsToday));
}

TEST_F(Training, AttributeTrainingShowsTheResultOfEachAttempt) {
  give(kTrainingPill, 3);  // each replaces ten ingots
  Data::g_player.vipLevel = 5;
  Data::g_player.ingots = 30;
  openAttributeTraining();
  tap("m_pBtnGoldOpt");

  // The player wishes that certain attributes rise. He can also wish that all of them rise together. This wish needs
  // two attributes, so it is unchecked with the second one.
  const char *allMustRise = "m_pItemNode_1", *strength = "m_pItemNode_2", *agility = "m_pItemNode_3";
  for (const char* checkBox : {strength, agility, allMustRise, agility}) {
    tap(checkBox);
  }
  tap("m_pBtnOnePY");
  constexpr uint8_t kMasterMode = 3, kOnce = 1;
  constexpr uint16_t kStrength = 1 << 1;
  const Body training = Body().u64(kPartner).u8(kMasterMode).u8(kOnce).zeros(1).u16(kStrength);
  EXPECT_EQ(receivedRequest(), requestText(message::TrainHero, training));

  constexpr uint8_t kResults = 3, kPillsUsed = 1;
  constexpr uint32_t kPillsLeft = 0;
  Body results = Body().u8(kMasterMode).u8(kResults);
  for (const int16_t strengthChange : {5, -2, 8}) {
    const bool isApplied = strengthChange > 0;
    results.zeros(8).i16(strengthChange).i16(1).i16(0).i16(-1).u8(isApplied);
  }
  reply(message::TrainHero, results.u8(kPillsUsed).u64(pileUid(kTrainingPill)).zeros(1).u32(kPillsLeft));
  saveGalleryPicture("training_results.png");
  EXPECT_THAT(text("row1/status"), StartsWith(GameString(texts::notApplied)));
  EXPECT_EQ(text("m_pResultNode/change0"), "+13") << "the sum contains only the applied results, 5 and 8";
}

// Only saves pictures for the gallery.
TEST_F(Training, LargeNumbersFitIntoTheirPlaces) {
  Data::CHero& hero = partnerHero(5);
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
  const char* tabNames[] = {"aptitude", "spirit", "evolution", "breakthrough"};
  for (int tab = Aptitude; tab <= Breakthrough; ++tab) {
    open(tab, hero.uid);
    saveGalleryPicture(std::string("training_") + tabNames[tab] + ".png");
  }
  openPopup<CMercenaryPeiyangLayer>(hero.uid);
  saveGalleryPicture("training_partner.png");
  tap("m_pBtnSpecialPY");
  run(0.5f);
  saveGalleryPicture("training_special.png");
}

}  // namespace
}  // namespace Halvorn
