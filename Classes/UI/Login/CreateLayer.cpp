#include "Classes/UI/Login/CreateLayer.h"

#include <algorithm>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/GameNet.h"

namespace Halvorn {
namespace {

constexpr int kRaces = 3;
constexpr int kOrder[kRaces] = {2, 1, 3};  // as their buttons stand

const _CreateRoleInfo* rowOf(int race, int sex) {
  return tables().createRoleData.GetCreateRoleDataByID(race * 256 + sex);
}

}  // namespace

CCreateLayer::CCreateLayer() {
  for (const auto& [handler, race] :
       {std::pair{"OnBtn_Ren_Click", 1}, {"OnBtn_Xian_Click", 2}, {"OnBtn_Yao_Click", 3}}) {
    onClick(handler, [this, race](engine::Node*) {
      playClickSound();
      OnClickToChangeRoleImage(race);
    });
  }
  onClick("OnBtn_Next_Click", &CCreateLayer::OnBtn_Next_Click);
  enableTouch();
}

void CCreateLayer::onNodeLoaded() { OnClickToChangeRoleImage(race_); }

void CCreateLayer::OnClickToChangeRoleImage(int race) {
  race_ = race;
  for (int i = 0; i < kRaces; ++i) {
    races_[static_cast<size_t>(i)]->setEnabled(i + 1 != race);
  }
  for (int sex = 0; sex < 2; ++sex) {
    if (const auto* row = rowOf(race, sex)) {
      portraits_[static_cast<size_t>(sex)]->setPicture(formatText("texture/zhuj/%s", row->picture));
    }
  }
  if (const auto* row = rowOf(race, sex_)) {
    mTTFZu->setText(row->raceText);
    mTTFWordOne->setText(row->description);
  }
  changeGenderMask(sex_);
}

// The other one stands in the shadow.
void CCreateLayer::changeGenderMask(uint8_t sex) {
  sex_ = sex;
  portraits_[sex]->setColor({255, 255, 255});
  portraits_[1u - sex]->setColor({128, 128, 128});
}

bool CCreateLayer::onTouchBegan(engine::Touch& touch) { return isInsideTouch(touch, mRoleLayer); }

void CCreateLayer::onTouchEnded(engine::Touch& touch) {
  constexpr float kSwipe = 15;
  if (!isInsideTouch(touch, mRoleLayer)) return;
  const float way = touch.location.x - touch.start.x;
  if (std::abs(way) > kSwipe) {
    const auto place = std::ranges::find(kOrder, race_) - kOrder;
    return OnClickToChangeRoleImage(kOrder[(place + (way > 0 ? kRaces - 1 : 1)) % kRaces]);
  }
  const float middle = mRoleLayer->toWorldSpace({mRoleLayer->size().width / 2, 0}).x;
  changeGenderMask(touch.location.x > middle ? 0 : 1);
}

void CCreateLayer::OnBtn_Next_Click() {
  playClickSound();
  Data::g_player.ClearPlayBattleData();
  GameNet::g_CreateSex = sex_;
  GameNet::g_CreateRace = static_cast<uint8_t>(race_);
  GameNet::g_PetId = 1;
  Game::OpenInterface(Page::RoleName);
}

}  // namespace Halvorn
