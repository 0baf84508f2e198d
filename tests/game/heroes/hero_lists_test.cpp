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

  static constexpr const char* kReverseOrder = "mSortedButton";  // at first, the strongest hero comes first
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
    EXPECT_EQ(strongestFirst[slot]->position, static_cast<int>(slot));
  }
  EXPECT_EQ(weakestFirst[0], strongestFirst[0]);
  EXPECT_EQ(weakestFirst[kLineup], strongestFirst.back()) << "only the heroes after the lineup change their order";
}

TEST_F(HeroLists, EqualHeroesHaveTheSameOrderAsInTheServersLists) {
  constexpr uint64_t kFirstEqual = kSpare, kSecondEqual = kSpare + 1, kStronger = kSpare + 2;
  constexpr uint16_t kLevel = 5;
  removeSpareHeroes();
  addHero(kBeggar, kFirstEqual, kLevel);
  addHero(kBeggar, kSecondEqual, kLevel);
  addHero(kBeggar, kStronger, kLevel + 4);
  const auto heroes = sortedHeroes(heroQualityMask(kAllQualities));
  ASSERT_EQ(heroes.size(), kLeadAndPartners + 3);
  std::vector<uint64_t> spareUids;
  for (size_t i = kLeadAndPartners; i < heroes.size(); ++i) {
    spareUids.push_back(heroes[i]->uid);
  }
  EXPECT_THAT(spareUids, ElementsAre(kStronger, kSecondEqual, kFirstEqual))
      << "like the servers, the client exchanges the first hero with the stronger one, and moves no other hero";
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
       {std::pair{Page::HeroList, kReverseOrder}, {Page::HeroPicker, "mpBtnSorted"}}) {
    SCOPED_TRACE(orderButton);
    open(page);
    scrollDown();
    ASSERT_FALSE(find("row0")) << "the first row must be scrolled away before the test";
    tap(orderButton);
    run(0.1f);
    EXPECT_TRUE(find("row0"));
  }
}

TEST_F(HeroLists, InformationDescribesHeroesButOmitsTheLeadHerosExperience) {
  openHub(kPlayerLevel);
  openThingInfo({Thing::Hero, kAscetic});
  saveGalleryPicture("heroes_detail.png");
  EXPECT_FALSE(text("mHeroDescription").empty());
  openThingInfo(Thing::of(lead()));
  EXPECT_EQ(text("mTTFExp"), "") << "the lead hero has no experience of his own";
}

TEST_F(HeroLists, TrainingPageCanShowAnotherHeroAndClosesIfItsHeroIsLost) {
  constexpr engine::Point kHeadOfTrainedHero{76, 580};
  openHub(kPlayerLevel);
  open(Page::Heroes);
  open(Page::HeroList);
  openPage<CHeroPYBaseLayer>(kSpare, CHeroPYBaseLayer::Spirit);
  tap(kHeadOfTrainedHero);
  ASSERT_EQ(shownPage(), Page::HeroPicker);
  tap("row1");
  tap(kBottomButton);
  ASSERT_EQ(shownPage(), Page::Training);
  const Data::CHero* pickedHero = CHeroPYBaseLayer::findHero();
  ASSERT_TRUE(pickedHero);
  EXPECT_NE(pickedHero->uid, kSpare);
  const auto* spiritTab = dynamic_cast<engine::Button*>(find("mBtnYuanShen"));
  EXPECT_FALSE(spiritTab->isEnabled()) << "the page keeps its tab, and the button of the chosen tab is disabled";

  openPage<CHeroPYBaseLayer>(kSpare);
  removeHero(kSpare);
  root()->updateScreens();
  EXPECT_EQ(shownPage(), Page::HeroList);
  tap(kBackButton);
  EXPECT_EQ(shownPage(), Page::Heroes) << "the way back skips the training page and the picker";
}

TEST_F(HeroLists, PlayerPicksTheHeroesThatAPowerTransferConsumes) {
  constexpr engine::Point kFirstConsumedHero{82, 384};
  openHub(kPlayerLevel);
  open(Page::HeroList);
  const std::string transferToLead = "row0/mBtnCG", transferToFirstAfterLineup = "row3/mBtnCG";
  EXPECT_FALSE(find(transferToLead)) << "the lead hero shares the player's level, so he can't get experience";
  EXPECT_FALSE(find(transferToFirstAfterLineup)) << "this is a partner, who shares the player's level, too";
  tap(kReverseOrder);
  tap(transferToFirstAfterLineup);  // the weakest spare hero
  EXPECT_EQ(shownPage(), Page::PowerTransfer);
  EXPECT_FALSE(text("mTTFName1").empty()) << "the page shows the name of the hero who gets the experience";
  tap(kFirstConsumedHero);
  EXPECT_EQ(shownPage(), Page::HeroPicker);
  tap(checkBoxIn(2));
  tap("row1");  // a tap anywhere on a row picks the hero, too
  saveGalleryPicture("heroes_picker.png");
  tap(kBottomButton);
  EXPECT_EQ(shownPage(), Page::PowerTransfer);
  EXPECT_EQ(consumedHeroes().size(), 2u);
  saveGalleryPicture("heroes_transfer.png");
}

