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
constexpr uint32_t offersChanged = 2182, restIsWorthKeeping = 2224;
}

// In the furnace, the player smelts pieces, which gives points. In the forge, he pays with these points for new pieces.
class FurnaceTest : public EquipmentTest {
 protected:
  static constexpr const char *kSmelt = "m_pBtnSmelt", *kPickAutomatically = "m_pBtnAutoSelect";
  static constexpr const char* kFurnaceInBag = "m_BtnSmelt";  // button that opens the furnace

  static void openFurnace() {
    openPopup<CEquipSmeltLayer>();
    run(0.1f);
  }
  // Opens the bag. The player has 60 pieces, but there is only room for 50.
  static void openFullBag() { open(Page::Bag); }
  // Simulates the server's reply after these pieces were smelted. Returns when the game no longer waits for the reply.
  static void receiveSmelted(const std::vector<uint64_t>& smelted) {
    constexpr uint16_t kPoints = 10;
    Body reply = Body().u8(static_cast<uint8_t>(smelted.size()));
    for (const uint64_t uid : smelted) {
      reply.u64(uid);
    }
    receive(message::Smelt, reply.u16(kPoints).zeros(1));
    allowNextTap();
  }

  // Taps a button, which must have a red point.
  static void expectRedPointAndTap(const char* button) {
    run(0.1f);
    ASSERT_TRUE(isMarked(button, Marker::RedPoint)) << button;
    tap(button);
  }
  // Smelts the picked pieces, as a player who follows the red points does. Confirms it if the furnace asks.
  static void smeltPickedPieces() {
    expectRedPointAndTap(kSmelt);
    if (find(kYesButton)) tap(kYesButton);
    ASSERT_TRUE(hasSentRequest());
    const std::vector<uint64_t> smelted = pickedUids();
    receiveSmelted(smelted);
    run(0.6f);  // the furnace ignores taps for half a second
  }

  // At first, the furnace asks for a confirmation before it smelts a piece of high quality. Once the player has smelted
  // such a piece, it no longer does.
  static bool mustConfirmHighQuality() { return Data::g_equipment.equipSmeltTips; }
  static void stopQuestionsAboutQuality() { Data::g_equipment.equipSmeltTips = false; }
};

TEST_F(FurnaceTest, ForgeMakesOnlyThePieceThatThePlayerHasConfirmed) {
  constexpr uint16_t kLevelWithBetterOffers = 40;
  const char *forgeFirstOffer = "row0/m_pBtnForge", *priceOfFirstOffer = "row0/m_pTtfCostSmelt";
  const char* const priceOfBetterOffer = "460";
  openHub(kLevelWithBetterOffers - 1);
  Data::g_player.smeltingPoints = 5000;
  Data::g_player.forgePoints = 5000;
  openPopup<CEquipFastForgeLayer>();
  run(0.1f);
  tap(forgeFirstOffer);

  // The player reaches the next level before he answers the question.
  Data::g_player.level = kLevelWithBetterOffers;
  root()->updateScreens();
  tap(kYesButton);
  EXPECT_TRUE(hasSentNothing()) << "the player has confirmed the former offer, not the one that is in its place now";
  EXPECT_TRUE(wasTipShown(texts::offersChanged));
  EXPECT_EQ(text(priceOfFirstOffer), priceOfBetterOffer) << "the list must show the new offer";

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

  receiveSmelted({piece(Shield, 1).uid});  // now the furnace picks other pieces
  tapImpatiently(pointOn(kSmelt));
  EXPECT_TRUE(hasSentNothing()) << "the furnace must ignore this tap, because the player hasn't seen the next pieces";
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
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because the enhancements would be lost";
  tap(kNoButton);

  stopQuestionsAboutQuality();
  tap(kSmelt);
  EXPECT_TRUE(hasSentNothing()) << "the game must still ask, because this question isn't about quality";
  tap(kNoButton);
}

TEST_F(FurnaceTest, HighQualityNeedsNoConfirmationOnceThePlayerHasSmeltedSuchAPiece) {
  constexpr uint64_t kLowQuality = 1, kHighQuality = 6;
  openHub(kPlayerLevel);
  receiveSmelted({piece(Shield, kLowQuality).uid});
  EXPECT_TRUE(mustConfirmHighQuality()) << "the player has only smelted a piece of low quality yet";

  receiveSmelted({piece(Shield, kHighQuality).uid});
  openFurnace();
  pick({piece(Coat, kHighQuality).uid});
  tap(kSmelt);
  EXPECT_TRUE(hasSentRequest()) << "the game must smelt the coat without a question";
}

TEST_F(FurnaceTest, VipLevel5Gives50PercentMoreSmeltingPoints) {
  Data::g_player.vipLevel = 4;
  const int usualPoints = smeltingPointsOf(piece(Weapon, 4));
  Data::g_player.vipLevel = 5;
  EXPECT_EQ(smeltingPointsOf(piece(Weapon, 4)), usualPoints * 3 / 2);
}

// If a full bag has useless pieces, the button of its furnace has a red point. In the furnace, red points mark the
// buttons for the next steps.
TEST_F(FurnaceTest, RedPointsLeadThePlayerUntilAllUselessPiecesAreSmelted) {
  openHub(kPlayerLevel);
  openFullBag();
  expectRedPointAndTap(kFurnaceInBag);
  expectRedPointAndTap(kPickAutomatically);
  while (isMarked(kSmelt, Marker::RedPoint)) {
    ASSERT_NO_FATAL_FAILURE(smeltPickedPieces());  // afterwards, the furnace picks the next useless pieces
  }
  for (const Data::CEquip* remaining : Data::g_player.GetBag().getEquipInBag()) {
    const bool isUseful = remaining->GetOwner() || isWorthKeeping(*remaining);
    EXPECT_TRUE(isUseful) << "the red points must also lead to the smelting of " << remaining->GetItemName();
  }
  EXPECT_FALSE(isMarked(kPickAutomatically, Marker::RedPoint)) << "there is nothing left to pick";
  root()->ClosePopups();
  run(0.1f);
  EXPECT_FALSE(isMarked(kFurnaceInBag, Marker::RedPoint)) << "the bag has no useless pieces left";
}

