#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Heroes/HeroChuanGongLayer.h"
#include "Classes/UI/Heroes/HeroGenHuanLayer.h"
#include "Classes/UI/Heroes/HeroListing.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/PowerTransfer.h"
#include "tests/game/NextRequest.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

namespace texts {
constexpr uint32_t soldForSilver = 190, lineupNotForSale = 262, notEnoughSilver = 435, duplicateInLineup = 592,
                   levelLimitReached = 593, tooMuchExperience = 594, partnersNotForSale = 1694, confirmSale = 2031,
                   goesToReserve = 2202, neededForBreakthroughs = 2231;
}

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
  static constexpr uint64_t kWeakestSpare = kSpare, kStrongestSpare = kSpare + kSpareHeroes - 1;
  static constexpr size_t kLeadAndPartners = 1 + kPartners;
  static constexpr int kLineup = 3;  // heroes in the lineup, who are always the first ones in a list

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
  // Adds two further duplicates of a partner. For a breakthrough, he needs two duplicates.
  static void addTwoDuplicates(uint16_t partnerId) {
    addHero(partnerId, kFurtherSpare, 1);
    addHero(partnerId, kFurtherSpare + 1, 1);
  }
  static void removeSpareHeroes() {
    for (uint64_t i = 0; i < kSpareHeroes; ++i) {
      removeHero(kSpare + i);
    }
  }
  // Returns a spare hero by his index, from 0 to 9. His level is his index + 1.
  static Data::CHero& spareHero(uint64_t index) { return *Data::g_player.GetHero(kSpare + index); }

  static void open(int page) {
    forgetRequest();
    Game::OpenInterface(page);
    run(0.1f);
  }
  static void openLineupPicker(int slot) {
    openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Lineup, .slot = slot});
    run(0.1f);
  }

  // --- The page with the list of all heroes ---

  // At first, the strongest hero comes first after the lineup. These buttons of the list and of the picker reverse
  // this.
  static constexpr const char *kReverseOrder = "mSortedButton", *kReverseOrderOfPicker = "mpBtnSorted";
  // The same button begins a sale, and then sells the selected heroes.
  static constexpr const char* kSaleButton = "m_pSale";
  static void beginSale() { tap(kSaleButton); }
  static void sellSelectedHeroes() { tap(kSaleButton); }
  // Returns the check box with which the player selects the hero in this row, during a sale or in the picker.
  static std::string checkBoxIn(int row) { return formatText("row%d/mBtnSelect", row); }

  // --- Power transfers ---

  static constexpr const char *kChooseConsumedHeroes = "putAll", *kTransfer = "give";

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
  const auto strongestFirst = sortedHeroes(heroQualityMask(kAllQualities), HeroOrder::StrongestFirst);
  const auto weakestFirst = allHeroesWeakestFirst();
  ASSERT_EQ(strongestFirst.size(), kLeadAndPartners + kSpareHeroes);
  for (size_t slot = 0; slot < kLineup; ++slot) {
    EXPECT_EQ(strongestFirst[slot]->position, static_cast<int>(slot)) << "slot " << slot << " of the lineup";
  }
  EXPECT_EQ(weakestFirst[0], strongestFirst[0]) << "the lead hero is the first one in both orders";
  EXPECT_EQ(weakestFirst[kLineup], strongestFirst.back()) << "only the heroes after the lineup change their order";
}

// The servers sort by exchanges: if a stronger hero comes later, he changes places with the first one. This can reverse
// the order of equal heroes. The client must get the same order.
TEST_F(HeroLists, EqualHeroesHaveTheSameOrderAsInTheServersLists) {
  constexpr uint64_t kFirstEqual = kSpare, kSecondEqual = kSpare + 1, kStronger = kSpare + 2;
  constexpr uint16_t kLevel = 5, kHigherLevel = 9;
  removeSpareHeroes();
  addHero(kBeggar, kFirstEqual, kLevel);
  addHero(kBeggar, kSecondEqual, kLevel);
  addHero(kBeggar, kStronger, kHigherLevel);
  const auto heroes = sortedHeroes(heroQualityMask(kAllQualities));
  ASSERT_EQ(heroes.size(), kLeadAndPartners + 3);
  std::vector<uint64_t> spareUids;
  for (size_t i = kLeadAndPartners; i < heroes.size(); ++i) {
    spareUids.push_back(heroes[i]->uid);
  }
  EXPECT_THAT(spareUids, ElementsAre(kStronger, kSecondEqual, kFirstEqual))
      << "the stronger hero must change places with the first one";
}

