// What the hub asks for when it opens. The features behind these questions are closed or empty here.
#include "peer/Area.h"

namespace peer {
namespace {

// All shops open with the same head: refreshes today, the next refresh, and how many goods follow.
template <uint8_t Shop>
void giveEmptyShop(Session& session, Reader&) {
  session.send(12, Shop, Body().u16(0).u8(0).u8(0));
}

const AddArea hub({
    .answers = {{12, 14, giveEmptyShop<14>}},
});

}  // namespace
}  // namespace peer
