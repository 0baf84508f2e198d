#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Heroes/HeroChuanGongLayer.h"
#include "Classes/UI/Heroes/HeroGenHuanLayer.h"
#include "Classes/UI/Heroes/HeroListing.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/PowerTransfer.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

namespace texts {
constexpr uint32_t soldForSilver = 190, lineupNotForSale = 262, notEnoughSilver = 435, duplicateInLineup = 592,
                   levelLimitReached = 593, tooMuchExperience = 594, partnersNotForSale = 1694, confirmSale = 2031,
                   goesToReserve = 2202, losesTrainedHeroes = 2230, neededForBreakthroughs = 2231, sellSelected = 1649;
}

using TrainingPage = CHeroPYBaseLayer;

// A player with lists of heroes: for sales, for the lineup, and for power transfers, in which one hero gets the
// experience of others.
//
// Besides the lead hero and the partners, he has ten *spare* heroes, whom he can give away. They are duplicates of the
// partners, which means that they have the same hero ids. But partners share the player's level, and spare heroes have
// levels of their own: from 1 for the first one to 10 for the last one.
class HeroLists : public HeroesTest {
 protected:
  static constexpr uint64_t kSpareHeroes = 10;
  // Unique ids. The ten spare heroes have the ids from kSpare on, and those that a test adds begin with kFurtherSpare.
  static constexpr uint64_t kSpare = 100, kFurtherSpare = 120;
  static constexpr uint64_t kWeakestSpare = kSpare, kSpareOfHighestLevel = kSpare + kSpareHeroes - 1;
  static constexpr size_t kLeadAndPartners = 1 + kPartners;
  static constexpr uint64_t kPartnerInReserve = kPartner + 5;

  void SetUp() override {
    HeroesTest::SetUp();
    for (uint16_t i = 0; i < kSpareHeroes; ++i) {
      const int partnerId = kBeggar + i % kPartners;
      addHero(static_cast<uint16_t>(partnerId), kSpare + i, static_cast<uint16_t>(1 + i));
    }
  }
  static void addHero(uint16_t id, uint64_t uid, uint16_t level) {
    Data::g_player.Put(Data::CHero::CreateDropHero(id, uid, level));
  }
  static void keepOnlyLineup() {
    constexpr uint64_t kFirstInReserve = kPartner + 2;
    keepOnlyLeadAndPartners();
    for (uint64_t uid = kFirstInReserve; uid < kPartner + kPartners; ++uid) {
      removeHero(uid);
    }
  }
  // Leaves the player only the lead hero, the ascetic, who is the last partner, and three duplicates of the ascetic.
  // The list has them in this order.
  static void keepOnlyTheAsceticWithThreeDuplicates() {
    keepOnlyLeadAndPartners();
    for (uint64_t i = 0; i < 3; ++i) {
      addHero(kAscetic, kSpare + i, 1);
    }
    for (uint64_t i = 0; i < kPartners - 1; ++i) {
      removeHero(kPartner + i);
    }
  }
  static void keepOnlyLeadAndPartners() {
    for (uint64_t i = 0; i < kSpareHeroes; ++i) {
      removeHero(kSpare + i);
    }
  }
  static std::vector<Data::CHero*> allHeroesStrongestFirst() { return sortedHeroes(heroQualityMask(kAllQualities)); }
  // Returns a spare hero by his index, from 0 to 9. His level is his index + 1.
  static Data::CHero& spareHero(uint64_t index) { return *Data::g_player.GetHero(kSpare + index); }

