#include "Classes/Base/GuideMask.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Core/Assert.h"
#include "Classes/Data/GameDataManager.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

constexpr int kAboveCover = 1;

constexpr const char* kCover = "texture/picture/guide_cover.png";
constexpr const char* kTargetPictures[] = {"texture/picture/guide_circle.png", "texture/picture/pic_touming_001.png"};
constexpr const char* kFingers[] = {"texture/picture/guide_finger0.png", "texture/picture/guide_finger1.png"};

// What the numbers in the table of steps stand for.
constexpr float s_TutorPosition[] = {112, 215, 12, 800};
constexpr float s_Rotation[] = {0, 90, 180, 270};
constexpr float s_ScaleR[] = {0.8f, 1};

template <size_t Count>
float pick(const float (&values)[Count], int index) {
  return values[std::clamp(index, 0, static_cast<int>(Count) - 1)];
}

engine::Point point(int x, int y) { return {static_cast<float>(x), static_cast<float>(y)}; }

constexpr uint16_t kLastWords = 2020;                          // of the first sequence
constexpr uint16_t kAfterFirst = 2100, kAfterPartners = 2200;  // the steps in which the sequences end

struct Sequence {
  uint16_t first, last, next;
  bool has(int step) const { return first <= step && step <= last; }
};
constexpr Sequence kSequences[] = {
    {0, 1199, 1128},    {1200, 1299, 1203},        {1300, 1399, 1307},          {1400, 1499, 1405},
    {1500, 1599, 1502}, {2001, 2020, kAfterFirst}, {2101, 2104, kAfterPartners}};

const Sequence* sequenceOf(uint16_t step) {
  const auto found = std::ranges::find_if(kSequences, [step](const Sequence& sequence) { return sequence.has(step); });
  return found == std::end(kSequences) ? nullptr : found;
}

void endSequence(uint16_t next) {
  if (next == kAfterFirst) g_GuildFlag[FirstStepsDone] = 1;
  if (next == kAfterPartners) g_GuildFlag[PartnersKnown] = 1;
  g_guide.GuideId = next;
  g_guide.bStartNewMission = false;
  g_WriteGuideNum();
  g_RemoveGrayLayer();
  Screens::openDialog(Screens::Dialog::NewFunction);  // it has waited
}

// At these steps the tutor speaks and points at once, and the guide goes on by itself.
bool showsAndGoesOn() { return g_guide.GuideId == 2009 || g_guide.GuideId == 2018; }

void reportStep(const char* part) { report("引导进行", {{"guideId", formatText("%d:%s", g_guide.GuideId, part)}}); }

}  // namespace

CGrayBackground* g_pGrayBackground = nullptr;

void g_AddGrayLayer() {
  if (g_bAddGrayLayerLater) return g_RemoveGrayLayer();
  HALVORN_CHECK(g_guide.GuideId > 1100, "error g_GuideId");
  const SFreshmanGuide* step = tables().freshmanGuideData.getFreshmanGuideInfo(g_guide.GuideId);
  if (!step) return g_RemoveGrayLayer();
  if (step->points == 1) g_guide.bIsFirstStep = true;
  if (g_pGrayBackground) {
    g_pGrayBackground->ModifyInfo(*step);
  } else {
    openPopup<CGrayBackground>(*step);
  }
}

void g_RemoveGrayLayer() {
  if (auto* mask = std::exchange(g_pGrayBackground, nullptr)) mask->removeFromParent();
}

bool isGuideShown() { return g_pGrayBackground && g_pGrayBackground->isVisible(); }

void startGuideStep(uint16_t step) {
  // A sequence that has nothing more to say is over: the next one waits for that.
  const Sequence* sequence = sequenceOf(step);
  const auto follows = [&](const SFreshmanGuide& row) { return row.id >= step && sequence->has(row.id); };
  if (sequence && sequence->first > 2000 && std::ranges::none_of(tables().freshmanGuideData.rows(), follows)) {
    return endSequence(sequence->next);
  }
  g_guide.GuideId = step;
  g_WriteGuideNum();
  g_AddGrayLayer();
}