TEST_F(HeroLists, ListsScrollToTheTopWhenTheirOrderChanges) {
  const auto scrollDown = [] {
    run(1);  // otherwise, the touch would count as the second half of a double tap
    auto& touches = engine::director().touches();
    touches.began(0, {240, 300});
    for (float y = 300; y <= 700; y += 40) {
      touches.moved(0, {240, y});
    }
    touches.ended(0, {240, 700});
    run(2);
  };
  openHub(kPlayerLevel);
  for (const auto& [page, orderButton] :
       {std::pair{Page::HeroList, kReverseOrder}, {Page::HeroPicker, kReverseOrderOfPicker}}) {
    SCOPED_TRACE(orderButton);
    open(page);
    scrollDown();
    ASSERT_FALSE(find("row0")) << "the first row must be scrolled away before the test";
    tap(orderButton);
    run(0.1f);
    EXPECT_TRUE(find("row0")) << "the first row must be visible again";
  }
}

TEST_F(HeroLists, InformationDescribesHeroesButOmitsTheLeadHerosExperience) {
  const char *description = "mHeroDescription", *experience = "mTTFExp";
  openHub(kPlayerLevel);
  openThingInfo({Thing::Hero, kAscetic});
  saveGalleryPicture("heroes_detail.png");
  EXPECT_FALSE(text(description).empty());

  openThingInfo(Thing::of(lead()));
  EXPECT_EQ(text(experience), "") << "the lead hero has no experience of his own";
}

TEST_F(HeroLists, TrainingPageCanShowAnotherHeroAndClosesIfItsHeroIsLost) {
  constexpr engine::Point kHeadOfTrainedHero{76, 580};
  openHub(kPlayerLevel);
  open(Page::Heroes);
  open(Page::HeroList);
  openPage<CHeroPYBaseLayer>(kSpare, CHeroPYBaseLayer::Spirit);

  // The player picks another hero.
  tap(kHeadOfTrainedHero);
  ASSERT_EQ(shownPage(), Page::HeroPicker);
  tap("row1");
  tap(kBottomButton);
  ASSERT_EQ(shownPage(), Page::Training);
  const Data::CHero* pickedHero = CHeroPYBaseLayer::findHero();
  ASSERT_TRUE(pickedHero);
  EXPECT_NE(pickedHero->uid, kSpare);
  const auto* spiritTab = dynamic_cast<engine::Button*>(find("mBtnYuanShen"));
  EXPECT_FALSE(spiritTab->isEnabled()) << "the spirit tab must still be open, which disables its button";

  openPage<CHeroPYBaseLayer>(kSpare);
  removeHero(kSpare);
  root()->updateScreens();
  EXPECT_EQ(shownPage(), Page::HeroList) << "the training page must close, because its hero is lost";
  tap(kBackButton);
  EXPECT_EQ(shownPage(), Page::Heroes) << "the way back must skip the training page and the picker";
}

// --- Power transfers ---

TEST_F(HeroLists, ListOffersNoPowerTransferToTheLeadHeroAndToPartners) {
  const char *transferToLead = "row0/mBtnCG", *transferToFirstPartnerInReserve = "row3/mBtnCG";
  openHub(kPlayerLevel);
  open(Page::HeroList);
  EXPECT_FALSE(find(transferToLead)) << "the lead hero shares the player's level, so he can't get experience";
  EXPECT_FALSE(find(transferToFirstPartnerInReserve)) << "partners share the player's level, too";
}

