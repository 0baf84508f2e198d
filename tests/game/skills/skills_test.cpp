#include "Classes/Requests/Skills.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/NextExploration.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Skills/LeadSkills.h"
#include "Classes/UI/Skills/SkillChangeListLayer.h"
#include "Classes/UI/Skills/SkillFusionLayer.h"
#include "Classes/UI/Skills/SkillMercenaryListLayer.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

// A player of level 50 whose lead hero knows some skills, with others to spare.
class SkillsTest : public HeroesTest {
 protected:
  static constexpr uint64_t kFirst = 100;  // skills are numbered from here, in this order
  void SetUp() override {
    HeroesTest::SetUp();
    Data::g_player.level = 50;
    uint64_t uid = kFirst;
    for (const uint16_t id : {101, 103, 107, 105, 104, 100, 113, 110}) {
      Data::g_player.Put(Data::CSkill::CreateSkill(id, uid++));
    }
    for (size_t slot = 0; slot < 3; ++slot) {
      lead().SetNewSkillInfo(slot, skill(slot));
    }
    partnerHero().SetNewSkillInfo(0, skill(7));
    Data::g_player.silverExplorationsLeft = 30;
    Data::g_player.ingotExplorationsLeft = 20;
    give(2, 10);
    for (const uint16_t book : {800, 803, 806, 809, 812}) {
      give(book, 3);
    }
  }
  static Data::CSkill* skill(size_t index) { return Data::g_player.GetSkill(kFirst + index); }
  static void open(int id) {
    Game::OpenInterface(id);
    skipPendingReplies();
  }
  static peer::Body drop(uint8_t kind, uint16_t id, uint64_t uid) {
    return peer::Body().u16(id).u32(1).u8(kind).u64(uid);
  }
};

TEST_F(SkillsTest, AreArrangedByThePlayer) {
  goHome(50);
  open(Page::Skills);
  saveGalleryPicture("skills.png");
  tap("row1/m_pBtnUp");
  EXPECT_EQ(Data::g_Loading, 1) << "asked";
  receive(6, 1, peer::Body().u64(kLead).u64(kFirst + 1).u64(kFirst).u64(kFirst + 2).u64(0));
  EXPECT_EQ(lead().GetSkill(0), skill(1));
  skipPendingReplies();

  // A better one of the family counts as chosen, and stays.
  openPopup<CSkillChangeListLayer>(GameNet::SkillSet::Normal);
  run(0.2f);
  saveGalleryPicture("skills_change.png");
  tap("row2/m_pBtnSelect");
  tap("m_BtnSave");
  EXPECT_EQ(Data::g_Loading, 1) << "107 has left";
  skipPendingReplies();
  openPopup<CSkillChangeListLayer>(GameNet::SkillSet::Normal);
  run(0.2f);
  tap("m_BtnSave");
  EXPECT_EQ(Data::g_Loading, 0) << "nothing has changed";
}

TEST_F(SkillsTest, EatOthers) {
  goHome(50);
  open(Page::SkillUpgrade);
  tap("m_BtnLianHua");
  EXPECT_TRUE(wasTipShown(165));
  Data::g_skills.NowUpSkillUID = kFirst;
  tap("m_BtnPush");
  EXPECT_THAT(Data::g_skills.EatedSkillVector, testing::ElementsAre(kFirst + 5, kFirst + 6))
      << "nobody carries them, and they are no better; the weakest comes first";
  EXPECT_EQ(text("m_pLianHuaExp"), "100");
  saveGalleryPicture("skills_upgrade.png");
  tap("m_BtnLianHua");
  peer::Body reply;
  reply.u32(102).u64(500).u64(kFirst).u64(500).zeros(72);
  receive(6, 2, reply);
  EXPECT_FALSE(skill(0) || skill(5) || skill(6));
  ASSERT_TRUE(lead().GetSkill(0));
  EXPECT_EQ(lead().GetSkill(0)->uid, 500u);
  EXPECT_EQ(text("m_pLianHuaExp"), "0");
  EXPECT_EQ(text("m_MainLevel"), "LV3");

  const auto [innate, better] = std::pair<uint64_t, uint64_t>(700, 701);
  Data::CSkill* partners = Data::g_player.Put(Data::CSkill::CreateSkill(101, innate));
  partnerHero().SetNewSkillInfo(0, partners);
  partnerHero().SetNewPVPSkillInfo(0, partners);
  receive(6, 2, peer::Body().u32(102).u64(better).u64(innate).zeros(80));
  EXPECT_EQ(partnerHero().getSkillId(0), 102);
  EXPECT_EQ(partnerHero().getPVPSkillId(0), 102) << "partners fight players with it, too";
}

