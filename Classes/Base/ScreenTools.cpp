#include "Classes/Base/ScreenTools.h"

#include <algorithm>

#include "Classes/Base/Sound.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/NetWork/WaitState.h"
#include "engine/Director.h"
#include "engine/Sprite.h"

namespace Halvorn {

// --- Taps ---

void playClickSound() {
  constexpr int kClick = 2;
  Sound::playEffect(kClick);
}

bool isWaitingForReply() { return Data::g_Loading != 0; }

void ignoreRepeatedTaps() {
  engine::director().touches().ignoreRepeatedTaps();
  if (Data::isWaiting()) Data::g_changesGround = true;
}

bool isInsideTouch(const engine::Touch& touch, const engine::Ref<engine::Node>& node) {
  return node && node->parent() && node->boundingBox().contains(node->parent()->toNodeSpace(touch.location));
}

// --- Texts ---

void setText(const engine::Ref<engine::Label>& label, const std::string& text) {
  if (label) label->setText(text);
}

void fitWidth(const engine::Ref<engine::Label>& label, float width) {
  if (!label || width <= 0) return;
  const float textWidth = label->size().width;
  if (textWidth > 0) label->setScale(std::min(1.0f, width / textWidth));
}

void setGreenOrRed(const engine::Ref<engine::Label>& label, bool isEnough) {
  if (label) label->setColor(isEnough ? onPaper::good : onPaper::lacking);
}

void showOwnedAndNeeded(const engine::Ref<engine::Label>& label, int64_t owned, int64_t needed) {
  const bool isEnough = owned >= needed;
  setText(label, std::to_string(owned) + "/" + std::to_string(needed));
  setGreenOrRed(label, isEnough);
}

std::string formatDuration(int64_t seconds) {
  constexpr uint32_t kDaysText = 417, kHoursText = 418, kMinutesText = 419, kSecondsText = 1129;
  constexpr int64_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
  const auto formatUnit = [](int64_t count, uint32_t unitText) {
    return count > 0 ? std::to_string(count) + GameString(unitText) : std::string();
  };

  seconds = std::max<int64_t>(seconds, 0);
  if (seconds < kMinute) return std::to_string(seconds) + GameString(kSecondsText);
  return formatUnit(seconds / kDay, kDaysText) + formatUnit(seconds % kDay / kHour, kHoursText) +
         formatUnit(seconds % kHour / kMinute, kMinutesText);
}

// --- Nodes ---

void setShown(const engine::Ref<engine::Node>& node, bool isShown) {
  if (node) node->setVisible(isShown);
}

}  // namespace Halvorn

namespace Halvorn::Game {

void textAddStroke(const engine::Ref<engine::Label>& label, engine::Color color, float width) {
  constexpr float kLeastWidth = 2;
  if (label) label->setOutline(color, std::max(width, kLeastWidth));
}

void setTheEquipStarNum(int stars, const engine::Ref<engine::Node>& icon) {
  constexpr int kMostStars = 3;
  constexpr int kFirstTag = 123;  // of the badge with one star; those with more stars follow
  constexpr int kAboveIcon = 22;
  const auto tagOfBadge = [](int starsOfBadge) { return kFirstTag + starsOfBadge - 1; };
  if (stars <= 0 || !icon) return;

  stars = std::min(stars, kMostStars);
  for (int i = 1; i <= kMostStars; ++i) {
    if (engine::Node* badge = icon->childByTag(tagOfBadge(i))) badge->setVisible(false);
  }
  icon->removeChildByTag(tagOfBadge(stars));

  const auto badge = engine::Sprite::create(formatText("texture/picture/pic_tubiao_star%d.png", stars));
  if (!badge) return;
  badge->setAnchor(0.2f, 0.5f);
  badge->setPosition(0, icon->size().height);
  icon->addChild(badge, kAboveIcon, tagOfBadge(stars));
}

}  // namespace Halvorn::Game
