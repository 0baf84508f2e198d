#include "Classes/UI/Events/HongbaoLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Requests/Activities.h"

namespace Halvorn {
namespace {

using Data::EventRedPacket;
using Data::g_events;

namespace texts {
constexpr uint32_t activeTime = 475, opensIn = 476, grabbedRanking = 482, ownRank = 484, grabbed = 486, closesIn = 1995;
}

// By type, from 1. The ranks have one text for all.
struct Kind {
  uint32_t condition, ranking, own;
};
constexpr Kind kKinds[] = {{477, 481, 1992}, {478, 481, 0},    {490, 479, 494},
                           {491, 479, 0},    {492, 480, 1993}, {493, 480, 0}};

const Kind* kindOf(const EventRedPacket& packet) {
  return packet.id >= 1 && packet.id <= std::size(kKinds) ? &kKinds[packet.id - 1] : nullptr;
}

std::string conditionOf(const EventRedPacket& packet) {
  const Kind* kind = kindOf(packet);
  if (!kind || packet.tiers.empty()) return "";
  uint32_t lowest = ~0u, highest = 0;
  for (const auto& tier : packet.tiers) {
    lowest = std::min<uint32_t>(lowest, tier.lowest);
    highest = std::max<uint32_t>(highest, tier.highest);
  }
  return gameText(kind->condition, packet.asksForRank() ? highest : lowest);
}

void showTitle(const engine::Ref<engine::Sprite>& sprite, const EventRedPacket& packet) {
  sprite->setVisible(kindOf(packet) != nullptr);
  sprite->setPicture(formatText("texture/hongbao/title%u.png", packet.id - 1));
}

std::string countdown(uint32_t seconds) {
  constexpr uint32_t kDays = 417, kHours = 418, kMinutes = 419, kSeconds = 1129;
  const std::string days = seconds >= 86400 ? formatText("%u%s", seconds / 86400, GameString(kDays)) : "";
  return days + formatText("%2u%s%2u%s%2u%s", seconds / 3600 % 24, GameString(kHours), seconds / 60 % 60,
                           GameString(kMinutes), seconds % 60, GameString(kSeconds));
}
// Until something begins, as long as it has not, and until it ends.
std::string countdowns(uint32_t begin, uint32_t end) {
  return (begin ? countdown(begin) + " - " : "") + countdown(end);
}
// What the seconds until packets can be grabbed, or no longer, are called.
const char* windowTitle(const EventRedPacket& packet) {
  return GameString(packet.opens ? texts::opensIn : texts::closesIn);
}

}  // namespace

// --- All of them ---

CHongbaoLayer::CHongbaoLayer() {
  onClick("OnBtn_Return_Click", [this](engine::Node*) {
    playClickSound();
    showDetail(false);
  });
}

void CHongbaoLayer::onNodeLoaded() {
  packets_ = RowList::createAt(list, [this](int index) {
    const auto row = createFromLayout<CHongbaoItemLayer>("layout/Active/HongbaoItem.layout");
    const auto packet = static_cast<size_t>(index);
    row->show(g_events.vHbActivity[packet], [this, packet] { open(packet); });
    return row;
  });
  showDetail(false);
}

void CHongbaoLayer::onEnter() {
  CGameLayer::onEnter();
  schedule(&CHongbaoLayer::everySecond, {.interval = 1});
}

void CHongbaoLayer::updateLayer() { packets_->setCount(static_cast<int>(g_events.vHbActivity.size())); }

void CHongbaoLayer::everySecond(float) {
  if (!isShown()) return;
  // The rows stay: a finger may be on one.
  for (size_t packet = 0; packet < g_events.vHbActivity.size(); ++packet) {
    auto* row = dynamic_cast<CHongbaoItemLayer*>(packets_->row(static_cast<int>(packet)));
    if (row) row->showTimes(g_events.vHbActivity[packet]);
  }
  if (auto* info = dynamic_cast<CHongbaoInfoLayer*>(detail->find("info"))) info->showTimes();
}

void CHongbaoLayer::showDetail(bool shown) {
  detail->setVisible(shown);
  packets_->setVisible(!shown);
  rule->setVisible(!shown);
}

void CHongbaoLayer::open(size_t packet) {
  if (packet >= g_events.vHbActivity.size()) return;
  playClickSound();
  showDetail(true);
  if (auto* info = dynamic_cast<CHongbaoInfoLayer*>(detail->find("info"))) info->show(packet);
}

CHongbaoItemLayer::CHongbaoItemLayer() {
  onClick("OnBtn_Enter_Click", [this](engine::Node*) { enter_(); });
}

void CHongbaoItemLayer::show(const EventRedPacket& packet, std::function<void()> enter) {
  enter_ = std::move(enter);
  showTitle(m_pType, packet);
  m_pTtfCondition->setText(conditionOf(packet));
  showTimes(packet);
}

void CHongbaoItemLayer::showTimes(const EventRedPacket& packet) {
  m_pTtfActiveTime->setText(GameString(texts::activeTime) + (": " + countdowns(packet.begins, packet.ends)));
  m_pTtfSecKillTime->setText(windowTitle(packet) + (": " + countdowns(packet.opens, packet.closes)));
}

// --- One of them ---

CHongbaoInfoLayer::CHongbaoInfoLayer() {
  onClick("OnBtn_SecKill_Click", &CHongbaoInfoLayer::OnBtn_SecKill_Click);
  onClick("OnBtn_Refresh_Click", &CHongbaoInfoLayer::OnBtn_Refresh_Click);
}

const EventRedPacket* CHongbaoInfoLayer::packet() const {
  return index_ < g_events.vHbActivity.size() ? &g_events.vHbActivity[index_] : nullptr;
}

void CHongbaoInfoLayer::requestData() {
  const EventRedPacket* shown = packet();
  if (shown && isShown()) GameNet::requestRedPacketRanking(shown->id, shown->opens == 0);
}

void CHongbaoInfoLayer::onNodeLoaded() {
  ranking_ = RowList::createAt(ranking, [this](int index) {
    const auto row = createFromLayout<CHongbaoRankItemLayer>("layout/Active/HongbaoRankItem.layout");
    const auto place = static_cast<size_t>(index) + 1;  // behind the player's own record
    const auto& players = g_events.mHongbaoRank[packet()->id];
    if (place < players.size()) row->show(players[place], packet()->opens == 0);
    return row;
  });
}

void CHongbaoInfoLayer::show(size_t packet) {
  index_ = packet;
  requestData();
  ranking_->setCount(0);  // another one, which begins at its top
  updateLayer();
}

void CHongbaoInfoLayer::updateLayer() {
  constexpr engine::Color kPlain{19, 16, 74}, kOwn{255, 0, 0};
  const EventRedPacket* shown = packet();
  if (!shown) return ranking_->setCount(0);
  const Kind* kind = kindOf(*shown);
  const bool isOpen = shown->opens == 0;
  showTitle(m_pType, *shown);
  m_pTtfCondition->setText(conditionOf(*shown));

  for (size_t i = 0; i < tiers_.size(); ++i) {
    const bool exists = i < shown->tiers.size();
    tiers_[i]->setVisible(exists);
    left_[i]->setVisible(exists);
    if (!exists) continue;
    const GameNet::_t_hongbao_oper_data tier = shown->tiers[i];
    tiers_[i]->setText(tier.highest ? formatText("%u - %u: ", tier.lowest, tier.highest)
                                    : formatText("%u - ∞: ", tier.lowest));
    left_[i]->setText(std::to_string(tier.left));
    for (const auto& label : {tiers_[i], left_[i]}) {
      label->setColor(shown->isFor(tier) ? kOwn : kPlain);
    }
  }

  if (shown->decidingValue() == EventRedPacket::kUnknown) {
    m_pTtfMyCond->setText("---");
  } else if (shown->asksForRank()) {
    m_pTtfMyCond->setText(formatText("%s %u", GameString(texts::ownRank), shown->rank));
  } else if (kind) {
    setText(m_pTtfMyCond, kind->own, shown->amount);
  }
  const auto players = g_events.mHongbaoRank.find(shown->id);
  const bool isRanked = players != g_events.mHongbaoRank.end() && !players->second.empty();
  m_pTtfAward->setVisible(shown->grabbed && isRanked);
  if (isRanked) setText(m_pTtfAward, texts::grabbed, uint32_t{players->second.front().amount});
  ranking_->setCount(isRanked ? static_cast<int>(players->second.size()) - 1 : 0);
  nobody->setVisible(ranking_->count() == 0);
  setText(m_pTtfRankTitle, isOpen || !kind ? texts::grabbedRanking : kind->ranking);
  showTimes();
}

void CHongbaoInfoLayer::showTimes() {
  const EventRedPacket* shown = packet();
  if (!shown) return;
  const bool isOpen = shown->opens == 0;
  m_pTtfActiveTime->setText(countdowns(shown->begins, shown->ends));
  window->setText(windowTitle(*shown));
  m_pTtfSecKillTime->setText(countdown(shown->opens ? shown->opens : shown->closes));
  m_pBtnSecKill->setEnabled(isOpen && shown->ownTier() && !shown->grabbed);
  m_pBtnRefresh->setEnabled(isOpen && refreshIn_ <= 0);
  m_pTtfRefreshDownCount->setVisible(refreshIn_ > 0);
  m_pTtfRefreshDownCount->setText(std::to_string(refreshIn_));
}

void CHongbaoInfoLayer::OnBtn_SecKill_Click() {
  const EventRedPacket* shown = packet();
  const auto* tier = shown ? shown->ownTier() : nullptr;
  if (isWaitingForReply() || !tier) return;
  playClickSound();
  GameNet::grabRedPacket(shown->id, tier->id);
}

void CHongbaoInfoLayer::OnBtn_Refresh_Click() {
  constexpr int kPause = 10;
  if (!packet()) return;
  playClickSound();
  requestData();
  refreshIn_ = kPause;
  schedule(&CHongbaoInfoLayer::cfRefreshDownCount, {.interval = 1, .times = kPause});
  updateLayer();
}

void CHongbaoInfoLayer::cfRefreshDownCount(float) {
  --refreshIn_;
  showTimes();
}

void CHongbaoRankItemLayer::show(const GameNet::_str_redpackage_info& player, bool isOpen) {
  m_pTtfName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pTtfName, 120);
  m_pTtfData->setText(std::to_string(isOpen ? player.amount : player.decidingValue));
}

}  // namespace Halvorn
