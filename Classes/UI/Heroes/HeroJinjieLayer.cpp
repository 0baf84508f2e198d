#include "Classes/UI/Heroes/HeroJinjieLayer.h"

#include <optional>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/HeroGenHuanLayer.h"
#include "Classes/UI/Heroes/HeroPageParts.h"
#include "Classes/UI/Heroes/Partners.h"
#include "Classes/UI/Hub/Markers.h"
#include "engine/Skeleton.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t neededLevel = 227, emptySlot = 1657, leadHeroCannotMove = 1691;
}

constexpr int kLeadSlot = 0;

// Returns the player level at which a slot opens.
int unlockLevel(int slot) {
  const auto rows = tables().battlePosData.rows();
  const auto index = static_cast<size_t>(slot);
  return index < rows.size() ? rows[index].level : 0;
}

bool isOpen(int slot) { return g_player.level >= unlockLevel(slot); }

const Data::CHero* findHeroInSlot(int slot) { return g_player.GetHeroFromDisplayList(static_cast<size_t>(slot)); }

// Returns the text below the figure in a slot: the hero's name and level, or the reason why there is no hero.
std::string slotCaption(int slot) {
  if (!isOpen(slot)) return gameText(texts::neededLevel, unlockLevel(slot));
  const Data::CHero* hero = findHeroInSlot(slot);
  if (!hero) return GameString(texts::emptySlot);
  return formatText("%s Lv.%d", hero->GetItemName(), hero->GetLevel());
}

// Makes the figure on a node smaller if it would cover the slot's title, which is above it.
void shrinkTallFigure(const engine::Node& holder) {
  constexpr float kMaxHeight = 150;
  for (const auto& child : holder.children()) {
    auto* figure = dynamic_cast<engine::Skeleton*>(child.get());
    if (!figure) continue;
    const float height = figure->figureBox().size.height;
    if (height > kMaxHeight) figure->setScale(figure->scale() * kMaxHeight / height);
  }
}

}  // namespace

CHeroJinjieLayer::CHeroJinjieLayer() {
  // In the order of the slots, each of which has the name of a mythical beast.
  static constexpr const char* kSlotHandlers[] = {"OnBtn_Qinglong_Click", "OnBtn_Baihu_Click", "OnBtn_Zhuque_Click",
                                                  "OnBtn_Xuanwu_Click",   "OnBtn_Qilin_Click", "OnBtn_Tengshe_Click"};
  for (int slot = 0; slot < static_cast<int>(kSlots); ++slot) {
    onClick(kSlotHandlers[slot], [this, slot](engine::Node*) { choose(slot); });
  }
  onClick("OnBtn_BuzhenExchange_Click", &CHeroJinjieLayer::OnBtn_BuzhenExchange_Click);
  enableTouch();
}

void CHeroJinjieLayer::onEnter() {
  CGameLayer::onEnter();
  touchedSlot_ = kNoSlot;  // forgets a touch from an earlier visit

  // The player can't replace the lead hero, so the page begins with another slot. Only the beginner's guide begins with
  // the lead hero's slot.
  if (chosenSlot_ == kLeadSlot) chosenSlot_ = firstFreeSlot();
  if (guideAwaits(GuideAction::OpenLineup)) chosenSlot_ = kLeadSlot;
  completeGuideAction(GuideAction::OpenLineup);
}

// Returns the first open slot without a hero. If there is none, returns the first slot after the lead hero's.
int CHeroJinjieLayer::firstFreeSlot() {
  constexpr int kFirstPartnerSlot = kLeadSlot + 1;
  for (int slot = kFirstPartnerSlot; slot < static_cast<int>(kSlots); ++slot) {
    if (isOpen(slot) && !findHeroInSlot(slot)) return slot;
  }
  return kFirstPartnerSlot;
}

// --- Drawing the slots ---

void CHeroJinjieLayer::updateLayer() {
  constexpr float kCaptionWidth = 96;
  const int framedSlot = touchedSlot_ == kNoSlot ? chosenSlot_ : touchedSlot_;
  const std::optional<int> fillableSlot = findFillableSlot();

  for (size_t i = 0; i < kSlots; ++i) {
    const int slot = static_cast<int>(i);
    const auto& button = m_pBtnShenDian[i];
    const bool isFramed = slot == framedSlot;
    const bool hasRedPoint = slot == fillableSlot;
    frames_[i]->setVisible(isFramed);
    setMarker(button, Marker::RedPoint, hasRedPoint);

    // The slot's button only handles taps on a closed slot. The page itself handles touches of open slots, because a
    // finger can slide from one to another.
    button->setTouchable(!isOpen(slot));

    captions_[i]->setText(slotCaption(slot));
    shrinkToWidth(captions_[i], kCaptionWidth);
    showFigureInSlot(slot);
  }
}

// Shows the figure of the slot's hero. If the slot shows this figure already, does nothing, so that the figure's
// animation continues.
void CHeroJinjieLayer::showFigureInSlot(int slot) {
  constexpr int kNoPicture = 0;
  const auto index = static_cast<size_t>(slot);
  const Data::CHero* hero = findHeroInSlot(slot);
  const int pictureNumber = hero ? HeroLook::of(*hero).pictureNumber() : kNoPicture;
  if (pictureNumber == shownPictures_[index]) return;
  shownPictures_[index] = pictureNumber;

  const auto& holder = m_HeroImage[index];
  holder->removeAllChildren();
  if (!hero) return;
  showFigure(holder, *hero);
  shrinkTallFigure(*holder);
}

// --- Choosing a slot ---

// Returns the open slot below a finger, or kNoSlot.
int CHeroJinjieLayer::openSlotAt(const engine::Touch& touch) const {
  for (size_t i = 0; i < kSlots; ++i) {
    const int slot = static_cast<int>(i);
    if (isOpen(slot) && isInsideTouch(touch, m_pBtnShenDian[i])) return slot;
  }
  return kNoSlot;
}

bool CHeroJinjieLayer::onTouchBegan(engine::Touch& touch) {
  onMoveSelectFrame(openSlotAt(touch));
  return touchedSlot_ != kNoSlot;
}

void CHeroJinjieLayer::onTouchEnded(engine::Touch& touch) {
  onMoveSelectFrame(kNoSlot);
  const int slot = openSlotAt(touch);
  if (slot != kNoSlot) choose(slot);
}

// Moves the frame to the slot below the finger. For kNoSlot, the frame returns to the chosen slot.
void CHeroJinjieLayer::onMoveSelectFrame(int slot) {
  if (slot == touchedSlot_) return;
  touchedSlot_ = slot;
  updateLayer();
}

void CHeroJinjieLayer::choose(int slot) {
  playClickSound();
  if (!isOpen(slot)) return showTip(texts::neededLevel, unlockLevel(slot));
  chosenSlot_ = slot;
  updateLayer();
}

void CHeroJinjieLayer::OnBtn_BuzhenExchange_Click() {
  playClickSound();
  if (chosenSlot_ == kLeadSlot) return showTip(texts::leadHeroCannotMove);
  openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Lineup, .slot = chosenSlot_});
}

}  // namespace Halvorn