  static void open(int page) {
    forgetRequest();
    Game::OpenInterface(page);
    run(0.1f);
  }
  static void openPicker(const HeroPicking& picking) {
    openPage<CHeroGenHuanLayer>(picking);
    run(0.1f);
  }
  static void openLineupPicker(int slot) { openPicker({.purpose = HeroPicking::Lineup, .slot = slot}); }
  // Scrolls the open list until its first row is no longer visible.
  static void scrollListDown() {
    run(1);  // otherwise, the touch would count as the second half of a double tap
    auto& touches = engine::director().touches();
    touches.began(0, {240, 300});
    for (float y = 300; y <= 700; y += 40) {
      touches.moved(0, {240, y});
    }
    touches.ended(0, {240, 700});
    run(2);
    ASSERT_FALSE(find("row0"));
  }
  // Returns whether a tab of the training page is shown. Its button is disabled then.
  static bool isTabShown(const char* tabButton) {
    return !dynamic_cast<const engine::Button&>(*find(tabButton)).isEnabled();
  }
  // Button with which the player confirms the picked heroes.
  static constexpr engine::Point kConfirmPick = kBottomButton;

  // Requests a move from the reserve to a slot that the game chooses.
  static void requestMoveIntoLineup(uint64_t partnerUid) {
    GameNet::requestAnyLineupSlot(partnerUid);
    run(0.1f);
  }
  // Returns the body of the request that moves a hero from the reserve to a slot of the lineup. The reply has the same
  // body.
  static peer::Body moveFromReserve(uint64_t uid, int16_t slot) {
    return peer::Body().i16(kReserve).i16(slot).u64(uid);
  }

  // --- The page with the list of all heroes ---

  // At first, the strongest hero comes first after the lineup. These buttons of the list and of the picker reverse
  // this.
  static constexpr const char *kReverseOrder = "mSortedButton", *kReverseOrderOfPicker = "mpBtnSorted";
  // The same button begins a sale, and then sells the selected heroes.
  static constexpr const char* kSaleButton = "m_pSale";
  static void beginSale() { tap(kSaleButton); }
  // Returns whether the button offers to sell selected heroes. Otherwise, it ends the sale.
  static bool isAnybodySelectedForSale() { return text(kSaleButton) == GameString(texts::sellSelected); }
  // Requests the sale of these heroes, and simulates the server's reply.
  static void sellTogether(const std::vector<uint64_t>& uids) {
    constexpr uint16_t kNoneLeft = 0;
    std::vector<GameNet::Sale> sales;
    peer::Body sold;
    for (const uint64_t uid : uids) {
      sales.push_back({.kind = Data::EType::Hero, .uid = uid, .count = 1});
      sold.u8(static_cast<uint8_t>(Data::EType::Hero)).u64(uid).u16(kNoneLeft).zeros(1);
    }
    GameNet::requestSale(sales);
    receive(message::RemovedObjects, sold);
  }
  // Returns the line of a question which says that the player would lose a trained hero.
  static std::string warningAboutTrained(const Data::CHero& hero) {
    return gameText(texts::losesTrainedHeroes, lookOf(Thing::of(hero)).name);
  }
  // Returns the check box with which the player selects the hero in this row, during a sale or in the picker.
  static std::string checkBoxIn(int row) { return formatText("row%d/mBtnSelect", row); }

  // --- Power transfers ---

  static constexpr const char *kChooseConsumedHeroes = "putAll", *kTransfer = "give";
  static constexpr uint64_t kReceiver = kSpare + 5;  // a spare hero who can get experience

  static void openTransfer(uint64_t receiverUid, const std::vector<uint64_t>& consumedUids = {}) {
    forgetRequest();
    openPage<CHeroChuanGongLayer>(receiverUid, consumedUids);
    run(0.1f);
  }
  // Returns the unique ids of the heroes that the shown power transfer would consume.
  static std::vector<uint64_t> consumedHeroes() { return findOpenScreen<CHeroChuanGongLayer>()->consumedUids(); }
  // Opens a power transfer and lets the game choose the consumed heroes.
  static std::vector<uint64_t> fillTransfer(uint64_t receiverUid) {
    openTransfer(receiverUid);
    tap(kChooseConsumedHeroes);
    return consumedHeroes();
  }
};

