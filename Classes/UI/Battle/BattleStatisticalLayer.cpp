#include "Classes/UI/Battle/BattleStatisticalLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/BattleRewards.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t hour = 418, seconds = 685, nextLevel = 686;
}

// The server's numbers of one moment.
using Statistics = GameNet::SSCTaskInfo;

void show(engine::Label& label, const std::string& text, uint32_t now, uint32_t before) {
  label.setText(text);
  if (Data::g_OldStory.chapterId != g_player.serverIdleChapter) return;  // there is nothing to compare with
  label.setColor(now > before ? colours::green : now < before ? colours::red : colours::white);
}

}  // namespace

void CBattleStatisticalLayer::updateLayer() {
  const Data::CStory* story = g_player.GetAStory(g_player.serverIdleChapter);
  if (!story) return;
  const Statistics &now = story->info, &before = Data::g_OldStory;
  const std::string perHour = formatText("/%s", GameString(texts::hour));
  const auto rate = [&](uint32_t value) { return std::to_string(value) + perHour; };

  show(*m_pBattleTimes, rate(now.battlesPerHour), now.battlesPerHour, before.battlesPerHour);
  show(*m_pBattleTime, formatText("%d%s", +now.battleInterval, GameString(texts::seconds)), now.battleInterval,
       before.battleInterval);
  show(*m_pWinOdds, formatText("%d%%", +now.winRate), now.winRate, before.winRate);
  std::string drops = formatText("%.2f%%", now.dropRate / 100.0);
  if (const int multiplier = bonusMultiplier(DropBonus); multiplier > 1) drops += formatText(" x %d", multiplier);
  show(*m_pEquipOdds, drops, now.dropRate, before.dropRate);
  show(*m_pExpAdd, rate(now.experiencePerHour), now.experiencePerHour, before.experiencePerHour);
  show(*m_pSliverAdd, rate(now.silverPerHour), now.silverPerHour, before.silverPerHour);

  const auto* level = tables().playerBaseDataList.GetPlayerBaseByID(g_player.level);
  const int64_t needed = level ? int64_t{level->experience} - g_player.experience : 0;
  const bool isKnown = g_player.level < Data::kHighestLevel && needed > 0 && now.experiencePerHour > 0;
  const Data::CStory::Duration time =
      isKnown ? story->TimeToGain(static_cast<uint32_t>(needed)) : Data::CStory::Duration{};
  m_pTargetTips->setText(isKnown ? gameText(texts::nextLevel, g_player.level + 1, needed, time.hours, time.minutes)
                                 : "");
}

}  // namespace Halvorn
