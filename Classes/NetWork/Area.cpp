#include "Classes/NetWork/Area.h"

#include "Classes/Core/Assert.h"
#include "Classes/NetWork/WaitState.h"

namespace Halvorn::GameNet {

void Area::Register(uint8_t subId, Handler handler) {
  if (HALVORN_CHECK(subId < handlers_.size(), refusal_)) handlers_[subId] = handler;
}

void Area::Dispatch(const Net::_SNetPacket& packet) const {
  const uint8_t subId = packet.subId;
  // What the server tells by itself must not make the screens ignore a tap. Marked before the handler runs, since that
  // can send a request of its own, whose reply is yet to come.
  if (Data::g_Loading != 0) Data::g_Loading = 2;
  if (subId >= firstAccepted_ && subId < handlers_.size() && handlers_[subId]) {
    Net::Reader in(packet);
    handlers_[subId](in);
  }
}

}  // namespace Halvorn::GameNet