TEST_F(HeroLists, LineupComesFirstInBothOrders) {
  constexpr size_t kFirstAfterLineup = 3;
  const Data::CHero& weakestHero = spareHero(0);
  const auto strongestFirst = allHeroesStrongestFirst(), weakestFirst = allHeroesWeakestFirst();
  for (const auto& [order, heroes] : {std::pair{"strongest first", strongestFirst}, {"weakest first", weakestFirst}}) {
    SCOPED_TRACE(order);
    ASSERT_EQ(heroes.size(), kLeadAndPartners + kSpareHeroes);
    EXPECT_EQ(heroes[0], &lead());
    EXPECT_EQ(heroes[1], &partnerHero(0));
    EXPECT_EQ(heroes[2], &partnerHero(1));
  }
  EXPECT_EQ(strongestFirst.back(), &weakestHero);
  EXPECT_EQ(weakestFirst[kFirstAfterLineup], &weakestHero);
}

// The servers sort a list by swapping two heroes at a time. Here, two equal heroes stand before a stronger one. The
// stronger one changes places with the first hero, so that the equal ones are in reverse order afterwards.
TEST_F(HeroLists, EqualHeroesHaveTheSameOrderAsInTheServersLists) {
  constexpr uint64_t kFirstEqual = kSpare, kSecondEqual = kSpare + 1, kStronger = kSpare + 2;
  constexpr uint16_t kLevel = 5, kHigherLevel = 9;
  keepOnlyLeadAndPartners();
  addHero(kBeggar, kFirstEqual, kLevel);
  addHero(kBeggar, kSecondEqual, kLevel);
  addHero(kBeggar, kStronger, kHigherLevel);
  std::vector<uint64_t> sortedUids;
  for (const Data::CHero* hero : sortedHeroes(heroQualityMask(kAllQualities))) {
    const bool isAdded = hero->uid >= kSpare;
    if (isAdded) sortedUids.push_back(hero->uid);
  }
  EXPECT_THAT(sortedUids, ElementsAre(kStronger, kSecondEqual, kFirstEqual));
}

TEST_F(HeroLists, ListsScrollToTheTopWhenTheirOrderChanges) {
  openHub(kPlayerLevel);
  for (const auto& [page, orderButton] :
       {std::pair{Page::HeroList, kReverseOrder}, {Page::HeroPicker, kReverseOrderOfPicker}}) {
    SCOPED_TRACE(orderButton);
    open(page);
    ASSERT_NO_FATAL_FAILURE(scrollListDown());
    tap(orderButton);
    run(0.1f);
    EXPECT_TRUE(find("row0")) << "the first row must be visible again";
  }
}

TEST_F(HeroLists, InformationAboutAHeroDescribesHim) {
  const char* const description = "mHeroDescription";
  openHub(kPlayerLevel);
  openThingInfo({Thing::Hero, kAscetic});
  saveGalleryPicture("heroes_detail.png");
  EXPECT_FALSE(text(description).empty());
}

TEST_F(HeroLists, InformationAboutTheLeadHeroShowsNoExperience) {
  const char* const experience = "mTTFExp";
  openHub(kPlayerLevel);
  openThingInfo(Thing::of(lead()));
  EXPECT_EQ(text(experience), "") << "the lead hero has no experience of his own";
}

TEST_F(HeroLists, TrainingPageShowsAPickedHeroOnTheSameTab) {
  constexpr engine::Point kHeadOfTrainedHero{76, 580};
  const char *spiritTab = "mBtnYuanShen", *rowOfAnotherHero = "row1";
  openHub(kPlayerLevel);
  openPage<TrainingPage>(kSpare, TrainingPage::Spirit);
  tap(kHeadOfTrainedHero);
  ASSERT_EQ(shownPage(), Page::HeroPicker);
  tap(rowOfAnotherHero);
  tap(kConfirmPick);
  ASSERT_EQ(shownPage(), Page::Training);
  const Data::CHero* trainedHero = TrainingPage::findHero();
  ASSERT_TRUE(trainedHero);
  EXPECT_NE(trainedHero->uid, kSpare);
  EXPECT_TRUE(isTabShown(spiritTab)) << "the page was opened with this tab";
}

