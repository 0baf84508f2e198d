#pragma once

#include <cstdint>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// What the player is asked about. Screens::addConfirmAction says what happens on a yes; without that it is the mall
// that opens.
enum ConfirmAction : int32_t {
  Recharge = 1,
  ExchangeSilver = 2,
  BuyArenaAttempts = 3,
  BuyBossAttempts = 4,
  BuyQuickBattles = 5,
  ExpandBag = 6,
  BuyAllOfMall = 7,
  RefreshMall = 8,
  RefreshForge = 10,
  QuickForge = 11,
  RefreshHonourShop = 12,
  BuyAllOfHonourShop = 13,
  PunchGemHole = 14,
  SweepBossWithTicket = 15,
  SweepBossAsVip = 16,
  Smelt = 17,
  InspireAgainstWorldBoss = 18,
  ReviveAgainstWorldBoss = 19,
  UseBossTicket = 20,
  SkipGuide = 21,
  LeaveGuild = 22,
  ShakeMoneyTree = 23,
  SetGuildPost = 24,
  RefreshPartnerSkills = 25,
  RaiseMount = 27,
  RefreshVipShop = 28,
  FeedDivineEquipment = 29,
  EnhanceToBest = 30,
  OpenRanks = 31,
  ExchangeWithMerchant = 32,
  RefreshCrossRealmOpponents = 33,
  RaiseSkillWithBook = 34,
  TransferPrecious = 100
};

// Asks the player before something is paid or cannot be undone:
//
//   QuickBuyTips({.action = ExpandBag, .text = gameText(698, 10, price, left), .title = GameString(1200)});
//
// Nothing without a text.
struct Question {
  ConfirmAction action;
  std::string text;
  std::string title;
  std::string titlePicture;  // a file, in place of the title
  uint16_t number = 0;       // for the action
};
void QuickBuyTips(const Question& question);

// The box with the question.
class CConvenientUILayer : public CGameLayer {
 public:
  CConvenientUILayer();
  void Initialize(const Question& question);

  void On_Btn_Go();
  void On_Btn_Close();

 private:
  void showBonus();

  OpenScreen<CConvenientUILayer> open_;
  Part<engine::Button> mBtnClose{this, "mBtnClose"};
  Part<engine::Button> mBtnBuy{this, "mBtnBuy"};
  Part<engine::Label> mTipsInfo{this, "mTipsInfo"};
  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Sprite> m_pTitle{this, "m_pTitle"};
  ConfirmAction action_{};
  uint16_t number_ = 0;
};
extern CConvenientUILayer* g_pConvenientUILayer;

// The actions that need no screen.
void addConfirmRequests();

}  // namespace Halvorn
