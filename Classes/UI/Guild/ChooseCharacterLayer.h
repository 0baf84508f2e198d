#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/UI/Guild/Trade.h"
#include "engine/Label.h"

namespace Halvorn {

// The place in an escort for which the player chooses a hero. By default, it is that of the leader of a new escort.
struct EscortPlace {
  uint32_t escortId = 0;  // 0 for a new escort
  int mapId = 0;          // 0 for a new escort
  size_t index = 0;       // index in the escort's members
};

// Popup in which the player chooses the hero who leads a new escort, or who helps another player's escort. It offers
// the heroes who can learn the escort skill and aren't in an escort yet.
class CChooseCharacterLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/ChooseCharacterLayer.layout"};

  CChooseCharacterLayer();
  void Initialize(const EscortPlace& place);
  void updateLayer() override;

 private:
  void OnHero_Click(engine::Node* sender);
  void chooseLeader(const Data::CHero& hero);
  void joinEscort(const Data::CHero& hero);

  // The offered heroes, with their names and the quality of their skill.
  Parts<engine::Node, 4> slots_{this, "m_ActorBg"};
  Parts<engine::Node, 4> heads_{this, "m_Actor"};
  Parts<engine::Label, 4> names_{this, "m_Info"};
  Parts<engine::Label, 4> skills_{this, "m_Level"};
  std::vector<uint64_t> heroUids_;

  EscortPlace place_;
};

// Opens the popup in which the player chooses the map for a new escort with this leader. If the hero hasn't learned the
// escort skill, shows a tip, and lets the player choose another leader.
void prepareEscort(const Data::CHero& leader);

}  // namespace Halvorn
