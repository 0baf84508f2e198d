/*
 * Loads the player's reward and sound settings into check boxes, whose changes take effect only on
 * saving. Saving packs the reward boxes into one byte for the server and sets the sound switches
 * locally.
 */
#include "Classes/UI/Battle/BattleSetLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Bits.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Battle.h"

namespace Halvorn {

CBattleSetLayer::CBattleSetLayer() {
  onClick("OnBtn_Item_Click", [](engine::Node*) { playClickSound(); });  // all check boxes
  onClick("OnBtn_Save_Click", &CBattleSetLayer::OnBtn_Save_Click);
}

void CBattleSetLayer::onNodeLoaded() {
  for (int bit = 0; bit < std::ssize(lootSettings_); ++bit) {
    const bool isOn = isBitSet(Data::g_player.lootSettings, bit);
    Logger::LogInfo("%d", isOn);  // the log gets a line with 0 or 1 for each setting
    lootSettings_[bit]->setChecked(isOn);
  }
  m_sMusic->setChecked(Sound::g_bMusicVolumeValid);
  m_sSoundEffect->setChecked(Sound::g_bEffectsVolumeValid);
}

void CBattleSetLayer::OnBtn_Save_Click() {
  // While a reply is pending, the click does nothing and the popup stays open.
  if (isWaitingForReply()) return;

  uint8_t settings = 0;
  for (size_t bit = 0; bit < lootSettings_.size(); ++bit) {
    const auto& checkBox = lootSettings_[bit];
    const bool isOn = checkBox->isVisible() && checkBox->isChecked();  // a hidden setting is off
    // If only boxes 0 and 3 are on, this gives 1 | 8 = 9. Eight boxes fill the byte, so the cast
    // would drop the bit of a ninth.
    if (isOn) settings = static_cast<uint8_t>(settings | (1 << bit));
  }
  GameNet::Send_NET_GS_BATTLE_FLAG(settings);
  Sound::setSwitches(m_sMusic->isChecked(), m_sSoundEffect->isChecked());
  close();
}

}  // namespace Halvorn
