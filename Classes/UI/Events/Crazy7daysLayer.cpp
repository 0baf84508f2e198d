#include "Classes/UI/Events/Crazy7daysLayer.h"

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/ClaimRow.h"

namespace Halvorn {
namespace {

using Data::g_events;

namespace texts {
constexpr uint32_t charDescription = 1101, today = 1102, day = 1103, none = 1141, vipDescription = 1195, runs = 1201,
                   vipTooLow = 1202, logIn = 1239, charTitle = 1577, vipTitle = 1578;
}

const CCrazy7daysReward& gifts() { return tables().crazy7daysReward; }

}  // namespace

// --- The gifts ---

void CCrazy7daysLayer::onNodeLoaded() {
  tabs_.add(
      m_pBtnCrazy7,
      [this] {
        gifts_ = RowList::createAt(m_pList, [this](int index) { return makeRow(index); });
        addScrollArrows(*gifts_);
        return gifts_;
      },
      m_pNodeScroll);
  tabs_.add(m_pBtnNewChar, [] { return engine::readLayout("layout/hd/NewCharGiftLayer.layout"); }, m_pNodeNewChar);
  tabs_.choose(0);
}

void CCrazy7daysLayer::updateLayer() {
  m_pTtfCurrentDay->setText(gameText(texts::day, +g_events.crazyDays));
  gifts_->setCount(gifts().size());
}

engine::Ref<engine::Node> CCrazy7daysLayer::makeRow(int index) {
  const int day = index + 1;
  const _SCrazy7daysReward* row = gifts().GetSCrazy7daysRewardByID(day);
  if (!row) return nullptr;
  Claim claim{.text = std::string(GameString(texts::logIn)) + "\n" + gameText(texts::day, day),
              .state = Claim::stateOf(day <= g_events.crazyDays,
                                      day <= g_events.crazyDays && isMarked(g_events.crazyRewardFlag, index))};
  for (const Goods& goods : std::span(row->rewards).first(3)) {
    claim.goods.push_back(Thing::of(goods));
  }
  return claimRow(claim, [this, day] { this->claim(day); });
}

void CCrazy7daysLayer::claim(int day) {
  if (isWaitingForReply()) return;
  playClickSound();
  GameNet::Request(14, 7, 1).U8(static_cast<uint8_t>(day)).Send(GameNet::Wait::SpinnerAtOnce);
}

// --- The bonus ---

CNewCharGiftLayer::CNewCharGiftLayer() {
  onClick("OnBtn_Close_Click", [](engine::Node*) {
    if (auto* week = findOpenScreen<CCrazy7daysLayer>()) week->showGifts();
  });
}

void CNewCharGiftLayer::updateLayer() {
  const auto& rows = tables().newCharGiftData;
  const auto bonusOf = [&](int day) { return day > 0 ? rows.GetSNewCharGiftDataByDays(day) : nullptr; };
  const auto* ofCharacter = bonusOf(g_events.NewCharDays);
  const auto* row = ofCharacter ? ofCharacter : bonusOf(g_events.OpenVipDays);
  m_pStatus->setVisible(row && !ofCharacter);
  if (!row) return m_pLbDays->setText(GameString(texts::none));

  m_lbTitle->setText(GameString(ofCharacter ? texts::charTitle : texts::vipTitle));
  m_PMainDesc->setPicture(ofCharacter ? "texture/picture/lb_newCharInfo.png" : "texture/picture/lb_vipGiftInfo.png");
  m_pDescTop->setText(GameString(ofCharacter ? texts::charDescription : texts::vipDescription));
  m_pDescLfBottom->setText(GameString(texts::today));
  m_pLbDays->setText(gameText(texts::day, ofCharacter ? g_events.NewCharDays : g_events.OpenVipDays));
  m_pDescRtBottom->setText(row->description);
  const bool isRunning = g_events.OpenVipBufId != 0;
  m_pStatus->setText(GameString(isRunning ? texts::runs : texts::vipTooLow));
  setGreenOrRed(m_pStatus, isRunning);
}

}  // namespace Halvorn
