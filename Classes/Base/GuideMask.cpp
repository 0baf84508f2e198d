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

// Values of SFreshmanGuide::targetKind.
enum TargetKind { Circle = 0, Box = 1 };

// Pictures of the target, by TargetKind. They are invisible, and only give the target its size.
constexpr const char* kTargetPictures[] = {"texture/picture/guide_circle.png", "texture/picture/pic_touming_001.png"};

// The step table contains indexes into the following arrays.
constexpr float s_TutorPosition[] = {112, 215, 12, 800};  // SFreshmanGuide::tutorHeight, in points
constexpr float s_Rotation[] = {0, 90, 180, 270};         // SFreshmanGuide::fingerRotation, in degrees
constexpr float s_ScaleR[] = {0.8f, 1};                   // SFreshmanGuide::targetScale

// Returns the value with the index. An index outside the list gives the first or the last value.
template <size_t Count>
float valueAt(const float (&values)[Count], int index) {
  return values[std::clamp(index, 0, static_cast<int>(Count) - 1)];
}

engine::Point pointOf(int x, int y) { return {static_cast<float>(x), static_cast<float>(y)}; }

// Returns whether the current step accompanies a boss battle. Such a step shows its text for the whole battle, takes
// all taps, and ends by itself after the battle.
bool isBossBattleStep() { return g_guide.GuideId == GuideStep::FirstBoss || g_guide.GuideId == GuideStep::SecondBoss; }

// Returns whether the current step is the last of its sequence and ends with any tap.
bool isLastStep() {
  return g_guide.GuideId == GuideStep::LastOfArena || g_guide.GuideId == GuideStep::LastOfFirstSequence ||
         g_guide.GuideId == GuideStep::LastOfPartnerSequence;
}

// Reports to the statistics that the player has completed a phase of the current step.
void reportPhase(GuidePhase phase) {
  const int phaseNumber = phase == GuidePhase::Speaking ? 1 : 2;
  report("引导进行", {{"guideId", formatText("%d:%d", g_guide.GuideId, phaseNumber)}});
}

// Reports to the statistics that the player has ended the current sequence early.
void reportSkip() { report("引导关闭", {{"guideId", formatText("%d", g_guide.GuideId)}}); }

bool isPopupNode(const engine::Ref<engine::Node>& node) {
  const auto* screen = dynamic_cast<const CGameLayer*>(node.get());
  return screen && screen->isPopup();
}

// Returns whether a popup is open below the mask. The question whether to skip the guide lies above the mask, so it
// doesn't count.
bool isPopupOpenBelow(const CGrayBackground& mask) {
  const auto isPopupBelow = [&mask](const engine::Ref<engine::Node>& node) {
    return node->z() < mask.z() && isPopupNode(node);
  };
  return std::ranges::any_of(Game::g_RootScene->popupNode()->children(), isPopupNode) ||
         std::ranges::any_of(Game::g_RootScene->children(), isPopupBelow);
}

}  // namespace

CGrayBackground* g_pGrayBackground = nullptr;

void g_AddGrayLayer() {
  if (g_bAddGrayLayerLater) return g_RemoveGrayLayer();

  // Only logs an unusually low step. The mask opens all the same.
  HALVORN_CHECK(g_guide.GuideId > 1100, "error g_GuideId");

  const SFreshmanGuide* step = tables().freshmanGuideData.getFreshmanGuideInfo(g_guide.GuideId);
  if (!step) return g_RemoveGrayLayer();

  const bool hasNoSpeech = step->beginsPointing == 1;
  if (hasNoSpeech) setGuidePhase(GuidePhase::Pointing);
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
  onRelease(mBtnClose, &CGrayBackground::askToSkip);
  schedule(&CGrayBackground::cfArrowFlash, {.interval = 0.5f});
  scheduleUpdate();

  target_->setVisible(false);
  addChild(target_);

  finger_->setPicture(kFingers[fingerPicture_]);
  addChild(finger_, kAboveCover);
}

void CGrayBackground::onNodeLoaded() {
  // The layout has put the visible shade into mGray. The picture of mGray itself would be too dark.
  constexpr uint8_t kNearlyInvisible = 2;
  mGray->setPicture(kCover);
  mGray->setOpacity(kNearlyInvisible);
}

