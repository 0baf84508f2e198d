#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Heroes/HeroChuanGongLayer.h"
#include "Classes/UI/Heroes/HeroGenHuanLayer.h"
#include "Classes/UI/Heroes/HeroListing.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/PowerTransfer.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/network/Server.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

// With ten spare heroes besides: of level 1 to 10, and of different qualities.
class HeroLists : public HeroesTest {
 protected:
  static constexpr uint64_t kSpare = 100;
  void SetUp() override {
    HeroesTest::SetUp();
    for (uint16_t i = 0; i < 10; ++i) {
      Data::g_player.Put(
          Data::CHero::CreateDropHero(static_cast<uint16_t>(10 + i % 6), kSpare + i, static_cast<uint16_t>(1 + i)));
    }
  }
  static void open(int id) {
    Data::g_Loading = 0;
    Game::OpenInterface(id);
    run(0.1f);
  }
  static void openTransfer(uint64_t receiver, const std::vector<uint64_t>& material = {}) {
    Data::g_Loading = 0;
    openPage<CHeroChuanGongLayer>(receiver, material);
    run(0.1f);
  }
  static std::vector<uint64_t> material() { return findOpenScreen<CHeroChuanGongLayer>()->consumedUids(); }
  static void openLineupPicker(int place) {
    openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Lineup, .slot = place});
    run(0.1f);
  }
};

TEST_F(HeroLists, AreSortedWithTheLineupFirst) {
  const auto strongest = sortedHeroes(1023);
  ASSERT_EQ(strongest.size(), 17u);
  EXPECT_THAT((std::vector{strongest[0]->position, strongest[1]->position, strongest[2]->position}),
              ElementsAre(0, 1, 2));
  const auto weakest = sortedHeroes(1023, HeroOrder::WeakestFirst);
  EXPECT_EQ(weakest[0], strongest[0]);
  EXPECT_EQ(weakest[3], strongest.back());
}

TEST_F(HeroLists, LeaveEqualsAsTheServersDo) {
  for (uint64_t i = 0; i < 10; ++i) {
    Data::g_player.DestoryAssignItem(kSpare + i, Data::EType::Hero);
  }
  for (uint64_t uid = kSpare; const uint16_t level : {5, 5, 9}) {
    Data::g_player.Put(Data::CHero::CreateDropHero(10, uid++, level));
  }
  const auto heroes = sortedHeroes(1023);
  ASSERT_EQ(heroes.size(), 10u);
  EXPECT_THAT((std::vector{heroes[7]->uid, heroes[8]->uid, heroes[9]->uid}),
              ElementsAre(kSpare + 2, kSpare + 1, kSpare));
}

TEST_F(HeroLists, BeginAtTheirTopInAnotherOrder) {
  goHome(40);
  for (const auto& [page, button] : {std::pair{Page::HeroList, "mSortedButton"}, {Page::HeroPicker, "mpBtnSorted"}}) {
    open(page);
    run(1);  // or it would be the second half of a tap in another test
    auto& touches = engine::director().touches();
    touches.began(0, {240, 300});
    for (float y = 300; y <= 700; y += 40) {
      touches.moved(0, {240, y});
    }
    touches.ended(0, {240, 700});
    run(2);
    ASSERT_FALSE(find("row0")) << "scrolled away";
    tap(button);
    run(0.1f);
    EXPECT_TRUE(find("row0"));
  }
}

TEST_F(HeroLists, KeepTicksWhileBattlesEndAndNeverSellWhoIsFielded) {
  goHome(40);
  open(Page::HeroList);
  saveGalleryPicture("heroes_list.png");
  tap("m_pSale");
  tap("row0/mBtnSelect");
  EXPECT_TRUE(wasTipShown(GameString(262)));
  tap("row3/mBtnSelect");
  EXPECT_TRUE(wasTipShown(GameString(1694))) << "there is one of each partner";
  tap("mSortedButton");
  tap("row3/mTTFPrice");  // anywhere on the row
  run(3);
  saveGalleryPicture("heroes_sale.png");
  const std::string title = text("m_pSale");
  root()->updateScreens();
  EXPECT_EQ(text("m_pSale"), title);
  Data::g_player.GetHero(kSpare)->position = 3;  // fielded meanwhile
  root()->updateScreens();
  EXPECT_NE(text("m_pSale"), title);
}