TEST_F(HeroLists, PlayerPicksTheHeroesThatAPowerTransferConsumes) {
  constexpr engine::Point kFirstConsumedHero{82, 384};
  const char *transferToWeakestSpare = "row3/mBtnCG", *nameOfReceiver = "mTTFName1";
  openHub(kPlayerLevel);
  open(Page::HeroList);
  tap(kReverseOrder);  // now the weakest spare hero comes first after the lineup
  tap(transferToWeakestSpare);
  EXPECT_EQ(shownPage(), Page::PowerTransfer);
  EXPECT_FALSE(text(nameOfReceiver).empty()) << "the page must name the chosen hero";

  tap(kFirstConsumedHero);
  EXPECT_EQ(shownPage(), Page::HeroPicker);
  tap(checkBoxIn(2));
  tap("row1");  // a tap anywhere on a row picks the hero, too
  saveGalleryPicture("heroes_picker.png");
  tap(kBottomButton);
  EXPECT_EQ(shownPage(), Page::PowerTransfer);
  EXPECT_EQ(consumedHeroes().size(), 2u) << "the player has picked the heroes of two rows";
  saveGalleryPicture("heroes_transfer.png");
}

TEST_F(HeroLists, ReceiverOfAPowerTransferGetsTheExperienceOfTheConsumedHeroes) {
  const std::vector<uint64_t> nobody, strongestSpare = {kStrongestSpare};
  const Data::CHero& partner = partnerHero(5);
  EXPECT_EQ(previewTransfer(partner.uid, nobody).level, partner.GetLevel()) << "nobody is consumed, so nothing changes";

  const TransferResult result = previewTransfer(kWeakestSpare, strongestSpare);
  EXPECT_EQ(result.experience, totalExperienceOf(strongestSpare));
  EXPECT_GT(result.level, 1) << "the receiver must rise above his present level, which is 1";
}

TEST_F(HeroLists, ReceiverOfAPowerTransferCannotExceedThePlayersLevel) {
  constexpr uint16_t kLowLevel = 2;
  const std::vector<uint64_t> strongestSpare = {kStrongestSpare};
  Data::g_player.level = kLowLevel;
  const TransferResult result = previewTransfer(kWeakestSpare, strongestSpare);
  EXPECT_EQ(result.level, kLowLevel);
  EXPECT_LT(result.experience, totalExperienceOf(strongestSpare)) << "the receiver can't get all experience";
  EXPECT_FALSE(requirePossibleTransfer(kWeakestSpare, strongestSpare));
  EXPECT_TRUE(wasTipShown(texts::tooMuchExperience));

  Data::CHero& receiver = spareHero(0);
  EXPECT_FALSE(isAtLevelLimit(receiver)) << "he has level 1, and could still reach level 2";
  receiver.SetLevel(receiver.GetLevelUpLimit());
  Data::g_player.level = receiver.GetLevel();
  EXPECT_TRUE(isAtLevelLimit(receiver)) << "he has the highest level that such a hero can have";
}

TEST_F(HeroLists, LeadHeroAndPartnersCannotReceivePowerTransfers) {
  constexpr uint64_t kLastPartner = kPartner + kPartners - 1;
  const char* const lineupMarkInFirstRow = "row0/m_pShangZhen";
  openHub(kPlayerLevel + 1);  // the partners still have the former level, until the server's next message
  for (const uint64_t receiverUid : {kLead, kPartner, kLastPartner}) {
    openTransfer(receiverUid, {kSpare});
    tap(kTransfer);
    EXPECT_TRUE(wasTipShown(texts::levelLimitReached));
    EXPECT_TRUE(hasSentNothing());
  }

  openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Receiver});
  run(0.1f);
  EXPECT_FALSE(find(lineupMarkInFirstRow)) << "the picker must list only spare heroes, who aren't in the lineup";
}

TEST_F(HeroLists, GameFillsATransferWithTheWeakestHeroesUpToTheSilverAndTheLevelLimit) {
  constexpr uint32_t kPlenty = 5000000;
  Data::CHero& receiver = spareHero(5);
  const auto fillTransferWithSilver = [&receiver](uint32_t silver) {
    Data::g_player.silver = silver;
    return fillTransfer(receiver.uid);
  };
  openHub(kPlayerLevel);
  const auto consumed = fillTransferWithSilver(kPlenty);
  ASSERT_GT(consumed.size(), 2u);
  EXPECT_TRUE(std::ranges::is_sorted(consumed, {}, [](uint64_t uid) {
    const Data::CHero* hero = Data::g_player.GetHero(uid);
    return std::pair(hero->GetQuality(), hero->GetLevel());
  })) << "the weakest heroes must be consumed first";

  // Each point of experience costs one silver.
  const auto priceOfTwo = static_cast<uint32_t>(totalExperienceOf({consumed[0], consumed[1]}));
  EXPECT_THAT(fillTransferWithSilver(priceOfTwo), ElementsAre(consumed[0], consumed[1]));
  EXPECT_THAT(fillTransferWithSilver(1), ElementsAre()) << "the player can't even pay for one hero";
  EXPECT_TRUE(wasTipShown(texts::notEnoughSilver));

  // Leaves room for only one point of experience.
  Data::g_player.level = receiver.GetLevel();
  receiver.experience += static_cast<uint32_t>(gainableExperience(receiver)) - 1;
  EXPECT_THAT(fillTransferWithSilver(kPlenty), ElementsAre(consumed[0])) << "a second hero would be wasted";
}

