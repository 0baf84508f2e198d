#include "Classes/UI/Battle/BattleSetLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Battle.h"

namespace Halvorn {

CBattleSetLayer::CBattleSetLayer() {
  onClick("OnBtn_Item_Click", [](engine::Node*) { playClickSound(); });
  onClick("OnBtn_Save_Click", &CBattleSetLayer::OnBtn_Save_Click);
}

void CBattleSetLayer::onNodeLoaded() {
  for (size_t i = 0; i < options_.size(); ++i) {
    const bool isOn = Data::g_player.lootSettings >> i & 1;
    Logger::LogInfo("%d", isOn);
    options_[i]->setChecked(isOn);
  }
  m_sMusic->setChecked(Sound::g_bMusicVolumeValid);
  m_sSoundEffect->setChecked(Sound::g_bEffectsVolumeValid);
}

void CBattleSetLayer::OnBtn_Save_Click() {
  if (isWaitingForReply()) return;
  uint8_t flags = 0;
  for (size_t i = 0; i < options_.size(); ++i) {
    flags = static_cast<uint8_t>(flags | (options_[i]->isVisible() && options_[i]->isChecked()) << i);
  }
  GameNet::Send_NET_GS_BATTLE_FLAG(flags);
  Sound::setSwitches(m_sMusic->isChecked(), m_sSoundEffect->isChecked());
  close();
}

}  // namespace Halvorn
