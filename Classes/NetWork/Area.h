#pragma once

#include <cstdint>
#include <vector>

#include "Classes/NetWork/Reader.h"

namespace Halvorn::GameNet {

// Handles one reply: reads its body, writes the model, then refreshes the screens that are open.
using Handler = void (*)(Net::Reader& in);

// A message area: all messages with one main id, and the handlers of their replies by sub id.
class Area {
 public:
  // `name` and `limit` appear in the assertion texts, as in "RegisterNet_GS_Login InId<NGL_Max".
  Area(uint8_t mainId, const char* name, const char* limit, uint8_t slots, uint8_t firstAccepted = 0);

  void Register(uint8_t subId, Handler handler);
  void Clear();

  // Runs the handler of the packet's sub id, if there is one. Whatever arrives counts as a handled reply.
  void Dispatch(const Net::_SNetPacket& packet) const;

  uint8_t mainId() const { return mainId_; }

 private:
  uint8_t mainId_, firstAccepted_;
  const char* name_;
  const char* limit_;
  std::vector<Handler> handlers_;
};

}  // namespace Halvorn::GameNet
