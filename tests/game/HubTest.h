#pragma once

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/Guide.h"
#include "Classes/Base/NoticeParser.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "Classes/UI/Hub/MainLayer.h"
#include "tests/game/GameTest.h"

namespace Halvorn {

// Base class for tests of screens that need a player in the game. The player is on level 1, owns nothing, and has
// finished the beginner's guide.
class HubTest : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    ActionFactory::StaticInit();
    ActionFactory::Instance->InitAllData();

    // The announcement board would open by itself above the hub.
    NoticeParser::inst().enabled = false;

    Data::g_player.race = Data::g_player.sex = 1;
    Data::g_player.level = 1;
    Data::g_player.name = "Li";
    constexpr uint16_t kStepAfterGuide = 2200;
    g_guide.GuideId = kStepAfterGuide;
    g_WriteGuideNum();
  }

  // Gives the player a lead hero.
  static void addLead(float combatPower) {
    auto hero = Data::CHero::CreateDropHero(1, 1);
    hero->position = 0;
    // The first property is the strength. All others are 0, so it is the combat power.
    hero->properties = {combatPower};
    Data::g_player.initializeHeroDisplayList(*Data::g_player.Put(std::move(hero)));
  }

  // Gives the player pieces of equipment that no hero wears. Their uids begin at kFirstUid.
  static void addEquipment(int pieces) {
    for (int i = 0; i < pieces; ++i) {
      Data::g_player.Put(Data::CEquip::CreateEquip(kPiece, kFirstUid + static_cast<uint64_t>(i)));
    }
  }
  static constexpr uint16_t kPiece = 101;  // id of all these pieces
  static constexpr uint64_t kFirstUid = 1000;

  // Sets the player's level and opens the hub.
  static void goHome(uint16_t level) {
    Data::g_player.level = level;
    Game::OpenInterface(Page::Hub);
    unblockPendingRequests();
    run(0.5f);
  }

  // Returns whether a button has a marker.
  static bool isMarked(const std::string& button, Marker marker = Marker::Glow) {
    const engine::Node* node = root()->find(button);
    return node && hasMarker(*node, marker);
  }
};

}  // namespace Halvorn
