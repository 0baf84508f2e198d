#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/MercenaryPeiyangLayer.h"
#include "tests/game/heroes/HeroesTest.h"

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
  // Requests and their replies. Train is for attributes and for aptitude.
  enum Message : uint8_t { Evolve = 1, Train = 4, FeedSpirit = 7, BreakThrough, TrainSpecially = 11, AcceptSpecially };

  void SetUp() override {
    HeroesTest::SetUp();
    goHome(kPlayerLevel);
    connectTo(server_);
  }
  static void open(int tab, uint64_t heroUid = kPartner) {
    Data::g_Loading = Data::WaitPhase::None;
    Game::OpenInterface(Page::HeroList);
    openPage<CHeroPYBaseLayer>(heroUid, tab);
    run(0.1f);
  }
  static void openPartnerTraining() {
    openPopup<CMercenaryPeiyangLayer>(kPartner);
    run(0.4f);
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
  // Returns the same, but doesn't wait long. Tests expect "".
  std::string unwantedRequest() { return receivedRequest(100); }
  // Returns a request about heroes in the form in which the server receives it.
  static std::string request(Message message, const Body& body) { return formatText("5/%d ", +message) + body.bytes(); }
  static void reply(Message message, const Body& body) {
    receive(5, message, body);
    EXPECT_TRUE(runUntil([] { return Data::g_Loading != Data::WaitPhase::ReplyHandled; }));
  }
  static Body spiritFed(uint16_t itemsLeft, uint8_t newLevel) {
    constexpr uint32_t kGainedExperience = 3;
    return Body().u64(kPartner).u64(pileUid(kSpiritEssence)).u16(itemsLeft).u8(newLevel).u32(kGainedExperience);
  }

  // A breakthrough of the first partner, who needs two duplicates of himself.
  static Body breakthrough(uint64_t firstDuplicate, uint64_t secondDuplicate) {
    constexpr uint16_t kStones = 10;
    return Body().u64(kPartner).u64(0).u16(kStones).u8(2).u64(firstDuplicate).u64(secondDuplicate);
  }
  static Body breakthroughFailed(uint64_t lostDuplicate) {
    constexpr uint16_t kFailed = 1, kStonesLeft = 10;
    return Body().u16(kFailed).padTo(18).u16(kStonesLeft).u8(1).u64(lostDuplicate);
  }
  Server server_;
};

TEST_F(Training, OfAptitudeIsRequestedOnlyIfThePlayerCanPay) {
  struct Case {
    const char* name;
    uint16_t freeTrainings, ingotTrainings;  // left today
    bool isTenChosen;
    const char *priceOfOne, *priceOfTen;
    uint32_t refusal = 0;  // text id of the tip; 0 if the request is sent
    uint16_t potential = 100;
    uint32_t ingots = 1000;
  };
  static constexpr Case kCases[] = {
      {"a free one", 3, 4, false, "免费", "今日次数不足"},
      {"ten, but seven are left", 3, 4, true, "免费", "今日次数不足", texts::tooFewTrainingsLeft},
      {"none is left", 0, 0, false, "今日次数不足", "", texts::tooFewTrainingsLeft},
      {"one costs 5 potential", 0, 10, false, "需2元宝", "需20元宝", texts::tooLittlePotential, 4},
      {"six of ten cost 12 ingots", 4, 10, true, "免费", "需12元宝", texts::tooFewIngots, 100, 11},
      {"exactly 12 ingots", 4, 10, true, "免费", "需12元宝", 0, 100, 12},
      {"ten cost 50 potential", 0, 10, true, "需2元宝", "需20元宝", texts::tooLittlePotential, 49},
      {"exactly 50 potential", 0, 10, true, "需2元宝", "需20元宝", 0, 50},
      {"more left than have a price", 0, 999, false, "需0元宝", "需0元宝", 0, 100, 0},
  };
  for (const Case& test : kCases) {
    SCOPED_TRACE(test.name);
    Data::g_player.freeAptitudeTrainingsLeft = test.freeTrainings;
    Data::g_player.ingotAptitudeTrainingsLeft = test.ingotTrainings;
    Data::g_player.ingots = test.ingots;
    partnerHero().potential = test.potential;
    open(Aptitude);
    if (test.isTenChosen) tap("mBtnYuanBao");
    EXPECT_EQ(text("mTTFPY1"), test.priceOfOne);
    EXPECT_THAT(text("mTTFPY10"), HasSubstr(test.priceOfTen));
    run(6);  // the tip of the previous case disappears
    tap("mBtn2");
    if (test.refusal) {
      EXPECT_TRUE(wasTipShown(test.refusal));
      EXPECT_EQ(unwantedRequest(), "");
    } else {
      constexpr uint8_t kOnce = 1, kTenTimes = 2;
      constexpr uint32_t kIsAptitude = 0;
      const uint8_t times = test.isTenChosen ? kTenTimes : kOnce;
      EXPECT_EQ(receivedRequest(), request(Train, Body().u64(kPartner).u8(times).u32(kIsAptitude)));
      reply(Train, Body().zeros(3));
      EXPECT_EQ(Data::g_player.freeAptitudeTrainingsLeft + Data::g_player.ingotAptitudeTrainingsLeft,
                test.freeTrainings + test.ingotTrainings - (test.isTenChosen ? 10 : 1));
    }
  }
}

