#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Heroes/HeroChuanGongLayer.h"
#include "Classes/UI/Heroes/HeroGenHuanLayer.h"
#include "Classes/UI/Heroes/HeroListing.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/PowerTransfer.h"
#include "tests/game/NextRequest.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

namespace texts {
constexpr uint32_t soldForSilver = 190, lineupNotForSale = 262, notEnoughSilver = 435, duplicateInLineup = 592,
                   levelLimitReached = 593, tooMuchExperience = 594, partnersNotForSale = 1694, confirmSale = 2031,
                   neededForBreakthroughs = 2231;
}

constexpr uint32_t kAllQualities = 1023;  // a bit for each

// The lists of the player's heroes: for sales, for the lineup, and for power transfers, in which one hero gets the
// experience of others. The player also has ten spare heroes. They are duplicates of the partners, but don't share the
// player's level.
class HeroLists : public HeroesTest {
 protected:
  static constexpr uint64_t kSpare = 100;  // unique id of the first spare hero
  static constexpr uint64_t kSpareHeroes = 10;

  void SetUp() override {
    HeroesTest::SetUp();
    for (uint16_t i = 0; i < kSpareHeroes; ++i) {
      addHero(static_cast<uint16_t>(10 + i % 6), kSpare + i, static_cast<uint16_t>(1 + i));
    }
  }
  static void addHero(uint16_t id, uint64_t uid, uint16_t level) {
    Data::g_player.Put(Data::CHero::CreateDropHero(id, uid, level));
  }
  static void removeSpareHeroes() {
    for (uint64_t i = 0; i < kSpareHeroes; ++i) {
      removeHero(kSpare + i);
    }
  }
  static Data::CHero& spareHero(uint64_t index) { return *Data::g_player.GetHero(kSpare + index); }

  static void open(int page) {
    Data::g_Loading = Data::WaitPhase::None;
    Game::OpenInterface(page);
    run(0.1f);
  }
  static void openTransfer(uint64_t receiverUid, const std::vector<uint64_t>& consumedUids = {}) {
    Data::g_Loading = Data::WaitPhase::None;
    openPage<CHeroChuanGongLayer>(receiverUid, consumedUids);
    run(0.1f);
  }
  // Returns the heroes that the shown power transfer would consume.
  static std::vector<uint64_t> consumedHeroes() { return findOpenScreen<CHeroChuanGongLayer>()->consumedUids(); }
  static void openLineupPicker(int slot) {
    openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Lineup, .slot = slot});
    run(0.1f);
  }
};

TEST_F(HeroLists, ShowTheLineupFirstInBothOrders) {
  const auto strongestFirst = sortedHeroes(kAllQualities);
  ASSERT_EQ(strongestFirst.size(), 17u);
  EXPECT_THAT((std::vector{strongestFirst[0]->position, strongestFirst[1]->position, strongestFirst[2]->position}),
              ElementsAre(0, 1, 2));
  const auto weakestFirst = sortedHeroes(kAllQualities, HeroOrder::WeakestFirst);
  EXPECT_EQ(weakestFirst[0], strongestFirst[0]);
  EXPECT_EQ(weakestFirst[3], strongestFirst.back());
}

TEST_F(HeroLists, SortEqualHeroesLikeTheServers) {
  removeSpareHeroes();
  constexpr uint64_t kFirstEqual = kSpare, kSecondEqual = kSpare + 1, kStronger = kSpare + 2;
  addHero(10, kFirstEqual, 5);
  addHero(10, kSecondEqual, 5);
  addHero(10, kStronger, 9);
  const auto heroes = sortedHeroes(kAllQualities);
  ASSERT_EQ(heroes.size(), 10u);
  EXPECT_THAT((std::vector{heroes[7]->uid, heroes[8]->uid, heroes[9]->uid}),
              ElementsAre(kStronger, kSecondEqual, kFirstEqual));
}

TEST_F(HeroLists, ScrollToTheTopWhenTheOrderChanges) {
  goHome(kPlayerLevel);
  for (const auto& [page, orderButton] :
       {std::pair{Page::HeroList, "mSortedButton"}, {Page::HeroPicker, "mpBtnSorted"}}) {
    open(page);
    run(1);  // otherwise, the touch would count as the second half of a double tap
    auto& touches = engine::director().touches();
    touches.began(0, {240, 300});
    for (float y = 300; y <= 700; y += 40) {
      touches.moved(0, {240, y});
    }
    touches.ended(0, {240, 700});
    run(2);
    ASSERT_FALSE(find("row0")) << "the first row is scrolled away";
    tap(orderButton);
    run(0.1f);
    EXPECT_TRUE(find("row0"));
  }
}

