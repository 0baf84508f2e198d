#include "Classes/UI/Campaign/DreamlandPowersLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Adventures.h"
#include "engine/Button.h"

namespace Halvorn {
namespace {

constexpr uint32_t kNames[] = {20, 5, 10, 24}, kPrice = 515;

}  // namespace

DreamlandPowersLayer::DreamlandPowersLayer() {
  onClick("OnBtn_Raise_Click", [](engine::Node* sender) {
    if (isWaitingForReply()) return;
    playClickSound();
    GameNet::Send_NET_GS_TASK_DREAMLANDPOWER(static_cast<uint8_t>(sender->tag()));
  });
}

void DreamlandPowersLayer::updateLayer() {
  const int64_t points = Data::g_player.dreamlandSoulPoints;
  const auto& powers = tables().qMHJSWBaseData;
  m_pPoints->setText(formatText("%d", points));
  for (size_t power = 0; power < Data::g_player.dreamlandPowerLevels.size(); ++power) {
    engine::Node* row = find(formatText("power%d", power));
    if (!row) continue;
    const int level = Data::g_player.dreamlandPowerLevels[power];
    const auto *now = powers.GetQMHJSWBase(level), *next = powers.GetQMHJSWBase(level + 1);
    const int price = next ? next->powers[power].price : 0;
    setChildText(*row, "name", formatText("%s:Lv %d", GameString(kNames[power]), level));
    if (auto* bonus = findChild<engine::Label>(*row, "bonus"); bonus && now) {
      bonus->setText(formatText("+%d%%", now->powers[power].bonus));
    }
    if (auto* label = findChild<engine::Label>(*row, "price")) {
      label->setText(next ? formatText("%s:%d", GameString(kPrice), price) : "");
      setGreenOrRed(engine::Ref<engine::Label>(label), points >= price);
    }
    if (auto* raise = findChild<engine::Button>(*row, "raise")) {
      raise->setTag(static_cast<int>(power));
      raise->setEnabled(next && points >= price);
    }
  }
}

}  // namespace Halvorn
