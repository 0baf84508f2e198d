#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/State/Events.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The red packets of the activity centre: first all of them, then the one that was chosen.
class CHongbaoLayer : public CGameLayer {
 public:
  CHongbaoLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;
  void showDetail(bool shown);  // of one packet, in place of the list

 private:
  void open(size_t packet);
  void everySecond(float);

  Part<engine::Node> rule{this, "rule"};
  Part<engine::Layer> list{this, "list"};
  Part<engine::Node> detail{this, "detail"};
  engine::Ref<RowList> packets_;
};

class CHongbaoItemLayer : public CGameLayer {
 public:
  CHongbaoItemLayer();
  void show(const Data::EventRedPacket& packet, std::function<void()> enter);
  void showTimes(const Data::EventRedPacket& packet);  // which run

 private:
  Part<engine::Sprite> m_pType{this, "m_pType"};
  Part<engine::Label> m_pTtfCondition{this, "m_pTtfCondition"};
  Part<engine::Label> m_pTtfActiveTime{this, "m_pTtfActiveTime"};
  Part<engine::Label> m_pTtfSecKillTime{this, "m_pTtfSecKillTime"};
  std::function<void()> enter_ = [] {};
};

// One packet: for whom it is, how many are left, and who has got how much.
class CHongbaoInfoLayer : public CGameLayer {
 public:
  CHongbaoInfoLayer();
  void onNodeLoaded() override;
  void show(size_t packet);
  void updateLayer() override;
  void requestData() override;
  void showTimes();  // and what depends on them

 private:
  const Data::EventRedPacket* packet() const;
  void OnBtn_SecKill_Click();
  void OnBtn_Refresh_Click();
  void cfRefreshDownCount(float);

  size_t index_ = 0;
  int refreshIn_ = 0;  // seconds
  Part<engine::Sprite> m_pType{this, "m_pType"};
  Part<engine::Label> m_pTtfCondition{this, "m_pTtfCondition"};
  Part<engine::Label> m_pTtfActiveTime{this, "m_pTtfActiveTime"};
  Part<engine::Label> m_pTtfSecKillTime{this, "m_pTtfSecKillTime"};
  Part<engine::Label> window{this, "window"};
  Parts<engine::Label, 5> tiers_{this, "m_pTtfLevel"}, left_{this, "m_pTtfLevelLeft"};
  Part<engine::Label> m_pTtfMyCond{this, "m_pTtfMyCond"};
  Part<engine::Label> m_pTtfAward{this, "m_pTtfAward"};
  Part<engine::Label> m_pTtfRankTitle{this, "m_pTtfRankTitle"};
  Part<engine::Label> m_pTtfRefreshDownCount{this, "m_pTtfRefreshDownCount"};
  Part<engine::Button> m_pBtnSecKill{this, "m_pBtnSecKill"};
  Part<engine::Button> m_pBtnRefresh{this, "m_pBtnRefresh"};
  Part<engine::Node> nobody{this, "nobody"};
  Part<engine::Layer> ranking{this, "ranking"};
  engine::Ref<RowList> ranking_;
};

class CHongbaoRankItemLayer : public CGameLayer {
 public:
  void show(const GameNet::_str_redpackage_info& player, bool isOpen);

 private:
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"};
  Part<engine::Label> m_pTtfData{this, "m_pTtfData"};
};

}  // namespace Halvorn