TEST_F(HeroLists, SelectOnlySpareHeroesForSale) {
  goHome(kPlayerLevel);
  open(Page::HeroList);
  saveGalleryPicture("heroes_list.png");
  tap("m_pSale");
  tap("row0/mBtnSelect");
  EXPECT_TRUE(wasTipShown(GameString(texts::lineupNotForSale)));
  tap("row3/mBtnSelect");
  EXPECT_TRUE(wasTipShown(GameString(texts::partnersNotForSale))) << "the first hero after the lineup is a partner";
  tap("mSortedButton");
  tap("row3/mTTFPrice");  // a tap anywhere on the row selects the hero
  run(3);
  saveGalleryPicture("heroes_sale.png");
  const std::string titleWithSelection = text("m_pSale");
  root()->updateScreens();
  EXPECT_EQ(text("m_pSale"), titleWithSelection) << "a refresh keeps the selection";
  constexpr int16_t kFreeSlot = 3;
  spareHero(0).position = kFreeSlot;
  root()->updateScreens();
  EXPECT_NE(text("m_pSale"), titleWithSelection) << "the selected hero has joined the lineup, so he can't be sold";
}

TEST_F(HeroLists, PickHeroesForAPowerTransfer) {
  constexpr engine::Point kFirstConsumedHero{82, 384};
  goHome(kPlayerLevel);
  open(Page::HeroList);
  EXPECT_FALSE(find("row0/mBtnCG")) << "the lead hero shares the player's level";
  EXPECT_FALSE(find("row3/mBtnCG")) << "partners share the player's level, too";
  tap("mSortedButton");
  tap("row3/mBtnCG");
  EXPECT_EQ(shownPage(), Page::PowerTransfer);
  EXPECT_FALSE(text("mTTFName1").empty());
  tap(kFirstConsumedHero);
  EXPECT_EQ(shownPage(), Page::HeroPicker);
  tap("row2/mBtnSelect");
  tap("row1");
  saveGalleryPicture("heroes_picker.png");
  tap(kBottomButton);
  EXPECT_EQ(shownPage(), Page::PowerTransfer);
  EXPECT_EQ(consumedHeroes().size(), 2u);
  saveGalleryPicture("heroes_transfer.png");
}

TEST_F(HeroLists, LeadFromTheLineupToThePickerAndBack) {
  constexpr engine::Point kFirstSlot{90, 524}, kSecondSlot{240, 524}, kChangeHero{240, 146};
  goHome(kPlayerLevel);
  open(Page::Lineup);
  saveGalleryPicture("heroes_lineup.png");
  const auto leadFigure = [] { return find("m_HeroImage0")->children().front()->name(); };
  const std::string figureBefore = leadFigure();
  Data::g_skills.pReincarnationInfo.level = 3;
  root()->updateScreens();
  EXPECT_NE(leadFigure(), figureBefore) << "the lead hero looks different after his reincarnation";

  drag(kFirstSlot, kSecondSlot);
  tap(kChangeHero);
  EXPECT_EQ(shownPage(), Page::HeroPicker);
  tap(kBottomButton);
  EXPECT_EQ(shownPage(), Page::Lineup) << "the hero in the slot where the finger was lifted is already picked";
}

TEST_F(HeroLists, OpenTheInformationAboutAHero) {
  goHome(kPlayerLevel);
  openThingInfo({Thing::Hero, 15});
  saveGalleryPicture("heroes_detail.png");
  EXPECT_FALSE(text("mHeroDescription").empty());
  openThingInfo(Thing::of(lead()));
  EXPECT_EQ(text("mTTFExp"), "") << "the lead hero has no experience of his own";
}

