/*
 * Connects the game's requests and message handlers to the NetTcpUnit. A caller gets a packet,
 * writes its body, and then queues or releases it. TickNetwork drains the received packets and
 * passes the permitted ones to the table of their main id.
 */
#include "Classes/NetWork/GameNetManager.h"

#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"

namespace Halvorn::GameNet {

CGameNetManager* g_GameNetManager = nullptr;

void CGameNetManager::RegisterNetMsgProc(uint8_t mainId, const MessageTable* table) {
  if (!HALVORN_CHECK(mainId < NMT_MAX, "CGameNetManager::RegisterNetMsgProc InMsgType<NMT_MAX")) return;
  tables_[mainId] = table;
}

Net::_SNetPacket* CGameNetManager::GetNewSendMsg(uint8_t mainId, uint8_t subId, uint16_t bodyLength) {
  // NetTcpUnit would close the connection if it had to send such a packet.
  const bool isTooLong = bodyLength >= Net::NM_MaxPackDataLen;
  // A body of 4095 bytes passes, one of 4096 doesn't.
  if (isTooLong) {
    Logger::LogError("Request %d/%d is too long: %d bytes", mainId, subId, bodyLength);
    return nullptr;
  }

  Net::_SNetPacket* packet = unit_ ? unit_->NewSendPacket(bodyLength) : nullptr;
  if (!packet) return nullptr;
  packet->mainId = mainId;
  packet->subId = subId;
  return packet;
}

int CGameNetManager::SendOneMsg(Net::_SNetPacket* packet) {
  if (!unit_) return 0;
  // From here on the network thread can send and release the packet, so the caller must not touch
  // it.
  unit_->PushSendPacket(packet);
  return 1;
}

void CGameNetManager::ReleaseSendMsg(Net::_SNetPacket* packet) {
  if (unit_) unit_->ReleaseSendPacket(packet);
}

bool CGameNetManager::TickNetwork() {
  constexpr uint8_t kLoginServerMainId = 1;
  if (!unit_) return false;

  bool hasReceived = false;
  // PopRecvPacket also runs the connection's callbacks, in order with the messages.
  while (Net::_SNetPacket* packet = unit_->PopRecvPacket()) {
    // A game server must not send the login server's messages, because these change the accounts that the device has
    // stored.
    const bool isForbidden = packet->mainId == kLoginServerMainId && !isLoginServer_;
    if (!isForbidden) ProcessMsg(*packet);
    // Forbidden packets are released too, because a held packet blocks the memory of all newer
    // ones.
    unit_->ReleaseRecvPacket(packet);
    hasReceived = true;
  }
  return hasReceived;
}

void CGameNetManager::ProcessMsg(const Net::_SNetPacket& packet) const {
  Logger::LogTrace("aaaaa  %d, %d", packet.mainId, packet.subId);
  const MessageTable* messageTable = table(packet.mainId);
  if (messageTable) messageTable->Dispatch(packet);
}

}  // namespace Halvorn::GameNet