TEST_F(HeroLists, LeadThroughPickerTransferAndLineup) {
  goHome(40);
  open(Page::HeroList);
  EXPECT_FALSE(find("row0/mBtnCG")) << "the lead hero grows with the player";
  EXPECT_FALSE(find("row3/mBtnCG")) << "and so do the partners";
  tap("mSortedButton");
  tap("row3/mBtnCG");
  EXPECT_EQ(shownPage(), Page::PowerTransfer);
  EXPECT_FALSE(text("mTTFName1").empty());
  tap(engine::Point{82, 384});
  EXPECT_EQ(shownPage(), Page::HeroPicker);
  tap("row2/mBtnSelect");
  tap("row1");
  saveGalleryPicture("heroes_picker.png");
  tap(engine::Point{240, 138});
  EXPECT_EQ(shownPage(), Page::PowerTransfer);
  EXPECT_EQ(material().size(), 2u);
  saveGalleryPicture("heroes_transfer.png");

  open(Page::Lineup);
  saveGalleryPicture("heroes_lineup.png");
  const auto figure = [] { return find("m_HeroImage0")->children().front()->name(); };
  const std::string before = figure();
  Data::g_skills.pReincarnationInfo.level = 3;
  root()->updateScreens();
  EXPECT_NE(figure(), before) << "he is reborn";
  drag({90, 524}, {240, 524});
  tap(engine::Point{240, 146});
  EXPECT_EQ(shownPage(), Page::HeroPicker);
  tap(engine::Point{240, 138});
  EXPECT_EQ(shownPage(), Page::Lineup) << "who stands where the finger was lifted is picked already";

  openThingInfo({Thing::Hero, 15});
  saveGalleryPicture("heroes_detail.png");
  EXPECT_FALSE(text("mHeroDescription").empty());
  openThingInfo(Thing::of(lead()));
  EXPECT_EQ(text("mTTFExp"), "") << "he has none of his own";
}

TEST_F(HeroLists, LeadBackWhenTheHeroIsGone) {
  goHome(40);
  open(Page::Heroes);
  open(Page::HeroList);
  openPage<CHeroPYBaseLayer>(kSpare, CHeroPYBaseLayer::Spirit);
  tap(engine::Point{76, 580});  // on him: another one
  ASSERT_EQ(shownPage(), Page::HeroPicker);
  tap("row1");
  tap(engine::Point{240, 138});
  ASSERT_EQ(shownPage(), Page::Training);
  const Data::CHero* other = CHeroPYBaseLayer::findHero();
  ASSERT_TRUE(other);
  EXPECT_NE(other->uid, kSpare);
  EXPECT_FALSE(dynamic_cast<engine::Button*>(find("mBtnYuanShen"))->isEnabled()) << "in the same way";
  openPage<CHeroPYBaseLayer>(kSpare);
  Data::g_player.DestoryAssignItem(kSpare, Data::EType::Hero);
  root()->updateScreens();
  EXPECT_EQ(shownPage(), Page::HeroList);
  tap(engine::Point{40, 676});
  EXPECT_EQ(shownPage(), Page::Heroes);
}

TEST_F(HeroLists, StrengthGoesOverUpToThePlayersLevel) {
  Data::CHero& hero = partnerHero(5);
  const std::vector<uint64_t> none, one = {kSpare + 9};
  EXPECT_EQ(previewTransfer(hero.uid, none).level, hero.GetLevel());
  EXPECT_EQ(previewTransfer(kSpare, one).experience, totalExperienceOf(one));
  EXPECT_GT(previewTransfer(kSpare, one).level, 1);

  Data::g_player.level = 2;
  const TransferResult cut = previewTransfer(kSpare, one);
  EXPECT_EQ(cut.level, 2);
  EXPECT_LT(cut.experience, totalExperienceOf(one));
  EXPECT_FALSE(requirePossibleTransfer(kSpare, one));
  EXPECT_TRUE(wasTipShown(GameString(594)));

  Data::CHero& spare = *Data::g_player.GetHero(kSpare);
  EXPECT_FALSE(isAtLevelLimit(spare));
  spare.SetLevel(spare.GetLevelUpLimit());
  Data::g_player.level = spare.GetLevel();
  EXPECT_TRUE(isAtLevelLimit(spare)) << "others would give their strength for nothing";
}

TEST_F(HeroLists, GiveNoStrengthToWhoeverGrowsWithThePlayer) {
  goHome(41);  // the partners follow with the next push
  for (const uint64_t uid : {kLead, kPartner, kPartner + 5}) {
    openTransfer(uid, {kSpare});
    tap("give");
    EXPECT_TRUE(wasTipShown(GameString(593)));
    EXPECT_EQ(Data::g_Loading, 0);
  }
  openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Receiver});
  run(0.1f);
  EXPECT_FALSE(find("row0/m_pShangZhen")) << "only spare heroes receive";
}

