#include "Classes/UI/People/GmAnnouncementLayer.h"

#include <algorithm>
#include <limits>

#include "Classes/Base/RootScene.h"
#include "engine/Utf8.h"

namespace Halvorn {

void CGmAnnouncementLayer::AddText(const std::string& text) {
  // Of the text's right end.
  constexpr float kScreen = 480, kNearestStart = 980, kPointsPerSecond = 30;
  m_text->setText(text);
  const float start = std::max(kNearestStart, kScreen + m_text->size().width);
  m_text->setX(start);
  using namespace engine::act;
  m_text->run(moveBy(start / kPointsPerSecond, {-start, 0}));
  const float outside = start - m_text->size().width - kScreen;
  m_p9SpriteBG->run(sequence(delay(outside / kPointsPerSecond), show()));
  scheduleOnce("over", start / kPointsPerSecond, [this](float) { removeFromParent(); });
}

namespace {
constexpr const char* kLayout = "layout/GmAnnouncement.layout";
}

void g_InitGmAnnouncement() {
  if (!g_GmAnnouncement) g_GmAnnouncement = createFromLayout<CGmAnnouncementLayer>(kLayout);
}

void ShowGmAnnouncement(const std::string& text) {
  constexpr int kTag = 98, kAboveTips = std::numeric_limits<int>::max() - 1;
  constexpr size_t kLongest = 255;  // bytes
  Game::g_RootScene->removeChildByTag(kTag);
  if (text.empty()) return;
  const auto banner = createFromLayout<CGmAnnouncementLayer>(kLayout);
  banner->AddText(std::string(engine::utf8::truncated(text, kLongest)));
  Game::g_RootScene->addChild(banner, kAboveTips, kTag);
}

}  // namespace Halvorn
