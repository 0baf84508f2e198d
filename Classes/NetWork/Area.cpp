#include "Classes/NetWork/Area.h"

#include <algorithm>

#include "Classes/Core/Assert.h"
#include "Classes/NetWork/WaitState.h"

namespace Halvorn::GameNet {

void Area::Register(uint8_t subId, Handler handler, std::initializer_list<uint8_t> requests) {
  if (!HALVORN_CHECK(subId < handlers_.size(), refusal_)) return;
  handlers_[subId] = handler;
  for (const uint8_t request : requests)
    answers_.emplace(request, subId);
}

void Area::Clear() {
  std::ranges::fill(handlers_, nullptr);
  answers_.clear();
}

void Area::Dispatch(const Net::_SNetPacket& packet) const {
  const uint8_t subId = packet.subId;
  auto& [mainId, request, isServerThere] = Data::g_Awaited;
  isServerThere = true;
  // Before the handler runs, since that can send a request of its own, whose reply is yet to come.
  if (mainId == mainId_ && (subId == request || answers_.contains({request, subId}))) Data::endWait();
  if (subId >= firstAccepted_ && subId < handlers_.size() && handlers_[subId]) {
    Net::Reader in(packet);
    handlers_[subId](in);
  }
}

}  // namespace Halvorn::GameNet
