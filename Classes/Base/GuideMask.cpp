#include "Classes/Base/GuideMask.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/GuideSteps.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/Data/GameDataManager.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

constexpr const char* kCover = "texture/picture/guide_cover.png";
constexpr const char* kFingers[] = {"texture/picture/guide_finger0.png", "texture/picture/guide_finger1.png"};

// Pictures that give the target its size, by SFreshmanGuide::targetKind.
enum TargetKind { Circle = 0, Box = 1 };
constexpr const char* kTargetPictures[] = {"texture/picture/guide_circle.png", "texture/picture/pic_touming_001.png"};

// Values for the indexes in the step table: tutorHeight, fingerRotation (in degrees) and targetScale.
constexpr float s_TutorPosition[] = {112, 215, 12, 800};
constexpr float s_Rotation[] = {0, 90, 180, 270};
constexpr float s_ScaleR[] = {0.8f, 1};

// Returns the value of an index from the step table. A wrong index gives the nearest value.
template <size_t Count>
float valueAt(const float (&values)[Count], int index) {
  return values[std::clamp(index, 0, static_cast<int>(Count) - 1)];
}

engine::Point pointOf(int x, int y) { return {static_cast<float>(x), static_cast<float>(y)}; }

// Returns whether the current step lasts as long as a boss battle. Such a step shows its text without waiting for a
// tap, and the guide goes on by itself after the battle.
bool isBossBattleStep() { return g_guide.GuideId == GuideStep::FirstBoss || g_guide.GuideId == GuideStep::SecondBoss; }

// Returns whether any tap ends the current step, and its sequence with it.
bool endsWithAnyTap() {
  return g_guide.GuideId == GuideStep::LastOfArena || g_guide.GuideId == GuideStep::LastOfFirstSequence ||
         g_guide.GuideId == GuideStep::LastOfPartnerSequence;
}

// Reports to the statistics that the player has completed a phase of the current step.
void reportPhase(GuidePhase phase) {
  const int number = phase == GuidePhase::Speaking ? 1 : 2;
  report("引导进行", {{"guideId", formatText("%d:%d", g_guide.GuideId, number)}});
}

bool isPopupNode(const engine::Ref<engine::Node>& node) {
  const auto* screen = dynamic_cast<const CGameLayer*>(node.get());
  return screen && screen->isPopup();
}

}  // namespace

CGrayBackground* g_pGrayBackground = nullptr;

void g_AddGrayLayer() {
  constexpr int kShowsFingerAtOnce = 1;
  if (g_bAddGrayLayerLater) return g_RemoveGrayLayer();

  HALVORN_CHECK(g_guide.GuideId > 1100, "error g_GuideId");
  const SFreshmanGuide* step = tables().freshmanGuideData.getFreshmanGuideInfo(g_guide.GuideId);
  if (!step) return g_RemoveGrayLayer();

  if (step->points == kShowsFingerAtOnce) setGuidePhase(GuidePhase::Pointing);
  if (g_pGrayBackground) {
    g_pGrayBackground->ModifyInfo(*step);
  } else {
    openPopup<CGrayBackground>(*step);
  }
}

void g_RemoveGrayLayer() {
  auto* mask = std::exchange(g_pGrayBackground, nullptr);
  if (mask) mask->removeFromParent();
}

bool isGuideShown() { return g_pGrayBackground && g_pGrayBackground->isVisible(); }

CGrayBackground::CGrayBackground()
    : globalPointer_(g_pGrayBackground, this), target_(engine::Sprite::create()), finger_(engine::Sprite::create()) {
  constexpr int kAboveCover = 1;
  onTap(mBtnClose, &CGrayBackground::askToSkip);
  schedule(&CGrayBackground::cfArrowFlash, {.interval = 0.5f});
  scheduleUpdate();

  target_->setVisible(false);
  addChild(target_);

  finger_->setPicture(kFingers[0]);
  finger_->setTag(0);
  addChild(finger_, kAboveCover);
}

bool CGrayBackground::canStepBeDone() const {
  // The target doesn't react, for example if the player has no attempt left.
  constexpr int kTapsWithoutReaction = 3;
  const bool isTargetInactive = passedTaps_ >= kTapsWithoutReaction;
  const bool hasTapLedElsewhere = passedTaps_ > 0 && pageOfLastTap_ != Game::shownInterface();
  if (isTargetInactive || hasTapLedElsewhere) return false;

  const auto isPopupBelow = [this](const engine::Ref<engine::Node>& node) {
    return node->z() < z() && isPopupNode(node);
  };
  const bool isPopupOpen = std::ranges::any_of(Game::g_RootScene->popupNode()->children(), isPopupNode) ||
                           std::ranges::any_of(Game::g_RootScene->children(), isPopupBelow);
  return isGuideActionInPopup() ? isPopupOpen : !isPopupOpen;
}

// --- What a step shows ---

void CGrayBackground::ModifyInfo(const SFreshmanGuide& step) {
  // The cover itself is nearly invisible. The layout adds the shade and the ring that the player sees.
  constexpr uint8_t kCoverOpacity = 2;
  constexpr engine::Point kHoleOffScreen{-60, -100};
  unschedule(&CGrayBackground::cfDelayShow);
  isSpeechDelayed_ = false;
  passedTaps_ = 0;

  const bool isPointing = guidePhase() == GuidePhase::Pointing;
  mGray->setPicture(kCover);
  mGray->setOpacity(kCoverOpacity);
  mGray->setPosition(isPointing ? pointOf(step.targetX, step.targetY) : kHoleOffScreen);

  showSpeechNodes(!isPointing);
  if (!isPointing) showSpeech(step);
  placeTarget(step);
  placeFinger(step);
  placeSkipButton();
}

