#include "Classes/UI/Events/LotteryLayer.h"

#include <algorithm>

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "engine/Device.h"

namespace Halvorn {

namespace {

using Data::g_player;

enum BoardEventRequest : uint8_t { DrawAtTurntable = 25 };

namespace texts {
constexpr uint32_t tooFewIngots = 434, drawsLeft = 1133, eventOver = 1134, noDrawsLeft = 1199, won = 1200,
                   wonNothing = 1317;
}

constexpr float kFullSpeed = 12;  // degrees per frame

// The needle begins to slow down this many degrees before the angle at which it must stop. While it slows down, it
// turns by 1187 degrees, which follows from kFullSpeed and the constants in slowDown(). Three full turns are
// subtracted, because they lead back to the same angle.
constexpr float kSlowdownDegrees = 1187 - 3 * 360;

// Returns how often the player can draw each day. This depends on his VIP level. If the table lacks this level, the
// highest one in the table counts.
int drawsPerDay() {
  const auto& vipLevels = tables().moneyTreeVipData;
  if (const auto* row = vipLevels.GetMoneyTreeVipData(g_player.vipLevel)) return row->lotteryDraws;
  return vipLevels.size() > 0 ? vipLevels.rows().back().lotteryDraws : 0;
}

// Returns a random angle in a sector. It isn't at an edge, so that the player sees which prize the needle points to.
float randomAngleInSector(uint8_t sector) {
  constexpr float kDegreesPerSector = 60;
  constexpr float kLowestOffset = -29.5f;  // degrees from the middle of the sector
  constexpr int kOffsetRange = 57;         // degrees
  const float middleOfSector = static_cast<float>(sector) * kDegreesPerSector;
  return middleOfSector + kLowestOffset + static_cast<float>(engine::randomInt(0, kOffsetRange));
}

}  // namespace

CLotteryLayer::CLotteryLayer() {
  onClick("OnBtn_Choujiang_Click", &CLotteryLayer::OnBtn_Choujiang_Click);
  onClick("OnBtn_Close_Click", [this](engine::Node*) {
    if (!rotation_.isRunning) close();
  });
}

void CLotteryLayer::onInitialized() {
  if (!findEventRow()) return;
  for (size_t i = 0; i < prizes_.size(); ++i) {
    showReward(prizes_[i], Thing::of(findEventRow()->rewards[i]));
  }
  showPrices(m_pTtfOldPrice, m_pTtfNewPrice);
}

void CLotteryLayer::updateLayer() {
  // While the needle turns, the popup keeps the old number of draws. stopRotate() then updates the number.
  if (rotation_.isRunning) return;
  const int64_t drawsLeft = std::max<int64_t>(drawsPerDay() - drawsMade(), 0);
  m_pTtfLeftNum->setText(formatText("%s: %d", GameString(texts::drawsLeft), drawsLeft));
}

// Returns how often the player has drawn today. In the events with a turntable, `progress` is this number.
int64_t CLotteryLayer::drawsMade() const { return eventState().progress; }

// Pays for a draw, and starts the needle.
void CLotteryLayer::OnBtn_Choujiang_Click() {
  const _SActivityConfigData* event = findEventRow();
  if (rotation_.isRunning || !event) return;
  if (!acceptTap()) return;

  if (drawsMade() >= drawsPerDay()) return showTip(texts::noDrawsLeft);
  const int32_t price = event->amount;
  if (!requireIngots(price, texts::tooFewIngots)) return;
  if (isOver()) return showTip(texts::eventOver);

  // If the server refuses the draw, the needle stops at once. But it can have a result already, from the late reply to
  // an earlier draw. The needle then stops by itself at the prize.
  const auto onNoReply = [] {
    auto* turntable = findOpenScreen<CLotteryLayer>();
    if (turntable && !turntable->rotation_.hasResult) turntable->stopRotate();
  };
  const auto eventId = static_cast<uint8_t>(id());
  const bool isSent = GameNet::Request(12, DrawAtTurntable, 1).U8(eventId).IfNoReply(onNoReply).Send();
  if (isSent) startRotate();
}

// --- Turning the needle ---

void CLotteryLayer::startRotate() {
  rotation_ = {.isRunning = true, .degreesPerFrame = kFullSpeed};
  schedule(&CLotteryLayer::cfRotate);
}

bool CLotteryLayer::endRotate(uint8_t result, uint8_t sector) {
  constexpr uint8_t kWonNothing = 1;
  if (!rotation_.isRunning || rotation_.hasResult) return false;
  if (sector >= prizes_.size()) {
    stopRotate();
    return false;
  }

  const float stopAngle = randomAngleInSector(sector);
  const float slowdownAngle = stopAngle - kSlowdownDegrees;
  rotation_.slowdownAngle = slowdownAngle > 0 ? slowdownAngle : slowdownAngle + 360;
  rotation_.isPrizeWon = result != kWonNothing;
  rotation_.sector = sector;
  rotation_.hasResult = true;
  return true;
}

// Called every frame while the needle turns.
void CLotteryLayer::cfRotate(float dt) {
  // If the server never replies, only this limit stops the needle.
  constexpr float kMaxSecondsWithoutResult = 12;
  if (!rotation_.hasResult) {
    rotation_.secondsWithoutResult += dt;
    if (rotation_.secondsWithoutResult >= kMaxSecondsWithoutResult) return stopRotate();
  }

  moveNeedle();
  if (!rotation_.isSlowingDown) return;
  const bool hasStopped = slowDown();
  if (!hasStopped) return;
  stopRotate();
  showResult();
}

// Turns the needle by the angle for one frame. If it reaches `slowdownAngle` in this frame, it turns only up to this
// angle, because it must begin to slow down exactly there to stop at the prize.
void CLotteryLayer::moveNeedle() {
  const float nextAngle = needleAngle_ + rotation_.degreesPerFrame;
  const auto reaches = [&](float angle) { return needleAngle_ <= angle && angle <= nextAngle; };
  // `nextAngle` can be above 360 degrees, but `slowdownAngle` can't. So its value after another full turn counts, too.
  const bool reachesSlowdownAngle = reaches(rotation_.slowdownAngle) || reaches(rotation_.slowdownAngle + 360);
  const bool mustBeginToSlowDown = rotation_.hasResult && !rotation_.isSlowingDown && reachesSlowdownAngle;

  if (mustBeginToSlowDown) rotation_.isSlowingDown = true;
  needleAngle_ = mustBeginToSlowDown ? rotation_.slowdownAngle : nextAngle;
  if (needleAngle_ > 360) needleAngle_ -= 360;
  m_pNodeNeedle->setRotation(needleAngle_);
}

// Reduces the speed by a fifth after every 20 frames. Returns whether the needle is now so slow that it must stop.
bool CLotteryLayer::slowDown() {
  constexpr int kFramesPerSpeed = 20;
  constexpr float kSpeedFactor = 0.8f;
  constexpr float kLowestSpeed = 0.01f;  // degrees per frame
  ++rotation_.framesAtCurrentSpeed;
  if (rotation_.framesAtCurrentSpeed < kFramesPerSpeed) return false;

  rotation_.framesAtCurrentSpeed = 0;
  rotation_.degreesPerFrame *= kSpeedFactor;
  return rotation_.degreesPerFrame < kLowestSpeed;
}

void CLotteryLayer::stopRotate() {
  rotation_.isRunning = false;
  unschedule(&CLotteryLayer::cfRotate);
  ignoreRepeatedTaps();  // otherwise, a further quick tap would pay for another draw
  updateLayer();
}

void CLotteryLayer::showResult() {
  if (!rotation_.isPrizeWon) return showTip(texts::wonNothing);
  if (!findEventRow()) return;

  // The tip has the name and the count of the prize. For a piece of equipment, it has only the name.
  const Thing prize = Thing::of(findEventRow()->rewards[rotation_.sector]);
  const std::string prizeText = prize.kind == Thing::Equip ? lookOf(prize).name : nameAndCount(prize);
  if (!prizeText.empty()) ShowSystemTips(formatText("%s %s", GameString(texts::won), prizeText));
}

}  // namespace Halvorn
