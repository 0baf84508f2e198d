#pragma once

#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroInfoLayer.h"
#include "Classes/UI/Heroes/HeroLayer.h"
#include "tests/game/HubTest.h"

namespace Halvorn {

// A rich player of level 40. He has the lead hero and six partners, of whom the first two are in the lineup.
class HeroesTest : public HubTest {
 protected:
  static constexpr uint16_t kPlayerLevel = 40;
  static constexpr uint64_t kLead = 1;      // unique id of the lead hero
  static constexpr uint64_t kPartner = 11;  // unique id of the first partner; the next partners have the next ids
  // Buttons without a name, which many pages have at the same place.
  static constexpr engine::Point kBackButton{40, 676};
  static constexpr engine::Point kBottomButton{240, 138};  // confirms a choice, or begins a training

  void SetUp() override {
    HubTest::SetUp();
    Data::g_player.level = kPlayerLevel;
    Data::g_player.silver = 5000000;
    Data::g_player.ingots = 100000;
    Data::g_player.openLineupSlots = 6;
    for (uint16_t i = 0; i <= 6; ++i) {
      auto hero = Data::CHero::CreateDropHero(i == 0 ? 1 : 9 + i, i == 0 ? kLead : kPartner + i - 1, kPlayerLevel);
      ASSERT_TRUE(hero) << i;
      hero->position = i <= 2 ? static_cast<int16_t>(i) : -1;
      Data::g_player.initializeHeroDisplayList(*Data::g_player.Put(std::move(hero)));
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
  static constexpr uint64_t pileUid(uint16_t itemId) { return 5000u + itemId; }
  // Creates a piece of equipment and puts it on a hero.
  static Data::CEquip& wear(Data::CHero& hero, uint16_t id, uint64_t uid) {
    Data::CEquip& piece = *Data::g_player.Put(Data::CEquip::CreateEquip(id, uid));
    hero.PutOn(piece);
    return piece;
  }

  // Whether the player waits for the reply to a request that was just sent, or for no reply at all.
  static bool hasSentRequest() { return Data::g_Loading == Data::WaitPhase::RequestSent; }
  static bool hasSentNothing() { return Data::g_Loading == Data::WaitPhase::None; }
};

}  // namespace Halvorn
