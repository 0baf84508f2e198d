#include "Classes/UI/Events/HongbaoLayer.h"

#include <algorithm>
#include <ranges>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Requests/Activities.h"

namespace Halvorn {
namespace {

using Data::EventRedPacket;
using Data::g_events;
using Tier = GameNet::_t_hongbao_oper_data;

namespace texts {
constexpr uint32_t eventCountdown = 475, opensIn = 476, closesIn = 1995, rankingOfShares = 482, ownRank = 484,
                   ownShare = 486, days = 417, hours = 418, minutes = 419, seconds = 1129;
}

// Ids of the texts that differ between the red packets.
struct PacketTexts {
  uint32_t condition;     // says who can grab a share
  uint32_t rankingTitle;  // used until the packet opens

  // Says which level, combat power or recharge the player has. 0 for packets whose tiers are ranks: all of them use
  // texts::ownRank.
  uint32_t ownAmountText = 0;
};
// The first row belongs to the packet with the id 1, and so on. The comments say what decides a player's tier.
constexpr PacketTexts kPacketTexts[] = {
    {.condition = 477, .rankingTitle = 481, .ownAmountText = 1992},  // level
    {.condition = 478, .rankingTitle = 481},                         // rank by level
    {.condition = 490, .rankingTitle = 479, .ownAmountText = 494},   // combat power
    {.condition = 491, .rankingTitle = 479},                         // rank by combat power
    {.condition = 492, .rankingTitle = 480, .ownAmountText = 1993},  // recharged ingots
    {.condition = 493, .rankingTitle = 480},                         // rank by recharged ingots
};

// Returns null if the client doesn't know the packet's id.
const PacketTexts* findTexts(const EventRedPacket& packet) {
  const bool isKnown = packet.id >= 1 && packet.id <= std::size(kPacketTexts);
  return isKnown ? &kPacketTexts[packet.id - 1] : nullptr;
}

// Returns whether the time has come to grab shares. Stays true after the packet has closed.
bool hasOpened(const EventRedPacket& packet) {
  const uint32_t secondsUntilOpening = packet.opens;
  return secondsUntilOpening == 0;
}

// Returns the ranking of a red packet: the signed-in player's own record, and then the best players. Returns an empty
// list until the server has sent the ranking.
const std::vector<GameNet::_str_redpackage_info>& rankingOf(const EventRedPacket& packet) {
  static const std::vector<GameNet::_str_redpackage_info> kNoPlayers;
  const auto found = g_events.mHongbaoRank.find(packet.id);
  return found != g_events.mHongbaoRank.end() ? found->second : kNoPlayers;
}

// --- Texts in the list and on the screen of a single packet ---

// Returns the last rank that belongs to a tier. The packet must have a tier.
uint32_t worstRank(const EventRedPacket& packet) {
  const auto worstOfTier = [](const Tier& tier) -> uint32_t { return tier.highest; };
  return std::ranges::max(std::views::transform(packet.tiers, worstOfTier));
}

// Returns the lowest level, combat power or recharge that belongs to a tier. The packet must have a tier.
uint32_t lowestAmount(const EventRedPacket& packet) {
  const auto lowestOfTier = [](const Tier& tier) -> uint32_t { return tier.lowest; };
  return std::ranges::min(std::views::transform(packet.tiers, lowestOfTier));
}

// Returns the text that says which players can grab a share: those from a certain level on, for example, or the first
// 100 of a ranking.
std::string conditionText(const EventRedPacket& packet) {
  const PacketTexts* packetTexts = findTexts(packet);
  if (!packetTexts || packet.tiers.empty()) return "";
  const uint32_t limit = packet.asksForRank() ? worstRank(packet) : lowestAmount(packet);
  return gameText(packetTexts->condition, limit);
}

void showName(const engine::Ref<engine::Sprite>& sprite, const EventRedPacket& packet) {
  sprite->setVisible(findTexts(packet) != nullptr);
  const uint32_t pictureNumber = packet.id - 1;
  sprite->setPicture(formatText("texture/hongbao/title%u.png", pictureNumber));
}

std::string formatCountdown(uint32_t seconds) {
  constexpr uint32_t kSecondsPerMinute = 60, kSecondsPerHour = 3600, kSecondsPerDay = 86400;
  const uint32_t days = seconds / kSecondsPerDay;
  const uint32_t hours = seconds % kSecondsPerDay / kSecondsPerHour;
  const uint32_t minutes = seconds % kSecondsPerHour / kSecondsPerMinute;
  const uint32_t secondsOfMinute = seconds % kSecondsPerMinute;

  const std::string daysText = days > 0 ? formatText("%u%s", days, GameString(texts::days)) : "";
  return daysText + formatText("%2u%s%2u%s%2u%s", hours, GameString(texts::hours), minutes, GameString(texts::minutes),
                               secondsOfMinute, GameString(texts::seconds));
}

// Returns two countdowns: to the beginning and to the end of a period. Omits the first one once the period has begun.
std::string formatCountdowns(uint32_t secondsUntilBegin, uint32_t secondsUntilEnd) {
  const std::string end = formatCountdown(secondsUntilEnd);
  return secondsUntilBegin > 0 ? formatCountdown(secondsUntilBegin) + " - " + end : end;
}

// Returns the caption of the countdown to the packet's opening, and later to its closing.
const char* openingCaption(const EventRedPacket& packet) {
  return GameString(hasOpened(packet) ? texts::closesIn : texts::opensIn);
}

}  // namespace

// --- The tab ---

CHongbaoLayer::CHongbaoLayer() {
  onClick("OnBtn_Return_Click", [this](engine::Node*) {
    playClickSound();
    showList();
  });
}

void CHongbaoLayer::onNodeLoaded() {
  packets_ = RowList::createAt(list, [this](int index) { return makeRow(index); });
  showList();
}

void CHongbaoLayer::onEnter() {
  CGameLayer::onEnter();
  schedule(&CHongbaoLayer::updateCountdowns, {.interval = 1});
}

void CHongbaoLayer::updateLayer() { packets_->setCount(static_cast<int>(g_events.vHbActivity.size())); }

engine::Ref<engine::Node> CHongbaoLayer::makeRow(int index) {
  const auto packetIndex = static_cast<size_t>(index);
  const auto row = createFromLayout<CHongbaoItemLayer>("layout/Active/HongbaoItem.layout");
  row->show(g_events.vHbActivity[packetIndex], [this, packetIndex] { showPacket(packetIndex); });
  return row;
}

void CHongbaoLayer::updateCountdowns(float) {
  if (!isShown()) return;

  // The rows aren't created anew, because a finger may be on one of them.
  for (size_t i = 0; i < g_events.vHbActivity.size(); ++i) {
    auto* row = dynamic_cast<CHongbaoItemLayer*>(packets_->row(static_cast<int>(i)));
    if (row) row->updateCountdowns(g_events.vHbActivity[i]);
  }
  info->updateCountdowns();
}

void CHongbaoLayer::showList() {
  detail->setVisible(false);
  packets_->setVisible(true);
  rule->setVisible(true);
}

void CHongbaoLayer::showPacket(size_t packetIndex) {
  if (packetIndex >= g_events.vHbActivity.size()) return;
  playClickSound();
  detail->setVisible(true);
  packets_->setVisible(false);
  rule->setVisible(false);
  info->show(packetIndex);
}

// --- A row of the list ---

CHongbaoItemLayer::CHongbaoItemLayer() {
  onClick("OnBtn_Enter_Click", [this](engine::Node*) { onButtonTapped_(); });
}

void CHongbaoItemLayer::show(const EventRedPacket& packet, std::function<void()> onButtonTapped) {
  onButtonTapped_ = std::move(onButtonTapped);
  showName(m_pType, packet);
  m_pTtfCondition->setText(conditionText(packet));
  updateCountdowns(packet);
}

// Shows when the event begins and ends, and when the packet opens and closes. The packet has these times as seconds
// from now.
void CHongbaoItemLayer::updateCountdowns(const EventRedPacket& packet) {
  const std::string eventCountdowns = formatCountdowns(packet.begins, packet.ends);
  const std::string packetCountdowns = formatCountdowns(packet.opens, packet.closes);
  m_pTtfActiveTime->setText(formatText("%s: %s", GameString(texts::eventCountdown), eventCountdowns));
  m_pTtfSecKillTime->setText(formatText("%s: %s", openingCaption(packet), packetCountdowns));
}

// --- One red packet ---

CHongbaoInfoLayer::CHongbaoInfoLayer() {
  onClick("OnBtn_SecKill_Click", &CHongbaoInfoLayer::OnBtn_SecKill_Click);
  onClick("OnBtn_Refresh_Click", &CHongbaoInfoLayer::OnBtn_Refresh_Click);
}

void CHongbaoInfoLayer::onNodeLoaded() {
  rankedPlayers_ = RowList::createAt(ranking, [this](int index) { return makeRankingRow(index); });
}

const EventRedPacket* CHongbaoInfoLayer::findPacket() const {
  return packetIndex_ < g_events.vHbActivity.size() ? &g_events.vHbActivity[packetIndex_] : nullptr;
}

void CHongbaoInfoLayer::requestData() {
  const EventRedPacket* packet = findPacket();
  if (packet && isShown()) GameNet::requestRedPacketRanking(packet->id, hasOpened(*packet));
}

void CHongbaoInfoLayer::show(size_t packetIndex) {
  packetIndex_ = packetIndex;
  requestData();
  rankedPlayers_->setCount(0);  // otherwise, the list would keep the scroll position of the last packet
  updateLayer();
}

void CHongbaoInfoLayer::updateLayer() {
  const EventRedPacket* packet = findPacket();
  if (!packet) return rankedPlayers_->setCount(0);

  showName(m_pType, *packet);
  m_pTtfCondition->setText(conditionText(*packet));
  showTiers(*packet);
  showOwnValue(*packet);
  showOwnShare(*packet);
  showRanking(*packet);
  updateCountdowns();
}

// Shows the tiers with their remaining shares. The player's own tier is red.
void CHongbaoInfoLayer::showTiers(const EventRedPacket& packet) {
  constexpr engine::Color kOtherTier{19, 16, 74}, kOwnTier{255, 0, 0};
  for (size_t i = 0; i < tierRanges_.size(); ++i) {
    const bool exists = i < packet.tiers.size();
    tierRanges_[i]->setVisible(exists);
    tierShares_[i]->setVisible(exists);
    if (!exists) continue;

    const Tier& tier = packet.tiers[i];
    const bool hasUpperLimit = tier.highest != 0;
    tierRanges_[i]->setText(hasUpperLimit ? formatText("%u - %u: ", tier.lowest, tier.highest)
                                          : formatText("%u - ∞: ", tier.lowest));
    tierShares_[i]->setText(std::to_string(tier.left));

    const engine::Color color = packet.isFor(tier) ? kOwnTier : kOtherTier;
    tierRanges_[i]->setColor(color);
    tierShares_[i]->setColor(color);
  }
}

// Shows the level, combat power, recharge or rank that decides the player's tier.
void CHongbaoInfoLayer::showOwnValue(const EventRedPacket& packet) {
  if (packet.decidingValue() == EventRedPacket::kUnknown) {
    m_pTtfMyCond->setText("---");
  } else if (packet.asksForRank()) {
    m_pTtfMyCond->setText(formatText("%s %u", GameString(texts::ownRank), packet.rank));
  } else if (const PacketTexts* packetTexts = findTexts(packet)) {
    setText(m_pTtfMyCond, packetTexts->ownAmountText, packet.amount);
  }
}

void CHongbaoInfoLayer::showOwnShare(const EventRedPacket& packet) {
  const auto& players = rankingOf(packet);
  m_pTtfAward->setVisible(packet.grabbed && !players.empty());
  if (players.empty()) return;
  const GameNet::_str_redpackage_info& ownRecord = players.front();
  const uint32_t ownShare = ownRecord.amount;
  setText(m_pTtfAward, texts::ownShare, ownShare);
}

void CHongbaoInfoLayer::showRanking(const EventRedPacket& packet) {
  const auto& players = rankingOf(packet);
  // The list leaves out the player's own record.
  const int shownPlayers = players.empty() ? 0 : static_cast<int>(players.size()) - 1;
  rankedPlayers_->setCount(shownPlayers);
  nobody->setVisible(shownPlayers == 0);

  // Until the packet opens, the players are ranked by the value that decides their tiers, and the title names this
  // value. Then they are ranked by their shares. An unknown packet has only the title for the shares.
  const PacketTexts* packetTexts = findTexts(packet);
  const bool isRankedByValue = packetTexts && !hasOpened(packet);
  setText(m_pTtfRankTitle, isRankedByValue ? packetTexts->rankingTitle : texts::rankingOfShares);
}

// Creates a row of the ranking. Before the packet opens, it shows the value that decides the player's tier. Later, it
// shows the size of his share.
engine::Ref<engine::Node> CHongbaoInfoLayer::makeRankingRow(int index) const {
  const auto row = createFromLayout<CHongbaoRankItemLayer>("layout/Active/HongbaoRankItem.layout");
  const EventRedPacket& packet = *findPacket();  // not null, because the list has no rows without a packet
  const auto& players = rankingOf(packet);
  const auto playerIndex = static_cast<size_t>(index) + 1;  // skips the player's own record
  if (playerIndex >= players.size()) return row;

  const GameNet::_str_redpackage_info& player = players[playerIndex];
  row->show(player, hasOpened(packet) ? player.amount : player.decidingValue);
  return row;
}

void CHongbaoInfoLayer::updateCountdowns() {
  const EventRedPacket* packet = findPacket();
  if (!packet) return;

  m_pTtfActiveTime->setText(formatCountdowns(packet->begins, packet->ends));
  openingCaption_->setText(openingCaption(*packet));
  m_pTtfSecKillTime->setText(formatCountdown(hasOpened(*packet) ? packet->closes : packet->opens));

  const bool canGrab = hasOpened(*packet) && packet->ownTier() && !packet->grabbed;
  const bool mustWait = secondsUntilRefresh_ > 0;
  m_pBtnSecKill->setEnabled(canGrab);
  m_pBtnRefresh->setEnabled(hasOpened(*packet) && !mustWait);
  m_pTtfRefreshDownCount->setVisible(mustWait);
  m_pTtfRefreshDownCount->setText(std::to_string(secondsUntilRefresh_));
}

void CHongbaoInfoLayer::OnBtn_SecKill_Click() {
  const EventRedPacket* packet = findPacket();
  const Tier* ownTier = packet ? packet->ownTier() : nullptr;
  if (isWaitingForReply() || !ownTier) return;
  playClickSound();
  GameNet::grabRedPacket(packet->id, ownTier->id);
}

void CHongbaoInfoLayer::OnBtn_Refresh_Click() {
  constexpr int kSecondsBetweenRefreshes = 10;
  if (!findPacket()) return;
  playClickSound();
  requestData();
  secondsUntilRefresh_ = kSecondsBetweenRefreshes;
  schedule(&CHongbaoInfoLayer::cfRefreshDownCount, {.interval = 1, .times = kSecondsBetweenRefreshes});
  updateLayer();
}

// Called every second until the player can request the ranking again.
void CHongbaoInfoLayer::cfRefreshDownCount(float) {
  --secondsUntilRefresh_;
  updateCountdowns();
}

void CHongbaoRankItemLayer::show(const GameNet::_str_redpackage_info& player, uint32_t value) {
  constexpr float kNameWidth = 120;
  m_pTtfName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pTtfName, kNameWidth);
  m_pTtfData->setText(std::to_string(value));
}

}  // namespace Halvorn
