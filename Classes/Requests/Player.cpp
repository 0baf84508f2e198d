#include "Classes/Requests/Player.h"

#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/Report.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

using Data::EType;
using Data::g_player;

bool Send_NGL_SellItem(std::span<const Sale> sales) {
  constexpr size_t kMost = 300;  // in one message
  if (sales.size() > kMost) return Send_NGL_SellItem(sales.first(kMost)) && Send_NGL_SellItem(sales.subspan(kMost));
  Request request(2, 12, static_cast<uint16_t>(2 + sales.size_bytes()));
  return request.U16(static_cast<uint16_t>(sales.size()))
      .Bytes(sales.data(), sales.size_bytes())
      .Send(Wait::SpinnerAfterSecond, PlayerSells{});
}

bool Send_NGL_Use_Item(uint64_t item, int32_t count) {
  Data::g_drops = {};
  Data::g_equipment.pSmeltDropEquip.clear();
  return Request(2, 18, 12)
      .U64(item)
      .U32(static_cast<uint32_t>(count))
      .Send(Wait::SpinnerAfterSecond, PlayerUses{g_player.silver});
}

bool Send_NGL_Extend_Package() {
  constexpr uint8_t kBag = 1;
  return Request(2, 34, 2).U8(kBag).U8(static_cast<uint8_t>(g_player.bagExpansions)).Send(Wait::SpinnerAtOnce);
}

bool SEND_NGL_BuyTiliOrZhanli(uint8_t choice) {
  if (choice != 1 && choice != 2) {
    Logger::LogError("SEND_NGL_BuyTiliOrZhanli Flag error!");
    return false;
  }
  const bool sent = Request(2, 22, 1).U8(choice).Send(Wait::SpinnerAfterSecond, Refill{choice});
  report(choice == 1 ? "购买体力" : "购买战力");
  return sent;
}

}  // namespace Halvorn::GameNet