TEST_F(HeroLists, GiveNoMoreStrengthThanTheReceiverTakesAndTheSilverPaysFor) {
  constexpr uint64_t kReceiver = kSpare + 5;  // of level 6
  const auto putAll = [](uint32_t silver) {
    Data::g_player.silver = silver;
    openTransfer(kReceiver);
    tap("putAll");
    return material();
  };
  goHome(40);
  const auto many = putAll(5000000);
  ASSERT_GT(many.size(), 2u);
  EXPECT_TRUE(std::ranges::is_sorted(many, {}, [](uint64_t uid) {
    const Data::CHero* hero = Data::g_player.GetHero(uid);
    return std::pair(hero->GetQuality(), hero->GetLevel());
  })) << "the lowest first";
  const auto worth = static_cast<uint32_t>(totalExperienceOf({many[0], many[1]}));
  EXPECT_THAT(putAll(worth), ElementsAre(many[0], many[1]));
  EXPECT_THAT(putAll(1), ElementsAre());
  EXPECT_TRUE(wasTipShown(435));

  Data::g_player.level = 6;
  Data::CHero& receiver = *Data::g_player.GetHero(kReceiver);
  receiver.experience += static_cast<uint32_t>(gainableExperience(receiver)) - 1;
  EXPECT_THAT(putAll(5000000), ElementsAre(many[0])) << "he takes one more point";
}

TEST_F(HeroLists, TellWhatASaleHasBrought) {
  goHome(40);
  const int price = Data::g_player.GetHero(kSpare)->GetSellPrice() + Data::g_player.GetHero(kSpare + 1)->GetSellPrice();
  Data::g_player.GetHero(kSpare)->saleFlag = Data::g_player.GetHero(kSpare + 1)->saleFlag = true;
  open(Page::HeroList);
  tap("m_pSale");
  EXPECT_EQ(Data::g_Loading, 0) << "the player sees first who was ticked on an earlier visit";
  saveGalleryPicture("heroes_partner_or_spare.png");
  tap("m_pSale");
  EXPECT_EQ(Data::g_Loading, 0) << "the partners of their names can break through with them";
  tap("mBtnBuy");
  EXPECT_EQ(Data::g_Loading, 1);
  receive(2, 13, peer::Body().u8(3).u64(kSpare).u16(0).u8(0).u8(3).u64(kSpare + 1).u16(0).u8(0));
  EXPECT_TRUE(wasTipShown(gameText(190, price)));
  EXPECT_FALSE(Data::g_player.GetHero(kSpare));
}

TEST_F(HeroLists, GiveNobodyPreciousAwayUnasked) {
  goHome(40);
  Data::CHero& trained = *Data::g_player.GetHero(kSpare);
  trained.evolutions = 1;
  trained.saleFlag = true;
  open(Page::HeroList);
  tap("m_pSale");
  tap("m_pSale");
  EXPECT_EQ(Data::g_Loading, 0);
  tap("mBtnClose");
  trained.evolutions = 0;
  trained.SetLevel(39);
  tap("m_pSale");
  EXPECT_EQ(Data::g_Loading, 0) << "his levels have cost a hundred times what he fetches";
  tap("mBtnClose");

  trained.evolutions = 1;
  openTransfer(kSpare + 5, {kSpare});
  tap("give");
  EXPECT_EQ(Data::g_Loading, 0);
  tap("mBtnBuy");
  EXPECT_EQ(Data::g_Loading, 1);
}

TEST_F(HeroLists, AskOnlyAboutWhoIsReallyLost) {
  goHome(40);
  for (const uint64_t uid : {kSpare + 20, kSpare + 21}) {  // three of his name by now; he breaks through with two
    Data::g_player.Put(Data::CHero::CreateDropHero(15, uid, 1));
  }
  for (uint64_t i = 0; i < 5; ++i) {
    Data::g_player.DestoryAssignItem(kPartner + i, Data::EType::Hero);
  }
  open(Page::HeroList);
  tap("m_pSale");
  tap("row2/mBtnSelect");  // seven stars, but as he was recruited
  ASSERT_TRUE(Data::g_player.GetHero(kSpare + 5)->saleFlag);
  tap("row3/mBtnSelect");
  tap("m_pSale");
  saveGalleryPicture("heroes_missed.png");
  EXPECT_EQ(text("mTipsInfo"), gameText(2031, gameText(2231, "苦行僧*2"))) << "one would be left";
  tap("mBtnClose");
  tap("row3/mBtnSelect");
  tap("m_pSale");
  EXPECT_EQ(Data::g_Loading, 1) << "two stay";

  Data::CHero& earlier = *Data::g_player.GetHero(kSpare + 6);
  earlier.saleFlag = true;
  open(Page::Heroes);
  open(Page::HeroList);
  tap("m_pSale");
  tap("m_pSale");
  EXPECT_EQ(Data::g_Loading, 0) << "ticked on an earlier visit, and out of sight";
}