TEST_F(HeroLists, TrainingPageClosesIfItsHeroIsLost) {
  openHub(kPlayerLevel);
  open(Page::Heroes);
  open(Page::HeroList);
  openPage<TrainingPage>(kSpare);
  removeHero(kSpare);
  root()->updateScreens();
  EXPECT_EQ(shownPage(), Page::HeroList);
  tap(kBackButton);
  EXPECT_EQ(shownPage(), Page::Heroes) << "the way back must not lead to the training page of the lost hero";
}

// --- Power transfers ---

TEST_F(HeroLists, PlayerPicksTheHeroesThatAPowerTransferConsumes) {
  constexpr engine::Point kPlaceForConsumedHero{82, 384};
  const char* const rowOfAnotherHero = "row1";
  openHub(kPlayerLevel);
  openTransfer(kWeakestSpare);
  tap(kPlaceForConsumedHero);
  EXPECT_EQ(shownPage(), Page::HeroPicker);
  tap(checkBoxIn(2));
  tap(rowOfAnotherHero);  // a tap anywhere on a row picks the hero, too
  saveGalleryPicture("heroes_picker.png");
  tap(kConfirmPick);
  EXPECT_EQ(shownPage(), Page::PowerTransfer);
  EXPECT_EQ(consumedHeroes().size(), 2u);
  saveGalleryPicture("heroes_transfer.png");
}

TEST_F(HeroLists, ListLeadsToThePowerTransferForAHero) {
  const char *transferToFirstAfterLineup = "row3/mBtnCG", *nameOfReceiver = "mTTFName1";
  const Data::CHero& weakestHero = spareHero(0);
  openHub(kPlayerLevel);
  open(Page::HeroList);
  tap(kReverseOrder);  // now the weakest hero comes first after the lineup
  tap(transferToFirstAfterLineup);
  EXPECT_EQ(shownPage(), Page::PowerTransfer);
  EXPECT_EQ(text(nameOfReceiver), weakestHero.GetItemName());
}

TEST_F(HeroLists, ReceiverOfAPowerTransferGetsTheExperienceOfTheConsumedHeroes) {
  const std::vector<uint64_t> noHeroes, oneHero = {kSpareOfHighestLevel};
  const int formerLevel = Data::g_player.GetHero(kReceiver)->GetLevel();
  EXPECT_EQ(previewTransfer(kReceiver, noHeroes).level, formerLevel);

  const TransferResult result = previewTransfer(kReceiver, oneHero);
  EXPECT_EQ(result.experience, totalExperienceOf(oneHero));
  EXPECT_GT(result.level, formerLevel);
}

TEST_F(HeroLists, ReceiverOfAPowerTransferCannotExceedThePlayersLevel) {
  const uint64_t receiverUid = kWeakestSpare;  // a hero of level 1
  const std::vector<uint64_t> consumed = {kSpareOfHighestLevel};
  Data::g_player.level = 2;
  const TransferResult result = previewTransfer(receiverUid, consumed);
  EXPECT_EQ(result.level, 2);
  EXPECT_LT(result.experience, totalExperienceOf(consumed)) << "the receiver can't get all experience";

  EXPECT_FALSE(requirePossibleTransfer(receiverUid, consumed)) << "a part of the experience would be lost";
  EXPECT_TRUE(wasTipShown(texts::tooMuchExperience));
}

// The hero table has a highest level for each hero. He can't exceed the player's level either.
TEST_F(HeroLists, HeroCannotExceedTheHighestLevelInTheHeroTable) {
  Data::CHero& hero = spareHero(0);
  Data::g_player.level = 999;  // so high that only the limit in the table counts
  EXPECT_FALSE(isAtLevelLimit(hero)) << "the hero still has level 1";
  hero.SetLevel(hero.GetLevelUpLimit());
  EXPECT_TRUE(isAtLevelLimit(hero));
}

