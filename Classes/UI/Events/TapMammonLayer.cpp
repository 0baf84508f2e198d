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
constexpr uint32_t silver = 213, fewIngots = 434, resting = 1460, over = 1462;
}

constexpr uint8_t kChallengeStage = 10;
constexpr int kCount = 8;
constexpr float kStep = 0.9f;            // seconds from one number of the count to the next
constexpr float kBetweenTaps = 0.08f;    // quicker ones don't count
constexpr engine::Point kGod{240, 440};  // his middle
constexpr const char* kCarrier = "texture/picture/touming_001.png";

}  // namespace

TapMammonLayer::TapMammonLayer() : globalPointer_(g_pTapMammonLayer, this) {
  onClick("OnBtn_Start_Worship", &TapMammonLayer::OnBtn_Start_Worship);
  onClick("OnBtn_Worship_wu", &TapMammonLayer::OnBtn_Worship_wu);
  onClick("OnBtn_Please_God", &TapMammonLayer::OnBtn_Please_God);
  onClick("On_Btn_Update", &TapMammonLayer::On_Btn_Update);
}

void TapMammonLayer::onNodeLoaded() { schedule(&TapMammonLayer::NumCountDownUpdate, {.interval = kStep}); }

void TapMammonLayer::requestData() { GameNet::requestWealthGodInfo(); }

void TapMammonLayer::updateLayer() {
  const GameNet::WealthGodInfo god = g_events.sMamonInfo;
  const _MammonsBase* row = currentMammon();
  const bool isIdle = state_ == Idle;
  const bool isLast = isIdle ? god.stage == kChallengeStage : isChallenge_;

  const bool isKnown = god.level > 0;
  title_manmon_lv->setText(isKnown ? std::to_string(god.level) : "");
  lb_manmon_guanka->setText(isKnown ? formatText("%d/%d", isLast ? kChallengeStage : god.stage, kChallengeStage) : "");
  numCountDown->setVisible(state_ == Running);
  m_pStart_Worship->setVisible(isIdle && isKnown);
  m_pNode_hint->setVisible(isIdle);
  m_pWorship_wu->setVisible(isIdle && !isLast && god.canChallenge);
  m_pPlease_God->setVisible(isIdle && god.canLevelUp);
  m_pNode_property->setVisible(isIdle && row && (row->properties[0] > 0 || isLast));
  if (row) {
    const engine::Ref<engine::Label> values[] = {lb_wg, lb_sf, lb_nl, lb_qx};
    for (size_t i = 0; i < row->properties.size(); ++i) {
      values[i]->setText(std::to_string(row->properties[i]));
    }
  }
  lb_manmon_lv->setText(std::to_string(god.level));
  lb_property_zhanli->setText(std::to_string(g_player.LeadHeroCombatPower()));

  m_pNode_progress->setVisible(isLast);
  if (isIdle) life_ = fullLife_ = row ? row->life : 0;
  showLife();
  showCoolDown();
}

void TapMammonLayer::showLife() {
  lb_final_exp->setText(formatText("%lld/%lld", life_, fullLife_));
  bg_progress_bar->setPercent(fullLife_ > 0 ? 100.0f * static_cast<float>(life_) / static_cast<float>(fullLife_) : 0);
}

void TapMammonLayer::showCoolDown() {
  const int64_t left = GameNet::wealthGodSecondsLeft();
  m_pNode_time->setVisible(state_ == Idle && left > 0);
  m_pTime->setText(formatText("%02lld:%02lld:%02lld", left / 3600, left / 60 % 60, left % 60));
  m_pYuanBao_cost->setText(std::to_string(coolDownPrice()));
}

// --- A run ---

void TapMammonLayer::OnBtn_Start_Worship() {
  if (GameNet::wealthGodSecondsLeft() > 0) return showTip(texts::resting);
  playClickSound();
  state_ = Running;
  isChallenge_ = g_events.sMamonInfo.stage == kChallengeStage;
  taps_ = 0;
  count_ = kCount;
  numCountDown->setText(std::to_string(count_));
  m_pbox->setPicture("texture/picture/box_open.png");
  m_pLight_pos->run(forever(ActionFactory::Instance->wealthGodLight));
  updateLayer();
}

