#pragma once

#include <vector>

#include "Classes/Base/TipsLayer.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/UI/Equipment/EquipJinjieLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Equipment/PickedPieces.h"
#include "Classes/UI/Heroes/HeroPageParts.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {

// Base class for tests of a player with a bag full of equipment: a piece of each kind and quality. The lead hero wears
// the plain sword, which is the weapon of quality 1. Three heroes are in the lineup, which has no free slot.
//
// The pieces of quality 1 to 6 have the levels 1, 5, 15, 30, 50 and 70. A hero can wear pieces up to ten levels above
// his own.
class EquipmentTest : public HeroesTest {
 protected:
  using Body = peer::Body;
  enum Kind : uint8_t { Weapon = 1, Shield = 2, Coat = 3, Trousers = 4, Hat = 5, Cape = 6, Boots = 10 };
  static constexpr uint16_t kQualities = 6;

  // Ids of the stages that a divine attribute can reach. There are two attributes with three stages each.
  enum DivineStage : uint16_t { Sturdy1 = 1, Sturdy2, Sturdy3, Sharp1, Sharp2, Sharp3 };

  // Item ids.
  static constexpr uint16_t kWine = 500, kOintment = 501, kIron = 502, kWhetstone = 503, kChest = 601, kKey = 602,
                            kTravelBag = 605, kRuby = 700, kBetterRuby = 701, kJade = 710, kAmber = 720, kEmerald = 730,
                            kSwordBook = 800, kBladeBook = 801, kSpiritPill = 10710;

  static constexpr uint32_t kPlenty = 37;  // enough items for any test

  void SetUp() override {
    HeroesTest::SetUp();
    g_InitTipsMulLayer();  // the list that shows gains; otherwise, the game creates it at the first login
    setLineupSize(3);
    for (uint16_t kind = Weapon; kind <= Boots; ++kind) {
      for (uint16_t quality = 1; quality <= kQualities; ++quality) {
        const Data::CEquip::Stats stats{quality * 3, 0, 7, 0};
        Data::g_player.Put(Data::CEquip::CreateEquip(tableId(kind, quality), uidOf(kind, quality), stats));
      }
    }
    lead().PutOn(piece(Weapon, 1));
    for (const uint16_t id : {kWine, kOintment, kChest, kTravelBag, kRuby, kSwordBook}) {
      setPile(id, kPlenty);
    }
    setPile(kIron, 30);
  }

  // --- Pieces and piles ---

  static constexpr uint16_t tableId(int kind, int quality) { return static_cast<uint16_t>(kind * 100 + quality); }
  static constexpr uint64_t uidOf(uint64_t kind, uint64_t quality) { return 1000 + kind * 10 + quality; }
  // Returns the piece of this kind and quality. Quality 1 is the lowest one.
  static Data::CEquip& piece(uint64_t kind, uint64_t quality) { return *Data::g_player.GetEquip(uidOf(kind, quality)); }
  // Adds a further piece to the bag.
  static Data::CEquip& addPiece(uint16_t id, uint64_t uid) {
    return *Data::g_player.Put(Data::CEquip::CreateEquip(id, uid));
  }
  static void removePiece(const Data::CEquip& piece) {
    Data::g_player.DestoryAssignItem(piece.uid, Data::EType::Equip);
  }
  // Changes the number of items in a pile. Adds the pile if the player has none.
  static Data::CItem& setPile(uint16_t id, uint32_t count) {
    Data::CItem* pile = Data::g_player.GetItemById(id);
    if (!pile) return give(id, count);
    pile->SetPileNum(count);
    return *pile;
  }
  // Picks pieces for the open popup, such as the furnace. They replace the pieces that were picked before.
  static void pick(const std::vector<uint64_t>& uids) { pickedUids() = uids; }

  // --- Pages and popups ---

  // Opens the list of the pieces of a kind that the lead hero can wear.
  static void openListFor(uint8_t kind) {
    openPage<CEquipListLayer>(kLead, kind);
    allowNextTap();
  }
  // Opens the list of the shields that the first partner can wear.
  static void openListOfShields() {
    onEquipSlotTapped(&partnerHero(), Shield);
    allowNextTap();
    run(0.1f);
  }
  static void openInfo(const Data::CGameObject& object) {
    openThingInfo(Thing::of(object));
    run(0.1f);
  }
  static void openRankUp(const Data::CEquip& piece) {
    openPage<CEquipJinjieLayer>(piece.uid);
    run(0.1f);
  }

  // --- Messages of the server ---

  // These functions simulate the message that the lead hero has put a piece on, or taken it off.
  static void receivePutOn(const Data::CEquip& piece) { receiveMove(piece, piece.GetEquipType()); }
  static void receiveTakenOff(const Data::CEquip& piece) {
    constexpr int16_t kNoSlot = -1;
    receiveMove(piece, kNoSlot);
  }
  // Simulates the message that a rank-up has turned a piece into another one, which keeps the unique id.
  static void receiveRankUp(uint64_t uid, uint16_t newId) {
    constexpr uint8_t kMaterials = 0;
    const GameNet::SSCEquip newPiece{.id = newId, .uid = uid};
    receive(message::RankUp, Body().raw(peer::bytesOf(newPiece)).u8(kMaterials).u64(uid));
  }

 private:
  static void receiveMove(const Data::CEquip& piece, int16_t slot) {
    receive(message::PutOnOrTakeOff, Body().u8(piece.GetEquipType()).zeros(1).i16(slot).u64(kLead).u64(piece.uid));
  }
};

}  // namespace Halvorn
