#include "Classes/NetWork/GameNetManager.h"

#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"

namespace Halvorn::GameNet {

CGameNetManager* g_GameNetManager = nullptr;

void CGameNetManager::RegisterNetMsgProc(uint8_t mainId, const MessageTable* table) {
  if (HALVORN_CHECK(mainId < NMT_MAX, "CGameNetManager::RegisterNetMsgProc InMsgType<NMT_MAX")) tables_[mainId] = table;
}

Net::_SNetPacket* CGameNetManager::GetNewSendMsg(uint8_t mainId, uint8_t subId, uint16_t bodyLength) {
  if (bodyLength >= Net::NM_MaxPackDataLen) {  // it would end the connection
    Logger::LogError("Request %d/%d is too long: %d bytes", mainId, subId, bodyLength);
    return nullptr;
  }
  Net::_SNetPacket* packet = unit_ ? unit_->NewSendPacket(bodyLength) : nullptr;
  if (packet) {
    packet->mainId = mainId;
    packet->subId = subId;
  }
  return packet;
}

int CGameNetManager::SendOneMsg(Net::_SNetPacket* packet) {
  if (!unit_) return 0;
  unit_->PushSendPacket(packet);
  return 1;
}

void CGameNetManager::ReleaseSendMsg(Net::_SNetPacket* packet) {
  if (unit_) unit_->ReleaseSendPacket(packet);
}

bool CGameNetManager::TickNetwork() {
  constexpr uint8_t kAccounts = 1;
  bool any = false;
  while (Net::_SNetPacket* packet = unit_ ? unit_->PopRecvPacket() : nullptr) {
    if (packet->mainId != kAccounts || isLoginServer_) ProcessMsg(*packet);
    unit_->ReleaseRecvPacket(packet);
    any = true;
  }
  return any;
}

void CGameNetManager::ProcessMsg(const Net::_SNetPacket& packet) const {
  Logger::LogTrace("aaaaa  %d, %d", packet.mainId, packet.subId);
  if (packet.mainId < NMT_MAX && tables_[packet.mainId]) tables_[packet.mainId]->Dispatch(packet);
}

}  // namespace Halvorn::GameNet
