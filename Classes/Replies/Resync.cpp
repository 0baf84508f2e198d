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

constexpr uint32_t kCheckLastAction = 2000;  // asks the player to check whether his last action has worked

// Request context of the heartbeat that beginResync sends. The server replies in order, so everything else has arrived
// when the reply to this heartbeat arrives.
struct LastRequestOfResync {};

// Removes the announced duel of the season, if there is one. The server takes it back with each login, and the player
// can request it again.
void withdrawSeasonDuel() {
  // When the popup about the opponent closes, it adds the duel to the queue. So it must close first.
  if (auto* popup = findOpenScreen<CCrossFightPlayerInfoLayer>()) popup->removeFromParent();

  auto& queue = Data::g_battle.queue;
  if (queue.isWaiting<Data::SeasonDuel>()) showTip(kCheckLastAction);
  queue.withdraw<Data::SeasonDuel>();
  const bool isBattleRequested = g_pBattleLayer && g_pBattleLayer->isRequested();
  if (isBattleRequested && queue.isFighting<Data::SeasonDuel>()) NextBattle::endCurrent();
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

// Reads the objects of one kind, and confirms them. Also stores the server's order of the heroes.
template <class Record>
void confirmRecords(Net::Reader& in, size_t count, Data::EType kind) {
  for (const Record& record : in.Records<Record>(count)) {
    const uint64_t uid = record.uid;
    Data::g_login.unconfirmed[static_cast<size_t>(kind)].erase(uid);
    if (kind == Data::EType::Hero) Data::g_login.heroes.push_back(uid);
  }
}

// Deletes what the server hasn't sent again, because it was sold or used up while the connection was lost.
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
        Data::g_player.SetPile(uid, 0);
      } else {
        Data::g_player.DestoryAssignItem(uid, kind);
      }
    }
  }
}

}  // namespace

void onReconnected() {
  g_bReconnectBlag = false;

  // The reply to the login has ended all requests that were sent before it. If the player still waits, but none of the
  // other requests blocks touches, he waits for a reply that was lost.
  const bool isReplyPending = std::ranges::any_of(Data::g_pendingRequests, &Data::PendingRequest::blocksTouches);
  const bool isReplyLost = Data::isWaiting() && !isReplyPending;
  const bool isBattleRequested = g_pBattleLayer && g_pBattleLayer->isRequested();
  const bool isBattleLost = isBattleRequested && Data::g_battle.queue.isOutcomeUnknown();
  if (isReplyLost || isBattleLost) showTip(kCheckLastAction);
  if (isReplyLost) Data::g_Loading = Data::WaitPhase::ReplyHandled;

  Data::g_login.cWaitHeartBeatTime = 0;
  Data::g_battle.bBattleBeginFlag = false;  // the record of an announced battle is lost, too
  Data::g_campaign.requestedIdleChapter = 0;
}

void beginResync() {
  withdrawSeasonDuel();

  // An open confirmation box may be outdated, because a new day may have begun.
  expireOpenConfirmation();

  // Heroes are the last objects that the server sends with a login. If there are none, the connection was lost during
  // the first login, and the client has nothing to compare.
  auto& player = Data::g_player;
  Data::LoginState& login = Data::g_login;
  login.isResyncing = !player.GetObjects(Data::EType::Hero).empty();
  login.heroes.clear();
  if (login.isResyncing) markObjectsUnconfirmed();
  for (const auto& [id, mail] : player.mails) {
    login.unconfirmedMails.insert(id);
  }

  player.sweptToday.clear();  // counts only the sweeps since the last login

  // The server sends these data again: some with the login, and some when screens request them.
  markGoodsStale();
  Data::g_hub.areHubRequestsDue = true;
  Data::g_heroes.specialTrainingOffers.clear();

  // Until the reply arrives, touches are blocked. Otherwise the player could tap something that no longer exists or has
  // another price by now.
  Request(2, 7).Send(Wait::SpinnerAfterSecond, LastRequestOfResync{});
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
  // A refusal can have removed the request context. So during a resync, the reply to any heartbeat counts.
  const bool isComplete = findRequestContext<LastRequestOfResync>() || Data::g_login.isResyncing;
  if (!isComplete) return;

  // The connection is lost again. The next login begins another resync.
  if (isReconnecting()) return;

  Data::g_login.isResyncing = false;
  deleteUnconfirmed();

  // Screens find the partners by their slots in the bag, which must have the server's order.
  Data::g_player.GetBag().sortHeroes(Data::g_login.heroes);
  Game::g_RootScene->requestDataOfOpenScreens();
}

}  // namespace Halvorn::GameNet