TEST_F(SkillsTest, EatNoMoreThanTheyTake) {
  constexpr uint64_t kFed = 800;  // 300 make it as good as it gets
  goHome(50);
  open(Page::SkillUpgrade);
  Data::g_player.Put(Data::CSkill::CreateSkill(113, kFed))->experience = 205;
  for (uint64_t uid = kFed + 1; uid <= kFed + 3; ++uid) {
    Data::g_player.Put(Data::CSkill::CreateSkill(115, uid));
  }
  Data::g_skills.NowUpSkillUID = kFed;
  tap("m_BtnPush");
  EXPECT_EQ(text("m_pLianHuaExp"), "100") << "20 and 80; the others would be lost";
  tap("m_BtnLianHua");
  EXPECT_EQ(Data::g_Loading, 0);
  EXPECT_EQ(text("mTipsInfo"), GameString(1469)) << "5 are too much";
  tap("mBtnBuy");
  EXPECT_EQ(Data::g_Loading, 1);
}

TEST_F(SkillsTest, OfTheLeadHeroAreNotFedAwayUnasked) {
  goHome(50);
  Data::g_skills.SkillEnterLabel = 1;
  Data::g_skills.qwSkillGradeID = kFirst;
  open(Page::SkillUpgrade);
  lead().SetNewSkillInfo(1, nullptr);  // he can carry it again at any time
  tap("m_BtnPush");
  EXPECT_THAT(Data::g_skills.EatedSkillVector, testing::ElementsAre(kFirst + 5, kFirst + 6));
  Data::g_skills.EatedSkillVector = {kFirst + 1};  // by hand
  tap("m_BtnLianHua");
  EXPECT_EQ(Data::g_Loading, 0);
  tap("mBtnBuy");
  EXPECT_EQ(Data::g_Loading, 1);
}

TEST_F(SkillsTest, AreLearntInEachFormOfTheLeadHero) {
  for (const auto& [form, isLeads] : {std::pair<uint16_t, bool>{1, true}, {9, true}, {10, false}}) {
    Data::CHero& owner = *Data::g_player.Put(Data::CHero::CreateDropHero(form, 900u + form, 40));
    owner.SetNewSkillInfo(0, skill(6));
    EXPECT_EQ(findBestCopy(*skill(6)->GetBase()) != nullptr, isLeads) << form;
  }
}

