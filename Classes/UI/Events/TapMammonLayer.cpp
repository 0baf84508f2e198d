#include "Classes/UI/Events/TapMammonLayer.h"

#include <algorithm>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Requests/WealthGod.h"
#include "Classes/UI/Events/MammonLevelUpLayer.h"
#include "Classes/UI/Events/MammonRules.h"
#include "engine/Device.h"

namespace Halvorn {

TapMammonLayer* g_pTapMammonLayer = nullptr;

namespace {

using namespace engine::act;
using Data::g_events;
using Data::g_player;

namespace texts {
constexpr uint32_t silverGained = 213, tooFewIngots = 434, godRests = 1460, timeIsUp = 1462;
}

constexpr float kSecondsPerCount = 0.9f;  // seconds between two numbers of the countdown
constexpr engine::Point kGodPosition{240, 440};
constexpr int kEffectZ = 10;

// Transparent picture, for sprites that show only an animation.
constexpr const char* kTransparentPicture = "texture/picture/touming_001.png";

// Number of the challenge, which follows nine ordinary runs.
constexpr uint8_t kChallengeRun = 10;

// Returns whether the next run is the challenge. The model calls the number of the next run `stage`.
bool isChallengeNext() { return g_events.sMamonInfo.stage == kChallengeRun; }

}  // namespace

TapMammonLayer::TapMammonLayer() : globalPointer_(g_pTapMammonLayer, this) {
  onClick("OnBtn_Start_Worship", &TapMammonLayer::OnBtn_Start_Worship);
  onClick("OnBtn_Worship_wu", &TapMammonLayer::OnBtn_Worship_wu);
  onClick("OnBtn_Please_God", &TapMammonLayer::OnBtn_Please_God);
  onClick("On_Btn_Update", &TapMammonLayer::On_Btn_Update);
}

void TapMammonLayer::onNodeLoaded() { schedule(&TapMammonLayer::NumCountDownUpdate, {.interval = kSecondsPerCount}); }

void TapMammonLayer::requestData() { GameNet::requestWealthGodInfo(); }

// --- Drawing ---

void TapMammonLayer::updateLayer() {
  const GameNet::WealthGodInfo& god = g_events.sMamonInfo;
  const int shownRun = isChallengeShown() ? kChallengeRun : god.stage;
  const bool isKnown = god.level > 0;  // the server has sent the state of the god
  title_manmon_lv->setText(isKnown ? std::to_string(god.level) : "");
  lb_manmon_guanka->setText(isKnown ? formatText("%d/%d", shownRun, kChallengeRun) : "");
  numCountDown->setVisible(state_ == Running);
  showButtons();
  showProperties();

  // Between the runs, the god has his full life. During a challenge, hitGod() reduces it.
  if (state_ == Idle) {
    const _MammonsBase* level = findCurrentWealthGodLevel();
    fullLife_ = level ? level->life : 0;
    life_ = fullLife_;
  }
  m_pNode_progress->setVisible(isChallengeShown());
  showLife();
  showCoolDown();
}

// Returns whether the popup shows the challenge or an ordinary run. Between the runs, it shows the next run. Otherwise
// it shows the current one, even if the server has already sent the number of the next run.
bool TapMammonLayer::isChallengeShown() const {
  const bool isBetweenRuns = state_ == Idle;
  return isBetweenRuns ? isChallengeNext() : isChallenge_;
}

void TapMammonLayer::showButtons() {
  const GameNet::WealthGodInfo& god = g_events.sMamonInfo;
  const bool isIdle = state_ == Idle;
  m_pStart_Worship->setVisible(isIdle && god.level > 0);
  m_pNode_hint->setVisible(isIdle);
  m_pWorship_wu->setVisible(isIdle && !isChallengeShown() && god.canChallenge);
  m_pPlease_God->setVisible(isIdle && god.canLevelUp);
}

void TapMammonLayer::showProperties() {
  const _MammonsBase* level = findCurrentWealthGodLevel();

  // Before a challenge, the player sees his combat power even if the god's level adds no properties: each tap will take
  // that much of the god's life.
  const bool addsProperties = level && level->properties[0] > 0;
  const bool isBeforeChallenge = level && isChallengeShown();
  m_pNode_property->setVisible(state_ == Idle && (addsProperties || isBeforeChallenge));
  if (level) {
    for (size_t i = 0; i < properties_.size(); ++i) {
      properties_[i]->setText(std::to_string(level->properties[i]));
    }
  }
  lb_manmon_lv->setText(std::to_string(g_events.sMamonInfo.level));
  lb_property_zhanli->setText(std::to_string(g_player.LeadHeroCombatPower()));
}

void TapMammonLayer::showLife() {
  const float percent = fullLife_ > 0 ? 100.0f * static_cast<float>(life_) / static_cast<float>(fullLife_) : 0;
  lb_final_exp->setText(formatText("%lld/%lld", life_, fullLife_));
  bg_progress_bar->setPercent(percent);
}

void TapMammonLayer::showCoolDown() {
  const int64_t seconds = GameNet::wealthGodSecondsLeft();
  m_pNode_time->setVisible(state_ == Idle && seconds > 0);
  m_pTime->setText(formatText("%02lld:%02lld:%02lld", seconds / 3600, seconds / 60 % 60, seconds % 60));
  m_pYuanBao_cost->setText(std::to_string(coolDownPrice()));
}

// --- Beginning and ending a run ---

// Begins the next run.
void TapMammonLayer::OnBtn_Start_Worship() {
  constexpr int kFirstCount = 8;
  if (GameNet::wealthGodSecondsLeft() > 0) return showTip(texts::godRests);
  playClickSound();

  state_ = Running;
  isChallenge_ = isChallengeNext();
  taps_ = 0;
  countdown_ = kFirstCount;
  numCountDown->setText(std::to_string(countdown_));
  m_pbox->setPicture("texture/picture/box_open.png");
  m_pLight_pos->run(forever(ActionFactory::Instance->wealthGodLight));
  updateLayer();
}

// Begins the challenge, even if the next run would be an ordinary one.
void TapMammonLayer::OnBtn_Worship_wu() {
  playClickSound();
  const bool isResting = GameNet::wealthGodSecondsLeft() > 0;
  if (isResting || !g_events.sMamonInfo.canChallenge) return showTip(texts::godRests);

  g_events.sMamonInfo.stage = kChallengeRun;  // number of the next run
  updateLayer();
  OnBtn_Start_Worship();  // with its own click sound
}

// Updates the countdown of the run, and the cool-down between the runs. Called every 0.9 seconds.
void TapMammonLayer::NumCountDownUpdate(float dt) {
  if (state_ == Running) {
    // The result is rounded down. So the usual 0.9 seconds lower the countdown by 1, and a delay of more than a second
    // lowers it by more.
    const auto newCount = static_cast<int>(static_cast<float>(countdown_) - dt);
    countdown_ = std::max(0, newCount);
    numCountDown->setText(std::to_string(countdown_));
    if (countdown_ == 0) endRun();
  }
  showCoolDown();
}

void TapMammonLayer::endRun() {
  Logger::LogInfo("the tag count is:%d", taps_);
  m_pbox->setPicture("texture/picture/box_close.png");
  m_pLight_pos->stopAllActions();
  m_pLight_pos->setPicture(kTransparentPicture);
  if (!isChallenge_) showTip(texts::timeIsUp);  // after a challenge, the reply brings a tip with the result

  const int64_t silver = taps_ * silverPerTap(g_events.sMamonInfo.level);
  GameNet::reportTaps(taps_, isChallenge_, {.silver = silver});
  state_ = WaitingForReply;
  updateLayer();
  schedule(&TapMammonLayer::waitForReply);
}

// Called every frame after a run. Shows the buttons again as soon as the server has replied to the report of the run,
// or has refused it, or hasn't replied for some seconds.
void TapMammonLayer::waitForReply(float) {
  if (isWaitingForReply()) return;
  unschedule(&TapMammonLayer::waitForReply);
  state_ = Idle;
  ignoreRepeatedTaps();  // the button that ends the cool-down for ingots may appear under the player's finger
  updateLayer();
}

// --- Taps on the god ---

bool TapMammonLayer::onTouchBegan(engine::Touch& touch) {
  constexpr float kSecondsBetweenTaps = 0.08f;
  if (state_ == Running && canTap_) {
    canTap_ = false;
    scheduleOnce(&TapMammonLayer::TapColdDown, kSecondsBetweenTaps);
    ++taps_;
    showTap(touch.location);
  }
  return CGameLayer::onTouchBegan(touch);
}

void TapMammonLayer::showTap(engine::Point location) {
  constexpr engine::Color kWhite{255, 255, 255};
  constexpr engine::Point kLeftmostText{150, 330};
  playEffect(ActionFactory::Instance->wealthGodTap, toNodeSpace(location));
  const bool dropsCoins = taps_ % 2 == 0;
  if (dropsCoins) playEffect(ActionFactory::Instance->wealthGodCoins, kGodPosition);

  // Each tap moves its texts to the side by a random distance. Otherwise, the texts of quick taps would cover each
  // other.
  constexpr int kMaxSteps = 9, kPointsPerStep = 20;
  const auto textShift = static_cast<float>(engine::randomInt(0, kMaxSteps) * kPointsPerStep);
  if (isChallenge_ && g_player.LeadHeroCombatPower() > 0) hitGod(textShift);
  const int64_t silver = silverPerTap(g_events.sMamonInfo.level);
  showRisingText(gameText(texts::silverGained, silver), kWhite, {kLeftmostText.x + textShift, kLeftmostText.y});
}

// Subtracts the lead hero's combat power from the god's life, and shows this number as a rising text beside the god's
// head. `textShift` is a distance in points, which keeps the texts of quick taps apart.
void TapMammonLayer::hitGod(float textShift) {
  constexpr engine::Color kRed{255, 0, 0};
  const int32_t damage = g_player.LeadHeroCombatPower();
  life_ = std::max<int64_t>(0, life_ - damage);
  showLife();

  // The texts rise on the left and on the right in turn, because the countdown is above the god's head.
  constexpr float kMinDistance = 120, kHeight = 60;  // from the god's position
  const float side = taps_ % 2 == 0 ? -1.0f : 1.0f;
  const float x = kGodPosition.x + side * (kMinDistance + textShift / 3);
  showRisingText("-" + std::to_string(damage), kRed, {x, kGodPosition.y + kHeight});
}

// Plays an animation once.
void TapMammonLayer::playEffect(const ActionRef& effect, engine::Point position) {
  const auto sprite = engine::Sprite::create(kTransparentPicture);
  if (!sprite) return;
  sprite->setPosition(position);
  sprite->run(sequence(effect, call([](engine::Node& node) { node.removeFromParent(); })));
  addChild(sprite, kEffectZ);
}

// Shows a text that rises and fades. The texts of later taps rise more slowly.
void TapMammonLayer::showRisingText(const std::string& text, engine::Color color, engine::Point position) {
  constexpr engine::Color kOutlineColor{30, 16, 8};
  const auto label = engine::Label::create(text, "Song Bold", 28);
  label->setColor(color);
  label->setOutline(kOutlineColor, 2);
  label->setPosition(position);

  constexpr engine::Point kRise{0, 80};
  constexpr float kSecondsOfFading = 3, kExtraSecondsPerTap = 0.04f;
  const float secondsOfRising = 1 + kExtraSecondsPerTap * static_cast<float>(taps_);
  const auto riseAndFade = parallel(fadeOut(kSecondsOfFading), moveBy(secondsOfRising, kRise));
  label->run(sequence(riseAndFade, call([](engine::Node& node) { node.removeFromParent(); })));
  addChild(label, kEffectZ);
}

// --- The god's level, and the cool-down ---

// Opens the popup in which the player raises the god's level.
void TapMammonLayer::OnBtn_Please_God() {
  playClickSound();
  openPopup<MammonLevelUpLayer>();
}

// Pays ingots to end the cool-down at once.
void TapMammonLayer::On_Btn_Update() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!requireIngots(coolDownPrice(), texts::tooFewIngots)) return;
  GameNet::requestWealthGodCoolDownReset();
}

}  // namespace Halvorn
