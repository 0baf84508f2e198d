#include "Classes/UI/Equipment/EquipXiangqianLayer.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/BaoshiHechengLayer.h"
#include "Classes/UI/Equipment/BaoshiListLayer.h"
#include "Classes/UI/Equipment/EquipText.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t emptyHole = 674, tapToSet = 675, locked = 784, punchFor = 785, oneItem = 786, silver = 22,
                   noPunch = 788, isHighest = 1471, noneInBag = 344, title = 787, ranksUpOutside = 2212;
}

// What opens the next hole, from the second one on.
uint16_t punchItem(const Data::CEquip& piece) {
  return static_cast<uint16_t>(piece.GetBase()->punchItems[piece.openGemSlots - 1u]);
}

}  // namespace

CEquipXiangqianLayer::CEquipXiangqianLayer() {
  onClick("OnBtn_Hole_Click", &CEquipXiangqianLayer::tapHole);
  onClick("OnBtn_Unload_Click", &CEquipXiangqianLayer::OnBtn_Unload_Click);
}

void CEquipXiangqianLayer::Initialize(uint64_t piece) { piece_ = piece; }

void CEquipXiangqianLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (!piece) return removeFromParent();
  const ThingLook look = lookOf(Thing::of(*piece));
  showThing(m_pSpriteEquipNode, Thing::of(*piece), kLetTapThrough);
  m_pEquipName->setText(look.name);
  m_pEquipName->setColor(nameColor(look));
  m_pBtnUnload->setEnabled(piece->HasGems());
  for (size_t i = 0; i < holes_.size(); ++i) {
    const bool isOpen = i < piece->openGemSlots;
    const SItemBaseData* gem = gemIn(*piece, i);
    holes_[i]->setPicture(isOpen ? "texture/kit/slot.png" : "texture/picture/pic_tubiao_043.png");
    showThing(gems_[i], gem ? Thing{.kind = Thing::Item, .id = gem->id} : Thing{}, kLetTapThrough);
    names_[i]->setText(gem ? gem->name : GameString(isOpen ? texts::emptyHole : texts::locked));
    effects_[i]->setText(gem ? gem->description : isOpen ? GameString(texts::tapToSet) : "");
  }
}

void CEquipXiangqianLayer::tapHole(engine::Node* sender) {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (isWaitingForReply() || !piece) return;
  const auto hole = static_cast<uint8_t>(sender->tag());
  if (hole >= piece->openGemSlots) return OnBtn_Punch_Click();
  playClickSound();
  const SItemBaseData* gem = gemIn(*piece, hole);
  if (!gem) {
    openPopup<CBaoshiListLayer>(GameNet::GemSlot{piece_, hole});
  } else if (!canMerge(gem->id)) {
    showTip(tables().gemUpData.find(gem->id) ? texts::ranksUpOutside : texts::isHighest);
  } else if (!g_player.GetItemById(static_cast<uint16_t>(gem->id))) {
    showTip(texts::noneInBag);
  } else {
    openPopup<CBaoshiHechengLayer>(static_cast<uint16_t>(gem->id), 1, GameNet::GemSlot{piece_, hole});
  }
}

// --- Holes ---

void CEquipXiangqianLayer::OnBtn_Punch_Click() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (!piece || !piece->GetBase() || piece->openGemSlots >= holes_.size()) return;
  playClickSound();
  const std::string price =
      piece->openGemSlots == 0
          ? formatText("%d%s", piece->GetBase()->firstHolePrice, GameString(texts::silver))
          : formatText("%s%s", GameString(texts::oneItem), lookOf({.kind = Thing::Item, .id = punchItem(*piece)}).name);
  showConfirmationBox({.text = formatText("%s%s", GameString(texts::punchFor), price),
                       .title = GameString(texts::title),
                       .yes = [held = engine::Ref(this)] { held->punch(); }});
}

void CEquipXiangqianLayer::punch() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (isWaitingForReply() || !piece || !piece->GetBase() || piece->openGemSlots >= holes_.size()) return;
  uint64_t punch = 0;
  if (piece->openGemSlots == 0) {
    if (!requireSilver(piece->GetBase()->firstHolePrice)) return;
  } else {
    const Data::CItem* item = g_player.GetItemById(punchItem(*piece));
    if (!item) return showTip(texts::noPunch);
    punch = item->uid;
  }
  if (GameNet::requestGemSlotOpening(*piece, punch)) {
    report("装备打孔", {{"holeNo", std::to_string(piece->openGemSlots + 1)}});
  }
}

void CEquipXiangqianLayer::OnBtn_Unload_Click() {
  const Data::CEquip* piece = g_player.GetEquip(piece_);
  if (isWaitingForReply() || !piece) return;
  playClickSound();
  for (uint8_t hole = 0; hole < holes_.size(); ++hole) {
    const SItemBaseData* gem = gemIn(*piece, hole);
    if (gem && GameNet::requestGemRemoval(*piece, hole)) report("宝石卸下", {{"gem", gem->name}});
  }
}

}  // namespace Halvorn
