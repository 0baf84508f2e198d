#pragma once

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/Guide.h"
#include "Classes/Base/NoticeParser.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "Classes/UI/Hub/MainLayer.h"
#include "tests/game/GameTest.h"

namespace Halvorn {

// A signed-in player, who can be sent home.
class HubTest : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    ActionFactory::StaticInit();
    ActionFactory::Instance->InitAllData();
    NoticeParser::inst().enabled = false;
    Data::g_player.race = Data::g_player.sex = 1;
    Data::g_player.level = 1;
    Data::g_player.name = "Li";
    g_guide.GuideId = 2200;
    g_WriteGuideNum();
  }

  static void addLead(float combatPower) {
    auto hero = Data::CHero::CreateDropHero(1, 1);
    hero->position = 0;
    hero->properties = {combatPower};
    Data::g_player.initializeHeroDisplayList(*Data::g_player.Put(std::move(hero)));
  }

  static void addEquipment(int pieces) {
    for (int i = 0; i < pieces; ++i) {
      Data::g_player.Put(Data::CEquip::CreateEquip(kPiece, kFirstUid + static_cast<uint64_t>(i)));
    }
  }
  static constexpr uint16_t kPiece = 101;
  static constexpr uint64_t kFirstUid = 1000;

  static void goHome(uint16_t level) {
    Data::g_player.level = level;
    Game::OpenInterface(Page::Hub);
    unblockPendingRequests();  // what the hub has asked for is answered
    run(0.5f);
  }

  static bool isMarked(const std::string& button, Marker marker = Marker::Glow) {
    const engine::Node* node = root()->find(button);
    return node && hasMarker(*node, marker);
  }
};

}  // namespace Halvorn
