#pragma once

#include "Classes/Base/Guide.h"
#include "Classes/Base/NoticeParser.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "Classes/UI/Hub/MainLayer.h"
#include "tests/game/GameTest.h"

namespace Halvorn {

// Base class for tests of screens that need a player in the game. The player is a swordsman of level 1 without heroes
// and possessions, and has finished the beginner's guide. No server is connected.
class HubTest : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();

    // Otherwise, the announcement board would open by itself above the hub.
    NoticeParser::inst().enabled = false;

    constexpr uint8_t kSwordsman = 1, kMale = 1;
    Data::g_player.race = kSwordsman;
    Data::g_player.sex = kMale;
    Data::g_player.level = 1;
    Data::g_player.name = "Li";

    // The hub reads the progress in the guide from the saved file.
    constexpr uint16_t kStepAfterGuide = 2200;
    g_guide.GuideId = kStepAfterGuide;
    g_WriteGuideNum();
  }

  // Gives the player a lead hero.
  static void addLeadHero(float combatPower = 100) {
    constexpr uint16_t kSwordsmanId = 1;  // row of the hero table
    constexpr uint64_t kUid = 1;
    auto hero = Data::CHero::CreateDropHero(kSwordsmanId, kUid);
    hero->position = 0;
    hero->properties = {};
    hero->properties[Data::PROPERTY_STRENGTH] = combatPower;  // the only property, so it is the combat power
    Data::g_player.initializeHeroDisplayList(*Data::g_player.Put(std::move(hero)));
  }

  // Gives the player pieces of equipment that no hero wears. All are of the same kind, and their unique ids are
  // kFirstPieceUid, kFirstPieceUid + 1 and so on.
  static void addEquipment(int pieces) {
    for (int i = 0; i < pieces; ++i) {
      Data::g_player.Put(Data::CEquip::CreateEquip(kPieceId, kFirstPieceUid + static_cast<uint64_t>(i)));
    }
  }
  static constexpr uint16_t kPieceId = 101;  // id in the equipment table
  static constexpr uint64_t kFirstPieceUid = 1000;

  // Sets the player's level and opens the hub. Ends the wait for the data that the hub requests.
  static void openHub(uint16_t level) {
    Data::g_player.level = level;
    Game::OpenInterface(Page::Hub);
    unblockPendingRequests();
    run(0.5f);
  }
  // Opens a page, and ends the wait for the data that it requests.
  static void open(int page) {
    Game::OpenInterface(page);
    allowNextTap();
  }

  // Returns whether the button with this name has the marker. The button can be on any screen, even a hidden one.
  static bool isMarked(const std::string& button, Marker marker = Marker::Glow) {
    const engine::Node* node = root()->find(button);
    return node && hasMarker(*node, marker);
  }
};

}  // namespace Halvorn