// The furthest copy of a skill counts, whichever came first, and the others are food.
TEST_F(SkillsTest, CountByTheirFurthestCopy) {
  struct Case {
    const char* name;
    std::vector<uint16_t> copies;
    bool isCarried;  // the first one
    const char* shown;
    std::optional<size_t> saved;  // none when nothing changes
    std::vector<uint64_t> food;
  };
  constexpr uint16_t kLevel1 = 100, kLevel3 = 102, kLevel4 = 150, kLevel5 = 151, kAnother = 154;
  Server server;
  connectTo(server);
  for (const Case& test :
       {Case{"one was found later", {kLevel4, kLevel3}, false, "秋水剑 Lv.4", 0, {kFirst + 1}},
        Case{"one lies beside the carried one", {kLevel5, kLevel3}, true, "秋水剑 Lv.5", {}, {kFirst + 1}},
        Case{"a book has taught more than he carries", {kLevel1, kLevel5}, true, "秋水剑 Lv.5", 1, {}}}) {
    for (const int level : {49, 50}) {
      SCOPED_TRACE(test.name);
      goHome(level);
      for (uint64_t uid = kFirst; uid < kFirst + 8; ++uid) {
        Data::g_player.DestoryAssignItem(uid, Data::EType::Skill);
      }
      for (uint64_t uid = kFirst; const uint16_t id : test.copies) {
        Data::g_player.Put(Data::CSkill::CreateSkill(id, uid++));
      }
      if (test.isCarried) lead().SetNewSkillInfo(0, skill(0));

      openPopup<CSkillChangeListLayer>(GameNet::SkillSet::Normal);
      run(0.2f);
      EXPECT_EQ(text("row0/m_Name"), test.shown);
      if (test.isCarried) tap("row0/m_pBtnSelect");
      tap("row0/m_pBtnSelect");
      tap("m_BtnSave");
      ASSERT_EQ(Data::g_Loading, test.saved ? 1 : 0);
      if (test.saved) {
        std::string request = server.request();
        while (!request.empty() && !request.starts_with("6/")) {
          request = server.request();
        }
        EXPECT_EQ(request, "6/1 " + peer::Body().u64(kLead).u64(kFirst + *test.saved).zeros(32).bytes());
      }
      skipPendingReplies();

      Data::g_player.Put(Data::CSkill::CreateSkill(kAnother, kFirst + 7));
      open(Page::SkillUpgrade);
      Data::g_skills.NowUpSkillUID = kFirst + 7;
      tap("m_BtnPush");
      EXPECT_EQ(Data::g_skills.EatedSkillVector, test.food);
    }
  }
}

TEST_F(SkillsTest, AreLearntFromABookOnce) {
  constexpr uint16_t kBook = 800;  // of the second level
  goHome(50);
  for (const uint64_t copy : {kFirst, kFirst + 5}) {
    Data::g_player.DestoryAssignItem(copy, Data::EType::Skill);
  }
  Data::g_player.Put(Data::CSkill::CreateSkill(100, kFirst));
  openThingInfo({Thing::Skill, 104});
  run(0.1f);
  EXPECT_EQ(text("m_pSkillLevel"), "LV:1") << "its quality is another number";
  root()->ClosePopups();
  openThingInfo(Thing::of(*Data::g_player.GetItemById(kBook)));
  run(0.1f);
  tap("m_pBtnUse");
  EXPECT_EQ(Data::g_Loading, 1);
  receive(2, 16, peer::Body().zeros(4).u16(1).raw(drop(2, 101, 70).bytes()).zeros(6));
  receive(2, 18, peer::Body().u64(5000 + kBook).u16(2).zeros(3));
  skipPendingReplies();
  tap("m_pBtnUse");
  EXPECT_EQ(Data::g_Loading, 0);
  EXPECT_TRUE(wasTipShown(1214));
}

TEST_F(SkillsTest, TellHowFarTheyAre) {
  goHome(50);
  skill(0)->experience = 25;
  open(Page::Skills);
  tap("row0/m_pSpriteSkillNode");
  run(0.1f);
  EXPECT_THAT(text("m_pSkillExp"), testing::StartsWith("25/"));
}

