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

namespace texts {
constexpr uint32_t poor = 434, left = 1133, over = 1134, noDraws = 1199, won = 1200, nothing = 1317;
}

constexpr float kSector = 60;
constexpr float kPatience = 12;  // seconds for the result

// The needle runs at full speed until it passes its target; then it loses a fifth every 20 frames. That takes it 1187
// degrees further: three turns, and this much.
constexpr float kFullSpeed = 12, kSlower = 0.8f, kStands = 0.01f, kRunDown = 107;
constexpr int kStep = 20;

int drawsAllowed() {
  const auto& levels = tables().moneyTreeVipData;
  if (const auto* row = levels.GetMoneyTreeVipData(g_player.vipLevel)) return row->lotteryDraws;
  return levels.size() > 0 ? levels.rows().back().lotteryDraws : 0;  // a level above the table
}

}  // namespace

CLotteryLayer::CLotteryLayer() {
  for (const char* name : {"m_pNode0", "m_pNode1", "m_pNode2", "m_pNode3", "m_pNode4", "m_pNode5"}) {
    sectors_.emplace_back(this, name);
  }
  onClick("OnBtn_Choujiang_Click", &CLotteryLayer::OnBtn_Choujiang_Click);
  onClick("OnBtn_Close_Click", [this](engine::Node*) {
    if (!spin_.running) close();
  });
}

void CLotteryLayer::build() {
  if (!row()) return;
  for (size_t i = 0; i < sectors_.size(); ++i) {
    showReward(sectors_[i], Thing::of(row()->rewards[i]));
  }
  showPrices(m_pTtfOldPrice, m_pTtfNewPrice);
}

void CLotteryLayer::updateLayer() {
  if (spin_.running) return;
  const int64_t left = drawsAllowed() - static_cast<int64_t>(record().progress);
  m_pTtfLeftNum->setText(formatText("%s: %d", GameString(texts::left), std::max<int64_t>(left, 0)));
}

void CLotteryLayer::OnBtn_Choujiang_Click() {
  if (spin_.running || !row() || !goesOn()) return;
  if (static_cast<int64_t>(record().progress) >= drawsAllowed()) return showTip(texts::noDraws);
  if (!requireIngots(row()->amount, texts::poor)) return;
  if (isOver()) return showTip(texts::over);
  GameNet::Request request(12, 25, 1);
  request.U8(static_cast<uint8_t>(id())).IfNoReply([] {
    auto* wheel = findOpenScreen<CLotteryLayer>();
    if (wheel && !wheel->spin_.isKnown) wheel->stop();
  });
  if (request.Send()) startRotate();
}

void CLotteryLayer::startRotate() {
  spin_ = {.running = true, .speed = kFullSpeed};
  schedule(&CLotteryLayer::cfRotate);
}

bool CLotteryLayer::endRotate(uint8_t result, uint8_t sector) {
  if (!spin_.running || spin_.isKnown) return false;
  if (sector >= sectors_.size()) {
    stop();
    return false;
  }
  spin_.result = result;
  spin_.sector = sector;
  constexpr int kSpread = 57;  // it stops anywhere in the sector, but not on its edge
  const float stop = static_cast<float>(sector) * kSector - 29.5f + static_cast<float>(engine::randomInt(0, kSpread));
  spin_.target = stop > kRunDown ? stop - kRunDown : stop + 360 - kRunDown;
  spin_.isKnown = true;
  return true;
}

void CLotteryLayer::cfRotate(float dt) {
  if (!spin_.isKnown && (spin_.waited += dt) >= kPatience) return stop();
  const float next = angle_ + spin_.speed;
  const auto passes = [&](float target) { return angle_ <= target && target <= next; };
  if (spin_.isKnown && !spin_.arrived && (passes(spin_.target) || passes(spin_.target + 360))) {
    spin_.arrived = true;
    angle_ = spin_.target;
  } else {
    angle_ = next;
  }
  if (angle_ > 360) angle_ -= 360;
  m_pNodeNeedle->setRotation(angle_);

  if (!spin_.arrived || ++spin_.frames < kStep) return;
  spin_.frames = 0;
  spin_.speed *= kSlower;
  if (spin_.speed >= kStands) return;
  stop();
  tellPrize();
}

void CLotteryLayer::stop() {
  spin_.running = false;
  unschedule(&CLotteryLayer::cfRotate);
  ignoreRepeatedTaps();  // who has tapped all the time wants no other turn
  updateLayer();
}

void CLotteryLayer::tellPrize() {
  constexpr uint8_t kNothing = 1;
  if (spin_.result == kNothing) return showTip(texts::nothing);
  const Thing thing = row() ? Thing::of(row()->rewards[spin_.sector]) : Thing{};
  const std::string prize = thing.kind == Thing::Equip ? lookOf(thing).name : nameAndCount(thing);
  if (!prize.empty()) ShowSystemTips(formatText("%s %s", GameString(texts::won), prize));
}

}  // namespace Halvorn
