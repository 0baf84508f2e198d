#include "Classes/UI/Login/CreateLayer.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/GameNet.h"

namespace Halvorn {
namespace {

enum Sex : uint8_t { Female = 0, Male = 1 };

const _CreateRoleInfo* findChoice(int characterClass, int sex) {
  return tables().createRoleData.GetCreateRoleDataByID(characterClass * 256 + sex);
}

// Returns the neighbour of a character class, in the order of the buttons from left to right. `step` is 1 for the right
// neighbour, and -1 for the left one. The first and the last class are neighbours, too.
int neighbourClass(int characterClass, int step) {
  constexpr std::array kClassesFromLeft = {2, 1, 3};
  constexpr int kCount = static_cast<int>(kClassesFromLeft.size());
  const auto place = static_cast<int>(std::ranges::find(kClassesFromLeft, characterClass) - kClassesFromLeft.begin());
  const int neighbourPlace = (place + step + kCount) % kCount;
  return kClassesFromLeft[static_cast<size_t>(neighbourPlace)];
}

}  // namespace

CCreateLayer::CCreateLayer() {
  const auto onClickChooseClass = [this](const char* handler, int characterClass) {
    onClick(handler, [this, characterClass](engine::Node*) {
      playClickSound();
      OnClickToChangeRoleImage(characterClass);
    });
  };
  onClickChooseClass("OnBtn_Ren_Click", 1);
  onClickChooseClass("OnBtn_Xian_Click", 2);
  onClickChooseClass("OnBtn_Yao_Click", 3);
  onClick("OnBtn_Next_Click", &CCreateLayer::OnBtn_Next_Click);
  enableTouch();
}

void CCreateLayer::onNodeLoaded() { OnClickToChangeRoleImage(characterClass_); }

void CCreateLayer::OnClickToChangeRoleImage(int characterClass) {
  characterClass_ = characterClass;
  for (size_t i = 0; i < classButtons_.size(); ++i) {
    const bool isChosen = static_cast<int>(i) + 1 == characterClass_;
    classButtons_[i]->setEnabled(!isChosen);
  }

  for (const Sex sex : {Female, Male}) {
    const _CreateRoleInfo* choice = findChoice(characterClass_, sex);
    if (choice) portraits_[sex]->setPicture(formatText("texture/zhuj/%s", choice->picture));
  }

  const _CreateRoleInfo* chosen = findChoice(characterClass_, sex_);
  if (chosen) {
    mTTFZu->setText(chosen->raceText);
    mTTFWordOne->setText(chosen->description);
  }
  changeGenderMask(sex_);
}

// Chooses the sex. The portrait of the other one becomes darker.
void CCreateLayer::changeGenderMask(uint8_t sex) {
  constexpr engine::Color kBright{255, 255, 255}, kDark{128, 128, 128};
  sex_ = sex;
  portraits_[Female]->setColor(sex == Female ? kBright : kDark);
  portraits_[Male]->setColor(sex == Male ? kBright : kDark);
}

bool CCreateLayer::onTouchBegan(engine::Touch& touch) { return isInsideTouch(touch, mRoleLayer); }

void CCreateLayer::onTouchEnded(engine::Touch& touch) {
  if (!isInsideTouch(touch, mRoleLayer)) return;

  constexpr float kMinSwipe = 15;  // points
  const float distance = touch.location.x - touch.start.x;
  const bool isSwipe = std::abs(distance) > kMinSwipe;
  if (isSwipe) {
    const int step = distance > 0 ? -1 : 1;
    return OnClickToChangeRoleImage(neighbourClass(characterClass_, step));
  }

  // The woman is on the right.
  const float middle = mRoleLayer->toWorldSpace({mRoleLayer->size().width / 2, 0}).x;
  changeGenderMask(touch.location.x > middle ? Female : Male);
}

void CCreateLayer::OnBtn_Next_Click() {
  playClickSound();
  Data::g_player.ClearPlayBattleData();  // left by the scripted battle
  GameNet::g_CreateSex = sex_;
  GameNet::g_CreateRace = static_cast<uint8_t>(characterClass_);
  GameNet::g_PetId = 1;
  Game::OpenInterface(Page::RoleName);
}

}  // namespace Halvorn