TEST_F(SkillsTest, AreFoundByExploring) {
  engine::setClock(1000);
  goHome(50);
  open(Page::SkillExploration);
  saveGalleryPicture("skills_caves.png");
  receive(2, 16, peer::Body().u16(1).raw(drop(0, 500, 70).bytes()).zeros(10));  // of an idle battle
  tap("m_SilverBtn");
  receive(2, 16, peer::Body().zeros(4).u16(1).raw(drop(2, 106, 71).bytes()).zeros(6));
  receive(6, 3, peer::Body().u64(1801).u8(2).u8(0).u16(29).u16(20).u8(0));
  skipPendingReplies();
  EXPECT_FALSE(wasTipShown(gameText(177, "剑气纵横"))) << "it is shown first";
  EXPECT_EQ(Data::g_player.explorationDrops.size(), 1u) << "only what was found there";
  saveGalleryPicture("skills_found.png");
  tap(engine::Point{240, 270});
  run(0.2f);
  EXPECT_TRUE(wasTipShown(gameText(177, "剑气纵横")));
  EXPECT_EQ(Data::g_skills.iTSCDTime, 1801);
  sleep(1);
  EXPECT_EQ(Data::g_skills.iTSCDTime, 1800) << "half an hour still allows it";

  // One that is gone since hides no other.
  Data::g_player.DestoryAssignItem(71, Data::EType::Skill);
  for (uint16_t i = 0; i < 12; ++i) {
    Data::g_player.explorationDrops.push_back({.id = 2, .count = i, .kind = 0, .uid = 5002});
  }
  tap(engine::Point{416, 288});
  run(0.2f);
  EXPECT_EQ(text("m_pageLabel"), "1/2");
  saveGalleryPicture("skills_log.png");
  tap("m_BtnNext");
  EXPECT_THAT(text("list"), testing::HasSubstr("剑气纵横"));
}

TEST_F(SkillsTest, ABetterExplorationIsThatOfARole) {
  const auto explored = [](uint8_t omens) { receive(6, 3, peer::Body().u64(0).u8(2).u8(0).u16(29).u16(20).u8(omens)); };
  Data::g_player.roleId = 7;
  explored(1);
  Data::ReInitializeData();
  EXPECT_TRUE(Data::isNextExplorationBetter());
  EXPECT_TRUE(std::filesystem::exists(folder_.path / "omens.txt")) << "also after a new start";
  Data::g_player.roleId = 8;
  EXPECT_FALSE(Data::isNextExplorationBetter());
  Data::g_player.roleId = 7;
  ++GameNet::g_SelectedServerId;
  EXPECT_FALSE(Data::isNextExplorationBetter()) << "this is somebody else, on another server";
  --GameNet::g_SelectedServerId;
  explored(0);
  EXPECT_FALSE(Data::isNextExplorationBetter());
}

TEST_F(SkillsTest, ExplorationsCostMoreTheFewerAreLeft) {
  goHome(50);
  Data::g_player.ingotExplorationsLeft = 50;
  open(Page::SkillExploration);
  const std::string last = text("m_SpendGold");
  Data::g_player.ingotExplorationsLeft = 51;
  root()->updateScreens();
  EXPECT_NE(text("m_SpendGold"), last);
  Data::g_player.ingotExplorationsLeft = 501;  // more than have a price
  root()->updateScreens();
  EXPECT_EQ(text("m_SpendGold"), "Error!");
}

TEST_F(SkillsTest, AreBoughtAndBooksToo) {
  goHome(50);
  Data::g_player.Put(Data::CSkill::CreateSkill(166, 900));
  open(Page::SkillExchange);
  saveGalleryPicture("skills_exchange.png");
  EXPECT_TRUE(find("row0/known"));
  EXPECT_FALSE(find("row1/known")) << "only its first level";
  EXPECT_EQ(text("row2/m_Name"), "回风拂柳") << "only what his like can learn";
  tap("row0/m_pBtnExchange");
  saveGalleryPicture("skills_exchange_grown.png");
  EXPECT_EQ(Data::g_Loading, 0) << "nothing makes that one better";
  tap("mBtnBuy");
  EXPECT_EQ(Data::g_Loading, 1);
  receive(6, 4, peer::Body().u32(2).u64(5002).u32(0));
  EXPECT_FALSE(Data::g_player.GetItemById(2)) << "an empty pile leaves the bag";
  EXPECT_EQ(text("m_PileSumNim"), "X0");
  skipPendingReplies();

  open(Page::Skills);
  tap("m_pBtnSkillUpdate");
  run(0.2f);
  saveGalleryPicture("books_draw.png");
  tap("m_pBtnExchange");
  run(0.2f);
  saveGalleryPicture("books_exchange.png");
  tap("row0/m_BtnExchange");
  EXPECT_TRUE(wasTipShown(1212));
  tap("m_pBtnFuse");
  run(0.2f);
  tap("m_BtnSelect0");
  EXPECT_THAT(text("m_pSuccess"), testing::HasSubstr("60")) << "three books";
  saveGalleryPicture("books_fuse.png");
}