TEST_F(Training, OfAptitudeCostsNoIngotsIfThePlayerTapsOnAfterTheFreeOnes) {
  Data::g_player.freeAptitudeTrainingsLeft = 2;
  Data::g_player.ingotAptitudeTrainingsLeft = 10;
  Data::g_player.ingots = 1000;
  partnerHero().potential = 100;
  open(Aptitude);
  run(0.4f);
  const engine::Point trainButton = find("mBtn2")->toWorldSpace({20, 20});
  for (int taps = 0; taps < 10; ++taps) {
    tapAtOnce(trainButton);
    run(0.1f);
    if (Data::isWaiting()) receive(5, Train, Body().zeros(3));
    run(0.1f);
  }
  EXPECT_EQ(Data::g_player.freeAptitudeTrainingsLeft, 0);
  EXPECT_EQ(Data::g_player.ingotAptitudeTrainingsLeft, 10);
}

TEST_F(Training, OfTheSpiritIsRepeatedUpToItsLimit) {
  constexpr uint16_t kItems = 12, kItemsPerFeeding = 4;
  give(kSpiritEssence, kItems);
  Data::CHero& hero = partnerHero();
  hero.spiritLevel = 1;  // the partner's limit is 2
  open(Spirit);
  tap("mBtnTenTimes");
  tap("mBtnPY");
  for (uint8_t feeding = 1; feeding <= 2; ++feeding) {
    const Body food = Body().u64(kPartner).u64(pileUid(kSpiritEssence)).u16(kItemsPerFeeding);
    EXPECT_EQ(receivedRequest(), request(FeedSpirit, food)) << "feeding " << +feeding;
    root()->updateScreens();  // a refresh doesn't end the series
    reply(FeedSpirit, spiritFed(static_cast<uint16_t>(kItems - kItemsPerFeeding * feeding), feeding));
  }
  EXPECT_TRUE(wasTipShown(texts::highestSpiritReached));
  EXPECT_EQ(unwantedRequest(), "");
  EXPECT_EQ(hero.spiritLevel, 2);
  EXPECT_EQ(text("mTTFExpVal"), "MAX");

  hero.evolvedSpiritLimit = 5;
  tap("mBtnPY");
  EXPECT_TRUE(wasTipShown(texts::tooFewItemsForSpirit)) << "four items are left, but the next level takes six";
  EXPECT_TRUE(find("mBtnBuy")) << "the mall sells the item, so the game offers to open it";
  tap("mBtnClose");
  Data::g_player.SetSJMBParam({{.goodsId = 1, .id = kSpiritEssence, .stock = 0}});
  tap("mBtnPY");
  EXPECT_FALSE(find("mBtnBuy")) << "the item is sold out";
}

