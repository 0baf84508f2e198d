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
#include "tests/game/NextRequest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {

// Base class for tests of a rich player of level 40. He has the lead hero and six partners. The first two partners are
// in the lineup, and the others in the reserve.
class HeroesTest : public HubTest {
 protected:
  static constexpr uint16_t kPlayerLevel = 40;
  static constexpr uint16_t kPartners = 6;
  static constexpr int16_t kReserve = -1;  // `position` of a hero outside the lineup

  // Unique ids of the lead hero and of the first partner. The other partners have the next ids.
  static constexpr uint64_t kLead = 1, kPartner = 11;

  // Ids in the hero table: the lead hero, the first partner (a beggar) and the last partner (an ascetic).
  static constexpr uint16_t kLeadId = 1, kBeggar = 10, kAscetic = 15;

  void SetUp() override {
    HubTest::SetUp();
    Data::g_player.level = kPlayerLevel;
    Data::g_player.silver = 5000000;
    Data::g_player.ingots = 100000;
    setLineupSize(6);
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
  // Sets how many heroes the lineup can have. The lead hero and two partners are in it.
  static void setLineupSize(uint8_t slots) { Data::g_player.openLineupSlots = slots; }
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
  static Data::CEquip& wear(Data::CHero& hero, uint16_t id) { return wear(hero, id, hero.uid * 100000 + id); }

  // --- Messages ---

  // Kinds of things that receiveDrop can give.
  static constexpr uint8_t kItemDrop = 0, kEquipmentDrop = 1, kSkillDrop = 2, kHeartMethodDrop = 5;

  // Passes a message to the game that gives the player one thing. The message consists of six lists, one for each kind
  // of things. Each list begins with its length, and here all lists except one are empty.
  static void receiveDrop(uint8_t kind, uint16_t id, uint64_t uid) {
    constexpr uint8_t kLastKind = 5;
    constexpr size_t kEmptyList = 2, kStatsAndGemSlots = 20;  // bytes
    constexpr uint16_t kListLength = 1;
    constexpr uint32_t kCount = 1;
    const size_t listsBefore = kind, listsAfter = kLastKind - kind;

    peer::Body drop;
    drop.zeros(kEmptyList * listsBefore).u16(kListLength).u16(id).u32(kCount).u8(kind).u64(uid);
    if (kind == kEquipmentDrop) drop.zeros(kStatsAndGemSlots);
    receive(message::Gains, drop.zeros(kEmptyList * listsAfter));
  }

  // Returns the text that Server::request() returns for this request: "main id/sub id body".
  static std::string requestText(peer::MessageId id, const peer::Body& body = {}) {
    return std::to_string(id.first) + '/' + std::to_string(id.second) + ' ' + body.bytes();
  }
  // Prefixes for nextRequest(), which then accepts all requests with that main id.
  static constexpr const char *kAboutEquipment = "4/", *kAboutHeroes = "5/", *kAboutSkills = "6/";
  // Return the next request about equipment or heroes, and skip all others.
  static std::string nextRequestAboutEquipment(Server& server) { return nextRequest(server, kAboutEquipment); }
  static std::string nextRequestAboutHeroes(Server& server) { return nextRequest(server, kAboutHeroes); }

  // Returns whether the game has just sent a request that makes the player wait for its reply.
  static bool hasSentRequest() { return Data::g_Loading == Data::WaitPhase::RequestSent; }
  // Returns whether the game has sent no such request since the last reply was handled.
  static bool hasSentNothing() { return Data::g_Loading == Data::WaitPhase::None; }
  // Ends the player's wait at once, so that hasSentRequest and hasSentNothing report only later requests.
  static void forgetRequest() { Data::g_Loading = Data::WaitPhase::None; }

  // --- Buttons ---

  // These buttons have no names. Many pages have them at the same places.
  static constexpr engine::Point kBackButton{40, 676};
  static constexpr engine::Point kBottomButton{240, 138};  // confirms a choice, or begins a training

  // Returns a point on a visible button, for tapImpatiently().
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
