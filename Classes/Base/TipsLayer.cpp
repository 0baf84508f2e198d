#include "Classes/Base/TipsLayer.h"

#include <algorithm>
#include <deque>
#include <limits>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/GameLogic/Hero.h"
#include "Classes/GameLogic/Rows.h"

namespace Halvorn {
namespace {

constexpr int kTopmost = std::numeric_limits<int>::max() - 1;
constexpr const char* kFont = "Helvetica-Bold";
constexpr engine::Color kBlack{0, 0, 0};
constexpr float kPopUpFrom = 3, kPopUpSeconds = 0.3f;
constexpr float kLineDistance = 35;  // in a list

std::vector<s_TipSet> s_vecTipContent;    // to be shown
std::vector<CTipsLayer*> s_vecTipsLayer;  // on stage, the oldest first
std::deque<std::string> recentTips;       // of the last seconds

// Where the lowest tip begins, so that none lies on what the player has to read, or goes on tapping. The layout of a
// screen can have a place for it.
float lowestPlace() {
  constexpr float kUsual = 250, kAboveInputs = 420;
  const auto& popups = Game::g_RootScene->popupNode()->children();
  const int page = Game::shownInterface();
  const engine::Node* screen = !popups.empty() ? popups.back().get()
                               : page          ? Game::g_RootScene->GetGameNode(page)
                                               : nullptr;
  if (const engine::Node* place = screen ? screen->find("lowestTip") : nullptr) return place->y();
  return Game::g_RootScene->status() == Game::CRootScene::Login ? kAboveInputs : kUsual;
}

// Shows all that were asked for since the last time.
void delayShowTips() {
  constexpr float kBetween = 0.3f, kDistance = 30;  // none covers another one
  Sound::playEffect("sound/s_tips.mp3");
  const auto tips = std::exchange(s_vecTipContent, {});
  float delay = 0;
  for (const s_TipSet& tip : tips) {
    const auto layer = s_InitTipsLayer();
    if (!layer) return;
    layer->AddText(*Game::g_RootScene, tip, delay, tips.size() == 1);
    s_vecTipsLayer.push_back(layer.get());
    delay += kBetween;
  }
  float y = lowestPlace();
  for (auto layer = s_vecTipsLayer.rbegin(); layer != s_vecTipsLayer.rend(); ++layer, y += kDistance) {
    (*layer)->setY(y);
  }
}

}  // namespace

// --- Floating tips ---

void ShowSystemTips(const std::string& text) { ShowSystemTips(text, {136, 253, 246}, 22, true, false); }

void ShowSystemTips(const std::string& text, engine::Color color, int fontSize, bool background, bool outlined) {
  constexpr float kGathering = 0.05f, kRecent = 5;
  if (text.empty()) return;
  s_vecTipContent.push_back({text, color, fontSize, background, outlined});
  recentTips.push_back(text);
  if (!Game::g_RootScene) return;
  Game::g_RootScene->scheduleOnce("tips", kGathering, [](float) { delayShowTips(); });
  using namespace engine::act;
  Game::g_RootScene->run(sequence(engine::act::delay(kRecent), call([] { recentTips.pop_front(); })));
}

bool wasTipShown(const std::string& text) {
  return std::ranges::any_of(recentTips, [&](const std::string& tip) { return tip.find(text) != tip.npos; });
}

engine::Ref<CTipsLayer> s_InitTipsLayer() {
  return engine::cast<CTipsLayer>(engine::readLayout("layout/TipsLayer.layout"));
}

void CTipsLayer::onExit() {
  CGameLayer::onExit();
  std::erase(s_vecTipsLayer, this);
}

void CTipsLayer::AddText(engine::Node& parent, const s_TipSet& tip, float delay, bool alone) {
  using namespace engine::act;
  // One tip stays about where it is. Several rise one after another, out of each other's way.
  const float rise = alone ? 20 : 200, seconds = alone ? 1.4f : 1.8f;
  const uint8_t lastOpacity = alone ? 45 : 75;
  const float start = delay + 0.1f;
  constexpr float kWidest = 460, kFading = 160;  // the band fades at its ends

  m_text->setText(tip.text);
  m_text->setColor(tip.color);
  m_text->setFontSize(static_cast<float>(tip.fontSize));
  if (tip.outlined) {
    m_text->setFontName(kFont);
    m_text->setOutline(kBlack, 1);
  }
  m_text->run(sequence(engine::act::delay(start), fadeTo(seconds, lastOpacity)));
  fitWidth(m_text, kWidest);
  m_p9SpriteBG->setVisible(tip.background);
  const float width = m_text->size().width * m_text->scaleX() + kFading;
  m_p9SpriteBG->setPreferredSize({std::max(width, m_p9SpriteBG->size().width), m_p9SpriteBG->size().height});
  m_TipNode->run(sequence(engine::act::delay(start), moveBy(seconds, {0, rise})));

  setScale(kPopUpFrom);
  run(sequence(hide(), engine::act::delay(delay / 2), show(), scaleTo(kPopUpSeconds, 1)));
  delayRemove(start + seconds);
  parent.addChild(engine::Ref(this), kTopmost);
}

// --- Lists ---

CTipsMulLayer* g_pTipsMulLayer = nullptr;

void g_InitTipsMulLayer() {
  if (g_pTipsMulLayer || !Game::g_RootScene) return;
  Game::g_RootScene->addChild(engine::readLayout("layout/TipsMulLayer.layout"), kTopmost);
}

CTipsMulLayer::CTipsMulLayer() : globalPointer_(g_pTipsMulLayer, this) {}

void CTipsMulLayer::InitializeData() {
  constexpr float kStart = 200;
  unschedule(&CTipsMulLayer::cfTips);
  for (const auto& line : lines_) {
    line->setVisible(false);
  }
  ground->setVisible(false);
  used_ = 0;
  held_ = 0;
  m_TipNode->setY(kStart);
}

UIExt::CStrokeLabel& CTipsMulLayer::getStroke() {
  if (used_ == lines_.size()) {
    const auto line = UIExt::CStrokeLabel::create("", kFont, 20, {}, kBlack, 1);
    line->setX(240);
    line->setVisible(false);
    m_TipNode->addChild(line);
    lines_.push_back(line);
  }
  return *lines_[used_++];
}

void CTipsMulLayer::AddText(const std::string& text, engine::Color color, int fontSize) {
  UIExt::CStrokeLabel& line = getStroke();
  line.setText(text);
  line.setColor(color);
  line.setFontSize(static_cast<float>(fontSize));
  line.setScale(kPopUpFrom);
}

void CTipsMulLayer::startTip() {
  constexpr float kHighestList = 450;  // a long one moves together, so that its first line stays on the screen
  if (used_ == 0) return;
  const auto steps = static_cast<float>(used_ - 1);
  const float distance = steps * kLineDistance > kHighestList ? kHighestList / steps : kLineDistance;
  for (size_t i = 0; i < used_; ++i) {
    lines_[i]->setY(-distance * static_cast<float>(i));
  }
  schedule(&CTipsMulLayer::cfTips);
}

void CTipsMulLayer::cfTips(float) {
  constexpr float kRise = 5, kLowest = 200, kHighest = 300;  // where lines come up
  constexpr int kHold = 70;
  if (lines_[used_ - 1]->isVisible()) {
    ++held_;
  } else {
    m_TipNode->setY(m_TipNode->y() + kRise);
  }
  for (size_t i = 0; i < used_; ++i) {
    const float height = m_TipNode->y() + lines_[i]->y();
    if (lines_[i]->isVisible() || height < kLowest || height > kHighest) continue;
    lines_[i]->setVisible(true);
    lines_[i]->run(engine::act::scaleTo(kPopUpSeconds, 1));
  }
  showGround();
  if (held_ > kHold) InitializeData();
}

void CTipsMulLayer::showGround() {
  constexpr float kBeside = 90, kAround = 24;
  float width = 0, lowest = 0;
  for (size_t i = 0; i < used_ && lines_[i]->isVisible(); ++i) {
    width = std::max(width, lines_[i]->size().width);
    lowest = lines_[i]->y();
  }
  ground->setVisible(width > 0);
  ground->setPreferredSize({width + kBeside, kLineDistance - lowest + kAround});
  ground->setPosition(240, lowest / 2);
}

void ShowTipLines(const std::vector<TipLine>& lines) {
  if (!g_pTipsMulLayer) return;
  g_pTipsMulLayer->InitializeData();
  for (const TipLine& line : lines) {
    g_pTipsMulLayer->AddText(line.text, line.color, line.fontSize);
  }
  g_pTipsMulLayer->startTip();
}

namespace {
// The properties that have names, with the text that names the first of each row.
struct PropertyNames {
  size_t first, last;
  uint32_t text;
  bool isShare;
  bool isTold = true;  // when it changes
};
constexpr PropertyNames kPropertyNames[] = {
    {0, 3, 636, false},         {7, 17, 640, false},       {18, 18, 722, false},        {20, 20, 724, false},
    {19, 19, 723, true},        {21, 29, 725, true},       {35, 44, 1153, true},        {46, 47, 1560, true},
    {4, 4, 648, false, false},  {5, 6, 642, false, false}, {30, 32, 644, false, false}, {33, 33, 648, false, false},
    {34, 34, 647, false, false}};

}  // namespace

uint32_t propertyText(size_t property) {
  const auto* names = std::ranges::find_if(
      kPropertyNames, [=](const PropertyNames& range) { return property >= range.first && property <= range.last; });
  return names == std::end(kPropertyNames) ? 0 : static_cast<uint32_t>(names->text + property - names->first);
}

void ShowUpdateProp(const Data::CHero& hero, std::span<const float> before, const std::vector<TipLine>& besides) {
  std::vector<TipLine> lines;
  for (const PropertyNames& names : kPropertyNames) {
    for (size_t i = names.first; names.isTold && i <= names.last; ++i) {
      const float old = before[i], now = hero.properties[i];
      // Of a share whole hundredths count; 0.15 to 0.1 are five, although not quite in binary.
      const float hundredths = (now - old) * 100;
      const int64_t change = names.isShare ? Data::toInt(hundredths + std::copysign(0.001f, hundredths))
                                           : int64_t{Data::toInt(now)} - Data::toInt(old);
      if (change == 0) continue;
      const char* name = GameString(propertyText(i));
      lines.push_back({formatText(names.isShare ? "%s: %+d%%" : "%s: %+d", name, change),
                       change > 0 ? TipLine::Gain : TipLine::Loss});
    }
  }
  lines.insert(lines.end(), besides.begin(), besides.end());
  ShowTipLines(lines);
}

}  // namespace Halvorn