TEST_F(HeroLists, LevelsOfThePlayerAndOfTheHeroLimitPowerTransfers) {
  constexpr uint16_t kLowLevel = 2;
  const std::vector<uint64_t> nobody, strongestSpare = {kSpare + kSpareHeroes - 1};
  const Data::CHero& partner = partnerHero(5);
  EXPECT_EQ(previewTransfer(partner.uid, nobody).level, partner.GetLevel()) << "the transfer consumes nobody";

  const int64_t fullExperience = totalExperienceOf(strongestSpare);
  EXPECT_EQ(previewTransfer(kSpare, strongestSpare).experience, fullExperience);
  EXPECT_GT(previewTransfer(kSpare, strongestSpare).level, 1) << "the receiver has level 1 before the transfer";

  Data::g_player.level = kLowLevel;
  const TransferResult limited = previewTransfer(kSpare, strongestSpare);
  EXPECT_EQ(limited.level, kLowLevel);
  EXPECT_LT(limited.experience, fullExperience);
  EXPECT_FALSE(requirePossibleTransfer(kSpare, strongestSpare));
  EXPECT_TRUE(wasTipShown(texts::tooMuchExperience));

  Data::CHero& receiver = *Data::g_player.GetHero(kSpare);
  EXPECT_FALSE(isAtLevelLimit(receiver));
  receiver.SetLevel(receiver.GetLevelUpLimit());
  Data::g_player.level = receiver.GetLevel();
  EXPECT_TRUE(isAtLevelLimit(receiver)) << "at his own highest level, a hero gets nothing from a transfer";
}

TEST_F(HeroLists, LeadHeroAndPartnersGetNothingFromPowerTransfers) {
  constexpr uint64_t kLastPartner = kPartner + kPartners - 1;
  openHub(kPlayerLevel + 1);  // the partners still have the former level, until the server's next message
  for (const uint64_t receiverUid : {kLead, kPartner, kLastPartner}) {
    openTransfer(receiverUid, {kSpare});
    tap(kTransfer);
    EXPECT_TRUE(wasTipShown(texts::levelLimitReached));
    EXPECT_TRUE(hasSentNothing());
  }
  openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Receiver});
  run(0.1f);
  const char* const lineupMarkInFirstRow = "row0/m_pShangZhen";
  EXPECT_FALSE(find(lineupMarkInFirstRow)) << "the picker lists only spare heroes, who aren't in the lineup";
}

TEST_F(HeroLists, TransferIsFilledUpToThePlayersSilverAndTheReceiversLevelLimit) {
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
  })) << "the weakest heroes are consumed first";

  const int64_t priceOfTwo = totalExperienceOf({consumed[0], consumed[1]});  // one silver for each point
  EXPECT_THAT(fillTransferWithSilver(static_cast<uint32_t>(priceOfTwo)), ElementsAre(consumed[0], consumed[1]));
  EXPECT_THAT(fillTransferWithSilver(1), ElementsAre());
  EXPECT_TRUE(wasTipShown(texts::notEnoughSilver));

  // Leaves room for only one point of experience.
  Data::g_player.level = receiver.GetLevel();
  receiver.experience += static_cast<uint32_t>(gainableExperience(receiver)) - 1;
  EXPECT_THAT(fillTransferWithSilver(kPlenty), ElementsAre(consumed[0])) << "a second hero would be wasted";
}

TEST_F(HeroLists, TransferIsFilledWithNeededHeroesOnlyIfThereAreNoOthers) {
  constexpr uint64_t kReceiver = kSpare + 5;
  openHub(kPlayerLevel);
  addTwoDuplicates(kBeggar);  // now the beggar has four, and needs only two
  EXPECT_EQ(fillTransfer(kReceiver).size(), 2u) << "partners need all other duplicates for their breakthroughs";
  tap(kTransfer);
  EXPECT_TRUE(hasSentRequest());

  for (const uint64_t consumed : consumedHeroes()) {
    removeHero(consumed);
  }
  EXPECT_FALSE(fillTransfer(kReceiver).empty());
  tap(kTransfer);
  EXPECT_TRUE(hasSentNothing()) << "only needed heroes remain, so the player must confirm";
}

TEST_F(HeroLists, OnlySpareHeroesCanBeSelectedForSale) {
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
  tap("row3/mTTFPrice");
  run(3);  // the tips disappear
  saveGalleryPicture("heroes_sale.png");

  const std::string titleWithSelection = text(kSaleButton);
  root()->updateScreens();
  EXPECT_EQ(text(kSaleButton), titleWithSelection) << "a refresh keeps the selection";
  constexpr int16_t kFreeSlot = 3;
  spareHero(0).position = kFreeSlot;
  root()->updateScreens();
  EXPECT_NE(text(kSaleButton), titleWithSelection) << "the selected hero has joined the lineup, so he can't be sold";
}

