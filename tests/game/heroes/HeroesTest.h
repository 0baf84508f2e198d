#pragma once

#include <string>
#include <utility>

#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroInfoLayer.h"
#include "Classes/UI/Heroes/HeroLayer.h"
#include "peer/Wire.h"
#include "tests/game/HubTest.h"

namespace Halvorn {

// A rich player of level 40. He has the lead hero and six partners, of whom the first two are in the lineup.
class HeroesTest : public HubTest {
 protected:
  static constexpr uint16_t kPlayerLevel = 40;
  static constexpr uint16_t kPartners = 6;
  static constexpr int16_t kReserve = -1;  // position outside the lineup

  // Unique ids of the lead hero and of the first partner. The other partners have the next ids.
  static constexpr uint64_t kLead = 1, kPartner = 11;

  // Rows of the hero table: the lead hero, and the first and the last partner.
  static constexpr uint16_t kLeadId = 1, kBeggar = 10, kAscetic = 15;

  void SetUp() override {
    HubTest::SetUp();
    Data::g_player.level = kPlayerLevel;
    Data::g_player.silver = 5000000;
    Data::g_player.ingots = 100000;
    Data::g_player.openLineupSlots = 6;
    addToPosition(0, kLeadId, kLead);
    for (uint16_t i = 0; i < kPartners; ++i) {
      const bool isInLineup = i < 2;
      addToPosition(isInLineup ? i + 1 : kReserve, kBeggar + i, kPartner + i);
    }
  }

  static Data::CHero& lead() { return *Data::g_player.GetHero(kLead); }
  // Returns a partner by his index, from 0 to 5.
  static Data::CHero& partnerHero(int index = 0) {
    return *Data::g_player.GetHero(kPartner + static_cast<uint64_t>(index));
  }
  static void removeHero(uint64_t uid) { Data::g_player.DestoryAssignItem(uid, Data::EType::Hero); }

  // Adds a pile of items to the bag.
  static Data::CItem& give(uint16_t id, uint32_t count) {
    auto item = Data::CItem::CreateItem(id, pileUid(id));
    item->SetPileNum(count);
    return *Data::g_player.Put(std::move(item));
  }
  // Returns the unique id of the pile that `give` adds.
  static constexpr uint64_t pileUid(uint16_t itemId) { return 5000u + itemId; }

  // Creates a piece of equipment and puts it on a hero.
  static Data::CEquip& wear(Data::CHero& hero, uint16_t id, uint64_t uid) {
    Data::CEquip& piece = *Data::g_player.Put(Data::CEquip::CreateEquip(id, uid));
    hero.PutOn(piece);
    return piece;
  }

  // --- Messages ---

  using HubTest::receive;
  // Does the same for a message id with a name. tests/peer/Messages.h and tests/peer/PlayerMessages.h have the names.
  static void receive(peer::MessageId id, const peer::Body& body = {}) { receive(id.first, id.second, body); }

  // Passes a drop message with a single thing to the game. The message has a list for each kind of thing, and each list
  // begins with its length.
  static constexpr uint8_t kItemDrop = 0, kEquipmentDrop = 1, kSkillDrop = 2, kHeartMethodDrop = 5;  // kinds
  static void receiveDrop(uint8_t kind, uint16_t id, uint64_t uid) {
    constexpr peer::MessageId kDrops{2, 16};
    constexpr size_t kLengthSize = 2, kStatsAndGemSlots = 20, kLastKind = 5;
    peer::Body body;
    body.zeros(kLengthSize * kind).u16(1).u16(id).u32(1).u8(kind).u64(uid);
    if (kind == kEquipmentDrop) body.zeros(kStatsAndGemSlots);
    receive(kDrops, body.zeros(kLengthSize * (kLastKind - kind)));
  }

  // Returns a request in the form in which a `Server` returns those of the game.
  static std::string requestText(peer::MessageId id, const peer::Body& body = {}) {
    return std::to_string(id.first) + '/' + std::to_string(id.second) + ' ' + body.bytes();
  }
  // Main ids of requests, for nextRequest().
  static constexpr const char *kAboutEquipment = "4/", *kAboutHeroes = "5/", *kAboutSkills = "6/";

  // These functions return whether the game has just sent a request that makes the player wait for its reply.
  static bool hasSentRequest() { return Data::g_Loading == Data::WaitPhase::RequestSent; }
  static bool hasSentNothing() { return Data::g_Loading == Data::WaitPhase::None; }
  // Ends this wait at once, so that the two functions only report later requests.
  static void forgetRequest() { Data::g_Loading = Data::WaitPhase::None; }

  // --- Buttons ---

  // These buttons have no names. Many pages have them at the same places.
  static constexpr engine::Point kBackButton{40, 676};
  static constexpr engine::Point kBottomButton{240, 138};  // confirms a choice, or begins a training

  // Names of the buttons in the confirmation box.
  static constexpr const char *kYesButton = "mBtnBuy", *kNoButton = "mBtnClose";

  // Returns a point on a visible button, for tapAtOnce().
  static engine::Point pointOn(const std::string& button) { return find(button)->toWorldSpace({20, 20}); }

 private:
  static void addToPosition(int position, int id, uint64_t uid) {
    auto hero = Data::CHero::CreateDropHero(static_cast<uint16_t>(id), uid, kPlayerLevel);
    ASSERT_TRUE(hero) << "hero " << id << " isn't in the hero table";
    hero->position = static_cast<int16_t>(position);
    Data::g_player.initializeHeroDisplayList(*Data::g_player.Put(std::move(hero)));
  }
};

}  // namespace Halvorn
