// What the hub asks for when it opens. The features behind these questions are closed or empty here.
#include "peer/Area.h"

namespace peer {
namespace {

void giveWealthGod(Session& session, Reader&) {
  constexpr uint8_t kLevel = 1;
  session.send(2, 73, Body().u8(kLevel).to(17));
}

void giveRedPackets(Session& session, Reader&) { session.send(2, 78, Body().u16(0)); }

const AddArea hub({
    .answers = {{2, 73, giveWealthGod}, {2, 78, giveRedPackets}},
});

}  // namespace
}  // namespace peer
