#pragma once

#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroInfoLayer.h"
#include "Classes/UI/Heroes/HeroLayer.h"
#include "tests/game/HubTest.h"

namespace Halvorn {

// A player of level 40 with the lead hero and six partners, rich, and with some things to wear.
class HeroesTest : public HubTest {
 protected:
  static constexpr uint64_t kLead = 1, kPartner = 11;  // the first partner; the next ones follow

  void SetUp() override {
    HubTest::SetUp();
    Data::g_player.level = 40;
    Data::g_player.silver = 5000000;
    Data::g_player.ingots = 100000;
    Data::g_player.openLineupSlots = 6;
    for (uint16_t i = 0; i <= 6; ++i) {
      auto hero = Data::CHero::CreateDropHero(i == 0 ? 1 : 9 + i, i == 0 ? kLead : kPartner + i - 1, 40);
      ASSERT_TRUE(hero) << i;
      hero->position = i <= 2 ? static_cast<int16_t>(i) : -1;
      Data::g_player.initializeHeroDisplayList(*Data::g_player.Put(std::move(hero)));
    }
  }
  static Data::CHero& lead() { return *Data::g_player.GetHero(kLead); }
  static Data::CHero& partnerHero(int index = 0) {
    return *Data::g_player.GetHero(kPartner + static_cast<uint64_t>(index));
  }
  static Data::CItem& give(uint16_t id, uint32_t count) {
    auto item = Data::CItem::CreateItem(id, 5000u + id);
    item->SetPileNum(count);
    return *Data::g_player.Put(std::move(item));
  }
  static Data::CEquip& wear(Data::CHero& hero, uint16_t id, uint64_t uid) {
    Data::CEquip& piece = *Data::g_player.Put(Data::CEquip::CreateEquip(id, uid));
    hero.PutOn(piece);
    return piece;
  }
};

}  // namespace Halvorn
