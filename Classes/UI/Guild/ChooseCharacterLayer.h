#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/UI/Guild/Trade.h"
#include "engine/Label.h"

namespace Halvorn {

// One of the five places for heroes in an escort. The first place is that of the leader.
struct EscortPlace {
  uint32_t escortId = 0;  // 0 for a new escort
  int mapId = 0;          // 0 for a new escort
  size_t index = 0;       // index in Escort::members
};
constexpr EscortPlace kLeaderOfNewEscort{};

// Popup in which the player chooses the hero who leads a new escort, or who helps another player's escort. It offers
// the heroes who can learn the escort skill and aren't in an escort yet.
class CChooseCharacterLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/ChooseCharacterLayer.layout"};

  CChooseCharacterLayer();
  // `place` is the place for which the player chooses a hero.
  void Initialize(const EscortPlace& place);
  void updateLayer() override;

 private:
  void OnHero_Click(engine::Node* sender);
  void chooseLeader(const Data::CHero& hero);
  void joinEscort(const Data::CHero& hero);

  // One panel for each offered hero, with his head, his name and the quality of his skill.
  Parts<engine::Node, 4> panels_{this, "m_ActorBg"};
  Parts<engine::Node, 4> heads_{this, "m_Actor"};
  Parts<engine::Label, 4> names_{this, "m_Info"};
  Parts<engine::Label, 4> skills_{this, "m_Level"};
  std::vector<uint64_t> heroUids_;  // indexed by panel

  EscortPlace place_;
};

}  // namespace Halvorn
