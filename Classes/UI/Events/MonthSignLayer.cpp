/*
 * Builds the calendar from the reward table, three sign-ins per row, and marks each cell by
 * comparing its number with the progress in g_events. onNodeLoaded must run before updateLayer,
 * which uses rows_. The list gets its rows from makeRow, which initializes the cells. A tap only
 * sends a request and leaves the cell's marks as they are.
 */
#include "Classes/UI/Events/MonthSignLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

using Data::g_events;

enum CalendarRequest : uint8_t { SignIn = 64 };

namespace texts {
constexpr uint32_t dayNumber = 1103;
}

constexpr int kSignInsPerRow = 3;

}  // namespace

// --- A cell of the calendar ---

CMonthSignDay::CMonthSignDay() {
  onClick("OnBtn_Sign_Click", [this](engine::Node*) {
    // While a reply is pending, another tap sends nothing, so a quick double tap can't request the
    // sign-in twice.
    if (isWaitingForReply()) return;
    playClickSound();
    GameNet::Request(2, SignIn, 1).U8(static_cast<uint8_t>(signIn_)).Send(GameNet::Wait::SpinnerAtOnce);
  });
}

void CMonthSignDay::Initialize(int signIn) {
  signIn_ = signIn;
  date->setText(gameText(texts::dayNumber, signIn));

  // With 4 sign-ins so far and none today, cells 1 to 4 are covered and cell 5 has the button. If
  // today's is the fourth, cell 4 gets today's stamp, 1 to 3 are covered and no cell has the
  // button.
  const int signInsThisMonth = g_events.SignDays;
  const bool hasSignedInToday = g_events.IsSigned;
  const bool canSignInNow = !hasSignedInToday && signIn == signInsThisMonth + 1;
  const bool isTodaysSignIn = hasSignedInToday && signIn == signInsThisMonth;
  const bool isEarlierSignIn = signIn <= signInsThisMonth && !isTodaysSignIn;
  today->setVisible(canSignInNow || isTodaysSignIn);
  signedToday->setVisible(isTodaysSignIn);
  cover->setVisible(isEarlierSignIn);
  m_pBtnSign->setVisible(canSignInNow);

  const _MonthSignReward* row = tables().monthSignData.getMonthSignDataByID(signIn);
  // Without a table row, the cell keeps its number and marks but shows no reward.
  if (!row) return;
  showReward(reward, Thing::of(row->reward));
  const bool canBeDoubled = row->reward.kind != Thing::Hero && row->doubleVipLevel > 0;
  if (canBeDoubled) doubled->setPicture(formatText("texture/pic/doubleVip%d.png", row->doubleVipLevel));
}

// --- The calendar ---

void MonthSignLayer::onNodeLoaded() {
  constexpr float kRowHeight = 125;
  rows_ = RowList::createAt(m_pDays, kRowHeight, [this](int index) { return makeRow(index); });
  addScrollArrows(*rows_);
}

void MonthSignLayer::updateLayer() {
  const int signIns = tables().monthSignData.size();
  const int rows = (signIns + kSignInsPerRow - 1) / kSignInsPerRow;  // the last row can be incomplete
  rows_->setCount(rows);
}

engine::Ref<engine::Node> MonthSignLayer::makeRow(int rowIndex) const {
  const auto row = engine::Node::create();
  for (int column = 0; column < kSignInsPerRow; ++column) {
    // Row 2, column 1 gives 2 * 3 + 1 + 1 = 8, as rows and columns count from 0 but sign-ins from
    // 1.
    const int signIn = rowIndex * kSignInsPerRow + column + 1;
    if (signIn > tables().monthSignData.size()) break;

    const auto cell = createFromLayout<CMonthSignDay>("layout/hd/MonthSignDay.layout");
    cell->Initialize(signIn);
    const float x = static_cast<float>(column) * m_pDays->size().width / kSignInsPerRow;
    cell->setPosition(x, 0);
    row->addChild(cell);
  }
  return row;
}

}  // namespace Halvorn