TEST_F(HeroLists, ReplaceTheTrainingPageOfALostHero) {
  constexpr engine::Point kTrainedHero{76, 580};
  goHome(kPlayerLevel);
  open(Page::Heroes);
  open(Page::HeroList);
  openPage<CHeroPYBaseLayer>(kSpare, CHeroPYBaseLayer::Spirit);
  tap(kTrainedHero);  // opens the picker
  ASSERT_EQ(shownPage(), Page::HeroPicker);
  tap("row1");
  tap(kBottomButton);
  ASSERT_EQ(shownPage(), Page::Training);
  const Data::CHero* pickedHero = CHeroPYBaseLayer::findHero();
  ASSERT_TRUE(pickedHero);
  EXPECT_NE(pickedHero->uid, kSpare);
  EXPECT_FALSE(dynamic_cast<engine::Button*>(find("mBtnYuanShen"))->isEnabled()) << "the chosen tab stays the same";
  openPage<CHeroPYBaseLayer>(kSpare);
  removeHero(kSpare);
  root()->updateScreens();
  EXPECT_EQ(shownPage(), Page::HeroList);
  tap(kBackButton);
  EXPECT_EQ(shownPage(), Page::Heroes);
}

TEST_F(HeroLists, LimitPowerTransfersToThePlayersLevel) {
  const Data::CHero& partner = partnerHero(5);
  const std::vector<uint64_t> nobody, strongestSpare = {kSpare + 9};
  EXPECT_EQ(previewTransfer(partner.uid, nobody).level, partner.GetLevel());
  EXPECT_EQ(previewTransfer(kSpare, strongestSpare).experience, totalExperienceOf(strongestSpare));
  EXPECT_GT(previewTransfer(kSpare, strongestSpare).level, 1);
  Data::g_player.level = 2;
  const TransferResult limited = previewTransfer(kSpare, strongestSpare);
  EXPECT_EQ(limited.level, 2);
  EXPECT_LT(limited.experience, totalExperienceOf(strongestSpare));
  EXPECT_FALSE(requirePossibleTransfer(kSpare, strongestSpare));
  EXPECT_TRUE(wasTipShown(GameString(texts::tooMuchExperience)));
  Data::CHero& receiver = spareHero(0);
  EXPECT_FALSE(isAtLevelLimit(receiver));
  receiver.SetLevel(receiver.GetLevelUpLimit());
  Data::g_player.level = receiver.GetLevel();
  EXPECT_TRUE(isAtLevelLimit(receiver)) << "at his own highest level, a hero gets nothing from a transfer";
}

TEST_F(HeroLists, OfferNoPowerTransferToTheLeadHeroAndPartners) {
  goHome(kPlayerLevel + 1);  // the partners still have the former level, until the server's next message
  for (const uint64_t uid : {kLead, kPartner, kPartner + 5}) {
    openTransfer(uid, {kSpare});
    tap("give");
    EXPECT_TRUE(wasTipShown(GameString(texts::levelLimitReached)));
    EXPECT_TRUE(hasSentNothing());
  }
  openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Receiver});
  run(0.1f);
  EXPECT_FALSE(find("row0/m_pShangZhen")) << "only spare heroes are listed, so the first one isn't in the lineup";
}

TEST_F(HeroLists, FillPowerTransfersUpToTheLevelLimitAndThePlayersSilver) {
  constexpr uint64_t kReceiver = kSpare + 5;
  constexpr uint16_t kReceiverLevel = 6;
  constexpr uint32_t kPlenty = 5000000;
  const auto fillTransfer = [](uint32_t silver) {
    Data::g_player.silver = silver;
    openTransfer(kReceiver);
    tap("putAll");
    return consumedHeroes();
  };
  goHome(kPlayerLevel);
  const auto affordable = fillTransfer(kPlenty);
  ASSERT_GT(affordable.size(), 2u);
  EXPECT_TRUE(std::ranges::is_sorted(affordable, {}, [](uint64_t uid) {
    const Data::CHero* hero = Data::g_player.GetHero(uid);
    return std::pair(hero->GetQuality(), hero->GetLevel());
  })) << "the weakest heroes are consumed first";
  const auto priceOfTwo = static_cast<uint32_t>(totalExperienceOf({affordable[0], affordable[1]}));
  EXPECT_THAT(fillTransfer(priceOfTwo), ElementsAre(affordable[0], affordable[1]));
  EXPECT_THAT(fillTransfer(1), ElementsAre());
  EXPECT_TRUE(wasTipShown(texts::notEnoughSilver));
  Data::g_player.level = kReceiverLevel;
  Data::CHero& receiver = *Data::g_player.GetHero(kReceiver);
  receiver.experience += static_cast<uint32_t>(gainableExperience(receiver)) - 1;
  EXPECT_THAT(fillTransfer(kPlenty), ElementsAre(affordable[0])) << "the receiver can still get one point";
}

