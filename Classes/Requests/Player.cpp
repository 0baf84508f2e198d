#include "Classes/Requests/Player.h"

#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/Report.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

enum PlayerRequest : uint8_t { Sell = 12, Use = 18, BuyRefill = 22, ExpandBag = 34 };

}  // namespace

// --- The bag

bool requestSale(std::span<const Sale> sales) {
  constexpr size_t kMaxSalesPerMessage = 300;  // further sales need another request
  if (sales.size() > kMaxSalesPerMessage) {
    return requestSale(sales.first(kMaxSalesPerMessage)) && requestSale(sales.subspan(kMaxSalesPerMessage));
  }

  return Request(2, Sell, static_cast<uint16_t>(2 + sales.size_bytes()))
      .U16(static_cast<uint16_t>(sales.size()))
      .Bytes(sales.data(), sales.size_bytes())
      .Send(Wait::SpinnerAfterSecond, PlayerSells{});
}

bool requestItemUse(uint64_t pileUid, int32_t count) {
  // Removes older drops. The content of a package or chest arrives in a drop message before the reply. The reply's
  // handler takes everything in these lists for such content.
  Data::g_drops = {};
  Data::g_equipment.pSmeltDropEquip.clear();

  return Request(2, Use, 12)
      .U64(pileUid)
      .U32(static_cast<uint32_t>(count))
      .Send(Wait::SpinnerAfterSecond, PlayerUses{g_player.silver});
}

bool requestBagExpansion() {
  constexpr uint8_t kBag = 1;
  return Request(2, ExpandBag, 2).U8(kBag).U8(static_cast<uint8_t>(g_player.bagExpansions)).Send(Wait::SpinnerAtOnce);
}

// --- Stamina and arena energy

bool SEND_NGL_BuyTiliOrZhanli(uint8_t choice) {
  const Refill refill{choice};
  if (refill != Refill::Stamina && refill != Refill::ArenaEnergy) {
    Logger::LogError("SEND_NGL_BuyTiliOrZhanli Flag error!");
    return false;
  }

  const bool isSent = Request(2, BuyRefill, 1).U8(choice).Send(Wait::SpinnerAfterSecond, refill);
  report(refill == Refill::Stamina ? "购买体力" : "购买战力");
  return isSent;
}

}  // namespace Halvorn::GameNet
