#include "Classes/UI/Campaign/HDExchangeLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/UI/Campaign/HDExchangeQuantityLayer.h"
#include "engine/Button.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t tooLittleHeraldry = 552, noExchangesLeft = 555;
constexpr uint32_t exchangesLeftToday = 2107, exchangesLeftEver = 2108;
}  // namespace texts

const CHeraldryExchangeData& exchangeTable() { return tables().heraldryExchangeData; }

// Returns how often the player can make the exchange with one request.
int maxExchanges(const HeraldryExchangeData& exchange) {
  constexpr int kMaxPerRequest = UINT8_MAX;  // a byte in the request
  const int count = std::min(heraldryExchangesLeft(exchange), kMaxPerRequest);
  if (exchange.price <= 0) return count;

  const int affordableCount = static_cast<int>(g_player.heraldry) / exchange.price;
  return std::min(count, affordableCount);
}

}  // namespace

int heraldryExchangesLeft(const HeraldryExchangeData& exchange) {
  const auto& exchangesMade = Data::g_campaign.heraldryExchanges;
  const auto index = static_cast<size_t>(exchange.id);
  if (index >= exchangesMade.size()) return 0;

  // An exchange without a daily limit has the limit 0 in the table, and is possible only once.
  const int limit = std::max(exchange.limit, 1);
  return limit - exchangesMade[index];
}

void CHDExchangeLayer::onNodeLoaded() {
  exchanges_ = RowList::createAt(m_pExchangeListLayer, [this](int id) { return makeRow(id); });
}

void CHDExchangeLayer::updateLayer() {
  m_pTtfHeraldryQuantity->setText(heraldryPrefix_ + std::to_string(g_player.heraldry));
  exchanges_->setCount(exchangeTable().size());
}

void CHDExchangeLayer::heraldryExchangeSuccess() { heraldryPrefix_.clear(); }

// Creates the row of an exchange. The ids count from 0, like the rows of the list.
engine::Ref<engine::Node> CHDExchangeLayer::makeRow(int id) {
  const HeraldryExchangeData* exchange = exchangeTable().getHeraldryExchangeData(id);
  if (!exchange) return nullptr;
  const auto row = engine::readLayout("layout/hd/BossDuiHuanItemLayer.layout");
  if (!row) return nullptr;

  const Thing item{.kind = Thing::Item, .id = exchange->item, .count = exchange->count};
  showThing(engine::Ref<engine::Node>(row->find("m_pItemNode")), item, kLetTapThrough);
  setChildText(*row, "m_pItemName", lookOf(item).name);
  setChildText(*row, "m_pItemExchangeQuantity", formatText("%d", exchange->price));

  const bool hasDailyLimit = exchange->limit > 0;
  const uint32_t exchangesLeftText = hasDailyLimit ? texts::exchangesLeftToday : texts::exchangesLeftEver;
  setChildText(*row, "m_pItemExchangeIntro", gameText(exchangesLeftText, heraldryExchangesLeft(*exchange)));

  // This button covers the whole row, and lies below the button for the exchange.
  if (auto* infoButton = findChild<engine::Button>(*row, "m_pTouchLayer")) {
    infoButton->onClick([item](engine::Node*) {
      playClickSound();
      openThingInfo(item);
    });
  }
  if (auto* exchangeButton = findChild<engine::Button>(*row, "m_pBtnExchange")) {
    exchangeButton->onClick([this, id](engine::Node*) { OnBtn_Exchange_Click(id); });
  }
  return row;
}

// Opens the popup in which the player chooses the number of exchanges.
void CHDExchangeLayer::OnBtn_Exchange_Click(int id) {
  const HeraldryExchangeData* exchange = exchangeTable().getHeraldryExchangeData(id);
  if (isWaitingForReply() || !exchange) return;
  playClickSound();

  if (int64_t{g_player.heraldry} < exchange->price) return showTip(texts::tooLittleHeraldry);
  const int maxCount = maxExchanges(*exchange);
  if (maxCount <= 0) return showTip(texts::noExchangesLeft);
  openPopup<CHDExchangeQuantityLayer>(*exchange, maxCount);
}

}  // namespace Halvorn
