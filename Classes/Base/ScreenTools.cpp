#include "Classes/Base/ScreenTools.h"

#include <algorithm>

#include "Classes/Base/Sound.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/NetWork/WaitState.h"
#include "engine/Director.h"
#include "engine/Sprite.h"
#include "sdk/Analytics.h"

namespace Halvorn {

void playClickSound() { Sound::playEffect(2); }
bool isWaitingForReply() { return Data::g_Loading != 0; }
void ignoreRepeatedTaps() {
  engine::director().touches().ignoreRepeatedTaps();
  Data::g_changesGround |= Data::isWaiting();
}

void setText(const engine::Ref<engine::Label>& label, const std::string& text) {
  if (label) label->setText(text);
}
void setShown(const engine::Ref<engine::Node>& node, bool shown) {
  if (node) node->setVisible(shown);
}

void setGreenOrRed(const engine::Ref<engine::Label>& label, bool enough) {
  if (label) label->setColor(enough ? onPaper::good : onPaper::lacking);
}
void showOwnedAndNeeded(const engine::Ref<engine::Label>& label, int64_t owned, int64_t needed) {
  setText(label, std::to_string(owned) + "/" + std::to_string(needed));
  setGreenOrRed(label, owned >= needed);
}

void fitWidth(const engine::Ref<engine::Label>& label, float width) {
  if (label && width > 0 && label->size().width > 0) label->setScale(std::min(1.0f, width / label->size().width));
}

std::string formatDuration(int64_t seconds) {
  constexpr uint32_t kDays = 417, kHours = 418, kMinutes = 419, kSeconds = 1129;
  const auto part = [](int64_t number, uint32_t unit) {
    return number > 0 ? std::to_string(number) + GameString(unit) : std::string();
  };
  seconds = std::max<int64_t>(seconds, 0);
  const std::string text =
      part(seconds / 86400, kDays) + part(seconds / 3600 % 24, kHours) + part(seconds / 60 % 60, kMinutes);
  return text.empty() ? std::to_string(seconds) + GameString(kSeconds) : text;
}

bool isInsideTouch(const engine::Touch& touch, const engine::Ref<engine::Node>& node) {
  return node && node->parent() && node->boundingBox().contains(node->parent()->toNodeSpace(touch.location));
}

}  // namespace Halvorn

namespace Halvorn::Game {

void textAddStroke(const engine::Ref<engine::Label>& label, engine::Color color, float width) {
  if (label) label->setOutline(color, std::max(width, 2.0f));
}

void setTheEquipStarNum(int stars, const engine::Ref<engine::Node>& icon) {
  constexpr int kMostStars = 3, kBadge = 122;  // tag of the badge for n stars: kBadge + n
  if (stars <= 0 || !icon) return;
  stars = std::min(stars, kMostStars);
  for (int i = 1; i <= kMostStars; ++i) {
    if (engine::Node* other = icon->childByTag(kBadge + i)) other->setVisible(false);
  }
  icon->removeChildByTag(kBadge + stars);

  const auto badge = engine::Sprite::create(formatText("texture/picture/pic_tubiao_star%d.png", stars));
  if (!badge) return;
  badge->setAnchor(0.2f, 0.5f);
  badge->setPosition(0, icon->size().height);
  icon->addChild(badge, 22, kBadge + stars);
}

}  // namespace Halvorn::Game