void bossFought(int chapter, bool won) {
  constexpr int kFirst = 1, kSecond = 2;
  constexpr uint16_t kToFirst = 2005;  // once more
  uint16_t& isOwed = g_GuildFlag[SecondBossOwed];
  const bool watched = Game::shownInterface() == Page::Battle;
  const bool isMissing = chapter == kSecond ? isOwed != 0 : chapter == kFirst && g_guide.GuideId == kToFirst;
  const bool comesLate = won && isMissing && watched;
  if (!std::exchange(g_guide.bStartNewMission, false) && !comesLate) return;
  g_guide.bIsFirstStep = false;
  if (chapter != kSecond) return startGuideStep(won ? 2010 : kToFirst);
  isOwed = !won;
  startGuideStep(won ? 2019 : kLastWords);
}

CGrayBackground::CGrayBackground()
    : globalPointer_(g_pGrayBackground, this), target_(engine::Sprite::create()), finger_(engine::Sprite::create()) {
  onTap(mBtnClose, &CGrayBackground::askToSkip);
  schedule(&CGrayBackground::cfArrowFlash, {.interval = 0.5f});
  scheduleUpdate();
  target_->setVisible(false);
  finger_->setPicture(kFingers[0]);
  finger_->setTag(0);
  addChild(target_);
  addChild(finger_, kAboveCover);
}

bool CGrayBackground::isElsewhere() const {
  constexpr int kInVain = 3;  // taps, when there is no attempt left, say
  if (passed_ >= kInVain || (passed_ > 0 && passedOn_ != Game::shownInterface())) return true;
  const auto isPopup = [](const engine::Ref<engine::Node>& node) {
    const auto* screen = dynamic_cast<const CGameLayer*>(node.get());
    return screen && screen->isPopup();
  };
  const auto isBelow = [&](const engine::Ref<engine::Node>& node) { return node->z() < z() && isPopup(node); };
  const bool isCovered = std::ranges::any_of(Game::g_RootScene->popupNode()->children(), isPopup) ||
                         std::ranges::any_of(Game::g_RootScene->children(), isBelow);
  return isCovered != isGuideInPopup();
}

// --- What a step shows ---

void CGrayBackground::ModifyInfo(const SFreshmanGuide& step) {
  unschedule(&CGrayBackground::cfDelayShow);
  delayed_ = false;
  passed_ = 0;
  constexpr engine::Point kOffScreen{-60, -100};  // there nobody sees the hole
  mGray->setPicture(kCover);
  mGray->setOpacity(2);  // what can be seen of it, the layout puts into it
  mGray->setPosition(g_guide.bIsFirstStep ? point(step.targetX, step.targetY) : kOffScreen);
  showTexts(!g_guide.bIsFirstStep);
  if (!g_guide.bIsFirstStep) speak(step);
  placeTarget(step);
  placeFinger(step);
  placeSkip();
}

void CGrayBackground::speak(const SFreshmanGuide& step) {
  constexpr uint32_t kContinue = 824;
  const float height = pick(s_TutorPosition, step.tutorHeight);
  mTutor->setY(height + 214);
  m9Sprite->setY(height - 10);
  mDescription->setY(height + 46);
  mDescription->setFontSize(20);
  mDescription->setText(step.text);
  m_pContinue->setPosition(350, height + 22);
  setText(m_pContinue, kContinue);
  if (showsAndGoesOn()) {
    g_guide.bIsFirstStep = true;
    mTutor->setVisible(false);
    m_pContinue->setPosition(39, height + 43);
    m_pContinue->setText(step.secondText);
  } else if (g_guide.GuideId == 2005) {
    showTexts(false);
    delayed_ = true;
    scheduleOnce(&CGrayBackground::cfDelayShow, 3);
  }
}