TEST_F(Training, EvolutionReplacesMissingItemsByIngots) {
  constexpr uint8_t kPiles = 2;
  give(kSpiritEssence, 1);  // one is missing
  give(kEvolutionToken, 5);
  Data::CHero& hero = partnerHero();
  const int formerPotential = hero.potential;
  open(Evolution);
  EXPECT_EQ(text("mCell2"), "1/2");
  tap(kBottomButton);
  EXPECT_TRUE(wasTipShown(texts::tooFewItemsToEvolve));
  tap("mPBtnYuanBao");
  Data::g_player.ingots = 0;
  tap(kBottomButton);
  EXPECT_TRUE(wasTipShown(gameText(texts::neededVipLevelToPay, 5))) << "this must be known before ingots are bought";
  Data::g_player.ingots = 1000;
  EXPECT_EQ(unwantedRequest(), "");
  Data::g_player.vipLevel = 5;
  tap(kBottomButton);
  const auto evolution = [](uint8_t evolutions, uint16_t essences, uint16_t tokens) {
    const uint64_t essencePile = pileUid(kSpiritEssence), tokenPile = pileUid(kEvolutionToken);
    return Body().u8(kPiles).u64(kPartner).u8(evolutions).u64(essencePile).u16(essences).u64(tokenPile).u16(tokens);
  };
  EXPECT_EQ(receivedRequest(), request(Evolve, evolution(0, 1, 5)));
  reply(Evolve, evolution(1, 0, 4));  // the reply contains the remaining items
  EXPECT_EQ(hero.evolutions, 1);
  EXPECT_EQ(hero.potential, formerPotential + 10);
  EXPECT_FALSE(Data::g_player.GetItem(pileUid(kSpiritEssence)));
  EXPECT_EQ(text("mCell2"), "0/4");
  tap("mBtnYuanShen");
  tap("mBtnJinHua");
  tap(kBottomButton);
  EXPECT_EQ(unwantedRequest(), "") << "the player must choose ingots again after he has left the tab";
}