TEST_F(HeroLists, GameFillsATransferWithNeededHeroesOnlyIfThereAreNoOthers) {
  constexpr uint64_t kReceiver = kSpare + 5;
  openHub(kPlayerLevel);
  addTwoDuplicates(kBeggar);  // now the beggar has four, and needs only two for his breakthrough
  EXPECT_EQ(fillTransfer(kReceiver).size(), 2u) << "partners need all other duplicates for their breakthroughs";
  tap(kTransfer);
  EXPECT_TRUE(hasSentRequest());

  for (const uint64_t consumed : consumedHeroes()) {
    removeHero(consumed);
  }
  EXPECT_FALSE(fillTransfer(kReceiver).empty()) << "only needed heroes are left, so the game must choose them";
  tap(kTransfer);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because partners need these heroes";
}

// --- Sales ---

TEST_F(HeroLists, OnlySpareHeroesCanBeSelectedForSale) {
  const char* const priceOfFirstAfterLineup = "row3/mTTFPrice";
  openHub(kPlayerLevel);
  open(Page::HeroList);
  saveGalleryPicture("heroes_list.png");
  beginSale();
  tap(checkBoxIn(0));
  EXPECT_TRUE(wasTipShown(texts::lineupNotForSale));
  tap(checkBoxIn(kLineup));
  EXPECT_TRUE(wasTipShown(texts::partnersNotForSale)) << "the first hero after the lineup is a partner";

  // In the opposite order, the first hero after the lineup is the weakest spare hero. A tap anywhere on his row selects
  // him.
  tap(kReverseOrder);
  tap(priceOfFirstAfterLineup);
  run(3);  // the tips disappear
  saveGalleryPicture("heroes_sale.png");
  const std::string titleWithSelection = text(kSaleButton);  // "sell" instead of "back"
  root()->updateScreens();
  EXPECT_EQ(text(kSaleButton), titleWithSelection) << "a refresh must keep the selection";

  constexpr int16_t kFreeSlot = 3;
  spareHero(0).position = kFreeSlot;
  root()->updateScreens();
  EXPECT_NE(text(kSaleButton), titleWithSelection)
      << "nobody must be selected now, because the hero has joined the lineup and can't be sold";
}

TEST_F(HeroLists, PlayerConfirmsTheSaleAndGetsThePriceOfAllHeroes) {
  openHub(kPlayerLevel);
  const int price = spareHero(0).GetSellPrice() + spareHero(1).GetSellPrice();
  spareHero(0).saleFlag = true;
  spareHero(1).saleFlag = true;

  open(Page::HeroList);
  beginSale();
  EXPECT_TRUE(hasSentNothing()) << "the first tap must only show the heroes that were selected on an earlier visit";
  saveGalleryPicture("heroes_partner_or_spare.png");
  sellSelectedHeroes();
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because partners need these duplicates to break through";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());

  constexpr auto kHero = static_cast<uint8_t>(Data::EType::Hero);
  constexpr uint16_t kNoneLeft = 0;
  peer::Body soldHeroes;
  for (const uint64_t uid : {kSpare, kSpare + 1}) {
    soldHeroes.u8(kHero).u64(uid).u16(kNoneLeft).zeros(1);
  }
  receive(message::RemovedObjects, soldHeroes);
  EXPECT_TRUE(wasTipShown(gameText(texts::soldForSilver, price)));
  EXPECT_FALSE(Data::g_player.GetHero(kSpare)) << "a sold hero must be gone";
}

