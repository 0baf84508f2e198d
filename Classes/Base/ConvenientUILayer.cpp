#include "Classes/Base/ConvenientUILayer.h"

#include "Classes/Base/Popups.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {
CConvenientUILayer* g_pConvenientUILayer = nullptr;

void QuickBuyTips(const Question& question) {
  if (question.text.empty()) return;
  PopupPlace place{.interfaceId = 91, .at = engine::Point{0, 230}};
  // These are asked over what lies above all other popups.
  if (question.action == SkipGuide || question.action == EnhanceToBest) {
    place.parent = PopupPlace::RootScene;
    place.z = question.action == SkipGuide ? 10003 : 1001;
  }
  openPopupAt<CConvenientUILayer>(place, question);
}

CConvenientUILayer::CConvenientUILayer() : open_(g_pConvenientUILayer, this) {
  onTap(mBtnClose, &CConvenientUILayer::On_Btn_Close);
  onTap(mBtnBuy, &CConvenientUILayer::On_Btn_Go);
}

void CConvenientUILayer::Initialize(const Question& question) {
  constexpr uint32_t kTitle = 1591;
  action_ = question.action;
  number_ = question.number;
  mTipsInfo->setText(question.text);
  const bool hasPicture = !question.titlePicture.empty() && m_pTitle->setPicture(question.titlePicture);
  m_pTitle->setVisible(hasPicture);
  m_lbTitle->setText(question.title.empty() && !hasPicture ? GameString(kTitle) : question.title);
  if (question.action == BuyQuickBattles) showBonus();
}

// Under the offer of quick battles: how much more they bring in a player's first days.
void CConvenientUILayer::showBonus() {
  constexpr int32_t kQuickBattles = 6;
  int32_t days = 0;
  uint32_t text = 0;
  if (Data::g_events.ServerBufId == kQuickBattles) {
    days = Data::g_events.NewCharDays;
    text = 1106;
  } else if (Data::g_events.OpenVipBufId == kQuickBattles) {
    days = Data::g_events.OpenVipDays;
    text = 1196;
  }
  const auto* gift = text ? CGameDataManager::Instance->newCharGiftData.GetSNewCharGiftDataByDays(days) : nullptr;
  if (!gift) return;
  const auto label = engine::Label::create(gameText(text, gift->multiplier), "Helvetica", 15);
  label->setColor({255, 0, 0});
  label->setPosition(mTipsInfo->position() - engine::Point{0, 50});
  addChild(label);
}

void CConvenientUILayer::On_Btn_Close() {
  click();
  removeFromParent();
}

void CConvenientUILayer::On_Btn_Go() {
  click();
  removeFromParent();
  if (const auto* action = Screens::confirmAction(action_)) {
    (*action)(number_);
  } else {
    Game::OpenInterface(Page::Mall);
  }
}

}  // namespace Halvorn
