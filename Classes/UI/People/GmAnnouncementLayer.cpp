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
  constexpr float kMinStart = 980;
  constexpr float kPointsPerSecond = 30;
  m_text->setText(text);

  // The label is placed by its right end, which moves from `start` to the left edge of the screen. Because of
  // kMinStart, a short text needs some seconds until it reaches the screen.
  const float start = std::max(kMinStart, kScreenWidth + m_text->size().width);
  m_text->setX(start);
  m_text->run(moveBy(start / kPointsPerSecond, {-start, 0}));

  // The background appears together with the beginning of the text.
  const float distanceToScreen = start - m_text->size().width - kScreenWidth;
  m_p9SpriteBG->run(sequence(delay(distanceToScreen / kPointsPerSecond), show()));

  scheduleOnce("over", start / kPointsPerSecond, [this](float) { removeFromParent(); });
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
