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
constexpr uint32_t tooLittle = 552, noneLeft = 555, leftToday = 2107, left = 2108;
}

const CHeraldryExchangeData& table() { return tables().heraldryExchangeData; }

}  // namespace

int heraldryExchangesLeft(const HeraldryExchangeData& goods) {
  const auto& taken = Data::g_campaign.heraldryExchanges;
  const auto place = static_cast<size_t>(goods.id);
  return place < taken.size() ? std::max(goods.limit, 1) - taken[place] : 0;
}

void CHDExchangeLayer::onNodeLoaded() {
  goods_ = RowList::createAt(m_pExchangeListLayer, [this](int id) { return makeRow(id); });
}

void CHDExchangeLayer::updateLayer() {
  m_pTtfHeraldryQuantity->setText(mark_ + std::to_string(g_player.heraldry));
  goods_->setCount(table().size());
}

void CHDExchangeLayer::heraldryExchangeSuccess() { mark_.clear(); }

engine::Ref<engine::Node> CHDExchangeLayer::makeRow(int id) {
  const HeraldryExchangeData* goods = table().getHeraldryExchangeData(id);
  const auto row = goods ? engine::readLayout("layout/hd/BossDuiHuanItemLayer.layout") : nullptr;
  if (!row) return nullptr;
  const Thing thing{Thing::Item, goods->item, goods->count};
  showThing(engine::Ref<engine::Node>(row->find("m_pItemNode")), thing, kLetTapThrough);
  if (auto* whole = findChild<engine::Button>(*row, "m_pTouchLayer")) {
    whole->onClick([thing](engine::Node*) {
      playClickSound();
      openThingInfo(thing);
    });
  }
  setChildText(*row, "m_pItemName", lookOf(thing).name);
  setChildText(*row, "m_pItemExchangeQuantity", formatText("%d", goods->price));
  setChildText(*row, "m_pItemExchangeIntro",
               gameText(goods->limit > 0 ? texts::leftToday : texts::left, heraldryExchangesLeft(*goods)));
  if (auto* button = findChild<engine::Button>(*row, "m_pBtnExchange")) {
    button->onClick([this, id](engine::Node*) { OnBtn_Exchange_Click(id); });
  }
  return row;
}

void CHDExchangeLayer::OnBtn_Exchange_Click(int id) {
  const HeraldryExchangeData* goods = table().getHeraldryExchangeData(id);
  if (isWaitingForReply() || !goods) return;
  playClickSound();
  if (static_cast<int64_t>(g_player.heraldry) < goods->price) return showTip(texts::tooLittle);
  int most = std::min(heraldryExchangesLeft(*goods), UINT8_MAX);  // the number travels as a byte
  if (goods->price > 0) most = std::min(most, static_cast<int>(g_player.heraldry) / goods->price);
  if (most <= 0) return showTip(texts::noneLeft);
  openPopup<CHDExchangeQuantityLayer>(*goods, most);
}

}  // namespace Halvorn