TEST_F(HeroLists, PlayerConfirmsTheLossOfTrainedHeroes) {
  openHub(kPlayerLevel);
  Data::CHero& trained = spareHero(0);
  trained.evolutions = 1;
  trained.saleFlag = true;  // selects him
  open(Page::HeroList);
  beginSale();
  sellSelectedHeroes();
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because the hero has evolved";
  tap(kNoButton);

  constexpr uint16_t kHighLevel = 39;
  trained.evolutions = 0;
  trained.SetLevel(kHighLevel);
  sellSelectedHeroes();
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because his levels have cost a hundred times his price";
  tap(kNoButton);

  trained.evolutions = 1;
  const uint64_t receiverUid = kSpare + 5, consumedUid = trained.uid;
  openTransfer(receiverUid, {consumedUid});
  tap(kTransfer);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because a power transfer consumes the evolved hero, too";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(HeroLists, PlayerConfirmsTheSaleOfHeroesThatAPartnerNeeds) {
  openHub(kPlayerLevel);

  // The ascetic is the only remaining partner. He needs two duplicates to break through, and now he has three.
  constexpr uint64_t kAsceticsIndex = kPartners - 1;
  addTwoDuplicates(kAscetic);
  for (uint64_t i = 0; i < kAsceticsIndex; ++i) {
    removeHero(kPartner + i);
  }

  // After the lead hero and the ascetic, the list begins with the ascetic's duplicates.
  const std::string strongestDuplicate = checkBoxIn(2), nextDuplicate = checkBoxIn(3);
  open(Page::HeroList);
  beginSale();
  tap(strongestDuplicate);
  ASSERT_TRUE(spareHero(kAsceticsIndex).saleFlag) << "the strongest duplicate must be selected";
  tap(nextDuplicate);
  sellSelectedHeroes();
  saveGalleryPicture("heroes_missed.png");
  const std::string twoAscetics = "苦行僧*2";
  EXPECT_EQ(text(kQuestion), gameText(texts::confirmSale, gameText(texts::neededForBreakthroughs, twoAscetics)))
      << "the game must ask first, because only one duplicate would be left";
  tap(kNoButton);

  tap(nextDuplicate);  // a second tap removes the hero from the selection
  sellSelectedHeroes();
  EXPECT_TRUE(hasSentRequest()) << "two duplicates would be left, so no question is needed";
}

TEST_F(HeroLists, PlayerConfirmsTheSaleOfHeroesFromAnEarlierSelection) {
  openHub(kPlayerLevel);

  // The selected hero is a duplicate of the first partner. Without this partner, nobody needs the duplicate for a
  // breakthrough, so the earlier selection is the only reason for the question.
  removeHero(kPartner);
  spareHero(0).saleFlag = true;
  open(Page::HeroList);
  beginSale();
  sellSelectedHeroes();
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because the player may have forgotten the selected hero";
}

// --- The lineup ---

TEST_F(HeroLists, LeadHeroLooksDifferentAfterHisReincarnation) {
  const auto figureOfLead = [] { return find("m_HeroImage0")->children().front()->name(); };
  int8_t& rebirths = Data::g_skills.pReincarnationInfo.level;
  openHub(kPlayerLevel);
  open(Page::Lineup);
  saveGalleryPicture("heroes_lineup.png");
  const std::string formerFigure = figureOfLead();

  rebirths = 3;
  root()->updateScreens();
  EXPECT_NE(figureOfLead(), formerFigure);
}

TEST_F(HeroLists, PickerOpensForTheSlotWhereTheFingerWasLifted) {
  constexpr engine::Point kLeadHerosSlot{90, 524}, kSecondSlot{240, 524}, kChangeHero{240, 146};
  openHub(kPlayerLevel);
  open(Page::Lineup);
  drag(kLeadHerosSlot, kSecondSlot);
  tap(kChangeHero);
  EXPECT_EQ(shownPage(), Page::HeroPicker)
      << "no picker would open for the lead hero's slot, because nobody can replace him";
  tap(kBottomButton);
  EXPECT_EQ(shownPage(), Page::Lineup)
      << "the picker must have chosen the hero of the second slot, so that the player can confirm him";
}

