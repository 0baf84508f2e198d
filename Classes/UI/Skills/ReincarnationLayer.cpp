#include "Classes/UI/Skills/ReincarnationLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/UI/Heroes/PartnerPanel.h"
#include "Classes/UI/Skills/Reincarnation.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t isHighest = 593, rebirth = 1472, reset = 1474, rebirths = 1475, noPill = 1491, notReady = 1493,
                   spiritIsFull = 1494, stagesWon = 1616, notReborn = 1762, stagesPaid = 2047, isFighting = 1562;
}

constexpr uint16_t kPill = 10710;

const auto& info() { return Data::g_skills.pReincarnationInfo; }
const SItemBaseData* itemRow(int id) { return tables().itemBaseDataList.GetItemBaseByID(id); }

// What beginning the stages anew would pay out for those that are won.
const auto* rewardForStages() {
  const auto* stage = Reincarnation::stageRow(std::min(Reincarnation::cleared(), Reincarnation::kStages));
  return stage ? tables().resetReincarnationGKData.getResetReincarnationGKConfigById(stage->resetRule) : nullptr;
}

}  // namespace

// --- The screen ---

ReincarnationLayer::ReincarnationLayer() {
  onClick("OnBtn_ZhuanSheng_Click", &ReincarnationLayer::OnBtn_ZhuanSheng_Click);
  onClick("OnBtn_UseExp_Click", &ReincarnationLayer::OnBtn_UseExp_Click);
}

void ReincarnationLayer::updateLayer() {
  const PrimordialSpiritData& levels = tables().primordialSpiritData;
  if (const auto* spirit = levels.getPrimordialSpiritMainDataByLevel(info().spiritLevel)) {
    const int has = static_cast<int>(info().spiritExperience);
    lb_EXP->setText(formatText("%d/%d", has, spirit->experience));
    bar->setPercent(100.0f * static_cast<float>(has) / static_cast<float>(std::max(spirit->experience, 1)));
    const engine::Ref<engine::Label> values[] = {lb_num_sf, lb_num_qx, lb_num_wg, lb_num_ng};
    for (size_t i = 0; i < std::size(values); ++i) {
      values[i]->setText(std::to_string(spirit->values[i]));
    }
  }
  m_pLevel->setText(std::to_string(info().spiritLevel));
  for (const auto& label : {lb_reincarnation_name, lb_nowReincarnation}) {
    setText(label, texts::rebirths, +info().level);
  }

  const auto* now = info().level > 0 ? levels.getReincarnationDataByLevel(info().level) : nullptr;
  const auto* next = Reincarnation::next();
  lb_now_propertyAdd->setText(now ? now->name : GameString(texts::notReborn));
  node_next_property->setVisible(next);
  perfect->setVisible(!next);
  if (next) {
    lb_next_propertyAdd->setText(next->name);
    showOwnedAndNeeded(needed, info().spiritLevel, next->spiritLevel);
  }
  if (const Data::CHero* lead = g_player.GetHeroFromDisplayList(0)) showFigure(m_hero_head, *lead);
}

void ReincarnationLayer::OnBtn_ZhuanSheng_Click() {
  playClickSound();
  if (!Reincarnation::next()) return showTip(texts::isHighest);
  if (Reincarnation::isFightUnderWay()) return showTip(texts::isFighting);
  openPopup<ReincarnationTipsLayer>(ReincarnationTipsLayer::Rebirth);
}

void ReincarnationLayer::OnBtn_UseExp_Click() {
  playClickSound();
  const Data::CItem* pills = g_player.GetItemById(kPill);
  const SItemBaseData* row = itemRow(kPill);
  if (!pills) return showTip(texts::noPill, row ? row->name : "");
  if (!Reincarnation::canSpiritRise()) return showTip(texts::spiritIsFull);
  openThingInfo(Thing::of(*pills));
}

// --- The question ---

ReincarnationTipsLayer::ReincarnationTipsLayer() {
  onClick("OnBtn_Menu_Sure", &ReincarnationTipsLayer::OnBtn_Menu_Sure);
}

void ReincarnationTipsLayer::Initialize(TipsNode about) {
  about_ = about;
  node_zhuansheng->setVisible(about == Rebirth);
  node_chongzhi->setVisible(about == Reset);
  const uint32_t name = about == Rebirth ? texts::rebirth : texts::reset;
  setText(title, name);
  m_pMenu_Sure->setTitle(GameString(name));
  if (about == Rebirth) {
    const auto* next = Reincarnation::next();
    const SItemBaseData* item = next ? itemRow(next->item) : nullptr;
    if (!item) return;
    lb_prop1->setText(formatText("%sX%d", item->name, next->itemCount));
    setGreenOrRed(lb_prop1, g_player.CountOf(next->item) >= static_cast<uint32_t>(next->itemCount));
    lb_zhuansheng_level->setText(std::to_string(next->spiritLevel));
    setGreenOrRed(lb_zhuansheng_level, info().spiritLevel >= next->spiritLevel);
    // The stages begin anew with it, too.
    const auto* rule = Reincarnation::cleared() >= Reincarnation::kFewestForReset ? rewardForStages() : nullptr;
    const SItemBaseData* reward = rule ? itemRow(rule->item) : nullptr;
    paid->setText(reward ? gameText(texts::stagesPaid, Reincarnation::cleared(), reward->name, rule->itemCount) : "");
    return;
  }
  const auto* rule = rewardForStages();
  const SItemBaseData* reward = rule ? itemRow(rule->item) : nullptr;
  if (!reward) return;
  lb_reward_name1->setText(formatText("%s:", reward->name));
  lb_number1->setText(std::to_string(rule->itemCount));
  setText(lb_hadBattleChapter, texts::stagesWon, Reincarnation::cleared());
}

void ReincarnationTipsLayer::OnBtn_Menu_Sure() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (about_ == Reset) {
    GameNet::requestReincarnationReset();
    return;
  }
  const auto* next = Reincarnation::next();
  if (!next) return;
  const bool isReady =
      g_player.CountOf(next->item) >= static_cast<uint32_t>(next->itemCount) && info().spiritLevel >= next->spiritLevel;
  if (!isReady) return showTip(texts::notReady);
  GameNet::requestReincarnation();
}

}  // namespace Halvorn