// The lead hero and the partners always have the player's level, so they can't get experience.
TEST_F(HeroLists, LeadHeroAndPartnersCannotReceivePowerTransfers) {
  const char *transferToLead = "row0/mBtnCG", *transferToFirstPartnerInReserve = "row3/mBtnCG";
  openHub(kPlayerLevel);
  open(Page::HeroList);
  EXPECT_FALSE(find(transferToLead)) << "the list must not offer the lead hero a transfer";
  EXPECT_FALSE(find(transferToFirstPartnerInReserve)) << "the list must not offer partners a transfer either";

  // Even if the page for transfers is open for such a hero, it must refuse the transfer.
  const std::vector<uint64_t> consumedUids = {kWeakestSpare};
  for (const auto& [receiver, receiverUid] : {std::pair{"the lead hero", kLead},
                                              {"a partner in the lineup", kPartner},
                                              {"a partner in the reserve", kPartnerInReserve}}) {
    SCOPED_TRACE(receiver);
    openTransfer(receiverUid, consumedUids);
    tap(kTransfer);
    EXPECT_TRUE(wasTipShown(texts::levelLimitReached));
    EXPECT_TRUE(hasSentNothing());
  }
}

TEST_F(HeroLists, PickerForTheReceiverOfAPowerTransferOmitsTheLineup) {
  const char* const lineupMarkInFirstRow = "row0/m_pShangZhen";
  openHub(kPlayerLevel);
  openPicker({.purpose = HeroPicking::Receiver});
  EXPECT_FALSE(find(lineupMarkInFirstRow)) << "the heroes of the lineup would be at the top of the list";
}

TEST_F(HeroLists, GameFillsATransferWithTheWeakestHeroesFirst) {
  const auto strength = [](uint64_t uid) {
    const Data::CHero* hero = Data::g_player.GetHero(uid);
    return std::pair(hero->GetQuality(), hero->GetLevel());
  };
  openHub(kPlayerLevel);
  const std::vector<uint64_t> consumed = fillTransfer(kReceiver);
  ASSERT_GT(consumed.size(), 2u);
  EXPECT_EQ(consumed[0], kWeakestSpare);
  EXPECT_TRUE(std::ranges::is_sorted(consumed, {}, strength)) << "stronger heroes must come later";
}

// A transfer costs one silver for each point of experience.
TEST_F(HeroLists, GameFillsATransferOnlyWithHeroesForWhomThePlayerCanPay) {
  openHub(kPlayerLevel);
  const std::vector<uint64_t> allChosen = fillTransfer(kReceiver);
  ASSERT_GT(allChosen.size(), 2u);
  const std::vector<uint64_t> firstTwo = {allChosen[0], allChosen[1]};
  Data::g_player.silver = static_cast<uint32_t>(totalExperienceOf(firstTwo));
  EXPECT_EQ(fillTransfer(kReceiver), firstTwo);

  Data::g_player.silver = 1;
  EXPECT_THAT(fillTransfer(kReceiver), ElementsAre()) << "the player can't even pay for one hero";
  EXPECT_TRUE(wasTipShown(texts::notEnoughSilver));
}

TEST_F(HeroLists, GameFillsATransferOnlyWithAsManyHeroesAsTheReceiverNeeds) {
  openHub(kPlayerLevel);
  Data::CHero& receiver = *Data::g_player.GetHero(kReceiver);
  Data::g_player.level = receiver.GetLevel();  // the receiver can't exceed this level
  receiver.experience += static_cast<uint32_t>(gainableExperience(receiver)) - 1;
  ASSERT_EQ(gainableExperience(receiver), 1);
  EXPECT_THAT(fillTransfer(kReceiver), ElementsAre(kWeakestSpare))
      << "the receiver can only get one more point of experience, for which one hero is enough";
}

// For his next breakthrough, a partner needs two duplicates, who are heroes of the same kind. At first, each partner
// has at most two.
TEST_F(HeroLists, GameFillsATransferWithNeededDuplicatesOnlyIfNoOthersAreLeft) {
  openHub(kPlayerLevel);
  for (const uint64_t surplusDuplicate : {kFurtherSpare, kFurtherSpare + 1}) {
    addHero(kBeggar, surplusDuplicate, 1);
  }
  EXPECT_EQ(fillTransfer(kReceiver).size(), 2u) << "the beggar now has two more duplicates than he needs";
  tap(kTransfer);
  EXPECT_TRUE(hasSentRequest());

  for (const uint64_t consumed : consumedHeroes()) {
    removeHero(consumed);
  }
  EXPECT_FALSE(fillTransfer(kReceiver).empty()) << "only needed duplicates are left, so the game must choose them";
  tap(kTransfer);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because partners need these heroes";
}