TEST_F(HeroLists, ShowThePriceOfSoldHeroes) {
  goHome(kPlayerLevel);
  const int price = spareHero(0).GetSellPrice() + spareHero(1).GetSellPrice();
  spareHero(0).saleFlag = spareHero(1).saleFlag = true;
  open(Page::HeroList);
  tap("m_pSale");
  EXPECT_TRUE(hasSentNothing()) << "the first tap only shows the heroes that were selected on an earlier visit";
  saveGalleryPicture("heroes_partner_or_spare.png");
  tap("m_pSale");
  EXPECT_TRUE(hasSentNothing()) << "the player must confirm, because partners need these duplicates to break through";
  tap("mBtnBuy");
  EXPECT_TRUE(hasSentRequest());
  enum PlayerReply : uint8_t { ObjectsUpdated = 13 };
  constexpr auto kHero = static_cast<uint8_t>(Data::EType::Hero);
  peer::Body soldHeroes;
  for (const uint64_t uid : {kSpare, kSpare + 1}) {
    soldHeroes.u8(kHero).u64(uid).u16(0).zeros(1);  // none is left
  }
  receive(2, ObjectsUpdated, soldHeroes);
  EXPECT_TRUE(wasTipShown(gameText(texts::soldForSilver, price)));
  EXPECT_FALSE(Data::g_player.GetHero(kSpare));
}