TEST_F(Training, BreakthroughTakesNobodyFromTheLineup) {
  constexpr uint16_t kBeggar = 10, kBeggarOfNextQuality = 16;
  constexpr uint64_t kInLineup = 100, kFirstSpare = 101, kSecondSpare = 102, kNewHero = 200, kNewSkill = 201;
  give(kBreakthroughStone, 20);
  for (const uint64_t uid : {kInLineup, kFirstSpare, kSecondSpare}) {
    Data::CHero* duplicate = Data::g_player.Put(Data::CHero::CreateDropHero(kBeggar, uid));
    if (uid == kInLineup) duplicate->position = 3;
  }
  const int16_t position = partnerHero().position;
  open(Breakthrough);
  EXPECT_EQ(text("mHeroCountHave"), "2/2");
  tap("btnTupo");
  EXPECT_EQ(receivedRequest(), request(BreakThrough, breakthrough(kFirstSpare, kSecondSpare)));
  reply(BreakThrough, breakthroughFailed(kSecondSpare));
  EXPECT_TRUE(wasTipShown(texts::breakthroughFailed));
  EXPECT_EQ(text("mHeroCountHave"), "1/2");

  Data::g_player.Put(Data::CHero::CreateDropHero(kBeggar, kSecondSpare));
  root()->updateScreens();
  tap("btnTupo");
  EXPECT_EQ(receivedRequest(), request(BreakThrough, breakthrough(kFirstSpare, kSecondSpare)));
  Game::OpenInterface(Page::Hub);  // the player leaves the page before the reply, which still counts
  constexpr uint16_t kSucceeded = 0, kStonesLeft = 0;
  reply(BreakThrough, Body().u16(kSucceeded).padTo(18).u16(kStonesLeft).u64(kNewHero).u16(0).u64(kNewSkill));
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

TEST_F(Training, BreakthroughTakesTrainedDuplicatesLastAndAsksBefore) {
  constexpr uint16_t kBeggar = 10;
  constexpr uint64_t kTrained = 100, kFirstPlain = 101, kSecondPlain = 102;
  give(kBreakthroughStone, 20);
  Data::g_player.Put(Data::CHero::CreateDropHero(kBeggar, kTrained, 39))->evolutions = 6;
  for (const uint64_t uid : {kFirstPlain, kSecondPlain}) {
    Data::g_player.Put(Data::CHero::CreateDropHero(kBeggar, uid))->evolutions = 0;
  }
  open(Breakthrough);
  tap("btnTupo");
  EXPECT_EQ(receivedRequest(), request(BreakThrough, breakthrough(kFirstPlain, kSecondPlain)));
  reply(BreakThrough, breakthroughFailed(kFirstPlain));
  tap("btnTupo");
  EXPECT_EQ(unwantedRequest(), "") << "the trained hero is needed now, so the player must confirm";
  saveGalleryPicture("training_breakthrough_question.png");
  tap("mBtnBuy");
  EXPECT_EQ(receivedRequest(), request(BreakThrough, breakthrough(kSecondPlain, kTrained)));
}

TEST_F(Training, IsImpossibleWithoutAHero) {
  constexpr uint64_t kLostHero = kPartner + 3, kNobody = 0;
  removeHero(kLostHero);
  for (const auto& [tab, trainButton] : {std::pair{Aptitude, "mBtn2"}, {Spirit, "mBtnPY"}, {Breakthrough, "btnTupo"}}) {
    open(tab, kLostHero);
    EXPECT_EQ(shownPage(), Page::HeroList);
    open(tab, kNobody);
    EXPECT_EQ(text("mTTFName"), GameString(texts::chooseHero));
    tap(trainButton);
    EXPECT_EQ(unwantedRequest(), "");
  }
  Data::g_player.level = 23;
  tap("mBtnYuanShen");
  EXPECT_TRUE(wasTipShown(gameText(texts::neededLevel, 24)));
  EXPECT_TRUE(find("btnTupo")) << "the former tab is still open";
}

TEST_F(Training, SpecialTrainingKeepsLockedValuesAndOffersTheOthers) {
  constexpr std::array<uint8_t, 5> kFormerValues{45, 10, 20, 30, 40};
  Data::CHero& hero = partnerHero();
  hero.specialTraining = kFormerValues;
  openPartnerTraining();
  tap("m_pBtnSpecialPY");
  tap("row1/m_pBtnSelect");
  tap("row3/m_pBtnSelect");
  EXPECT_EQ(text("m_pIngots"), "40") << "each lock costs 20 ingots";
  root()->ClosePopups();
  openPartnerTraining();
  tap("m_pBtnSpecialPY");
  EXPECT_EQ(text("m_pIngots"), "40") << "the locks are remembered";
  const auto receiveOffer = [](uint64_t heroUid) {
    reply(TrainSpecially, Body().u64(heroUid).u8(50).u8(10).u8(5).u8(30).u8(90));
  };
  for (const bool isAccepted : {false, true}) {
    tap("m_pBtnPY");
    EXPECT_EQ(receivedRequest(), request(TrainSpecially, Body().u64(kPartner).u8(2).u8(1).u8(3))) << "two locks: 1, 3";
    receiveOffer(kPartner);
    EXPECT_THAT(text("row0/value"), HasSubstr("0.45 → 0.50"));
    saveGalleryPicture("training_special_offer.png");
    tap(isAccepted ? "m_pBtnSave" : "m_pBtnCancle");
    EXPECT_EQ(hero.specialTraining, kFormerValues);
  }
  EXPECT_EQ(receivedRequest(), request(AcceptSpecially, Body().u64(kPartner)));
  reply(AcceptSpecially, {});
  EXPECT_EQ(hero.specialTraining[0], 50);
  EXPECT_TRUE(find("m_pBtnPY"));

  receiveOffer(kPartner + 1);
  EXPECT_FALSE(find("m_pBtnSave")) << "the offer is for another hero";
  receiveOffer(kPartner);
  receiveOffer(kPartner + 1);
  EXPECT_TRUE(find("m_pBtnSave")) << "an offer for another hero doesn't replace this hero's offer";
  tap("m_pBtnCancle");
  receiveOffer(kPartner);
  EXPECT_FALSE(find("m_pBtnSave")) << "servers repeat offers at each login, but the player has declined this one";

  for (const char* row : {"row0", "row2", "row4"}) {
    tap(row + std::string("/m_pBtnSelect"));
  }
  tap("m_pBtnPY");
  EXPECT_TRUE(wasTipShown(texts::allLocked));
  hero.specialTraining.fill(90);
  tap("row0/m_pBtnSelect");
  tap("m_pBtnPY");
  EXPECT_TRUE(wasTipShown(texts::allAtLimit));
  EXPECT_EQ(unwantedRequest(), "");
}

// Each reply arrives after 0.8 seconds. Just after it, the player taps again, and can't have seen the result yet.
TEST_F(Training, IgnoresATapJustAfterALateReply) {
  const auto tapBeforeAndAfterReply = [](engine::Point button, Message message, const Body& lateReply) {
    run(1);
    tapAtOnce(button);
    ASSERT_TRUE(Data::isWaiting());
    run(0.8f);
    receive(5, message, lateReply);
    run(0.2f);
    tapAtOnce(button);
    EXPECT_FALSE(Data::isWaiting()) << "after message " << +message;
  };
  openPartnerTraining();
  tap("m_pBtnSpecialPY");
  // With an offer, the button to accept it covers this edge of the button for training.
  const engine::Point sharedEdge = find("m_pBtnPY")->toWorldSpace({find("m_pBtnPY")->size().width - 5, 10});
  tapBeforeAndAfterReply(sharedEdge, TrainSpecially, Body().u64(kPartner).u8(50).u8(10).u8(5).u8(30).u8(90));
  tapBeforeAndAfterReply(sharedEdge, AcceptSpecially, {});
  root()->ClosePopups();

  give(kSpiritEssence, 12);
  partnerHero().spiritLevel = 1;
  partnerHero().evolvedSpiritLimit = 5;
  open(Spirit);
  const engine::Point feedButton = find("mBtnPY")->toWorldSpace({20, 20});
  tapBeforeAndAfterReply(feedButton, FeedSpirit, spiritFed(8, 2));  // the next feeding takes six items instead of four
}

TEST_F(Training, OfAttributesShowsTheResultOfEachAttempt) {
  give(kTrainingPill, 3);  // each replaces ten ingots
  Data::g_player.vipLevel = 5;
  Data::g_player.ingots = 30;
  openPartnerTraining();
  tap("m_pBtnExtremeOpt");
  EXPECT_TRUE(wasTipShown(gameText(texts::neededVipLevel, 8)));
  tap("m_pBtnGoldOpt");
  tap("m_pBtnTenPY");
  EXPECT_TRUE(wasTipShown(texts::tooFewIngotsForAttributes));

  // The wish that all chosen attributes rise needs two of them. It disappears with the second attribute.
  const char *allMustRise = "m_pItemNode_1", *strength = "m_pItemNode_2", *agility = "m_pItemNode_3";
  for (const char* checkBox : {strength, agility, allMustRise, agility}) {
    tap(checkBox);
  }
  tap("m_pBtnOnePY");
  constexpr uint8_t kMasterMode = 3, kOnce = 1;
  constexpr uint16_t kStrength = 1 << 1;
  EXPECT_EQ(receivedRequest(), request(Train, Body().u64(kPartner).u8(kMasterMode).u8(kOnce).u8(0).u16(kStrength)));
  Body results;
  results.u8(kMasterMode).u8(3);
  for (const int16_t strengthChange : {5, -2, 8}) {
    const bool isApplied = strengthChange > 0;
    results.u64(0).i16(strengthChange).i16(1).i16(0).i16(-1).u8(isApplied);
  }
  constexpr uint8_t kPillsUsed = 1;
  constexpr uint32_t kPillsLeft = 0;
  reply(Train, results.u8(kPillsUsed).u64(pileUid(kTrainingPill)).u8(0).u32(kPillsLeft));
  saveGalleryPicture("training_results.png");
  EXPECT_THAT(text("row1/status"), StartsWith(GameString(texts::notApplied)));
  EXPECT_EQ(text("m_pResultNode/change0"), "+13") << "the sum contains only applied results";
  Data::g_player.silverTrainingsToday = 491;  // the daily limit is 500
  root()->ClosePopups();
  openPartnerTraining();
  tap("m_pBtnSliverOpt");
  tap("m_pBtnTenPY");
  EXPECT_TRUE(wasTipShown(texts::tooFewTrainingsToday));
}

// Only saves pictures for the gallery, with the largest numbers.
TEST_F(Training, ShowsLargeNumbers) {
  Data::CHero& hero = partnerHero(5);
  hero.potential = UINT16_MAX;
  hero.spiritLevel = 9;
  hero.evolvedSpiritLimit = 10;
  hero.properties.fill(9999999);
  hero.attributes.fill(999999);
  hero.specialTraining.fill(250);
  hero.SetLevel(100);
  Data::g_player.level = 100;
  Data::g_player.silver = Data::g_player.ingots = 2000000000;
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
