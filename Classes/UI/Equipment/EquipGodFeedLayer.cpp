#include "Classes/UI/Equipment/EquipGodFeedLayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Food.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/DivineAttributes.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "engine/Actions.h"

namespace Halvorn {

namespace {

namespace act = engine::act;
using Data::g_equipment;
using Data::g_player;

namespace texts {
constexpr uint32_t experience = 762, nothing = 682, isHighest = 1345, atTheTop = 1405, tooMuch = 1469, hasTwo = 1238,
                   precious = 2034, title = 1591, nextStage = 627;
}

int32_t experienceOf(const std::vector<uint64_t>& pieces) {
  int32_t sum = 0;
  for (const uint64_t uid : pieces) {
    if (const Data::CEquip* piece = g_player.GetEquip(uid)) sum += divineFeedingValue(*piece);
  }
  return sum;
}

int64_t costOf(const Data::CEquip& piece, int32_t experience) {
  return int64_t{100} * piece.GetLevelLimit() * piece.GetLevelLimit() * experience;
}

}  // namespace

CEquipGodFeedLayer::CEquipGodFeedLayer() {
  g_equipment.pSmeltEquip.clear();
  onClick("OnBtn_Equip_Click", &CEquipGodFeedLayer::OnBtn_Equip_Click);
  onClick("OnBtn_AutoSelect_Click", &CEquipGodFeedLayer::OnBtn_AutoSelect_Click);
  onClick("OnBtn_Feed_Click", &CEquipGodFeedLayer::OnBtn_Feed_Click);
}

void CEquipGodFeedLayer::Initialize(uint64_t piece) { piece_ = piece; }

void CEquipGodFeedLayer::onNodeLoaded() {
  const auto blink = [](const auto& label) {
    label->run(act::forever(act::sequence(act::fadeIn(1), act::fadeOut(1))));
  };
  std::ranges::for_each(worth_, blink);
  blink(gain);
}

void CEquipGodFeedLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  const auto* stage = piece ? tables().artifactBasedata.GetSArtifactBasedataByID(piece->divine[0]) : nullptr;
  if (!stage) return removeFromParent();
  auto& picked = g_equipment.pSmeltEquip;
  std::erase_if(picked, [](uint64_t uid) { return !g_player.GetEquip(uid); });
  removeSurplusFood(picked, missingDivineExperience(*piece), [](uint64_t uid) { return experienceOf({uid}); });

  showThing(m_pGodNode, Thing::of(*piece), kLetTapThrough);
  m_pGodLevel->setText(formatText("%s Lv %d", stage->name, stage->level));
  const int32_t step = experienceToNextDivineStage(*piece);
  m_pGodExp->setText(step ? formatText("%d/%d", piece->divineExperience, step) : GameString(texts::atTheTop));
  m_pProgressExp->setPercent(step ? 100 * static_cast<float>(piece->divineExperience) / static_cast<float>(step) : 0);
  effect->setText(divineDescription(piece->divine[0]) + "\n" + divineDescription(piece->divine[1]));
  const std::string grown = divineEffect({static_cast<uint16_t>(std::max(stage->next, 0)), 0});
  next->setText(grown.empty() ? "" : formatText("%s：%s", GameString(texts::nextStage), grown));
  for (size_t i = 0; i < slots_.size(); ++i) {
    const Data::CEquip* food = i < picked.size() ? g_player.GetEquip(picked[i]) : nullptr;
    showThing(slots_[i], food ? Thing::of(*food) : Thing{}, [this] { OnBtn_Equip_Click(); });
    worth_[i]->setText(food ? formatText("+%d", divineFeedingValue(*food)) : "");
  }
  const int32_t gained = experienceOf(picked);
  gain->setText(gained ? formatText("%s +%d", GameString(texts::experience), gained) : "");
  m_pCostCoin->setText(std::to_string(costOf(*piece, gained)));
  setGreenOrRed(m_pCostCoin, hasSilver(costOf(*piece, gained)));
}

void CEquipGodFeedLayer::OnBtn_Equip_Click() {
  playClickSound();
  openPickingList(Picking::Feeding, piece_);
}

void CEquipGodFeedLayer::OnBtn_AutoSelect_Click() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (!piece) return;
  if (missingDivineExperience(*piece) <= 0) return showTip(texts::isHighest);
  onAutoPickTapped({.purpose = Picking::Feeding, .divinePieceUid = piece_});
}

void CEquipGodFeedLayer::OnBtn_Feed_Click() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (isWaitingForReply() || !piece) return;
  playClickSound();
  const auto& picked = g_equipment.pSmeltEquip;
  const int32_t gained = experienceOf(picked), needed = missingDivineExperience(*piece);
  if (needed <= 0) return showTip(texts::isHighest);
  if (picked.empty()) return showTip(texts::nothing);
  if (!requireSilver(costOf(*piece, gained))) return;
  const auto isAny = [&picked](auto&& such) {
    return std::ranges::any_of(picked, [&such](uint64_t uid) {
      const Data::CEquip* eaten = g_player.GetEquip(uid);
      return eaten && such(*eaten);
    });
  };
  const uint32_t question = gained > needed                                                         ? texts::tooMuch
                            : isAny([](const Data::CEquip& eaten) { return eaten.divine[1] != 0; }) ? texts::hasTwo
                            : isAny(isWorthKeeping)                                                 ? texts::precious
                                                                                                    : 0;
  if (!question) return feed();
  showConfirmationBox({.text = GameString(question),
                       .title = GameString(texts::title),
                       .yes = [held = engine::Ref(this)] { held->feed(); }});
}

void CEquipGodFeedLayer::feed() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (isWaitingForReply() || !piece || g_equipment.pSmeltEquip.empty()) return;
  report("神器吞噬", {{"godattr", divineDescription(piece->divine[0])}});
  GameNet::requestDivineFeeding(*piece, g_equipment.pSmeltEquip);
}

}  // namespace Halvorn