TEST_F(HeroLists, AskBeforeTrainedHeroesAreLost) {
  goHome(kPlayerLevel);
  Data::CHero& trained = spareHero(0);
  trained.evolutions = 1;
  trained.saleFlag = true;
  open(Page::HeroList);
  tap("m_pSale");
  tap("m_pSale");
  EXPECT_TRUE(hasSentNothing()) << "the hero has evolved";
  tap("mBtnClose");
  trained.evolutions = 0;
  trained.SetLevel(39);
  tap("m_pSale");
  EXPECT_TRUE(hasSentNothing()) << "the hero's levels have cost a hundred times his price";
  tap("mBtnClose");
  trained.evolutions = 1;
  openTransfer(kSpare + 5, {kSpare});
  tap("give");
  EXPECT_TRUE(hasSentNothing()) << "a power transfer consumes the evolved hero, too";
  tap("mBtnBuy");
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(HeroLists, AskBeforeTheSaleOfHeroesThatAPartnerNeeds) {
  constexpr uint16_t kAscetic = 15;  // the only remaining partner; he needs two duplicates to break through
  goHome(kPlayerLevel);
  for (const uint64_t uid : {kSpare + 20, kSpare + 21}) {
    addHero(kAscetic, uid, 1);  // now there are three duplicates
  }
  for (uint64_t i = 0; i < 5; ++i) {
    removeHero(kPartner + i);
  }
  open(Page::HeroList);
  tap("m_pSale");
  tap("row2/mBtnSelect");
  ASSERT_TRUE(spareHero(5).saleFlag) << "the strongest duplicate is selected";
  tap("row3/mBtnSelect");
  tap("m_pSale");
  saveGalleryPicture("heroes_missed.png");
  EXPECT_EQ(text("mTipsInfo"), gameText(texts::confirmSale, gameText(texts::neededForBreakthroughs, "苦行僧*2")))
      << "only one duplicate would be left";
  tap("mBtnClose");
  tap("row3/mBtnSelect");
  tap("m_pSale");
  EXPECT_TRUE(hasSentRequest()) << "two duplicates are left, and the sold one has seven stars but no training";

  spareHero(6).saleFlag = true;
  open(Page::Heroes);
  open(Page::HeroList);
  tap("m_pSale");
  tap("m_pSale");
  EXPECT_TRUE(hasSentNothing()) << "the hero was selected on an earlier visit, and the player may not see him";
}

TEST_F(HeroLists, FillPowerTransfersWithNeededHeroesOnlyIfThereAreNoOthers) {
  constexpr uint16_t kBeggar = 10;  // a partner who needs two duplicates to break through
  goHome(kPlayerLevel);
  for (const uint64_t uid : {kSpare + 20, kSpare + 21}) {
    addHero(kBeggar, uid, 1);  // now there are four duplicates
  }
  openTransfer(kSpare + 5);
  tap("putAll");
  EXPECT_EQ(consumedHeroes().size(), 2u) << "partners need all others, so the remaining places stay free";
  tap("give");
  EXPECT_TRUE(hasSentRequest());
  for (const uint64_t consumed : consumedHeroes()) {
    removeHero(consumed);
  }
  openTransfer(kSpare + 5);
  tap("putAll");
  EXPECT_FALSE(consumedHeroes().empty());
  tap("give");
  EXPECT_TRUE(hasSentNothing()) << "only needed heroes remain, so the player must confirm";
}

TEST_F(HeroLists, SendAPartnerToTheFirstFreeSlotOrTheWeakestPartnersSlot) {
  enum HeroMessage : uint8_t { MoveInLineup = 2 };
  constexpr int16_t kReserve = -1;
  constexpr uint64_t kMovedPartner = kPartner + 5;
  const auto moveTo = [](int16_t slot) { return peer::Body().i16(kReserve).i16(slot).u64(kMovedPartner); };
  goHome(kPlayerLevel);
  Server server;
  connectTo(server);
  const auto expectRequestedSlot = [&](int16_t slot) {
    GameNet::requestAnyLineupSlot(kMovedPartner);
    run(0.1f);
    EXPECT_EQ(nextRequest(server, "5/"), "5/2 " + moveTo(slot).bytes());
    skipPendingReplies();
  };
  expectRequestedSlot(3);

  Data::g_player.openLineupSlots = 3;  // all are taken
  Data::g_player.GetHeroFromDisplayList(1)->properties[0] = 100'000;
  const std::string weakest = Data::g_player.GetHeroFromDisplayList(2)->GetItemName();
  expectRequestedSlot(2);
  receive(5, MoveInLineup, moveTo(2));
  EXPECT_TRUE(wasTipShown(weakest + "回去休息"));
}

TEST_F(HeroLists, ShowHeroesWhoCanJoinTheLineupFirst) {
  constexpr int kFreeSlot = 3;
  removeSpareHeroes();
  goHome(18);  // some partners need a higher level
  openLineupPicker(kFreeSlot);
  saveGalleryPicture("heroes_picker_lineup.png");
  EXPECT_TRUE(find("row0/mBtnSelect"));
  EXPECT_EQ(text("row0/lock"), "");
  tap("mpBtnSorted");
  EXPECT_EQ(text("row0/lock"), "") << "locked partners come last in either order";
  goHome(kPlayerLevel);
  openLineupPicker(kFreeSlot);
  saveGalleryPicture("heroes_picker_free.png");
  EXPECT_FALSE(find("row1")) << "the list is scrolled past the lineup, whose heroes can't move to a free slot";
  EXPECT_TRUE(find("row3"));
  open(Page::Lineup);
  EXPECT_TRUE(find("frame3")) << "the first free slot is chosen";
  EXPECT_TRUE(isMarked("m_pBtnShenDian3", Marker::RedPoint)) << "the first free slot is marked";
}

TEST_F(HeroLists, LockDuplicatesOfHeroesInTheLineup) {
  constexpr int kSlotOfOriginal = 1, kFreeSlot = 3;
  removeSpareHeroes();
  for (uint64_t i = 2; i < 6; ++i) {
    removeHero(kPartner + i);  // the partners in the reserve
  }
  addHero(partnerHero(0).GetID(), kSpare, kPlayerLevel);
  for (const int slot : {kSlotOfOriginal, kFreeSlot}) {
    goHome(kPlayerLevel);
    openLineupPicker(slot);
    int locked = 0;
    for (int row = 0; find(formatText("row%d", row)); ++row) {
      locked += text(formatText("row%d/lock", row)) == GameString(texts::duplicateInLineup);
    }
    EXPECT_EQ(locked, slot == kSlotOfOriginal ? 0 : 1) << "the duplicate can only replace the original";
  }
  saveGalleryPicture("heroes_picker_namesake.png");
}

}  // namespace
}  // namespace Halvorn