// --- Sales ---

TEST_F(HeroLists, LineupAndPartnersCannotBeSold) {
  const std::string heroInLineup = checkBoxIn(0), partnerInReserve = checkBoxIn(3);
  openHub(kPlayerLevel);
  open(Page::HeroList);
  saveGalleryPicture("heroes_list.png");
  beginSale();
  tap(heroInLineup);
  EXPECT_TRUE(wasTipShown(texts::lineupNotForSale));
  tap(partnerInReserve);
  EXPECT_TRUE(wasTipShown(texts::partnersNotForSale));
}

TEST_F(HeroLists, TapAnywhereOnARowSelectsTheHeroForSale) {
  const char* const priceInFirstRowAfterLineup = "row3/mTTFPrice";
  openHub(kPlayerLevel);
  open(Page::HeroList);
  beginSale();
  tap(kReverseOrder);  // now the weakest hero comes after the lineup
  tap(priceInFirstRowAfterLineup);
  saveGalleryPicture("heroes_sale.png");
  EXPECT_TRUE(spareHero(0).saleFlag);
  EXPECT_TRUE(isAnybodySelectedForSale());
  root()->updateScreens();
  EXPECT_TRUE(isAnybodySelectedForSale()) << "a refresh must keep the selection";
}

TEST_F(HeroLists, HeroWhoJoinsTheLineupIsNoLongerSelectedForSale) {
  constexpr int16_t kFreeSlot = 3;
  openHub(kPlayerLevel);
  spareHero(0).saleFlag = true;
  open(Page::HeroList);
  beginSale();
  EXPECT_TRUE(isAnybodySelectedForSale());
  spareHero(0).position = kFreeSlot;
  root()->updateScreens();
  EXPECT_FALSE(isAnybodySelectedForSale());
}

TEST_F(HeroLists, TipNamesThePriceOfAllSoldHeroes) {
  const uint64_t firstUid = spareHero(0).uid, secondUid = spareHero(1).uid;
  const int priceOfBoth = spareHero(0).GetSellPrice() + spareHero(1).GetSellPrice();
  openHub(kPlayerLevel);
  sellTogether({firstUid, secondUid});
  EXPECT_TRUE(wasTipShown(gameText(texts::soldForSilver, priceOfBoth)));
  EXPECT_FALSE(Data::g_player.GetHero(firstUid)) << "a sold hero must be gone";
}

// Heroes count as trained if they have evolved, if their spirit has risen, or if they have reached level 11.
TEST_F(HeroLists, PlayerConfirmsTheSaleOfTrainedHeroes) {
  Data::CHero& hero = spareHero(0);
  hero.saleFlag = true;
  openHub(kPlayerLevel);
  open(Page::HeroList);
  beginSale();
  hero.evolutions = 1;
  tap(kSaleButton);
  EXPECT_THAT(text(kQuestion), HasSubstr(warningAboutTrained(hero)));
  EXPECT_TRUE(hasSentNothing());
  tap(kNoButton);

  hero.evolutions = 0;
  hero.SetLevel(11);
  tap(kSaleButton);
  EXPECT_THAT(text(kQuestion), HasSubstr(warningAboutTrained(hero)));
  EXPECT_TRUE(hasSentNothing());
}