void TapMammonLayer::OnBtn_Worship_wu() {
  playClickSound();
  if (GameNet::wealthGodSecondsLeft() > 0 || !g_events.sMamonInfo.canChallenge) return showTip(texts::resting);
  g_events.sMamonInfo.stage = kChallengeStage;
  updateLayer();
  OnBtn_Start_Worship();
}

void TapMammonLayer::NumCountDownUpdate(float dt) {
  if (state_ == Running) {
    count_ = std::max(0, static_cast<int>(static_cast<float>(count_) - dt));
    numCountDown->setText(std::to_string(count_));
    if (count_ == 0) endRun();
  }
  showCoolDown();
}

void TapMammonLayer::endRun() {
  Logger::LogInfo("the tag count is:%d", taps_);
  m_pbox->setPicture("texture/picture/box_close.png");
  m_pLight_pos->stopAllActions();
  m_pLight_pos->setPicture(kCarrier);
  if (!isChallenge_) showTip(texts::over);
  GameNet::reportTaps(taps_, isChallenge_, {taps_ * silverOfTap(g_events.sMamonInfo.level)});
  state_ = Reporting;
  updateLayer();
  schedule(&TapMammonLayer::awaitAnswer);
}

// Whatever the answer is, and also without any, the player can go on.
void TapMammonLayer::awaitAnswer(float) {
  if (isWaitingForReply()) return;
  unschedule(engine::TimerKey(&TapMammonLayer::awaitAnswer));
  state_ = Idle;
  ignoreRepeatedTaps();  // what wakes him up costs ingots, and may lie under the finger
  updateLayer();
}

bool TapMammonLayer::onTouchBegan(engine::Touch& touch) {
  if (state_ == Running && tapReady_) {
    tapReady_ = false;
    scheduleOnce(&TapMammonLayer::TapColdDown, kBetweenTaps);
    ++taps_;
    strike(touch.location);
  }
  return CGameLayer::onTouchBegan(touch);
}

void TapMammonLayer::strike(engine::Point at) {
  constexpr engine::Color kRed{255, 0, 0}, kWhite{255, 255, 255};
  const auto play = [this](const ActionRef& effect, engine::Point place) {
    const auto carrier = engine::Sprite::create(kCarrier);
    if (!carrier) return;
    carrier->setPosition(place);
    carrier->run(sequence(effect, call([](engine::Node& done) { done.removeFromParent(); })));
    addChild(carrier, 10);
  };
  play(ActionFactory::Instance->wealthGodTap, toNodeSpace(at));
  if (taps_ % 2 == 0) play(ActionFactory::Instance->wealthGodCoins, kGod);

  const auto aside = static_cast<float>(engine::randomInt(0, 9) * 20);
  if (isChallenge_ && g_player.LeadHeroCombatPower() > 0) {
    life_ = std::max<int64_t>(0, life_ - g_player.LeadHeroCombatPower());
    showLife();
    // To both sides of the countdown, which stands over his head.
    const float fromMiddle = (taps_ % 2 == 0 ? -1.0f : 1.0f) * (120 + aside / 3);
    rise("-" + std::to_string(g_player.LeadHeroCombatPower()), kRed, {kGod.x + fromMiddle, kGod.y + 60});
  }
  rise(gameText(texts::silver, silverOfTap(g_events.sMamonInfo.level)), kWhite, {150 + aside, 330});
}

void TapMammonLayer::rise(const std::string& text, engine::Color color, engine::Point from) {
  const auto label = engine::Label::create(text, "Song Bold", 28);
  label->setColor(color);
  label->setOutline({30, 16, 8}, 2);
  label->setPosition(from);
  label->run(sequence(parallel(fadeOut(3), moveBy(1 + 0.04f * static_cast<float>(taps_), {0, 80})),
                      call([](engine::Node& done) { done.removeFromParent(); })));
  addChild(label, 10);
}

// --- Between the runs ---

void TapMammonLayer::OnBtn_Please_God() {
  playClickSound();
  openPopup<MammonLevelUpLayer>();
}

void TapMammonLayer::On_Btn_Update() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (requireIngots(coolDownPrice(), texts::fewIngots)) GameNet::requestWealthGodCoolDownReset();
}

}  // namespace Halvorn
