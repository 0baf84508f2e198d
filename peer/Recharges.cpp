/*
 * Packs the role's stored card and recharge states into messages without changing them; the
 * session must have a role.
 */
#include "peer/Recharges.h"

namespace peer {

void sendCards(Session& session) {
  const Cards& cards = session.role->state<Cards>();
  Body body;
  for (const Cards::Card& card : {cards.month, cards.week}) {
    // A card without remaining days counts as unclaimed even if `taken` is still set.
    const bool isClaimed = card.days > 0 && card.taken;
    body.u8(static_cast<uint8_t>(card.days)).u8(isClaimed);
  }
  session.send(2, 40, body);
  session.send(2, 57, Body().u8(cards.supremeState()));
  session.send(2, 59, Body().u8(session.role->state<Ledger>().growthGiftState()));
}

void sendTripleRecharge(Session& session) {
  const uint32_t tripledOffers = session.role->state<Ledger>().tripled;
  // The mask is sent even when the event isn't running.
  session.send(2, 50, Body().u8(isTripleRechargeRunning(session.world)).u32(tripledOffers));
}

}  // namespace peer