TEST_F(HeroLists, PlayerConfirmsAPowerTransferThatConsumesTrainedHeroes) {
  openHub(kPlayerLevel);
  spareHero(0).evolutions = 1;  // heroes count as trained if they have evolved
  openTransfer(kReceiver, {spareHero(0).uid});
  tap(kTransfer);
  EXPECT_THAT(text(kQuestion), HasSubstr(warningAboutTrained(spareHero(0))));
  EXPECT_TRUE(hasSentNothing());
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

// For his next breakthrough, a partner needs two duplicates, who are heroes of the same kind.
TEST_F(HeroLists, PlayerConfirmsTheSaleOfDuplicatesThatAPartnerNeeds) {
  const std::string firstDuplicate = checkBoxIn(2), secondDuplicate = checkBoxIn(3);
  keepOnlyTheAsceticWithThreeDuplicates();
  openHub(kPlayerLevel);
  open(Page::HeroList);
  beginSale();
  tap(firstDuplicate);
  tap(secondDuplicate);
  tap(kSaleButton);
  saveGalleryPicture("heroes_missed.png");
  const std::string bothSelectedAscetics = "苦行僧*2";
  const std::string warning = gameText(texts::neededForBreakthroughs, bothSelectedAscetics);
  EXPECT_EQ(text(kQuestion), gameText(texts::confirmSale, warning))
      << "the game must ask first, because only one duplicate would be left";
  tap(kNoButton);

  tap(secondDuplicate);  // removes him from the selection
  tap(kSaleButton);
  EXPECT_TRUE(hasSentRequest()) << "two duplicates would be left, so no question is needed";
}

TEST_F(HeroLists, PlayerConfirmsTheSaleOfHeroesFromAnEarlierSelection) {
  openHub(kPlayerLevel);
  spareHero(0).saleFlag = true;  // selected on an earlier visit

  // The game also asks if a partner needs the selected hero for a breakthrough. So this partner must be gone.
  removeHero(kPartner);
  open(Page::HeroList);
  tap(kSaleButton);
  EXPECT_TRUE(hasSentNothing()) << "the first tap must only show the selected hero";
  saveGalleryPicture("heroes_selected_earlier.png");
  tap(kSaleButton);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because the player may have forgotten the selected hero";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

// --- The lineup ---

TEST_F(HeroLists, LeadHeroLooksDifferentAfterHisReincarnation) {
  const auto figureOfLead = [] { return find("m_HeroImage0")->children().front()->name(); };
  int8_t& rebirths = Data::g_skills.pReincarnationInfo.level;
  openHub(kPlayerLevel);
  open(Page::Lineup);
  saveGalleryPicture("heroes_lineup.png");
  const std::string formerFigure = figureOfLead();

  rebirths = 1;
  root()->updateScreens();
  EXPECT_NE(figureOfLead(), formerFigure);
}

TEST_F(HeroLists, LineupPageChoosesTheSlotWhereTheFingerIsLifted) {
  constexpr engine::Point kFirstSlot{90, 524}, kSecondSlot{240, 524};
  const char* const frameOfSecondSlot = "frame1";
  openHub(kPlayerLevel);
  open(Page::Lineup);
  drag(kFirstSlot, kSecondSlot);
  EXPECT_TRUE(find(frameOfSecondSlot)) << "the chosen slot must have a frame";
}

TEST_F(HeroLists, PickerForATakenSlotCanBeConfirmedAtOnce) {
  constexpr engine::Point kSecondSlot{240, 524}, kChangeButton{240, 146};
  openHub(kPlayerLevel);
  open(Page::Lineup);
  tap(kSecondSlot);
  tap(kChangeButton);
  EXPECT_EQ(shownPage(), Page::HeroPicker) << "the player can pick another hero for this slot";
  tap(kConfirmPick);
  EXPECT_EQ(shownPage(), Page::Lineup) << "the hero of this slot must be picked already";
}

TEST_F(HeroLists, PartnerFromTheReserveMovesToTheFirstFreeSlot) {
  constexpr int16_t kFirstFreeSlot = 3;  // after the lead hero and two partners, who have the slots 0 to 2
  openHub(kPlayerLevel);
  Server server;
  connectTo(server);
  requestMoveIntoLineup(kPartnerInReserve);
  EXPECT_EQ(nextRequestAboutHeroes(server),
            requestText(message::MoveInLineup, moveFromReserve(kPartnerInReserve, kFirstFreeSlot)));
}

TEST_F(HeroLists, PartnerFromTheReserveReplacesTheWeakestPartnerOfAFullLineup) {
  Data::CHero &strongPartner = partnerHero(0), &weakPartner = partnerHero(1);
  strongPartner.properties[Data::PROPERTY_STRENGTH] = 100'000;  // raises his combat power
  setLineupSize(3);                                             // full with the lead hero and these two partners
  openHub(kPlayerLevel);
  Server server;
  connectTo(server);
  requestMoveIntoLineup(kPartnerInReserve);
  const peer::Body moveToWeakPartnersSlot = moveFromReserve(kPartnerInReserve, weakPartner.position);
  EXPECT_EQ(nextRequestAboutHeroes(server), requestText(message::MoveInLineup, moveToWeakPartnersSlot));
  receive(message::MoveInLineup, moveToWeakPartnersSlot);  // the reply repeats the request
  EXPECT_TRUE(wasTipShown(gameText(texts::goesToReserve, weakPartner.GetItemName())));
}

TEST_F(HeroLists, PickerNeverBeginsWithALockedPartner) {
  constexpr uint16_t kLevelWithLockedPartners = 18;  // only two of the six partners are unlocked
  constexpr int kFreeSlot = 3;
  const char* const reasonForLock = "row0/lock";
  keepOnlyLeadAndPartners();
  openHub(kLevelWithLockedPartners);
  openLineupPicker(kFreeSlot);
  saveGalleryPicture("heroes_picker_lineup.png");
  EXPECT_TRUE(find(checkBoxIn(0))) << "the player can pick the first hero";
  EXPECT_EQ(text(reasonForLock), "") << "the first hero must not be locked";
  tap(kReverseOrderOfPicker);
  EXPECT_EQ(text(reasonForLock), "") << "the first hero must not be locked in the opposite order either";
}

// The list begins with the three heroes of the lineup. They can't move to a free slot, because their own slots would
// become gaps.
TEST_F(HeroLists, PickerForAFreeSlotScrollsToTheReserve) {
  constexpr int kFreeSlot = 3;
  const char *heroInLineup = "row1", *firstHeroInReserve = "row3";
  keepOnlyLeadAndPartners();
  openHub(kPlayerLevel);
  openLineupPicker(kFreeSlot);
  saveGalleryPicture("heroes_picker_free.png");
  EXPECT_FALSE(find(heroInLineup)) << "this row must be scrolled away";
  EXPECT_TRUE(find(firstHeroInReserve));
}

TEST_F(HeroLists, LineupPageChoosesAndMarksTheFirstFreeSlot) {
  const char *frameOfFreeSlot = "frame3", *buttonOfFreeSlot = "m_pBtnShenDian3";
  keepOnlyLeadAndPartners();
  openHub(kPlayerLevel);
  open(Page::Lineup);
  EXPECT_TRUE(find(frameOfFreeSlot)) << "the page must choose this slot, which then has a frame";
  EXPECT_TRUE(isMarked(buttonOfFreeSlot, Marker::RedPoint)) << "a partner from the reserve can take it";
}

// A duplicate is a hero of the same kind as one of the partners. The lineup can't have both.
TEST_F(HeroLists, DuplicateOfAPartnerInTheLineupCanOnlyReplaceHim) {
  constexpr int kFreeSlot = 3;
  const Data::CHero& partner = partnerHero();
  const auto reasonWhyDuplicateIsLocked = [](int slot) {
    openHub(kPlayerLevel);
    openLineupPicker(slot);
    return text("row3/lock");
  };
  keepOnlyLineup();  // so that the duplicate is in the first row after these three heroes
  addHero(partner.GetID(), kSpare, kPlayerLevel);
  EXPECT_EQ(reasonWhyDuplicateIsLocked(partner.position), "");
  EXPECT_EQ(reasonWhyDuplicateIsLocked(kFreeSlot), GameString(texts::duplicateInLineup));
  saveGalleryPicture("heroes_picker_namesake.png");
}

}  // namespace
}  // namespace Halvorn
