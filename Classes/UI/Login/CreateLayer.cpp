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

enum CharacterClass : int { Swordsman = 1, SabreFighter = 2, ZitherPlayer = 3 };

// Returns the character class whose button is beside the button of another class. `step` is 1 for the button on the
// right, and -1 for the one on the left. The first and the last button count as neighbours, too.
int neighbourClass(int characterClass, int step) {
  constexpr std::array<int, 3> kClassesFromLeft = {SabreFighter, Swordsman, ZitherPlayer};
  constexpr int kCount = static_cast<int>(kClassesFromLeft.size());
  const auto place = static_cast<int>(std::ranges::find(kClassesFromLeft, characterClass) - kClassesFromLeft.begin());
  const int neighbourPlace = (place + step + kCount) % kCount;
  return kClassesFromLeft[static_cast<size_t>(neighbourPlace)];
}

}  // namespace

CCreateLayer::CCreateLayer() {
  // Sets the handler of the button that chooses this character class.
  const auto onClickChooseClass = [this](const char* handler, int characterClass) {
    onClick(handler, [this, characterClass](engine::Node*) {
      playClickSound();
      OnClickToChangeRoleImage(characterClass);
    });
  };
  onClickChooseClass("OnBtn_Ren_Click", Swordsman);
  onClickChooseClass("OnBtn_Xian_Click", SabreFighter);
  onClickChooseClass("OnBtn_Yao_Click", ZitherPlayer);
  onClick("OnBtn_Next_Click", &CCreateLayer::OnBtn_Next_Click);
  enableTouch();
}

void CCreateLayer::onNodeLoaded() { OnClickToChangeRoleImage(characterClass_); }

// Chooses the character class, and shows its texts and portraits.
void CCreateLayer::OnClickToChangeRoleImage(int characterClass) {
  characterClass_ = characterClass;
  for (size_t i = 0; i < classButtons_.size(); ++i) {
    const bool isChosen = static_cast<int>(i) + 1 == characterClass_;
    classButtons_[i]->setEnabled(!isChosen);
  }

  for (const uint8_t sex : {Sex::Female, Sex::Male}) {
    const _CreateRoleInfo* choice = findRoleChoice(characterClass_, sex);
    if (choice) portraits_[sex]->setPicture(formatText("texture/zhuj/%s", choice->picture));
  }

  const _CreateRoleInfo* chosen = findRoleChoice(characterClass_, sex_);
  if (chosen) {
    mTTFZu->setText(chosen->raceText);
    mTTFWordOne->setText(chosen->description);
  }
  changeGenderMask(sex_);
}

// Chooses the sex. The portrait of the other sex becomes darker.
void CCreateLayer::changeGenderMask(uint8_t sex) {
  constexpr engine::Color kBright{255, 255, 255}, kDark{128, 128, 128};
  sex_ = sex;
  portraits_[Sex::Female]->setColor(sex == Sex::Female ? kBright : kDark);
  portraits_[Sex::Male]->setColor(sex == Sex::Male ? kBright : kDark);
}

bool CCreateLayer::onTouchBegan(engine::Touch& touch) { return isInsideTouch(touch, mRoleLayer); }

void CCreateLayer::onTouchEnded(engine::Touch& touch) {
  if (!isInsideTouch(touch, mRoleLayer)) return;

  constexpr float kMinSwipe = 15;  // points
  const float distance = touch.location.x - touch.start.x;
  const bool isSwipe = std::abs(distance) > kMinSwipe;
  if (isSwipe) {
    const int step = distance > 0 ? -1 : 1;  // a swipe to the right brings the class on the left
    return OnClickToChangeRoleImage(neighbourClass(characterClass_, step));
  }

  // The woman is on the right.
  const float middle = mRoleLayer->toWorldSpace({mRoleLayer->size().width / 2, 0}).x;
  changeGenderMask(touch.location.x > middle ? Sex::Female : Sex::Male);
}

void CCreateLayer::OnBtn_Next_Click() {
  playClickSound();
  Data::g_player.ClearPlayBattleData();  // the scripted battle has changed the player's data
  GameNet::g_CreateSex = sex_;
  GameNet::g_CreateRace = static_cast<uint8_t>(characterClass_);
  constexpr uint32_t kFirstPartner = 1;
  GameNet::g_PetId = kFirstPartner;  // overwritten when the role is created
  Game::OpenInterface(Page::RoleName);
}

}  // namespace Halvorn
