#include "Classes/UI/Equipment/EquipQhLayer.h"

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Battle/BattleRewards.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t fewSilver = 191, score = 609, growth = 633, fewStones = 654, cheaper = 1107, isHighest = 1742,
                   stays = 2199, goesWithIt = 2225, isOutdone = 2237;
}

// The piece's stones; none when the player has none.
const Data::CItem* stonesFor(const Data::CEquip& piece) {
  return piece.GetBase() ? g_player.GetItemById(static_cast<uint16_t>(piece.GetBase()->enhanceItem)) : nullptr;
}

}  // namespace

CEquipQhLayer::CEquipQhLayer() { onClick("OnBtn_Streng_Click", &CEquipQhLayer::OnBtn_Streng_Click); }

void CEquipQhLayer::Initialize(uint64_t piece) { piece_ = piece; }

void CEquipQhLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (!piece) return removeFromParent();
  const Thing thing = Thing::of(*piece);
  const ThingLook look = lookOf(thing);
  showThing(m_pSpriteEquipNode, thing, kLetTapThrough);
  m_pName->setText(piece->enhanceLevel ? formatText("%s +%d", look.name, piece->enhanceLevel) : look.name);
  m_pName->setColor(nameColor(look));
  m_PLevel->setText(formatText("Lv %d", piece->GetLevelLimit()));
  m_pScore->setText(formatText("%s%d", GameString(texts::score), piece->GetScore()));
  showAttributes(icons_, attributes_, *piece);
  const bool isHighest = piece->enhanceLevel >= piece->GetMaxEnhanceLevel();
  m_pAddProp->setText(isHighest ? GameString(texts::isHighest) : gameText(texts::growth, enhanceGrowth(*piece)));
  m_pBtnStreng->setEnabled(!isHighest);
  price->setVisible(!isHighest);
  highest->setVisible(isHighest);
  constexpr int kBestQuality = 6;  // nothing better will take its place
  const Data::CHero* wearer = piece->GetOwner();
  const bool isOutdone = wearer && Data::findRecommendedPiece(*wearer, piece->GetEquipType());
  const uint32_t outlook = piece->GetJinjieId()                     ? texts::stays
                           : isOutdone                              ? texts::isOutdone
                           : piece->GetItemQuality() < kBestQuality ? texts::goesWithIt
                                                                    : 0;
  afterwards->setText(outlook ? GameString(outlook) : "");

  const Data::CItem* stones = stonesFor(*piece);
  const uint32_t held = stones ? stones->GetPileNum() : 0, needed = enhanceStones(*piece);
  const int64_t cost = enhanceCost(*piece);
  const int bonus = bonusMultiplier(EnhancementBonus);
  if (piece->GetBase()) showThing(stone, {.kind = Thing::Item, .id = piece->GetBase()->enhanceItem});
  m_pStrengCost1->setText(std::to_string(held));
  m_pStrengCost3->setText(std::to_string(needed));
  setGreenOrRed(m_pStrengCost3, held >= needed);
  m_pStrengCost2->setText(bonus > 1 ? gameText(texts::cheaper, cost, bonus) : std::to_string(cost));
  setGreenOrRed(m_pStrengCost2, hasSilver(cost / bonus));
  silver->setText(std::to_string(g_player.silver));
}

void CEquipQhLayer::OnBtn_Streng_Click() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (isWaitingForReply() || !piece) return;
  playClickSound();
  if (!requireSilver(enhanceCost(*piece) / bonusMultiplier(EnhancementBonus), texts::fewSilver)) return;
  const Data::CItem* stones = stonesFor(*piece);
  const uint32_t needed = enhanceStones(*piece);
  if (!stones || stones->GetPileNum() < needed) return showTip(texts::fewStones);
  report("装备强化", {{"times", "1"}});
  GameNet::requestEnhancement(*piece, stones->uid, static_cast<uint16_t>(needed));
}

}  // namespace Halvorn
