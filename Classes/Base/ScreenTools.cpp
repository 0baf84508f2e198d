/*
 * Helpers with which screens filter taps, fill and colour labels, and change nodes. They keep no
 * state of their own: the tap helpers use the wait state in Data and the touch state of the
 * director. The label helpers build on each other, so showOwnedAndNeeded leaves the null checks to
 * setText and setGreenOrRed.
 */
#include "Classes/Base/ScreenTools.h"

#include <algorithm>

#include "Classes/Base/Sound.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/NetWork/WaitState.h"
#include "engine/Director.h"
#include "engine/Sprite.h"

namespace Halvorn {

// --- Taps ---

void playClickSound() { Sound::playEffect(Sound::kButtonClick); }

bool isWaitingForReply() { return Data::g_Loading != Data::WaitPhase::None; }

void ignoreRepeatedTaps() {
  engine::director().touches().ignoreRepeatedTaps();
  // The flag is set only if the wait has already begun, which is why the request must be sent
  // first.
  if (Data::isWaiting()) Data::g_ignoresTapsAfterWait = true;
}

bool isInsideTouch(const engine::Touch& touch, const engine::Ref<engine::Node>& node) {
  if (!node || !node->parent()) return false;
  // The bounding box is compared in the parent's coordinates, so a node without a parent can't be
  // hit.
  const engine::Point locationInParent = node->parent()->toNodeSpace(touch.location);
  return node->boundingBox().contains(locationInParent);
}

// --- Texts ---

void setText(const engine::Ref<engine::Label>& label, const std::string& text) {
  if (label) label->setText(text);
}

void shrinkToWidth(const engine::Ref<engine::Label>& label, float width) {
  if (!label || width <= 0) return;
  const float textWidth = label->size().width;
  // With a width of 100, a text of 200 gets the scale 0.5, and a text of 80 gets 1, so short texts
  // aren't enlarged. An empty text would cause a division by zero, and keeps its old scale.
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
  seconds = std::max<int64_t>(seconds, 0);
  if (seconds < kMinute) return std::to_string(seconds) + GameString(kSecondsText);

  // At least 60 seconds are left here, so one of the parts is above 0 and the text isn't empty.
  // For example, 90061 seconds give 1 day, 1 hour and 1 minute, and the last second is dropped.
  const int64_t days = seconds / kDay;
  const int64_t hours = seconds % kDay / kHour;
  const int64_t minutes = seconds % kHour / kMinute;
  std::string text;
  if (days > 0) text += std::to_string(days) + GameString(kDaysText);
  if (hours > 0) text += std::to_string(hours) + GameString(kHoursText);
  if (minutes > 0) text += std::to_string(minutes) + GameString(kMinutesText);
  return text;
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
  constexpr int kBadgeTag = 122;  // the badge with n stars has the tag kBadgeTag + n
  constexpr int kBadgeZ = 22;
  if (stars <= 0 || !icon) return;
  stars = std::min(stars, kMostStars);

  // The icon may have badges from earlier calls. Hides all of them, and removes the one whose tag the new badge gets.
  for (int i = 1; i <= kMostStars; ++i) {
    if (engine::Node* badge = icon->childByTag(kBadgeTag + i)) badge->setVisible(false);
  }
  // Without this, repeated calls with the same number would pile up badges under one tag. As it
  // happens before the picture is loaded, a missing picture leaves the icon without a visible
  // badge.
  icon->removeChildByTag(kBadgeTag + stars);

  const auto badge = engine::Sprite::create(formatText("texture/picture/pic_tubiao_star%d.png", stars));
  if (!badge) return;
  badge->setAnchor(0.2f, 0.5f);
  badge->setPosition(0, icon->size().height);
  icon->addChild(badge, kBadgeZ, kBadgeTag + stars);
}

}  // namespace Halvorn::Game
