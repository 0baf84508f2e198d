/*
 * Checks the typed code for its length, then sends it to the server in a field of fixed size.
 */
#include "Classes/UI/People/GiftCodeLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

enum GiftRequest : uint8_t { RedeemCode = 5 };

namespace texts {
constexpr uint32_t codeIsEmpty = 445, codeIsInvalid = 1791;
}

}  // namespace

CGiftCodeLayer::CGiftCodeLayer() { onClick("OnBtn_Duihuan_Click", &CGiftCodeLayer::OnBtn_Duihuan_Click); }

void CGiftCodeLayer::OnBtn_Duihuan_Click() {
  constexpr size_t kCodeField = 16;  // bytes, including a final zero
  playClickSound();

  const std::string& code = m_pInputCode->text();
  if (code.empty()) return showTip(texts::codeIsEmpty);
  // The final zero needs one byte of the field, so a code of 15 bytes still fits, and one of 16 is
  // refused.
  if (code.size() >= kCodeField) return showTip(texts::codeIsInvalid);
  if (isWaitingForReply()) return;
  GameNet::Request(14, RedeemCode, kCodeField).Text(code, kCodeField).Send(GameNet::Wait::SpinnerAfterSecond);
}

}  // namespace Halvorn
