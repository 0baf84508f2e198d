#include "Classes/UI/Shop/Recruiting.h"

#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Shop.h"

namespace Halvorn {

RecruitingPage::RecruitingPage(int titleText) : titleText_(titleText) {
  onClick("OnBtn_Close_Click", [](engine::Node*) {
    click();
    Game::OpenInterface(Page::Recruitment);
  });
}

void RecruitingPage::onNodeLoaded() {
  schedule("countdown", [this](float) { updateLayer(); }, {.interval = 1});
}

void RecruitingPage::onEnter() {
  CGameLayer::onEnter();
  Game::g_RootScene->ShowPageBars(titleText_, 0);
  updateLayer();
}

void RecruitingPage::onExit() {
  Game::g_RootScene->HideBars();
  CGameLayer::onExit();
}

int drawPrice(GameNet::Draw kind) {
  using enum GameNet::Draw;
  const auto* row = CGameDataManager::Instance->pointMoneyData.GetPointMoneyDataByIndex(kind == ForSilver ? 0 : 1);
  if (!row) return 0;
  const bool isFree = Data::g_shop.GoldPointCoolTime == 0;
  if (kind == TenForIngots) return isFree ? row->tenPrice * 8 / 10 : row->tenPrice;
  return kind == ForIngots && isFree ? 0 : row->price;
}

std::string countdownText(int32_t seconds) {
  return formatText("%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

void recruit(GameNet::Draw kind) {
  constexpr size_t kMostHeroes = 300;
  if (kind != GameNet::Draw::ForSilver && Data::g_player.GetObjects(Data::EType::Hero).size() >= kMostHeroes) {
    openPopup<CLimitTipsLayer>(CLimitTipsLayer::Heroes);
    return;
  }
  if (!GameNet::draw(kind)) return;
  const char* event = kind == GameNet::Draw::ForSilver ? "金币召宠" : "钻石召宠";
  if (kind != GameNet::Draw::TenForIngots) report(event, {{"rank", std::to_string(Data::g_player.rank)}});
}

void tickRecruits(int seconds) {
  for (int32_t* left : {&Data::g_shop.SilverPointCoolTime, &Data::g_shop.GoldPointCoolTime})
    *left = std::max(*left, seconds) - seconds;
}

}  // namespace Halvorn
