#pragma once

#include <cstdint>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct _HeartPracticeConfig;

// What the tables say of the player's heart methods. They are found by their unique ids, since the server replaces the
// whole list.
namespace HeartMethods {

constexpr uint32_t kHighestLevel = 10;

const _HeartPracticeConfig* rowOf(const GameNet::_SoulMethod& method);
const GameNet::_SoulMethod* find(uint64_t uid);
const GameNet::_SoulMethod* practised(uint64_t hero, uint8_t slot);
std::string property(const _HeartPracticeConfig& row, int value);
// What has to be gathered in one level; 0 when there is nothing more.
int experienceToRise(const GameNet::_SoulMethod& method);
int worth(const GameNet::_SoulMethod& method);  // as stored experience

}  // namespace HeartMethods

// A heart method wherever it stands: picture, name, level and what it gives.
class HeartMethodCell : public CGameLayer {
 public:
  void showMethod(const GameNet::_SoulMethod& method);

 private:
  Part<engine::Sprite> m_pMethodIcon{this, "m_pMethodIcon"}, m_pQuality{this, "m_pQuality"};
  Part<engine::Label> m_pHeartName{this, "m_pHeartName"}, m_pLevel{this, "m_pLevel"},
      m_pPropertyName{this, "m_pPropertyName"};
};

}  // namespace Halvorn
