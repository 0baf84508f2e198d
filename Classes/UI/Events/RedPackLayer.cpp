#include "Classes/UI/Events/RedPackLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Memory.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Events/MammonRules.h"
#include "Classes/UI/Events/TapMammonLayer.h"

namespace Halvorn {
namespace {

using Data::g_events;

namespace texts {
constexpr uint32_t got = 777, fromPlayer = 1465, firstCome = 1467, own = 1468;
}

}  // namespace

void RedPackLayer::Initialize(uint16_t item, uint32_t count, const GameNet::_SRedPackInfo& packet) {
  // What is known of the packet is from before the player took his share.
  GameNet::_SRedPackInfo now = packet;
  const auto free = std::ranges::find_if(now.shares, [](const auto& share) { return share.itemId == 0; });
  if (free != std::end(now.shares)) {
    free->itemId = item;
    free->count = count;
    appStrcpy(free->name, Data::g_player.name.c_str());
  }
  showReciever(now);
  const _MammonsBase* god = currentMammon();
  const int64_t left = god ? redPackAllowance(*god) - int64_t{g_events.sMamonInfo.grabbed} : 0;
  lb_leaveTimes->setText(std::to_string(std::max<int64_t>(0, left)));

  const Thing thing{Thing::Item, item, count};
  const std::string name = lookOf(thing).name;
  if (name.empty()) return;
  showThing(bg_goods_rect, thing);
  lb_goods_name->setText(formatText("%sX%u", name, count));
  ShowSystemTips(formatText("%s %s*%u", GameString(texts::got), name, count));
}

void RedPackLayer::showReciever(const GameNet::_SRedPackInfo& packet) {
  const bool isOwn = g_pTapMammonLayer != nullptr;
  const _SRedPackData* kind =
      isOwn ? redPackOf(currentMammon()) : tables().redPackData.getRedPackDataByType(packet.type);
  if (isOwn) {
    setText(m_pTitle, texts::own, kind ? kind->text : "");
  } else {
    setText(m_pTitle, texts::fromPlayer, GameNet::textOf(packet.sender), kind ? kind->text : "");
  }
  shrinkToWidth(m_pTitle, 156);  // between the diamonds of the ribbon
  for (size_t i = 0; i < shares_.size(); ++i) {
    const GameNet::_SRedPackShare& share = packet.shares[i];
    const std::string item = lookOf({Thing::Item, static_cast<int32_t>(share.itemId)}).name;
    shares_[i]->setVisible(kind && static_cast<int>(i) < kind->count);
    shareTexts_[i]->setText(item.empty() ? GameString(texts::firstCome)
                                         : formatText("%s  %sX%u", GameNet::textOf(share.name), item, share.count));
  }
}

}  // namespace Halvorn