// Returns whether the player can do the current step now. If not, the mask is invisible: see the comment of the class.
bool CGrayBackground::canStepBeDone() const {
  // The first taps may have missed the button in the target. But after three taps without an effect, the button
  // probably can't react, for example because the player has no boss attempt left.
  constexpr int kTapsInVain = 3;
  const bool isTargetInactive = targetTaps_ >= kTapsInVain;
  const bool hasPageChanged = targetTaps_ > 0 && pageOfLastTap_ != Game::shownPageId();
  if (isTargetInactive || hasPageChanged) return false;

  // A target in a popup doesn't exist without the popup. A target on a page is covered by any popup.
  const bool isPopupOpen = isPopupOpenBelow(*this);
  return isGuideActionInPopup() ? isPopupOpen : !isPopupOpen;
}

// --- What a step shows ---

void CGrayBackground::ModifyInfo(const SFreshmanGuide& step) {
  // Ends what the previous step has begun.
  unschedule(&CGrayBackground::cfDelayShow);
  isSpeechDelayed_ = false;
  targetTaps_ = 0;

  placeHole(step);
  const bool isSpeaking = guidePhase() == GuidePhase::Speaking;
  setSpeechVisible(isSpeaking);
  if (isSpeaking) showSpeech(step);
  placeTarget(step);
  placeFinger(step);
  placeSkipButton();
}

// Moves the hole of the shade to the target. While the tutor speaks, the hole is outside the window.
void CGrayBackground::placeHole(const SFreshmanGuide& step) {
  constexpr engine::Point kOutsideWindow{-60, -100};
  const bool isPointing = guidePhase() == GuidePhase::Pointing;
  mGray->setPosition(isPointing ? pointOf(step.targetX, step.targetY) : kOutsideWindow);
}

void CGrayBackground::showSpeech(const SFreshmanGuide& step) {
  constexpr uint32_t kTapToContinue = 824;  // text id
  constexpr float kFontSize = 20;

  // The heights of the nodes are relative to the height of the speech.
  constexpr float kTutor = 214, kBackground = -10, kText = 46;
  constexpr engine::Point kContinue{350, 22};
  const float height = valueAt(s_TutorPosition, step.tutorHeight);
  mTutor->setY(height + kTutor);
  m9Sprite->setY(height + kBackground);

  mDescription->setY(height + kText);
  mDescription->setFontSize(kFontSize);
  mDescription->setText(step.text);

  m_pContinue->setPosition(kContinue.x, height + kContinue.y);
  setText(m_pContinue, kTapToContinue);

  if (isBossBattleStep()) showBossBattleText(step);
  if (g_guide.GuideId == GuideStep::Armed) delaySpeech();
}

// Changes the speech into the text of a boss battle, which has a second paragraph and no tutor. The player can't tap
// this text away, so the first phase of the step ends at once.
void CGrayBackground::showBossBattleText(const SFreshmanGuide& step) {
  setGuidePhase(GuidePhase::Pointing);
  mTutor->setVisible(false);

  // The label that usually asks for a tap shows the second paragraph.
  constexpr engine::Point kSecondText{39, 43};  // relative to the speech
  m_pContinue->setPosition(kSecondText.x, valueAt(s_TutorPosition, step.tutorHeight) + kSecondText.y);
  m_pContinue->setText(step.secondText);
}

// Lets the tutor pause before he speaks.
void CGrayBackground::delaySpeech() {
  constexpr float kSeconds = 3;
  setSpeechVisible(false);
  isSpeechDelayed_ = true;
  scheduleOnce(&CGrayBackground::cfDelayShow, kSeconds);
}

// Called when the tutor's pause is over.
void CGrayBackground::cfDelayShow(float) {
  isSpeechDelayed_ = false;
  setSpeechVisible(true);
}

void CGrayBackground::setSpeechVisible(bool visible) {
  mTutor->setVisible(visible);
  m9Sprite->setVisible(visible);
  mDescription->setVisible(visible);
  m_pContinue->setVisible(visible);
}

