#include "Classes/Replies/Resync.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/GameLogic/State/Login.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/MessageTable.h"
#include "Classes/NetWork/Request.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/Requests/Shop.h"
#include "Classes/UI/Arena/CrossFightPlayerInfoLayer.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Battle/NextBattle.h"

namespace Halvorn::GameNet {
namespace {

// Text that asks the player to check whether his last action has worked.
constexpr uint32_t kCheckLastAction = 2000;

enum LoginRequest : uint8_t { Heartbeat = 7 };

// Request context of the heartbeat that beginResync sends. The server replies in order, so everything else has arrived
// when the reply to this heartbeat arrives.
struct LastRequestOfResync {};

// Removes the announced duel of the season from the client, if there is one. With each login, the server cancels this
// duel and gives the attempt back. The player can then request another duel.
void withdrawSeasonDuel() {
  // The popup with the opponent adds the duel to the queue when it closes. So it must close before the duel is removed
  // from the queue.
  if (auto* popup = findOpenScreen<CCrossFightPlayerInfoLayer>()) popup->removeFromParent();

  auto& queue = Data::g_battle.queue;
  if (queue.isWaiting<Data::SeasonDuel>()) showTip(kCheckLastAction);
  queue.withdraw<Data::SeasonDuel>();

  // If the battle page still waits for the record of the duel, this wait ends, because the record won't arrive any
  // more. If the record has arrived, the playback goes on.
  const bool isWaitingForRecord = g_pBattleLayer && g_pBattleLayer->isRequested();
  if (isWaitingForRecord && queue.isFighting<Data::SeasonDuel>()) NextBattle::endCurrent();
}

// Marks all objects of the player as unconfirmed.
void markObjectsUnconfirmed() {
  auto& unconfirmed = Data::g_login.unconfirmed;
  for (size_t kind = 0; kind < unconfirmed.size(); ++kind) {
    for (const auto& [uid, object] : Data::g_player.GetObjects(static_cast<Data::EType>(kind))) {
      unconfirmed[kind].insert(uid);
    }
  }
}

// Reads the records of all objects of one kind, and confirms these objects. For heroes, also stores their order, in
// which the client later sorts its own heroes.
template <class Record>
void confirmRecords(Net::Reader& in, size_t count, Data::EType kind) {
  for (const Record& record : in.Records<Record>(count)) {
    const uint64_t uid = record.uid;
    Data::g_login.unconfirmed[static_cast<size_t>(kind)].erase(uid);
    if (kind == Data::EType::Hero) Data::g_login.heroes.push_back(uid);
  }
}

// Deletes the mails and objects that the server hasn't sent again. They were deleted, sold or used up while the
// connection was lost.
void deleteUnconfirmed() {
  const auto mails = std::exchange(Data::g_login.unconfirmedMails, {});
  for (const uint32_t mail : mails) {
    Data::g_player.mails.erase(mail);
  }

  const auto objects = std::exchange(Data::g_login.unconfirmed, {});
  for (size_t i = 0; i < objects.size(); ++i) {
    const auto kind = static_cast<Data::EType>(i);
    for (const uint64_t uid : objects[i]) {
      if (kind == Data::EType::Item) {
        Data::g_player.SetPile(uid, 0);  // removes the whole pile
      } else {
        Data::g_player.DestoryAssignItem(uid, kind);
      }
    }
  }
}

}  // namespace

void onReconnected() {
  g_bReconnectBlag = false;

  // The reply to the login has removed all older requests from the list of pending requests. So if the player waits,
  // but no request in the list blocks touches, the awaited reply was lost with the former connection.
  const bool isReplyPending = std::ranges::any_of(Data::g_pendingRequests, &Data::PendingRequest::blocksTouches);
  const bool isReplyLost = Data::isWaiting() && !isReplyPending;

  // If the battle page still waits for the record of a battle that the player has chosen, this record was lost, too.
  const bool isBattleRequested = g_pBattleLayer && g_pBattleLayer->isRequested();
  const bool isBattleLost = isBattleRequested && Data::g_battle.queue.isOutcomeUnknown();

  if (isReplyLost || isBattleLost) showTip(kCheckLastAction);
  if (isReplyLost) Data::g_Loading = Data::WaitPhase::ReplyHandled;

  // The client also stops waiting for the replies to earlier heartbeats, for the record of an announced battle, and for
  // the confirmation of a chapter that the player has chosen.
  Data::g_login.cWaitHeartBeatTime = 0;
  Data::g_battle.bBattleBeginFlag = false;
  Data::g_campaign.requestedIdleChapter = 0;
}

void beginResync() {
  withdrawSeasonDuel();

  // A new day may have begun without the client. So an open confirmation box may be outdated, and so may the number of
  // today's sweeps, which the server doesn't send.
  auto& player = Data::g_player;
  expireOpenConfirmation();
  player.sweptToday.clear();

  // Heroes are the last objects that the server sends with a login. If the client has none, the connection was lost
  // during the first login, and there are no objects to compare.
  Data::LoginState& login = Data::g_login;
  login.isResyncing = !player.GetObjects(Data::EType::Hero).empty();
  login.heroes.clear();
  if (login.isResyncing) markObjectsUnconfirmed();
  for (const auto& [id, mail] : player.mails) {
    login.unconfirmedMails.insert(id);
  }

  // The screens request the goods of the shops and the data of the hub again. The server sends the offers for special
  // training again with the login.
  markGoodsStale();
  Data::g_hub.areHubRequestsDue = true;
  Data::g_heroes.specialTrainingOffers.clear();

  // The reply to this heartbeat ends the resync. Until then, touches are blocked. Otherwise the player could tap
  // something that no longer exists or has another price by now.
  Request(2, Heartbeat).Send(Wait::SpinnerAfterSecond, LastRequestOfResync{});
}

void confirmObjects(Net::Reader in) {
  const uint16_t items = in.U16();
  const uint16_t equips = in.U16();
  const uint16_t skills = in.U16();
  const uint16_t heroes = in.U16();
  confirmRecords<SSCItem>(in, items, Data::EType::Item);
  confirmRecords<SSCEquip>(in, equips, Data::EType::Equip);
  confirmRecords<SSCSkill>(in, skills, Data::EType::Skill);
  confirmRecords<SSCHero>(in, heroes, Data::EType::Hero);
}

void endResyncIfComplete() {
  // The reply to the heartbeat of beginResync ends the resync. The request context identifies this heartbeat, but a
  // refusal can have removed the context. So while objects are being compared, the reply to any heartbeat counts.
  const bool isLastReply = findRequestContext<LastRequestOfResync>() || Data::g_login.isResyncing;
  if (!isLastReply) return;

  // If the connection is lost again, the next login begins another resync.
  if (isReconnecting()) return;

  Data::g_login.isResyncing = false;
  deleteUnconfirmed();

  // Screens find the partners by their slots in the bag, which must have the server's order.
  Data::g_player.GetBag().sortHeroes(Data::g_login.heroes);
  Game::g_RootScene->requestDataOfOpenScreens();
}

}  // namespace Halvorn::GameNet
