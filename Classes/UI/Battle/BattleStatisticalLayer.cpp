#include "Classes/UI/Battle/BattleStatisticalLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/BattleLog.h"
#include "Classes/UI/Battle/FirstDaysBonus.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t hour = 418, seconds = 685, timeToNextLevel = 686;
}

// Shows `text`, which contains `value`. The text is green if the value has risen, and red if it has fallen.
void showValue(engine::Label& label, const std::string& text, uint32_t value, uint32_t formerValue) {
  label.setText(text);

  // The former statistics may belong to another chapter.
  const bool isComparable = Data::g_OldStory.chapterId == g_player.serverIdleChapter;
  if (!isComparable) return;
  if (value > formerValue) {
    label.setColor(colours::green);
  } else if (value < formerValue) {
    label.setColor(colours::red);
  } else {
    label.setColor(colours::white);
  }
}

std::string formatPerHour(uint32_t value) { return formatText("%d/%s", value, GameString(texts::hour)); }

// Returns a text such as "12.50% x 2": the chance of equipment in a battle, and the bonus of the first days if it runs.
std::string formatDropRate(int hundredthsOfPercent) {
  const std::string rate = formatText("%.2f%%", hundredthsOfPercent / 100.0);
  const int multiplier = bonusMultiplier(DropBonus);
  return multiplier > 1 ? rate + formatText(" x %d", multiplier) : rate;
}

// Returns a text with the experience that the player lacks for the next level, and with the time in which idle battles
// bring this experience. The text is empty if he has the highest level, or if the battles bring no experience.
std::string formatTimeToNextLevel(const Data::CStory& statistics) {
  const auto* level = tables().playerBaseDataList.GetPlayerBaseByID(g_player.level);
  const int64_t missingExperience = level ? int64_t{level->experience} - g_player.experience : 0;
  const bool canRise =
      g_player.level < Data::kHighestLevel && missingExperience > 0 && statistics.info.experiencePerHour > 0;
  if (!canRise) return "";

  const Data::CStory::Duration time = statistics.TimeToGain(static_cast<uint32_t>(missingExperience));
  return gameText(texts::timeToNextLevel, g_player.level + 1, missingExperience, time.hours, time.minutes);
}

}  // namespace

void CBattleStatisticalLayer::updateLayer() {
  const Data::CStory* statistics = g_player.GetAStory(g_player.serverIdleChapter);
  if (!statistics) return;

  const GameNet::SSCTaskInfo& now = statistics->info;
  const GameNet::SSCTaskInfo& former = Data::g_OldStory;
  const std::string interval = formatText("%d%s", now.battleInterval, GameString(texts::seconds));
  showValue(*m_pBattleTimes, formatPerHour(now.battlesPerHour), now.battlesPerHour, former.battlesPerHour);
  showValue(*m_pBattleTime, interval, now.battleInterval, former.battleInterval);
  showValue(*m_pWinOdds, formatText("%d%%", now.winRate), now.winRate, former.winRate);
  showValue(*m_pEquipOdds, formatDropRate(now.dropRate), now.dropRate, former.dropRate);
  showValue(*m_pExpAdd, formatPerHour(now.experiencePerHour), now.experiencePerHour, former.experiencePerHour);
  showValue(*m_pSliverAdd, formatPerHour(now.silverPerHour), now.silverPerHour, former.silverPerHour);
  m_pTargetTips->setText(formatTimeToNextLevel(*statistics));
}

}  // namespace Halvorn
