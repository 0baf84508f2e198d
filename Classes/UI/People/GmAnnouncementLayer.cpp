#include "Classes/UI/People/GmAnnouncementLayer.h"

#include <algorithm>
#include <limits>

#include "Classes/Base/RootScene.h"
#include "engine/Utf8.h"

namespace Halvorn {
namespace {

constexpr const char* kLayout = "layout/GmAnnouncement.layout";

}  // namespace

void CGmAnnouncementLayer::AddText(const std::string& text) {
  using namespace engine::act;
  constexpr float kScreenWidth = 480;
  constexpr float kMinStart = 980;  // delays short texts
  constexpr float kPointsPerSecond = 30;
  m_text->setText(text);

  // The x coordinate of the label is that of its right end. It falls from `start` to 0, the left edge of the screen.
  const float start = std::max(kMinStart, kScreenWidth + m_text->size().width);
  const float secondsUntilGone = start / kPointsPerSecond;
  m_text->setX(start);
  m_text->run(moveBy(secondsUntilGone, {-start, 0}));

  // The background appears together with the beginning of the text.
  const float distanceToScreen = start - m_text->size().width - kScreenWidth;
  m_p9SpriteBG->run(sequence(delay(distanceToScreen / kPointsPerSecond), show()));

  scheduleOnce("over", secondsUntilGone, [this](float) { removeFromParent(); });
}

void ShowGmAnnouncement(const std::string& text) {
  constexpr int kTag = 98;
  constexpr int kAboveScreens = std::numeric_limits<int>::max() - 1;
  constexpr size_t kMaxBytes = 255;
  Game::g_RootScene->removeChildByTag(kTag);
  if (text.empty()) return;

  const auto layer = createFromLayout<CGmAnnouncementLayer>(kLayout);
  layer->AddText(std::string(engine::utf8::truncated(text, kMaxBytes)));
  Game::g_RootScene->addChild(layer, kAboveScreens, kTag);
}

void g_InitGmAnnouncement() {
  if (!g_GmAnnouncement) g_GmAnnouncement = createFromLayout<CGmAnnouncementLayer>(kLayout);
}

}  // namespace Halvorn