TEST_F(SkillsTest, AreNotFusedAwayUnaskedWhileSomebodyCouldUseThem) {
  constexpr uint16_t kKnown = 800, kNext = 806, kPartners = 801, kLater = 810;
  goHome(50);
  openPopup<CSkillFusionLayer>();
  run(0.2f);
  const auto isAsked = [](const char* quality) {
    tap(quality);
    tap("m_BtnSureFuse");
    return std::exchange(Data::g_Loading, 0) == 0;
  };
  EXPECT_FALSE(isAsked("m_BtnSelect1")) << kKnown;
  EXPECT_TRUE(isAsked("m_BtnSelect2")) << kNext;
  saveGalleryPicture("books_missed.png");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr(lookOf({Thing::Item, kNext}).name));
  tap("mBtnClose");
  Data::g_player.GetItemById(kNext)->SetPileNum(6);
  EXPECT_FALSE(isAsked("m_BtnSelect2")) << "one is left";
  give(kPartners, 1);
  EXPECT_TRUE(isAsked("m_BtnSelect1")) << "it raises a partner's skill";
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr(lookOf({Thing::Item, kPartners}).name));
  tap("mBtnClose");
  give(kLater, 1);
  EXPECT_TRUE(isAsked("m_BtnSelect3")) << "it will raise it";
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr(lookOf({Thing::Item, kLater}).name));
}

TEST_F(SkillsTest, OfPartnersChangeForIngotsAndRiseByBooks) {
  goHome(50);
  openPopup<CSkillMercenaryListLayer>(kPartner);
  run(0.2f);
  saveGalleryPicture("partner_skills.png");
  receive(6, 6, peer::Body().u64(kPartner).u16(1).u8(1).u8(1).u32(110).u64(600));
  ASSERT_TRUE(partnerHero().GetSkill(1));
  give(801, 1);
  tap("row1/m_pBtnSkillUp");
  run(0.2f);
  tap("mBtnBuy");
  receive(6, 8, peer::Body().u8(1).u16(111));
  EXPECT_EQ(partnerHero().getSkillId(1), 111) << "in its place";
  EXPECT_EQ(partnerHero().GetSkill(1)->uid, 600u);
  EXPECT_FALSE(Data::g_player.GetItemById(801));
}

TEST_F(SkillsTest, OfPartnersAreNamedBeforeTheyGoWhenTheyAreWorthIt) {
  goHome(50);
  openPopup<CSkillMercenaryListLayer>(kPartner);
  receive(
      6, 6,
      peer::Body().u64(kPartner).u16(1).u8(3).u8(0).u32(110).u64(600).u8(1).u32(130).u64(601).u8(2).u32(140).u64(602));
  const auto question = [] {
    tap("m_pBtnRefreshSkill");
    const std::string asked = text("mTipsInfo");
    tap("mBtnClose");
    return asked;
  };
  EXPECT_EQ(question(), gameText(1174, 20)) << "anybody can have those";
  receive(6, 6, peer::Body().u64(kPartner).u16(1).u8(1).u8(0).u32(111).u64(603));
  EXPECT_THAT(question(), testing::AllOf(testing::HasSubstr("开山刀"), testing::Not(testing::HasSubstr("、"))));
}

}  // namespace
}  // namespace Halvorn
