#include "Classes/UI/People/GiftCodeLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t empty = 445, noSuchCode = 1791;
}

constexpr size_t kField = 16;  // bytes, with a zero at the end

}  // namespace

CGiftCodeLayer::CGiftCodeLayer() { onClick("OnBtn_Duihuan_Click", &CGiftCodeLayer::OnBtn_Duihuan_Click); }

void CGiftCodeLayer::OnBtn_Duihuan_Click() {
  playClickSound();
  const std::string& code = m_pInputCode->text();
  if (code.empty()) return showTip(texts::empty);
  if (code.size() >= kField) return showTip(texts::noSuchCode);
  if (!isWaitingForReply()) GameNet::Request(14, 5, kField).Text(code, kField).Send(GameNet::Wait::SpinnerAfterSecond);
}

}  // namespace Halvorn