TEST_F(HeroLists, PartnerGoesToTheFirstFreeSlotOrReplacesTheWeakestPartner) {
  constexpr uint64_t kMovedPartner = kPartner + 5;
  // Returns the body of the request that moves the partner from the reserve to a slot. The reply has the same body.
  const auto moveTo = [](int16_t slot) { return peer::Body().i16(kReserve).i16(slot).u64(kMovedPartner); };
  openHub(kPlayerLevel);
  Server server;
  connectTo(server);
  const auto expectRequestedSlot = [&](int16_t slot) {
    GameNet::requestAnyLineupSlot(kMovedPartner);
    run(0.1f);
    EXPECT_EQ(nextRequest(server, kAboutHeroes), requestText(message::MoveInLineup, moveTo(slot)));
    skipPendingReplies();
  };
  constexpr int16_t kFirstFreeSlot = 3;
  expectRequestedSlot(kFirstFreeSlot);

  Data::g_player.openLineupSlots = 3;  // all are taken
  partnerHero(0).properties[Data::PROPERTY_STRENGTH] = 100'000;
  const Data::CHero& weakest = partnerHero(1);
  expectRequestedSlot(weakest.position);
  receive(message::MoveInLineup, moveTo(weakest.position));
  EXPECT_TRUE(wasTipShown(gameText(texts::goesToReserve, weakest.GetItemName())));
}

TEST_F(HeroLists, PickerListsLockedPartnersLast) {
  constexpr uint16_t kLevelWithLockedPartners = 18;
  constexpr int kFreeSlot = 3;
  const char* const reasonForLock = "row0/lock";
  removeSpareHeroes();
  openHub(kLevelWithLockedPartners);
  openLineupPicker(kFreeSlot);
  saveGalleryPicture("heroes_picker_lineup.png");
  EXPECT_TRUE(find(checkBoxIn(0))) << "the player can pick the first hero";
  EXPECT_EQ(text(reasonForLock), "") << "the first hero must not be locked";
  tap(kReverseOrderOfPicker);
  EXPECT_EQ(text(reasonForLock), "") << "the first hero must not be locked in the opposite order either";
}

TEST_F(HeroLists, PickerForAFreeSlotBeginsWithTheReserve) {
  constexpr int kFreeSlot = 3;
  removeSpareHeroes();
  openHub(kPlayerLevel);
  openLineupPicker(kFreeSlot);
  saveGalleryPicture("heroes_picker_free.png");
  EXPECT_FALSE(find("row1")) << "the list must begin below the lineup, whose heroes can't move to a free slot";
  EXPECT_TRUE(find("row3")) << "the first hero of the reserve must be visible";
}

TEST_F(HeroLists, LineupPageChoosesAndMarksTheFirstFreeSlot) {
  const char *frameOfFreeSlot = "frame3", *buttonOfFreeSlot = "m_pBtnShenDian3";
  removeSpareHeroes();
  openHub(kPlayerLevel);
  open(Page::Lineup);
  EXPECT_TRUE(find(frameOfFreeSlot)) << "the page must choose this slot, which then has a frame";
  EXPECT_TRUE(isMarked(buttonOfFreeSlot, Marker::RedPoint)) << "partners can take it";
}

TEST_F(HeroLists, DuplicateCanOnlyReplaceTheOriginalInTheLineup) {
  constexpr int kSlotOfOriginal = 1, kFreeSlot = 3;
  constexpr uint64_t kFirstInReserve = 2;
  removeSpareHeroes();
  for (uint64_t i = kFirstInReserve; i < kPartners; ++i) {
    removeHero(kPartner + i);
  }
  addHero(partnerHero(0).GetID(), kSpare, kPlayerLevel);

  // Opens the picker for a slot, and returns how many duplicates the player can't pick.
  const auto countLockedDuplicates = [](int slot) {
    openHub(kPlayerLevel);
    openLineupPicker(slot);
    int locked = 0;
    for (int row = 0; find(formatText("row%d", row)); ++row) {
      if (text(formatText("row%d/lock", row)) == GameString(texts::duplicateInLineup)) ++locked;
    }
    return locked;
  };
  EXPECT_EQ(countLockedDuplicates(kSlotOfOriginal), 0) << "the duplicate would replace the original";
  EXPECT_EQ(countLockedDuplicates(kFreeSlot), 1) << "the lineup would have both the original and the duplicate";
  saveGalleryPicture("heroes_picker_namesake.png");
}

}  // namespace
}  // namespace Halvorn