TEST_F(HeroLists, PlayerConfirmsTheSaleAndGetsThePriceOfAllHeroes) {
  openHub(kPlayerLevel);
  const int price = spareHero(0).GetSellPrice() + spareHero(1).GetSellPrice();
  spareHero(0).saleFlag = true;
  spareHero(1).saleFlag = true;
  open(Page::HeroList);
  beginSale();
  EXPECT_TRUE(hasSentNothing()) << "the first tap only shows the heroes that were selected on an earlier visit";
  saveGalleryPicture("heroes_partner_or_spare.png");
  sellSelectedHeroes();
  EXPECT_TRUE(hasSentNothing()) << "the player must confirm, because partners need these duplicates to break through";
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
  EXPECT_FALSE(Data::g_player.GetHero(kSpare));
}

TEST_F(HeroLists, PlayerConfirmsTheLossOfTrainedHeroes) {
  openHub(kPlayerLevel);
  Data::CHero& trained = spareHero(0);
  trained.evolutions = 1;
  trained.saleFlag = true;
  open(Page::HeroList);
  beginSale();
  sellSelectedHeroes();
  EXPECT_TRUE(hasSentNothing()) << "the hero has evolved";
  tap(kNoButton);

  constexpr uint16_t kHighLevel = 39;
  trained.evolutions = 0;
  trained.SetLevel(kHighLevel);
  sellSelectedHeroes();
  EXPECT_TRUE(hasSentNothing()) << "the hero's levels have cost a hundred times his price";
  tap(kNoButton);

  trained.evolutions = 1;
  const uint64_t receiverUid = kSpare + 5, consumedUid = trained.uid;
  openTransfer(receiverUid, {consumedUid});
  tap(kTransfer);
  EXPECT_TRUE(hasSentNothing()) << "a power transfer consumes the evolved hero, too";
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
  EXPECT_EQ(text(kQuestion), gameText(texts::confirmSale, gameText(texts::neededForBreakthroughs, "苦行僧*2")))
      << "only one duplicate would be left";
  tap(kNoButton);

  tap(nextDuplicate);  // a second tap removes the hero from the selection
  sellSelectedHeroes();
  EXPECT_TRUE(hasSentRequest()) << "two duplicates are left, and quality alone is no reason to keep the other one";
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
  EXPECT_TRUE(hasSentNothing()) << "the player may have forgotten the selected hero, so he must confirm";
}

TEST_F(HeroLists, LeadHeroLooksDifferentAfterHisReincarnation) {
  openHub(kPlayerLevel);
  open(Page::Lineup);
  saveGalleryPicture("heroes_lineup.png");
  const auto figureOfLead = [] { return find("m_HeroImage0")->children().front()->name(); };
  const std::string formerFigure = figureOfLead();
  Data::g_skills.pReincarnationInfo.level = 3;
  root()->updateScreens();
  EXPECT_NE(figureOfLead(), formerFigure);
}

TEST_F(HeroLists, PickerOpensForTheSlotWhereTheFingerWasLifted) {
  constexpr engine::Point kFirstSlot{90, 524}, kSecondSlot{240, 524}, kChangeHero{240, 146};
  openHub(kPlayerLevel);
  open(Page::Lineup);
  drag(kFirstSlot, kSecondSlot);
  tap(kChangeHero);
  EXPECT_EQ(shownPage(), Page::HeroPicker);
  tap(kBottomButton);
  EXPECT_EQ(shownPage(), Page::Lineup) << "the hero in the second slot is already picked, so the player can confirm";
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
  constexpr int kFreeSlot = 3;
  removeSpareHeroes();
  openHub(18);  // some partners need a higher level
  openLineupPicker(kFreeSlot);
  saveGalleryPicture("heroes_picker_lineup.png");
  EXPECT_TRUE(find(checkBoxIn(0)));
  EXPECT_EQ(text("row0/lock"), "") << "the first hero isn't locked";
  tap("mpBtnSorted");
  EXPECT_EQ(text("row0/lock"), "") << "locked partners also come last in the opposite order";
}

TEST_F(HeroLists, FreeSlotIsMarkedAndItsPickerBeginsWithTheReserve) {
  constexpr int kFreeSlot = 3;
  removeSpareHeroes();
  openHub(kPlayerLevel);
  openLineupPicker(kFreeSlot);
  saveGalleryPicture("heroes_picker_free.png");
  EXPECT_FALSE(find("row1")) << "the list is scrolled past the lineup, whose heroes can't move to a free slot";
  EXPECT_TRUE(find("row3")) << "this is the first hero of the reserve";
  open(Page::Lineup);
  EXPECT_TRUE(find("frame3")) << "the first free slot is chosen";
  EXPECT_TRUE(isMarked("m_pBtnShenDian3", Marker::RedPoint)) << "the first free slot has a red point";
}

TEST_F(HeroLists, DuplicateCanOnlyReplaceTheOriginalInTheLineup) {
  constexpr int kSlotOfOriginal = 1, kFreeSlot = 3;
  removeSpareHeroes();
  constexpr uint64_t kFirstInReserve = 2;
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
  EXPECT_EQ(countLockedDuplicates(kSlotOfOriginal), 0);
  EXPECT_EQ(countLockedDuplicates(kFreeSlot), 1);
  saveGalleryPicture("heroes_picker_namesake.png");
}

}  // namespace
}  // namespace Halvorn
