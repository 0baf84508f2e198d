#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/UI/Equipment/EquipFastForgeLayer.h"
#include "Classes/UI/Equipment/EquipGodFeedLayer.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "Classes/UI/Equipment/EquipSmeltLayer.h"
#include "tests/game/equipment/EquipmentTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

namespace texts {
constexpr uint32_t offersChanged = 2182, pickByHand = 2224;
}

// In the furnace, the player smelts pieces, which gives points. In the forge, he pays with these points for new pieces.
class FurnaceTest : public EquipmentTest {
 protected:
  static constexpr const char *kSmelt = "m_pBtnSmelt", *kPickAutomatically = "m_pBtnAutoSelect";

  static void openFurnace() {
    openPopup<CEquipSmeltLayer>();
    run(0.1f);
  }
  // Passes the reply to the game after these pieces were smelted.
  static void receiveSmelted(const std::vector<uint64_t>& smelted) {
    constexpr uint16_t kPoints = 10;
    Body reply = Body().u8(static_cast<uint8_t>(smelted.size()));
    for (const uint64_t uid : smelted) {
      reply.u64(uid);
    }
    receive(message::Smelt, reply.u16(kPoints).zeros(1));
  }
  // At first, the furnace asks for a confirmation before it smelts a piece of high quality. After this call, it no
  // longer does, as if the player had confirmed it once.
  static void stopQuestionsAboutQuality() { Data::g_equipment.equipSmeltTips = false; }
};

