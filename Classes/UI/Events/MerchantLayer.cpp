#include "Classes/UI/Events/MerchantLayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/GoodsTips.h"

namespace Halvorn {

namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t noExchanges = 1819, fewItems = 74, fewIngots = 172, littleSilver = 191, offerEnds = 1131,
                   left = 1133, over = 1134, exchanged = 1327, received = 1328, sure = 1445;
}

const CMerchantConfigData::List& offersOf(int event) {
  static const CMerchantConfigData::List kNone;
  const auto* offers = tables().merchantConfigData.GetSMerchantConfigDataByType(event);
  return offers ? *offers : kNone;
}

// The text for the first cost that the player cannot pay; 0 when there is none.
uint32_t missing(const _SMerchantConfigData& offer) {
  for (const Goods& cost : offer.price) {
    const auto count = static_cast<int64_t>(cost.count);
    if (cost.kind == Thing::Item && g_player.CountOf(cost.id) < count) return texts::fewItems;
    if (cost.kind == Thing::Ingots && !hasIngots(count)) return texts::fewIngots;
    if (cost.kind == Thing::Silver && !hasSilver(count)) return texts::littleSilver;
  }
  return 0;
}

}  // namespace

CMerchantItem::CMerchantItem() {
  for (const char* name : {"m_pCostItem01", "m_pCostItem02", "m_pCostItem03"}) {
    slots_.emplace_back(this, name);
  }
  onClick("OnBtn_Exchange_Click", [this](engine::Node*) { exchange_(); });
}

void CMerchantItem::Initialize(const _SMerchantConfigData& offer, bool dimmed, std::function<void()> exchange) {
  exchange_ = std::move(exchange);
  showExplained(slots_[0], Thing::of(offer.price[0]));
  showExplained(slots_[1], Thing::of(offer.price[1]));
  showExplained(slots_[2], Thing::of(offer.goods));
  if (dimmed) m_pBtn_Exchange->setBackground("texture/kit/button_off.png");  // a tap still says why
}

CMerchantLayer::CMerchantLayer() : CBoardEvent("m_pRetainTime", "m_pMerchantDesc") {}

void CMerchantLayer::onNodeLoaded() {
  timeCaption_ = texts::offerEnds;
  offers_ = RowList::createAt(m_pContainer, [this](int index) { return makeRow(index); });
  addScrollArrows(*offers_);
}

void CMerchantLayer::build() {
  if (!row()) Logger::LogError("CMerchantLayer::onEnter() pActivityData is null ");
}

int64_t CMerchantLayer::exchangesLeft() const {
  return std::max<int64_t>(0, record().claimed - static_cast<int64_t>(record().progress));
}

void CMerchantLayer::updateLayer() {
  m_pRetainNum->setText(formatText("%s: %d", GameString(texts::left), exchangesLeft()));
  offers_->setCount(static_cast<int>(offersOf(id()).size()));
}

void CMerchantLayer::updateTime() {
  CBoardEvent::updateTime();
  if (!isOver()) return;
  time_->setVisible(true);
  time_->setText(GameString(texts::over));
  if (!std::exchange(wasOver_, true)) updateLayer();
}

engine::Ref<engine::Node> CMerchantLayer::makeRow(int index) {
  const auto row = createFromLayout<CMerchantItem>("layout/Active/MerchantItem.layout");
  const _SMerchantConfigData& offer = *offersOf(id())[static_cast<size_t>(index)];
  row->Initialize(offer, isOver() || exchangesLeft() < 1 || missing(offer), [this, &offer] { exchange(offer); });
  return row;
}

void CMerchantLayer::exchange(const _SMerchantConfigData& offer) {
  if (!goesOn()) return;
  if (isOver()) return showTip(texts::over);
  if (exchangesLeft() < 1) return showTip(texts::noExchanges);
  if (const uint32_t text = missing(offer)) return showTip(text);
  report("行商易物兑换", {{"times", "1"}});
  showConfirmationBox(
      {.text = GameString(texts::sure), .titlePicture = "texture/picture/lb_tips.png", .yes = [id = offer.id] {
         GameNet::Request(12, 33, 2).U16(static_cast<uint16_t>(id)).Send(GameNet::Wait::SpinnerAtOnce);
         Logger::LogInfo("行商义务 %d", id);
       }});
}

void showExchangeTips(const Thing& product) {
  constexpr int kSize = 25;
  std::vector<TipLine> lines = {{GameString(texts::exchanged), TipLine::Gain, kSize}};
  const std::string name = lookOf(product).name;
  if (!name.empty()) lines.push_back({gameText(texts::received, name, product.count), TipLine::Gain, kSize});
  ShowTipLines(lines);
}

}  // namespace Halvorn
