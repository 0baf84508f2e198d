#include "Classes/Base/TipsLayer.h"

#include <algorithm>
#include <deque>
#include <limits>
#include <ranges>
#include <utility>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"

namespace Halvorn {
namespace {

constexpr int kAboveEverything = std::numeric_limits<int>::max() - 1;
constexpr const char* kFont = "Helvetica-Bold";
constexpr engine::Color kBlack{0, 0, 0};

// Tips and lines appear enlarged and shrink to their usual size.
constexpr float kFirstScale = 3;
constexpr float kShrinkingSeconds = 0.3f;

std::vector<s_TipSet> s_vecTipContent;    // requested, but not shown yet
std::vector<CTipsLayer*> s_vecTipsLayer;  // tips in the scene, oldest first
std::deque<std::string> recentTips;       // texts for wasTipShown, oldest first

// Returns the popup on top. Returns the shown page if there is no popup, and null if there is no page either.
const engine::Node* topmostScreen() {
  const auto& popups = Game::g_RootScene->popupNode()->children();
  if (!popups.empty()) return popups.back().get();
  const int pageId = Game::shownPageId();
  return pageId != 0 ? Game::g_RootScene->GetGameNode(pageId) : nullptr;
}

// Returns the height of the lowest tip. Tips must not cover what the player reads or taps next. So a layout can mark a
// better height with a node named "lowestTip".
float lowestTipHeight() {
  constexpr float kUsualHeight = 250;
  constexpr float kHeightAboveLoginInputs = 420;

  const engine::Node* screen = topmostScreen();
  const engine::Node* marker = screen ? screen->find("lowestTip") : nullptr;
  if (marker) return marker->y();
  const bool isLoggingIn = Game::g_RootScene->status() == Game::CRootScene::Login;
  return isLoggingIn ? kHeightAboveLoginInputs : kUsualHeight;
}

// Shows all tips that were requested since the last call.
void delayShowTips() {
  constexpr float kSecondsBetweenTips = 0.3f;
  constexpr float kHeightBetweenTips = 30;  // enough to keep tips from overlapping

  Sound::playEffect("sound/s_tips.mp3");
  const auto tips = std::exchange(s_vecTipContent, {});
  const bool isAlone = tips.size() == 1;
  float delay = 0;
  for (const s_TipSet& tip : tips) {
    const auto layer = s_InitTipsLayer();
    if (!layer) return;  // the layout file is missing
    layer->AddText(*Game::g_RootScene, tip, delay, isAlone);
    s_vecTipsLayer.push_back(layer.get());
    delay += kSecondsBetweenTips;
  }

  // The newest tip is the lowest one. Older tips that are still visible move up.
  float height = lowestTipHeight();
  for (CTipsLayer* layer : std::views::reverse(s_vecTipsLayer)) {
    layer->setY(height);
    height += kHeightBetweenTips;
  }
}

}  // namespace

// --- Floating tips ---

void ShowSystemTips(const std::string& text) {
  constexpr engine::Color kLightBlue{136, 253, 246};
  constexpr int kFontSize = 22;
  constexpr bool kHasBackground = true, kIsOutlined = false;
  ShowSystemTips(text, kLightBlue, kFontSize, kHasBackground, kIsOutlined);
}

void ShowSystemTips(const std::string& text, engine::Color color, int fontSize, bool hasBackground, bool isOutlined) {
  constexpr float kSecondsToCollectTips = 0.05f;
  constexpr float kSecondsToRememberTip = 5;
  if (text.empty()) return;

  s_vecTipContent.push_back({text, color, fontSize, hasBackground, isOutlined});
  recentTips.push_back(text);
  Game::CRootScene* scene = Game::g_RootScene;
  if (!scene) return;

  // Tips that are requested within this time appear together.
  scene->scheduleOnce("tips", kSecondsToCollectTips, [](float) { delayShowTips(); });

  using namespace engine::act;
  scene->run(sequence(delay(kSecondsToRememberTip), call([] { recentTips.pop_front(); })));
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

void CTipsLayer::AddText(engine::Node& parent, const s_TipSet& tip, float secondsToWait, bool isAlone) {
  showText(tip);
  animate(secondsToWait, isAlone);
  parent.addChild(engine::Ref(this), kAboveEverything);
}

void CTipsLayer::showText(const s_TipSet& tip) {
  constexpr float kWidestText = 460;
  m_text->setText(tip.text);
  m_text->setColor(tip.color);
  m_text->setFontSize(static_cast<float>(tip.fontSize));
  if (tip.isOutlined) {
    m_text->setFontName(kFont);
    m_text->setOutline(kBlack, 1);
  }
  shrinkToWidth(m_text, kWidestText);

  // The background is a band that fades out at both ends, so it has to be wider than the text.
  constexpr float kFadingEnds = 160;  // width of both ends together
  const float textWidth = m_text->size().width * m_text->scaleX();
  const engine::Size background = m_p9SpriteBG->size();
  m_p9SpriteBG->setSize({std::max(textWidth + kFadingEnds, background.width), background.height});
  m_p9SpriteBG->setVisible(tip.hasBackground);
}

void CTipsLayer::animate(float secondsToWait, bool isAlone) {
  using namespace engine::act;
  struct Motion {
    float rise;  // points
    float seconds;
    uint8_t lastOpacity;
  };
  constexpr Motion kAlone{.rise = 20, .seconds = 1.4f, .lastOpacity = 45};
  constexpr Motion kAmongOthers{.rise = 200, .seconds = 1.8f, .lastOpacity = 75};
  const Motion& motion = isAlone ? kAlone : kAmongOthers;

  // The tip appears after half of the wait. A moment after the end of the wait, it begins to rise and to fade.
  const float secondsUntilVisible = secondsToWait / 2;
  const float secondsUntilRise = secondsToWait + 0.1f;
  m_text->run(sequence(delay(secondsUntilRise), fadeTo(motion.seconds, motion.lastOpacity)));
  m_TipNode->run(sequence(delay(secondsUntilRise), moveBy(motion.seconds, {0, motion.rise})));
  setScale(kFirstScale);
  run(sequence(hide(), delay(secondsUntilVisible), show(), scaleTo(kShrinkingSeconds, 1)));
  delayRemove(secondsUntilRise + motion.seconds);
}

// --- Lists of lines ---

namespace {

constexpr float kLineDistance = 35;
constexpr float kMiddleX = 240;

}  // namespace

CTipsMulLayer* g_pTipsMulLayer = nullptr;

void g_InitTipsMulLayer() {
  if (g_pTipsMulLayer || !Game::g_RootScene) return;
  Game::g_RootScene->addChild(engine::readLayout("layout/TipsMulLayer.layout"), kAboveEverything);
}

void ShowTipLines(const std::vector<TipLine>& lines) {
  if (!g_pTipsMulLayer) return;
  g_pTipsMulLayer->InitializeData();
  for (const TipLine& line : lines) {
    g_pTipsMulLayer->AddText(line.text, line.color, line.fontSize);
  }
  g_pTipsMulLayer->startTip();
}

CTipsMulLayer::CTipsMulLayer() : globalPointer_(g_pTipsMulLayer, this) {}

void CTipsMulLayer::InitializeData() {
  constexpr float kFirstHeight = 200;
  unschedule(&CTipsMulLayer::cfTips);
  for (const auto& label : labels_) {
    label->setVisible(false);
  }
  ground->setVisible(false);
  lineCount_ = 0;
  framesSinceLastLine_ = 0;
  m_TipNode->setY(kFirstHeight);
}

// Adds a line to the list. Returns its label.
UIExt::CStrokeLabel& CTipsMulLayer::getStroke() {
  const bool areAllLabelsUsed = lineCount_ == labels_.size();
  if (areAllLabelsUsed) {
    constexpr float kFontSize = 20, kOutlineWidth = 1;
    const auto label = UIExt::CStrokeLabel::create("", kFont, kFontSize, {}, kBlack, kOutlineWidth);
    label->setX(kMiddleX);
    label->setVisible(false);
    m_TipNode->addChild(label);
    labels_.push_back(label);
  }

  UIExt::CStrokeLabel& label = *labels_[lineCount_];
  ++lineCount_;
  return label;
}

void CTipsMulLayer::AddText(const std::string& text, engine::Color color, int fontSize) {
  UIExt::CStrokeLabel& label = getStroke();
  label.setText(text);
  label.setColor(color);
  label.setFontSize(static_cast<float>(fontSize));
  label.setScale(kFirstScale);
}

void CTipsMulLayer::startTip() {
  if (lineCount_ == 0) return;

  // In a long list, the lines are closer together, so that the first line doesn't rise out of the window.
  constexpr float kHighestList = 450;
  const auto gaps = static_cast<float>(lineCount_ - 1);
  const bool isTooHigh = gaps * kLineDistance > kHighestList;
  const float distance = isTooHigh ? kHighestList / gaps : kLineDistance;
  for (size_t i = 0; i < lineCount_; ++i) {
    labels_[i]->setY(-distance * static_cast<float>(i));
  }
  schedule(&CTipsMulLayer::cfTips);
}

// Called in every frame. The list rises until its last line is visible, stays for a while, and disappears.
void CTipsMulLayer::cfTips(float) {
  constexpr float kRisePerFrame = 5;
  constexpr int kFramesToStay = 70;
  const bool isLastLineVisible = labels_[lineCount_ - 1]->isVisible();
  if (isLastLineVisible) {
    ++framesSinceLastLine_;
  } else {
    m_TipNode->setY(m_TipNode->y() + kRisePerFrame);
  }
  showRisenLines();
  updateBackground();

  const bool isOver = framesSinceLastLine_ > kFramesToStay;
  if (isOver) InitializeData();
}

// Shows the hidden lines that have risen into a certain range of heights.
void CTipsMulLayer::showRisenLines() {
  constexpr float kLowest = 200, kHighest = 300;
  for (size_t i = 0; i < lineCount_; ++i) {
    const auto& label = labels_[i];
    const float height = m_TipNode->y() + label->y();
    if (label->isVisible() || height < kLowest || height > kHighest) continue;
    label->setVisible(true);
    label->run(engine::act::scaleTo(kShrinkingSeconds, 1));
  }
}

// Fits the background to the visible lines.
void CTipsMulLayer::updateBackground() {
  constexpr float kMarginX = 90, kMarginY = 24;  // both sides together
  float widest = 0;
  float lowestY = 0;  // the first line is at 0, the others are below it
  for (size_t i = 0; i < lineCount_ && labels_[i]->isVisible(); ++i) {
    widest = std::max(widest, labels_[i]->size().width);
    lowestY = labels_[i]->y();
  }
  constexpr float kLineHeight = kLineDistance;
  const float linesHeight = kLineHeight - lowestY;
  ground->setVisible(widest > 0);
  ground->setSize({widest + kMarginX, linesHeight + kMarginY});
  ground->setPosition(kMiddleX, lowestY / 2);
}

}  // namespace Halvorn
