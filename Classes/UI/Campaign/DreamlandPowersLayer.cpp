/*
 * Fills one row for each power from g_player, and sends a request when the player taps the button
 * of a row. The tap changes no level or points itself: new values appear when updateLayer runs
 * again. One index identifies a power everywhere, from the level array and the table columns to
 * the layout's row names and the request.
 */
#include "Classes/UI/Campaign/DreamlandPowersLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Adventures.h"
#include "engine/Button.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t life = 20, attack = 5, defence = 10, agility = 24;
constexpr uint32_t neededSoulPoints = 515;
}  // namespace texts

// Needs an entry for each element of dreamlandPowerLevels, in the same order, because showPower
// uses one index for both.
constexpr uint32_t kPowerNameTexts[] = {texts::life, texts::attack, texts::defence, texts::agility};

}  // namespace

DreamlandPowersLayer::DreamlandPowersLayer() {
  // One handler serves the buttons of all rows, so only the sender's tag tells which power is
  // meant.
  onClick("OnBtn_Raise_Click", [](engine::Node* sender) {
    if (isWaitingForReply()) return;
    playClickSound();
    const int power = sender->tag();  // set by showPower
    GameNet::Send_NET_GS_TASK_DREAMLANDPOWER(static_cast<uint8_t>(power));
  });
}

void DreamlandPowersLayer::updateLayer() {
  m_pPoints->setText(formatText("%d", g_player.dreamlandSoulPoints));
  for (size_t power = 0; power < g_player.dreamlandPowerLevels.size(); ++power) {
    showPower(power);
  }
}

void DreamlandPowersLayer::showPower(size_t power) {
  engine::Node* row = find(formatText("power%d", power));
  if (!row) return;

  const int level = g_player.dreamlandPowerLevels[power];
  // The row of a level holds the bonus at this level and the price of reaching it. At level 3, the
  // bonus comes from row 3 and the price of the next step from row 4.
  const auto* currentRow = tables().qMHJSWBaseData.GetQMHJSWBase(level);
  const auto* nextRow = tables().qMHJSWBaseData.GetQMHJSWBase(level + 1);  // null at the highest level
  setChildText(*row, "name", formatText("%s:Lv %d", GameString(kPowerNameTexts[power]), level));
  if (currentRow) setChildText(*row, "bonus", formatText("+%d%%", currentRow->powers[power].bonus));

  const int price = nextRow ? nextRow->powers[power].price : 0;
  const bool hasEnoughPoints = int64_t{g_player.dreamlandSoulPoints} >= price;
  // At the highest level the price counts as 0, so hasEnoughPoints alone would leave the button
  // enabled.
  const bool canRaise = nextRow && hasEnoughPoints;
  if (auto* label = findChild<engine::Label>(*row, "price")) {
    label->setText(nextRow ? formatText("%s:%d", GameString(texts::neededSoulPoints), price) : "");
    setGreenOrRed(engine::Ref<engine::Label>(label), hasEnoughPoints);
  }
  if (auto* button = findChild<engine::Button>(*row, "raise")) {
    button->setTag(static_cast<int>(power));  // read when the player taps the button
    button->setEnabled(canRaise);
  }
}

}  // namespace Halvorn