// Gives the target its size and position from the step table. If the step has a circle without a position or an unknown
// kind of target, the target stays as it is.
void CGrayBackground::placeTarget(const SFreshmanGuide& step) {
  const engine::Point position = pointOf(step.targetX, step.targetY);
  const bool hasPosition = position != engine::Point{};
  if (step.targetKind == Circle && hasPosition) {
    target_->setScale(valueAt(s_ScaleR, step.targetScale));
  } else if (step.targetKind == Box) {
    constexpr float kTenths = 10;
    const float scaleX = static_cast<float>(step.targetWidth) / kTenths;
    const float scaleY = static_cast<float>(step.targetHeight) / kTenths;
    target_->setScale(scaleX, scaleY);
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

// Puts the skip button on the right, or on the left if it would cover the target. The right is better, because the
// button covers the player's name on the left.
void CGrayBackground::placeSkipButton() {
  constexpr float kLeft = 46;
  constexpr float kRight = 434;
  mBtnClose->setX(kRight);
  const engine::Size overlap = mBtnClose->boundingBox().intersection(target_->boundingBox()).size;
  const bool coversTarget = overlap.width > 0 && overlap.height > 0;
  if (coversTarget) mBtnClose->setX(kLeft);
  m_lbBtnName->setX(mBtnClose->x());
}

// Called every half second. Shows the other one of the finger's two pictures, and checks whether a boss battle has
// ended.
void CGrayBackground::cfArrowFlash(float) {
  fingerPicture_ = 1 - fingerPicture_;
  finger_->setPicture(kFingers[fingerPicture_]);
  continueAfterBossBattle();
}

// Starts the next step if the current one accompanies a boss battle that has ended.
void CGrayBackground::continueAfterBossBattle() {
  const bool hasBossBattleEnded = isBossBattleStep() && !isGuideBossUndecided();
  if (!hasBossBattleEnded) return;
  setGuidePhase(GuidePhase::Speaking);
  startGuideStep(g_guide.GuideId + 1);
}

// --- Taps ---

// Returns true for taps that the mask takes. Only a tap on the target passes to the screen below.
bool CGrayBackground::onTouchBegan(engine::Touch& touch) {
  CGameLayer::onTouchBegan(touch);
  const bool isOnSkipButton = isInsideTouch(touch, mBtnClose);
  const bool continuesWithoutTap = isSpeechDelayed_ || isBossBattleStep();
  if (isOnSkipButton || continuesWithoutTap) return true;
  if (isLastStep()) {
    endGuideSequence();
    return true;
  }

  // After a tap on the target, the speech is over, although countTapOnTarget has set the phase back to Speaking.
  const bool isTutorSpeaking = guidePhase() == GuidePhase::Speaking && targetTaps_ == 0;
  if (isTutorSpeaking) {
    endSpeech();
    return true;
  }

  const bool isOnTarget = isInsideTouch(touch, target_);
  if (isOnTarget) countTapOnTarget();
  return !isOnTarget;
}

// Begins the second phase of the step, in which the finger points at the target.
void CGrayBackground::endSpeech() {
  setGuidePhase(GuidePhase::Pointing);
  g_AddGrayLayer();
  reportPhase(GuidePhase::Speaking);
}

// Called for each tap on the target. The tap usually completes the step, so the phase is set to Speaking for the next
// one.
void CGrayBackground::countTapOnTarget() {
  setGuidePhase(GuidePhase::Speaking);
  if (targetTaps_ == 0) reportPhase(GuidePhase::Pointing);
  ++targetTaps_;
  pageOfLastTap_ = Game::shownPageId();
}

void CGrayBackground::onTouchEnded(engine::Touch& touch) {
  constexpr uint16_t kStepOfAnyTap = 1100;  // any tap completes it
  CGameLayer::onTouchEnded(touch);
  const bool isStepDone = g_guide.GuideId == kStepOfAnyTap && !isInsideTouch(touch, mBtnClose);
  if (isStepDone) startGuideStep(kStepOfAnyTap + 1);
}

// --- The skip button ---

void CGrayBackground::askToSkip() {
  constexpr uint32_t kQuestion = 825;
  showConfirmationBox({.text = GameString(kQuestion), .yes = confirmClose});
}

void CGrayBackground::confirmClose() {
  if (!isInGuideSequence()) return;
  const bool isInStepTable = g_guide.GuideId >= GuideStep::First;
  if (isInStepTable) reportSkip();
  endGuideSequence();

  // Lets the player scroll the story map again. It is locked while the guide points at one of its chapters.
  Game::g_RootScene->updateScreens();
}

}  // namespace Halvorn
