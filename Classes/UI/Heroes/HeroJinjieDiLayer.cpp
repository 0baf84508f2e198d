#include "Classes/UI/Heroes/HeroJinjieDiLayer.h"

#include <cmath>
#include <string>
#include <utility>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/Requests/Heroes.h"
#include "engine/Sprite.h"

namespace Halvorn {
namespace {

using Data::g_heroes;
using Data::g_player;

namespace texts {
constexpr uint32_t neededLevel = 224, tooFewItems = 406, successChance = 1211, noBonuses = 1621;
}

constexpr engine::Size kPictureSize{480, 402};
constexpr int kPictureTag = 1;  // node tag of a meridian's picture

// Ids of acupoints in the table are counted from 1, across all meridians.
constexpr int kFirstAcupointId = 1;
int acupointId(int meridian, int acupoint) { return kFirstAcupointId + meridian * kAcupointsPerMeridian + acupoint; }

// Returns the id of the acupoint that the player can open next. If all are open, the table has no such acupoint.
int nextAcupointId() { return g_heroes.iAcupointID; }

const _SAcupointBaseData* findAcupoint(int id) {
  const auto& rows = tables().acupointBaseData;
  const bool exists = id >= kFirstAcupointId && id <= rows.size();
  return exists ? rows.GetSAcupointBaseData(id) : nullptr;
}

// Returns the next acupoint to open, or null if all are open.
const _SAcupointBaseData* findNextAcupoint() { return findAcupoint(nextAcupointId()); }

// Returns the number of open meridians. The player opens them in order.
int openMeridianCount() { return g_heroes.iAcupointGroupID; }

// Returns the meridian that the player has opened last, counted from 0.
int lastOpenMeridian() { return openMeridianCount() - 1; }

std::string formatBonus(const _SAcupointBaseData& acupoint) {
  const uint32_t propertyName = propertyText(static_cast<size_t>(acupoint.property));
  return formatText("%s+%d", GameString(propertyName), acupoint.value);
}

// Returns the bonuses of all open acupoints, a line for each property.
std::string formatAllBonuses() {
  std::string lines;
  for (size_t property = 0; property < g_heroes.iAcupointProp.size(); ++property) {
    const int32_t bonus = g_heroes.iAcupointProp[property];
    if (bonus != 0) lines += formatText("%s  +%d\n", GameString(propertyText(property)), bonus);
  }
  return lines.empty() ? GameString(texts::noBonuses) : lines;
}

// Returns whether the player has the needed level. If not, shows that level as a tip.
bool requireLevel(int neededLevel) {
  if (g_player.level >= neededLevel) return true;
  showTip(texts::neededLevel, neededLevel);
  return false;
}

// --- Sprites of acupoints ---

// State of an acupoint. It is also the node tag of the sprite that shows this state.
enum AcupointState { Closed = 1, Next = 2, Open = 3 };

AcupointState stateOf(int meridian, int acupoint) {
  const int id = acupointId(meridian, acupoint);
  if (id < nextAcupointId()) return Open;

  // The next acupoint can be the first one of a meridian that the player hasn't opened yet. It then stays closed.
  const bool isNext = id == nextAcupointId();
  const bool isInLastOpenMeridian = meridian == lastOpenMeridian();
  return isNext && isInLastOpenMeridian ? Next : Closed;
}

const char* pictureOf(AcupointState state) {
  switch (state) {
    case Closed:
      return "texture/picture/acupoint_grey.png";
    case Next:
      return "texture/picture/acupoint_red.png";
    case Open:
      return "texture/picture/touming_001.png";  // transparent: only the animation is visible
  }
  return "";
}

// Returns a sprite for an acupoint in this state, or null if its picture is missing. Open acupoints twinkle like stars,
// and the next one rotates.
engine::Ref<engine::Sprite> createSprite(AcupointState state) {
  constexpr float kSecondsPerTurn = 2, kFullTurn = 360;  // degrees
  const auto sprite = engine::Sprite::create(pictureOf(state));
  if (!sprite) return nullptr;

  if (state == Open) sprite->run(engine::act::forever(ActionFactory::Instance->acupointStar));
  if (state == Next) sprite->run(engine::act::forever(engine::act::rotateBy(kSecondsPerTurn, kFullTurn)));
  return sprite;
}

}  // namespace

// --- The picture of one meridian ---

void CHeroJinjieBitLayer::setHeroLayerIndex(int meridian) {
  meridian_ = meridian;
  for (size_t i = 0; i < m_starNode.size(); ++i) {
    m_starNode[i] = find("m_starNode" + std::to_string(i));
  }
  updateLayer();
}

void CHeroJinjieBitLayer::updateLayer() {
  for (size_t i = 0; i < m_starNode.size(); ++i) {
    engine::Node* node = m_starNode[i];
    if (!node) continue;

    // The tag of the acupoint's sprite is the state that it shows. If this is still the right state, the sprite stays,
    // so that its animation continues.
    const AcupointState state = stateOf(meridian_, static_cast<int>(i));
    const bool isStateShown = node->childByTag(state) != nullptr;
    if (isStateShown) continue;

    node->removeAllChildren();
    node->addChild(createSprite(state), 0, state);
  }
}

int CHeroJinjieBitLayer::acupointAt(const engine::Touch& touch) const {
  constexpr float kMaxDistance = 20;  // points
  const engine::Point finger = toNodeSpace(touch.location);
  for (size_t i = 0; i < m_starNode.size(); ++i) {
    if (!m_starNode[i]) continue;
    const engine::Point distance = finger - m_starNode[i]->position();
    const bool isHit = std::abs(distance.x) <= kMaxDistance && std::abs(distance.y) <= kMaxDistance;
    if (isHit) return static_cast<int>(i);
  }
  return kNoAcupoint;
}

void CHeroJinjieBitLayer::playOpeningEffect(int acupoint) {
  constexpr int kOpeningEffect = 902;
  const engine::Node* node = m_starNode[static_cast<size_t>(acupoint)];
  if (node) UIExt::playEffect(*this, kOpeningEffect, node->position());
}

// Plays the effect of the newest realm star in a slot of the lineup. The picture of each meridian also stands for the
// slot with the same number, and its acupoints for the slot's stars.
void CHeroJinjieBitLayer::PlayEffect() {
  const auto lineupSlot = static_cast<size_t>(meridian_);
  if (lineupSlot >= g_player.starLevels.size()) return;

  const int starCount = g_player.starLevels[lineupSlot];
  if (starCount == 0) return;
  const int newestStar = starCount - 1;  // counted from 0
  playOpeningEffect(newestStar);
}

// --- The pictures of all meridians ---

CStarBitLayer::CStarBitLayer() {
  setSize(kPictureSize);
  SetTableViewinfo({.window = kPictureSize, .cell = kPictureSize, .direction = engine::Direction::Horizontal});
  InitTableViewLayer();

  // The table always stops at a whole picture. To get to the next one, the player only needs to drag the table by a
  // tenth of a picture.
  constexpr float kDraggedPart = 0.1f, kPointsPerSecond = 1000;
  table().setEnableAdjust(true);
  table().setFiducialScale(kDraggedPart);
  table().setAdjustAnimVelocity(kPointsPerSecond);
}

void CStarBitLayer::triggerViewIdx(int meridian) {
  if (meridian < 0 || meridian >= kMeridians) return;
  shownMeridian_ = meridian;
  table().scrollToCell(meridian);
  if (onTurned_) onTurned_();
}

void CStarBitLayer::UpdateCellAtIndex(engine::TableCell& cell, int meridian) {
  const int layoutNumber = meridian + 1;
  const std::string layout = formatText("layout/wj/HeroJinjie%dLayer.layout", layoutNumber);
  const auto picture = createFromLayout<CHeroJinjieBitLayer>(layout);
  picture->setHeroLayerIndex(meridian);
  cell.addChild(picture, 0, kPictureTag);
}

// Called whenever the table has moved. While the player swipes, the meridian in the centre of the window counts as the
// shown one. Does nothing if triggerViewIdx has moved the table, because that function sets the shown meridian itself.
void CStarBitLayer::scrollViewDidScroll(engine::ScrollView*) {
  const engine::Point centre = table().toWorldSpace({kPictureSize.width / 2, kPictureSize.height / 2});
  const int centralMeridian = table().getCellByViewPoint(centre);
  const bool isOtherMeridian = centralMeridian >= 0 && centralMeridian != shownMeridian_;
  if (!isOtherMeridian || !table().wasMovedByPlayer()) return;

  shownMeridian_ = centralMeridian;
  Sound::playEffect("sound/s_ui_slide.mp3");
  if (onTurned_) onTurned_();
}

// --- The popup with the acupoints ---

CHeroJinjieDiLayer::CHeroJinjieDiLayer() {
  onClick("OnBtn_Chongmai_Activate", &CHeroJinjieDiLayer::OnBtn_Chongmai_Activate);
  onClick("OnBtn_Tupo_Activate", &CHeroJinjieDiLayer::OnBtn_Tupo_Activate);
  onClick("OnBtn_Prop", &CHeroJinjieDiLayer::OnBtn_Prop);
  onClick("OnBtn_Left", [this](engine::Node*) { turnBy(-1); });
  onClick("OnBtn_Right", [this](engine::Node*) { turnBy(1); });
}

void CHeroJinjieDiLayer::onNodeLoaded() {
  pictures_ = engine::make<CStarBitLayer>();
  m_jinjieNode->addChild(pictures_);
  pictures_->onTurn([this] {
    hideBonuses();
    showArrows();
  });
  hideDetails();
  hideBonuses();
}

void CHeroJinjieDiLayer::onEnter() {
  CGameLayer::onEnter();
  showMeridian(lastOpenMeridian());
}

// --- Meridians and their effects ---

void CHeroJinjieDiLayer::showArrows() {
  constexpr int kFirst = 0, kLast = kMeridians - 1;
  const int meridian = pictures_->shownMeridian();
  m_arrowLeft->setVisible(meridian > kFirst);
  m_arrowRight->setVisible(meridian < kLast);
}

void CHeroJinjieDiLayer::turnBy(int meridians) {
  playClickSound();
  showMeridian(pictures_->shownMeridian() + meridians);
}

// Returns the picture of a meridian, or null if it isn't in view.
CHeroJinjieBitLayer* CHeroJinjieDiLayer::findPicture(int meridian) const {
  const engine::TableCell* cell = pictures_->table().cell(meridian);
  return cell ? cell->childByTag<CHeroJinjieBitLayer>(kPictureTag) : nullptr;
}

void CHeroJinjieDiLayer::onAcupointOpened() {
  const int opened = std::exchange(requestedAcupoint_, kNoAcupoint);
  if (opened == kNoAcupoint) return;

  const int meridian = opened / kAcupointsPerMeridian;
  const int acupoint = opened % kAcupointsPerMeridian;
  if (auto* picture = findPicture(meridian)) picture->playOpeningEffect(acupoint);
}

void CHeroJinjieDiLayer::onRealmStarBought() {
  if (auto* picture = findPicture(pictures_->shownMeridian())) picture->PlayEffect();
}

void CHeroJinjieDiLayer::onMeridianOpened() { showMeridian(lastOpenMeridian()); }

// --- Drawing the popup ---

void CHeroJinjieDiLayer::updateLayer() {
  showArrows();

  // If the next acupoint belongs to a closed meridian, the player must open this meridian first.
  const _SAcupointBaseData* next = findNextAcupoint();
  const bool isMeridianNext = next && next->group > openMeridianCount();

  // The button that opens an acupoint and the one that opens a meridian have the same place but different prices. A
  // quick further tap, meant for one button, must not reach the other.
  if (isMeridianNext != isMeridianNext_) ignoreRepeatedTaps();
  isMeridianNext_ = isMeridianNext;

  const auto& meridianInfo = m_pNodeTupo;
  const auto& acupointInfo = m_pNodeChongmai;
  meridianInfo->setVisible(isMeridianNext);
  acupointInfo->setVisible(next && !isMeridianNext);
  allOpen->setVisible(!next);
  if (!next) return;

  if (isMeridianNext) {
    showNextMeridian(*next);
  } else {
    showNextAcupoint(*next);
  }
}

// Shows the name and the price of the next meridian. The table has them in the row of the meridian's first acupoint.
void CHeroJinjieDiLayer::showNextMeridian(const _SAcupointBaseData& firstAcupoint) {
  const std::string itemName = lookOf({Thing::Item, firstAcupoint.material}).name;
  const int64_t ownedItems = g_player.CountOf(firstAcupoint.material);
  const int neededItems = firstAcupoint.materialCount;
  m_pTtfNext->setText(firstAcupoint.meridianName);
  m_pTtfNeed->setText(formatText("%s %d/%d", itemName, ownedItems, neededItems));
  setGreenOrRed(m_pTtfNeed, ownedItems >= neededItems);
}

void CHeroJinjieDiLayer::showNextAcupoint(const _SAcupointBaseData& next) {
  m_pTtfName->setText(next.name);
  m_pTtfDesc->setText(formatBonus(next));

  // An attempt to open the acupoint can fail, which increases the player's luck. With full luck, it is sure to succeed.
  const bool isLuckFull = g_heroes.iAcupointLuck >= next.fullLuck;
  const int successPercent = isLuckFull ? 100 : next.chance;
  m_pTtfLucky->setText(formatText("%d/%d", g_heroes.iAcupointLuck, next.fullLuck));
  setText(chance, texts::successChance, successPercent);

  m_pTtfLevel->setText(std::to_string(next.level));
  setGreenOrRed(m_pTtfLevel, g_player.level >= next.level);
  m_pTtfCost->setText(std::to_string(next.price));
  setGreenOrRed(m_pTtfCost, hasSilver(next.price));
}

const _SAcupointBaseData* CHeroJinjieDiLayer::findTouchedAcupoint(const engine::Touch& touch) const {
  const int meridian = pictures_->shownMeridian();
  const auto* picture = findPicture(meridian);
  const int acupoint = picture ? picture->acupointAt(touch) : kNoAcupoint;
  return acupoint == kNoAcupoint ? nullptr : findAcupoint(acupointId(meridian, acupoint));
}

bool CHeroJinjieDiLayer::onTouchBegan(engine::Touch& touch) {
  hideBonuses();
  if (const _SAcupointBaseData* acupoint = findTouchedAcupoint(touch)) showDetails(*acupoint, touch.location.y);
  return true;  // so that onTouchEnded is called, which hides the details
}

// Shows the box with the acupoint's details. If the finger is in the upper half of the picture, the box is in the lower
// half, and the other way round, so that the acupoint stays visible.
void CHeroJinjieDiLayer::showDetails(const _SAcupointBaseData& acupoint, float fingerY) {
  constexpr float kMiddleY = 520, kUpperBoxY = 650, kLowerBoxY = 390;
  const bool isFingerInUpperHalf = fingerY > kMiddleY;
  m_pNodeTips->setY(isFingerInUpperHalf ? kLowerBoxY : kUpperBoxY);
  m_pNodeTips->setVisible(true);
  m_pTtfTipName->setText(acupoint.name);
  m_pTtfTipLevel->setText(std::to_string(acupoint.level));
  m_pTtfTipDesc->setText(formatBonus(acupoint));
}

// --- Opening acupoints and meridians ---

// Requests an attempt to open the next acupoint. If the player can't pay for it, shows the reason as a tip.
void CHeroJinjieDiLayer::OnBtn_Chongmai_Activate() {
  playClickSound();
  hideBonuses();
  const _SAcupointBaseData* next = findNextAcupoint();
  if (isWaitingForReply() || !next) return;
  if (!requireLevel(next->level)) return;
  if (!requireSilver(next->price)) return;

  const bool isSent = GameNet::requestAcupointOpening();
  if (isSent) requestedAcupoint_ = nextAcupointId() - kFirstAcupointId;
}

// Requests the opening of the next meridian. If the player lacks the level or the items for it, shows this as a tip.
void CHeroJinjieDiLayer::OnBtn_Tupo_Activate() {
  playClickSound();
  hideBonuses();
  const _SAcupointBaseData* next = findNextAcupoint();
  if (isWaitingForReply() || !next) return;
  if (!requireLevel(next->level)) return;

  const Data::CItem* items = g_player.GetItemById(static_cast<uint16_t>(next->material));
  const bool hasEnoughItems = items && items->GetPileNum() >= static_cast<uint32_t>(next->materialCount);
  if (!hasEnoughItems) return showTip(texts::tooFewItems);

  GameNet::requestMeridianOpening(items->uid, static_cast<uint16_t>(next->materialCount));
}

// Shows the box with the bonuses of all open acupoints.
void CHeroJinjieDiLayer::OnBtn_Prop() {
  const auto& box = m_pNodeProp;
  if (box->isVisible()) return;
  playClickSound();
  box->setVisible(true);
  m_pTtfProps->setText(formatAllBonuses());
}

}  // namespace Halvorn