TEST_F(FurnaceTest, ExpandButtonHasARedPointIfAFullBagHasNoUselessPieces) {
  const char* const expandButton = "expand";
  for (Data::CEquip* piece : Data::g_player.GetBag().getEquipInBag()) {
    piece->enhanceLevel = 10;  // the player has invested so much in each piece that it is worth keeping
  }
  openHub(kPlayerLevel);
  openFullBag();
  run(0.1f);
  EXPECT_FALSE(isMarked(kFurnaceInBag, Marker::RedPoint)) << "there is nothing to smelt";
  EXPECT_TRUE(isMarked(expandButton, Marker::RedPoint));
  saveGalleryPicture("bag_full.png");
}

// --- Picking pieces, either for the furnace or as food for a divine piece ---

// The player has only the plain sword and six pairs of trousers. The three heroes of the lineup should wear the pairs 3
// to 5, because the sixth one needs a higher level.
class AutomaticPickingTest : public FurnaceTest {
 protected:
  void SetUp() override {
    FurnaceTest::SetUp();
    for (uint64_t kind = Weapon; kind <= Boots; ++kind) {
      for (uint64_t quality = 1; quality <= kQualities; ++quality) {
        const bool isPlainSword = kind == Weapon && quality == 1;
        if (kind != Trousers && !isPlainSword) removePiece(piece(kind, quality));
      }
    }
    openHub(kPlayerLevel);
  }

  static std::vector<uint64_t> pickAutomatically() {
    run(0.1f);
    tap(kPickAutomatically);
    return pickedUids();
  }
};

TEST_F(AutomaticPickingTest, FurnaceSparesPiecesThatTheLineupShouldWear) {
  openFurnace();
  EXPECT_THAT(pickAutomatically(), ElementsAre(uidOf(Trousers, 1), uidOf(Trousers, 2), uidOf(Trousers, 6)))
      << "the three heroes should wear the trousers of quality 3 to 5, and their level is too low for quality 6";
}

TEST_F(AutomaticPickingTest, PlayerConfirmsTheSmeltingOfPiecesThatTheLineupShouldWear) {
  openFurnace();
  stopQuestionsAboutQuality();  // so the game only asks if a hero should wear the piece
  const Data::CEquip& bestTrousersForLineup = piece(Trousers, 5);
  pick({bestTrousersForLineup.uid});
  tap(kSmelt);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first";
}

TEST_F(AutomaticPickingTest, FoodForDivinePiecesContainsNothingThatTheLineupShouldWear) {
  Data::CEquip &sword = piece(Weapon, 1), &worstTrousers = piece(Trousers, 1), &trousersForLineup = piece(Trousers, 5);
  for (Data::CEquip* divinePiece : {&sword, &worstTrousers, &trousersForLineup}) {
    divinePiece->divine = {Sturdy1};  // only divine pieces can be food
  }
  openPopup<CEquipGodFeedLayer>(sword.uid);
  EXPECT_THAT(pickAutomatically(), ElementsAre(worstTrousers.uid));

  removePiece(worstTrousers);
  EXPECT_THAT(pickAutomatically(), testing::IsEmpty()) << "only the trousers for the lineup are left";
  EXPECT_TRUE(wasTipShown(texts::restIsWorthKeeping)) << "the game must explain why it picks nothing";
}

TEST_F(FurnaceTest, DivinePiecesCannotBePickedForTheFurnace) {
  piece(Weapon, 2).divine = {Sturdy2, Sharp2};
  const std::vector<uint64_t> pieces = pickableUids({.purpose = Picking::Furnace});
  EXPECT_THAT(pieces, testing::Not(testing::Contains(piece(Weapon, 2).uid)));
}

TEST_F(FurnaceTest, PickingListShowsInformationAboutAPieceButOffersNoImprovement) {
  const char *iconInFirstRow = "row0/m_pSpriteEquipNode", *nameInInfo = "m_pEquipName", *gemButton = "m_btnXiangQian";
  openHub(kPlayerLevel);
  openPickingList(Picking::Furnace);
  run(0.1f);
  tap(iconInFirstRow);
  EXPECT_TRUE(find(nameInInfo)) << "the player can look at the information about the piece";
  EXPECT_FALSE(find(gemButton)) << "the information must lack this button and all others that improve the piece";
}

TEST_F(FurnaceTest, PlayerCannotPickMoreThanSixPieces) {
  const char* const checkBoxInFirstRow = "row0/m_pBtnSelect";
  openHub(kPlayerLevel);
  openPickingList(Picking::Furnace);
  run(0.1f);
  const std::vector<uint64_t> pieces = pickableUids({.purpose = Picking::Furnace});
  const std::vector<uint64_t> lastSixPieces(pieces.end() - 6, pieces.end());
  pick(lastSixPieces);
  root()->updateScreens();
  EXPECT_FALSE(find(checkBoxInFirstRow)) << "the first piece isn't picked yet, and would be the seventh one";

  pickedUids().pop_back();
  root()->updateScreens();
  EXPECT_TRUE(find(checkBoxInFirstRow)) << "only five pieces are picked now, so the player can pick the first one";
}

}  // namespace
}  // namespace Halvorn
