#include "Classes/UI/Equipment/EquipXiangqianLayer.h"

#include <string>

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
constexpr uint32_t silver = 22, noSuchGemInBag = 344, emptySlot = 674, tapToInsertGem = 675, closedSlot = 784,
                   confirmOpening = 785, oneTool = 786, openingTitle = 787, noTool = 788, highestGem = 1471,
                   takeOutToAdvance = 2212;
}

constexpr int kGemSlots = 4;
constexpr const char* kOpenSlotPicture = "texture/kit/slot.png";
constexpr const char* kClosedSlotPicture = "texture/picture/pic_tubiao_043.png";

bool canOpenSlot(const Data::CEquip& piece) { return piece.GetBase() && piece.openGemSlots < kGemSlots; }

// Returns whether the next slot is the first one, which costs silver. Each of the others costs a tool.
bool isNextSlotFirst(const Data::CEquip& piece) { return piece.openGemSlots == 0; }

// Returns the item id of the tool that opens the next slot. The next slot must not be the first one.
uint16_t toolForNextSlot(const Data::CEquip& piece) {
  return static_cast<uint16_t>(piece.GetBase()->punchItems[piece.openGemSlots - 1u]);
}

std::string priceOfNextSlot(const Data::CEquip& piece) {
  if (isNextSlotFirst(piece)) return formatText("%d%s", piece.GetBase()->firstHolePrice, GameString(texts::silver));
  const ThingLook tool = lookOf({.kind = Thing::Item, .id = toolForNextSlot(piece)});
  return formatText("%s%s", GameString(texts::oneTool), tool.name);
}

}  // namespace

CEquipXiangqianLayer::CEquipXiangqianLayer() {
  onClick("OnBtn_Hole_Click", &CEquipXiangqianLayer::onSlotTapped);
  onClick("OnBtn_Unload_Click", &CEquipXiangqianLayer::OnBtn_Unload_Click);
}

void CEquipXiangqianLayer::Initialize(uint64_t pieceUid) { pieceUid_ = pieceUid; }

// --- Showing the slots ---

void CEquipXiangqianLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (!piece) return removeFromParent();

  const Thing thing = Thing::of(*piece);
  const ThingLook look = lookOf(thing);
  showThing(m_pSpriteEquipNode, thing, kLetTapThrough);
  m_pEquipName->setText(look.name);
  m_pEquipName->setColor(nameColor(look));
  m_pBtnUnload->setEnabled(piece->HasGems());
  for (size_t slot = 0; slot < slotPictures_.size(); ++slot) {
    showSlot(*piece, slot);
  }
}

void CEquipXiangqianLayer::showSlot(const Data::CEquip& piece, size_t slot) {
  const bool isOpen = slot < piece.openGemSlots;
  const SItemBaseData* gem = findGemInOpenSlot(piece, slot);
  slotPictures_[slot]->setPicture(isOpen ? kOpenSlotPicture : kClosedSlotPicture);
  showThing(gems_[slot], gem ? Thing{.kind = Thing::Item, .id = gem->id} : Thing{}, kLetTapThrough);

  if (gem) {
    gemNames_[slot]->setText(gem->name);
    gemEffects_[slot]->setText(gem->description);
  } else if (isOpen) {
    gemNames_[slot]->setText(GameString(texts::emptySlot));
    gemEffects_[slot]->setText(GameString(texts::tapToInsertGem));
  } else {
    gemNames_[slot]->setText(GameString(texts::closedSlot));
    gemEffects_[slot]->setText("");
  }
}

// --- Inserting, merging and removing gems ---

// Handles a tap on one of the four slots. An open slot leads to the popups for its gem, and a closed one to the offer
// to open the next slot. The button's tag is the index of its slot.
void CEquipXiangqianLayer::onSlotTapped(engine::Node* button) {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (isWaitingForReply() || !piece) return;
  const auto slot = static_cast<uint8_t>(button->tag());
  const bool isOpen = slot < piece->openGemSlots;
  if (!isOpen) return OnBtn_Punch_Click();

  playClickSound();
  if (const SItemBaseData* gem = findGemInOpenSlot(*piece, slot)) {
    onGemTapped(*gem, slot);
  } else {
    openPopup<CBaoshiListLayer>(GameNet::GemSlot{pieceUid_, slot});
  }
}

// Opens the popup that merges the gem with equal gems from the bag. If this isn't possible, shows a tip with the
// reason.
void CEquipXiangqianLayer::onGemTapped(const SItemBaseData& gem, uint8_t slot) {
  constexpr int kOneMerge = 1;
  const auto gemId = static_cast<uint16_t>(gem.id);
  if (!canMerge(gem.id)) {
    // Some of the highest gems can still become special ones, but only in the bag.
    const bool canAdvance = tables().gemUpData.find(gem.id) != nullptr;
    return showTip(canAdvance ? texts::takeOutToAdvance : texts::highestGem);
  }
  if (!g_player.GetItemById(gemId)) return showTip(texts::noSuchGemInBag);
  openPopup<CBaoshiHechengLayer>(gemId, kOneMerge, GameNet::GemSlot{pieceUid_, slot});
}

// Takes all gems out of the piece, with a request for each gem.
void CEquipXiangqianLayer::OnBtn_Unload_Click() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (isWaitingForReply() || !piece) return;
  playClickSound();
  for (uint8_t slot = 0; slot < kGemSlots; ++slot) {
    const SItemBaseData* gem = findGemInOpenSlot(*piece, slot);
    const bool isSent = gem && GameNet::requestGemRemoval(*piece, slot);
    if (isSent) report("宝石卸下", {{"gem", gem->name}});
  }
}

// --- Opening slots ---

// Asks the player whether he wants to open the next slot, and names the price.
void CEquipXiangqianLayer::OnBtn_Punch_Click() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (!piece || !canOpenSlot(*piece)) return;
  playClickSound();
  showConfirmationBox({.text = GameString(texts::confirmOpening) + priceOfNextSlot(*piece),
                       .title = GameString(texts::openingTitle),
                       .yes = [screen = engine::Ref(this)] { screen->openNextSlot(); }});
}

void CEquipXiangqianLayer::openNextSlot() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (isWaitingForReply() || !piece || !canOpenSlot(*piece)) return;

  uint64_t toolPileUid = 0;  // stays 0 for the first slot, which costs silver
  if (isNextSlotFirst(*piece)) {
    if (!requireSilver(piece->GetBase()->firstHolePrice)) return;
  } else {
    const Data::CItem* tools = g_player.GetItemById(toolForNextSlot(*piece));
    if (!tools) return showTip(texts::noTool);
    toolPileUid = tools->uid;
  }

  const int slotNumber = piece->openGemSlots + 1;
  const bool isSent = GameNet::requestGemSlotOpening(*piece, toolPileUid);
  if (isSent) report("装备打孔", {{"holeNo", std::to_string(slotNumber)}});
}

}  // namespace Halvorn