void CGrayBackground::showSpeech(const SFreshmanGuide& step) {
  constexpr uint32_t kContinueText = 824;
  constexpr float kSecondsOfDelay = 3;
  const float height = valueAt(s_TutorPosition, step.tutorHeight);
  mTutor->setY(height + 214);
  m9Sprite->setY(height - 10);
  mDescription->setY(height + 46);
  mDescription->setFontSize(20);
  mDescription->setText(step.text);
  m_pContinue->setPosition(350, height + 22);
  setText(m_pContinue, kContinueText);

  if (isBossBattleStep()) {
    setGuidePhase(GuidePhase::Pointing);
    mTutor->setVisible(false);
    m_pContinue->setPosition(39, height + 43);
    m_pContinue->setText(step.secondText);
  } else if (g_guide.GuideId == GuideStep::Armed) {
    showSpeechNodes(false);
    isSpeechDelayed_ = true;
    scheduleOnce(&CGrayBackground::cfDelayShow, kSecondsOfDelay);
  }
}

void CGrayBackground::showSpeechNodes(bool shown) {
  mTutor->setVisible(shown);
  m9Sprite->setVisible(shown);
  mDescription->setVisible(shown);
  m_pContinue->setVisible(shown);
}

// Shows the speech after its delay.
void CGrayBackground::cfDelayShow(float) {
  isSpeechDelayed_ = false;
  showSpeechNodes(true);
}

// Moves the target to its place in the step table. Without a place or a known kind, it stays where it was.
void CGrayBackground::placeTarget(const SFreshmanGuide& step) {
  const engine::Point position = pointOf(step.targetX, step.targetY);
  const bool hasPosition = position != engine::Point{};
  if (step.targetKind == Circle && hasPosition) {
    target_->setScale(valueAt(s_ScaleR, step.targetScale));
  } else if (step.targetKind == Box) {
    target_->setScale(static_cast<float>(step.targetWidth) / 10, static_cast<float>(step.targetHeight) / 10);
  } else {
    return;
  }
  target_->setPicture(kTargetPictures[step.targetKind]);
  target_->setPosition(position);
}

void CGrayBackground::placeFinger(const SFreshmanGuide& step) {
  const engine::Point position = pointOf(step.fingerX, step.fingerY);
  const bool hasPosition = position != engine::Point{};
  finger_->setVisible(guidePhase() == GuidePhase::Pointing && hasPosition);
  finger_->setPosition(position);
  finger_->setRotation(valueAt(s_Rotation, step.fingerRotation));
}

// Places the button on the right, where it doesn't cover the player's name. If it would cover the target there, it goes
// to the left.
void CGrayBackground::placeSkipButton() {
  constexpr float kLeft = 46;
  constexpr float kRight = 434;
  mBtnClose->setX(kRight);
  const engine::Size overlap = mBtnClose->boundingBox().intersection(target_->boundingBox()).size;
  const bool coversTarget = overlap.width > 0 && overlap.height > 0;
  if (coversTarget) mBtnClose->setX(kLeft);
  m_lbBtnName->setX(mBtnClose->x());
}

// Called every half second: alternates the finger's pictures, and goes on after a boss battle.
void CGrayBackground::cfArrowFlash(float) {
  finger_->setTag(1 - finger_->tag());
  finger_->setPicture(kFingers[finger_->tag()]);

  if (!isBossBattleStep() || isGuideBossUndecided()) return;
  setGuidePhase(GuidePhase::Speaking);
  startGuideStep(g_guide.GuideId + 1);
}

// --- Taps ---

// Takes all taps except those on the target, which pass to the screen below.
bool CGrayBackground::onTouchBegan(engine::Touch& touch) {
  CGameLayer::onTouchBegan(touch);
  if (isInsideTouch(touch, mBtnClose) || isSpeechDelayed_ || isBossBattleStep()) return true;
  if (endsWithAnyTap()) {
    endGuideSequence();
    return true;
  }

  // After a tap on the target, the phase is already that of the next step.
  const bool isSpeaking = guidePhase() == GuidePhase::Speaking && passedTaps_ == 0;
  if (isSpeaking) {
    setGuidePhase(GuidePhase::Pointing);
    g_AddGrayLayer();
    reportPhase(GuidePhase::Speaking);
    return true;
  }
  if (!isInsideTouch(touch, target_)) return true;

  setGuidePhase(GuidePhase::Speaking);
  if (passedTaps_ == 0) reportPhase(GuidePhase::Pointing);
  ++passedTaps_;
  pageOfLastTap_ = Game::shownInterface();
  return false;
}

void CGrayBackground::onTouchEnded(engine::Touch& touch) {
  constexpr uint16_t kEndsWithLiftedFinger = 1100;
  CGameLayer::onTouchEnded(touch);
  const bool isStepDone = g_guide.GuideId == kEndsWithLiftedFinger && !isInsideTouch(touch, mBtnClose);
  if (isStepDone) startGuideStep(kEndsWithLiftedFinger + 1);
}

// --- Skipping ---

void CGrayBackground::askToSkip() {
  constexpr uint32_t kQuestion = 825;
  constexpr uint32_t kTitle = 1591;
  QuickBuyTips({.text = GameString(kQuestion), .title = GameString(kTitle), .yes = confirmClose});
}

void CGrayBackground::confirmClose() {
  constexpr uint16_t kFirstReportedStep = 2001;
  if (!isInGuideSequence()) return;
  if (g_guide.GuideId >= kFirstReportedStep) report("引导关闭", {{"guideId", formatText("%d", g_guide.GuideId)}});
  endGuideSequence();

  // The story map can't be scrolled while the guide points at a chapter.
  Game::g_RootScene->updateScreens();
}

}  // namespace Halvorn
