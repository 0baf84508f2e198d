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

enum BoardEventRequest : uint8_t { ExchangeWithMerchant = 33 };

namespace texts {
constexpr uint32_t timeLeft = 1131, exchangesLeft = 1133, eventOver = 1134, noExchangesLeft = 1819, tooFewItems = 74,
                   tooFewIngots = 172, tooLittleSilver = 191, confirmExchange = 1445, exchanged = 1327, received = 1328;
}

// Returns the offers of the merchant who belongs to a board event.
const CMerchantConfigData::List& offersOf(int eventId) {
  static const CMerchantConfigData::List kNoOffers;
  const auto* offers = tables().merchantConfigData.GetSMerchantConfigDataByType(eventId);
  return offers ? *offers : kNoOffers;
}

// Returns the id of the text that says what the player lacks for an exchange. Returns 0 if he can pay the price.
uint32_t findMissingGoodsText(const _SMerchantConfigData& offer) {
  for (const Goods& goods : offer.price) {
    const auto count = static_cast<int64_t>(goods.count);
    if (goods.kind == Thing::Item && g_player.CountOf(goods.id) < count) return texts::tooFewItems;
    if (goods.kind == Thing::Ingots && !hasIngots(count)) return texts::tooFewIngots;
    if (goods.kind == Thing::Silver && !hasSilver(count)) return texts::tooLittleSilver;
  }
  return 0;
}

}  // namespace

// --- A row with an offer of the merchant ---

CMerchantItem::CMerchantItem() {
  onClick("OnBtn_Exchange_Click", [this](engine::Node*) { onExchange_(); });
}

void CMerchantItem::Initialize(const _SMerchantConfigData& offer, bool canExchange, std::function<void()> onExchange) {
  onExchange_ = std::move(onExchange);
  showRewardWithBubble(things_[0], Thing::of(offer.price[0]));
  showRewardWithBubble(things_[1], Thing::of(offer.price[1]));
  showRewardWithBubble(things_[2], Thing::of(offer.goods));
  if (!canExchange) m_pBtn_Exchange->setBackground("texture/kit/button_off.png");
}

// --- The popup of the merchant ---

CMerchantLayer::CMerchantLayer() : CBoardEvent("m_pRetainTime", "m_pMerchantDesc") {}

void CMerchantLayer::onNodeLoaded() {
  timeCaption_ = texts::timeLeft;
  offerRows_ = RowList::createAt(m_pContainer, [this](int index) { return makeRow(index); });
  addScrollArrows(*offerRows_);
}

void CMerchantLayer::onInitialized() {
  if (!findEventRow()) Logger::LogError("CMerchantLayer::onEnter() pActivityData is null ");
}

// Returns how many exchanges the player can still make. In this event, the fields of the state have a special meaning:
// `claimed` is the limit, and `progress` is the number of exchanges that he has made.
int64_t CMerchantLayer::exchangesLeft() const {
  const int64_t maxExchanges = eventState().claimed;
  const int64_t exchangesMade = eventState().progress;
  return std::max<int64_t>(0, maxExchanges - exchangesMade);
}

void CMerchantLayer::updateLayer() {
  m_pRetainNum->setText(formatText("%s: %d", GameString(texts::exchangesLeft), exchangesLeft()));
  offerRows_->setCount(static_cast<int>(offersOf(id()).size()));
}

void CMerchantLayer::updateTime() {
  CBoardEvent::updateTime();
  if (!isOver()) return;

  // The base class has just hidden this label, because no time remains.
  time_->setVisible(true);
  time_->setText(GameString(texts::eventOver));

  if (isEndShown_) return;
  isEndShown_ = true;
  updateLayer();  // makes the buttons of all offers look disabled
}

engine::Ref<engine::Node> CMerchantLayer::makeRow(int index) {
  const _SMerchantConfigData& offer = *offersOf(id())[static_cast<size_t>(index)];
  const bool canPay = findMissingGoodsText(offer) == 0;
  const bool canExchange = !isOver() && exchangesLeft() >= 1 && canPay;

  const auto row = createFromLayout<CMerchantItem>("layout/Active/MerchantItem.layout");
  row->Initialize(offer, canExchange, [this, &offer] { exchange(offer); });
  return row;
}

void CMerchantLayer::exchange(const _SMerchantConfigData& offer) {
  if (!acceptTap()) return;
  if (isOver()) return showTip(texts::eventOver);
  if (exchangesLeft() < 1) return showTip(texts::noExchangesLeft);
  const uint32_t missingGoodsText = findMissingGoodsText(offer);
  if (missingGoodsText != 0) return showTip(missingGoodsText);

  report("行商易物兑换", {{"times", "1"}});  // counts the tap, even if the player then cancels the exchange
  const auto sendExchange = [offerId = offer.id] {
    GameNet::Request(12, ExchangeWithMerchant, 2)
        .U16(static_cast<uint16_t>(offerId))
        .Send(GameNet::Wait::SpinnerAtOnce);
    Logger::LogInfo("行商义务 %d", offerId);
  };
  showConfirmationBox(
      {.text = GameString(texts::confirmExchange), .titlePicture = "texture/picture/lb_tips.png", .yes = sendExchange});
}

void showExchangeTips(const Thing& received) {
  constexpr int kFontSize = 25;
  std::vector<TipLine> lines = {{GameString(texts::exchanged), TipLine::Gain, kFontSize}};
  const std::string name = lookOf(received).name;
  if (!name.empty()) lines.push_back({gameText(texts::received, name, received.count), TipLine::Gain, kFontSize});
  ShowTipLines(lines);
}

}  // namespace Halvorn