TEST_F(FurnaceTest, ForgeMakesOnlyThePieceThatThePlayerHasConfirmed) {
  const char* const forgeFirstOffer = "row0/m_pBtnForge";
  openHub(39);
  Data::g_player.smeltingPoints = 5000;
  Data::g_player.forgePoints = 5000;
  openPopup<CEquipFastForgeLayer>();
  run(0.1f);
  tap(forgeFirstOffer);
  Data::g_player.level = 40;  // the forge now offers better pieces in the same rows
  root()->updateScreens();
  tap(kYesButton);
  EXPECT_TRUE(hasSentNothing()) << "the player has agreed to another piece";
  EXPECT_TRUE(wasTipShown(texts::offersChanged));
  EXPECT_EQ(text("row0/m_pTtfCostSmelt"), "460") << "the list shows the price of the new offer";
  tap(forgeFirstOffer);
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(FurnaceTest, QuickSecondTapDoesNotSmeltTheNextPieces) {
  openHub(kPlayerLevel);
  openFurnace();
  tap(kPickAutomatically);
  tap(kSmelt);
  EXPECT_TRUE(hasSentRequest());
  receiveSmelted({piece(Shield, 1).uid});
  EXPECT_TRUE(Data::g_equipment.equipSmeltTips)
      << "no smelted piece had a high quality, so the furnace still asks about it";
  skipPendingReplies();
  tapAtOnce(pointOn(kSmelt));
  EXPECT_TRUE(hasSentNothing()) << "the player hasn't seen the next pieces yet";
  run(0.6f);
  tap(kSmelt);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(FurnaceTest, PlayerAlwaysConfirmsTheSmeltingOfEnhancedPieces) {
  openHub(kPlayerLevel);
  openFurnace();
  piece(Coat, 1).enhanceLevel = 10;
  pick({piece(Coat, 1).uid});
  tap(kSmelt);
  EXPECT_TRUE(hasSentNothing());
  tap(kNoButton);
  stopQuestionsAboutQuality();
  tap(kSmelt);
  EXPECT_TRUE(hasSentNothing());
  tap(kNoButton);
  pick({piece(Coat, 6).uid});
  tap(kSmelt);
  EXPECT_TRUE(hasSentRequest()) << "the furnace doesn't ask about quality again";
}

TEST_F(FurnaceTest, VipLevel5GivesHalfMoreSmeltingPoints) {
  Data::g_player.vipLevel = 4;
  const int points = smeltingPointsOf(piece(Weapon, 4));
  Data::g_player.vipLevel = 5;
  EXPECT_EQ(smeltingPointsOf(piece(Weapon, 4)), points * 3 / 2);
}

TEST_F(FurnaceTest, RedPointsLeadToTheFurnaceOnlyForUselessPieces) {
  const char *furnaceInBag = "m_BtnSmelt", *expandBag = "expand";
  const auto tapMarked = [](const char* button) {
    run(0.1f);
    ASSERT_TRUE(isMarked(button, Marker::RedPoint)) << button;
    tap(button);
  };
  openHub(kPlayerLevel);
  open(Page::Bag);
  tapMarked(furnaceInBag);
  tapMarked(kPickAutomatically);

  // After each smelting, the furnace picks the next useless pieces.
  while (isMarked(kSmelt, Marker::RedPoint)) {
    tapMarked(kSmelt);
    if (find(kYesButton)) tap(kYesButton);
    ASSERT_TRUE(hasSentRequest());
    const std::vector<uint64_t> smelted = pickedUids();
    receiveSmelted(smelted);
    skipPendingReplies();
    run(0.6f);
  }
  EXPECT_FALSE(isMarked(kPickAutomatically, Marker::RedPoint));
  for (const Data::CEquip* left : Data::g_player.GetBag().getEquipInBag()) {
    EXPECT_TRUE(left->GetOwner() || isWorthKeeping(*left)) << left->GetItemName();
  }
  root()->ClosePopups();
  run(0.1f);
  EXPECT_FALSE(isMarked(furnaceInBag, Marker::RedPoint));

  for (uint64_t uid = 1; uid <= 50; ++uid) {
    addPiece(tableId(Weapon, 1), uid).enhanceLevel = 10;
  }
  root()->updateScreens();
  EXPECT_FALSE(isMarked(furnaceInBag, Marker::RedPoint)) << "the furnace never picks enhanced pieces by itself";
  EXPECT_TRUE(isMarked(expandBag, Marker::RedPoint)) << "the full bag needs more room instead";
  run(0.1f);
  saveGalleryPicture("bag_full.png");
}

// Two popups can pick pieces automatically: the furnace, and the popup that feeds divine pieces to another one.
TEST_F(FurnaceTest, AutomaticPickingSparesPiecesThatTheLineupShouldWear) {
  // Leaves only the plain sword and the six pairs of trousers.
  for (uint64_t kind = Weapon; kind <= Boots; ++kind) {
    for (uint64_t quality = 1; quality <= kQualities; ++quality) {
      const bool isPlainSword = kind == Weapon && quality == 1;
      if (kind != Trousers && !isPlainSword) removePiece(piece(kind, quality));
    }
  }
  const auto trousers = [](uint64_t quality) { return piece(Trousers, quality).uid; };
  const auto pickAutomatically = [] {
    run(0.1f);
    tap(kPickAutomatically);
    return pickedUids();
  };
  openHub(kPlayerLevel);
  openPopup<CEquipSmeltLayer>();
  EXPECT_THAT(pickAutomatically(), ElementsAre(trousers(1), trousers(2), trousers(6)))
      << "the three heroes should wear the others, and the sixth pair needs a higher level";
  pick({trousers(5)});
  stopQuestionsAboutQuality();
  tap(kSmelt);
  EXPECT_TRUE(hasSentNothing()) << "the player can pick them by hand, but must confirm";
  root()->ClosePopups();

  Data::CEquip& sword = piece(Weapon, 1);
  sword.divine = {Sturdy1};
  for (const uint64_t quality : {1, 5}) {
    piece(Trousers, quality).divine = {Sturdy1};
  }
  openPopup<CEquipGodFeedLayer>(sword.uid);
  EXPECT_THAT(pickAutomatically(), ElementsAre(trousers(1)));
  piece(Trousers, 1).divine = {};
  EXPECT_THAT(pickAutomatically(), testing::IsEmpty()) << "the fifth pair is the only other divine piece";
  EXPECT_TRUE(wasTipShown(texts::pickByHand));
}

TEST_F(FurnaceTest, PickingListHidesItsCheckBoxesOnceSixPiecesArePicked) {
  constexpr int kMostPieces = 6;
  const char* const checkBoxInFirstRow = "row0/m_pBtnSelect";
  openHub(kPlayerLevel);
  piece(Weapon, 2).divine = {Sturdy2, Sharp2};
  openPickingList(Picking::Furnace);
  run(0.1f);
  const std::vector<uint64_t> pieces = pickableUids({.purpose = Picking::Furnace});
  EXPECT_THAT(pieces, testing::Not(testing::Contains(piece(Weapon, 2).uid))) << "the furnace takes no divine pieces";
  pick({pieces.end() - kMostPieces, pieces.end()});  // the best pieces, so that the first row isn't picked
  root()->updateScreens();
  EXPECT_FALSE(find(checkBoxInFirstRow));
  pickedUids().pop_back();
  root()->updateScreens();
  EXPECT_TRUE(find(checkBoxInFirstRow));
}

}  // namespace
}  // namespace Halvorn