void CGrayBackground::showTexts(bool shown) {
  mTutor->setVisible(shown);
  m9Sprite->setVisible(shown);
  mDescription->setVisible(shown);
  m_pContinue->setVisible(shown);
}

void CGrayBackground::cfDelayShow(float) {
  delayed_ = false;
  showTexts(true);
}

void CGrayBackground::placeTarget(const SFreshmanGuide& step) {
  const engine::Point place = point(step.targetX, step.targetY);
  if (step.targetKind == 0 && place != engine::Point{}) {
    target_->setScale(pick(s_ScaleR, step.targetScale));
  } else if (step.targetKind == 1) {
    target_->setScale(static_cast<float>(step.targetWidth) / 10, static_cast<float>(step.targetHeight) / 10);
  } else {
    return;  // it stays where it is
  }
  target_->setPicture(kTargetPictures[step.targetKind]);
  target_->setPosition(place);
}

void CGrayBackground::placeFinger(const SFreshmanGuide& step) {
  const engine::Point place = point(step.fingerX, step.fingerY);
  finger_->setVisible(g_guide.bIsFirstStep && place != engine::Point{});
  finger_->setPosition(place);
  finger_->setRotation(pick(s_Rotation, step.fingerRotation));
}

// On the right, where it leaves the player's name free, unless that is where the player should tap.
void CGrayBackground::placeSkip() {
  constexpr float kLeft = 46, kRight = 434;
  mBtnClose->setX(kRight);
  const engine::Size covered = mBtnClose->boundingBox().intersection(target_->boundingBox()).size;
  if (covered.width > 0 && covered.height > 0) mBtnClose->setX(kLeft);
  m_lbBtnName->setX(mBtnClose->x());
}

void CGrayBackground::cfArrowFlash(float) {
  finger_->setTag(1 - finger_->tag());
  finger_->setPicture(kFingers[finger_->tag()]);
  if (!showsAndGoesOn() || g_guide.bStartNewMission) return;
  g_guide.bIsFirstStep = false;
  startGuideStep(g_guide.GuideId + 1);
}

// --- Taps ---

bool CGrayBackground::onTouchBegan(engine::Touch& touch) {
  CGameLayer::onTouchBegan(touch);
  if (isInsideTouch(touch, mBtnClose) || delayed_ || showsAndGoesOn()) return true;
  switch (g_guide.GuideId) {
    case 1128:
      endSequence(1128);
      return true;
    case kLastWords:
      endSequence(kAfterFirst);
      return true;
    case 2104:
      endSequence(kAfterPartners);
      return true;
    default:
      break;
  }
  if (!g_guide.bIsFirstStep && passed_ == 0) {
    g_guide.bIsFirstStep = true;
    g_AddGrayLayer();
    reportStep("1");
    return true;
  }
  if (!isInsideTouch(touch, target_)) return true;
  g_guide.bIsFirstStep = false;
  if (passed_++ == 0) reportStep("2");
  passedOn_ = Game::shownInterface();
  return false;
}

void CGrayBackground::onTouchEnded(engine::Touch& touch) {
  CGameLayer::onTouchEnded(touch);
  if (g_guide.GuideId == 1100 && !isInsideTouch(touch, mBtnClose)) startGuideStep(1101);
}

// --- Skipping ---

void CGrayBackground::askToSkip() {
  constexpr uint32_t kQuestion = 825, kTitle = 1591;
  QuickBuyTips({.text = GameString(kQuestion), .title = GameString(kTitle), .yes = confirmClose});
}

void CGrayBackground::confirmClose() {
  const Sequence* sequence = sequenceOf(g_guide.GuideId);
  if (!sequence) return;
  if (sequence->first > 2000) report("引导关闭", {{"guideId", formatText("%d", g_guide.GuideId)}});
  endSequence(sequence->next);
  Game::g_RootScene->updateScreens();  // the map was held still
}

}  // namespace Halvorn