TEST_F(HeroLists, PutNobodyInWhoIsMissedWhileThereAreOthers) {
  goHome(40);
  for (const uint64_t uid : {kSpare + 20, kSpare + 21}) {  // four of his name by now; he breaks through with two
    Data::g_player.Put(Data::CHero::CreateDropHero(10, uid, 1));
  }
  openTransfer(kSpare + 5);
  tap("putAll");
  EXPECT_EQ(material().size(), 2u) << "though there is room";
  tap("give");
  EXPECT_EQ(Data::g_Loading, 1);
  for (const uint64_t given : material()) {
    Data::g_player.DestoryAssignItem(given, Data::EType::Hero);
  }
  openTransfer(kSpare + 5);
  tap("putAll");
  EXPECT_FALSE(material().empty());
  tap("give");
  EXPECT_EQ(Data::g_Loading, 0) << "now there is nobody else";
}

TEST_F(HeroLists, LeadAPartnerToTheFirstFreePlaceOrThatOfTheWeakest) {
  goHome(40);
  Server server;
  connectTo(server);
  const auto asksFor = [&](int place) {
    GameNet::requestAnyLineupSlot(kPartner + 5);
    run(0.1f);
    std::string request;
    do {
      request = server.request(5000);
    } while (!request.empty() && !request.starts_with("5/"));
    EXPECT_EQ(request, "5/2 " + peer::Body().i16(-1).i16(static_cast<int16_t>(place)).u64(kPartner + 5).bytes());
    skipPendingReplies();
  };
  asksFor(3);
  Data::g_player.openLineupSlots = 3;
  Data::g_player.GetHeroFromDisplayList(1)->properties[0] = 100'000;
  const std::string weakest = Data::g_player.GetHeroFromDisplayList(2)->GetItemName();
  asksFor(2);
  receive(5, 2, peer::Body().i16(-1).i16(2).u64(kPartner + 5));
  EXPECT_TRUE(wasTipShown(weakest + "回去休息"));
}

TEST_F(HeroLists, ShowWhoMayJoinTheLineupFirst) {
  for (uint64_t i = 0; i < 10; ++i) {
    Data::g_player.DestoryAssignItem(kSpare + i, Data::EType::Hero);
  }
  goHome(18);
  openLineupPicker(3);
  saveGalleryPicture("heroes_picker_lineup.png");
  EXPECT_TRUE(find("row0/mBtnSelect"));
  EXPECT_EQ(text("row0/lock"), "");
  tap("mpBtnSorted");
  EXPECT_EQ(text("row0/lock"), "") << "in either order";
  goHome(40);
  openLineupPicker(3);
  saveGalleryPicture("heroes_picker_free.png");
  EXPECT_FALSE(find("row1")) << "who fights doesn't leave his place for a free one";
  EXPECT_TRUE(find("row3"));
  open(Page::Lineup);
  EXPECT_TRUE(find("frame3")) << "the first free place";
  EXPECT_TRUE(isMarked("m_pBtnShenDian3", Marker::RedPoint)) << "whichever he has chosen before";
}

TEST_F(HeroLists, LetNobodyJoinHisNamesakeInTheLineup) {
  for (uint64_t i = 0; i < 10; ++i) {
    Data::g_player.DestoryAssignItem(kSpare + i, Data::EType::Hero);
  }
  for (uint64_t i = 2; i < 6; ++i) {  // those who rest
    Data::g_player.DestoryAssignItem(kPartner + i, Data::EType::Hero);
  }
  const uint16_t fielded = partnerHero(0).GetID();  // in place 1
  Data::g_player.Put(Data::CHero::CreateDropHero(fielded, kSpare, 40));
  for (const int place : {1, 3}) {
    goHome(40);
    openLineupPicker(place);
    int locked = 0;
    for (int row = 0; find(formatText("row%d", row)); ++row) {
      locked += text(formatText("row%d/lock", row)) == GameString(592);
    }
    EXPECT_EQ(locked, place == 1 ? 0 : 1) << "he may take his place";
  }
  saveGalleryPicture("heroes_picker_namesake.png");
}

}  // namespace
}  // namespace Halvorn
