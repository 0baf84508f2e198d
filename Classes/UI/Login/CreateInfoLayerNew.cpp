#include "Classes/UI/Login/CreateInfoLayerNew.h"

#include <algorithm>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/UI/Login/RoleNames.h"
#include "engine/Skeleton.h"

namespace Halvorn {
namespace {

constexpr int kMusic = 0;
constexpr int kLongestName = 18;  // characters
constexpr uint32_t kTypeNameText = 3;
constexpr int kLastStage = 2;  // of a hero's looks

// A field that grows to the left with the typed name.
class NameInputEditBox : public engine::EditBox {
 public:
  explicit NameInputEditBox(engine::Point place) {
    setAnchor(0, 0);
    setPosition(place);
    setFont(kFont, kFontSize);
    spread(kWidest);
    onBegin = onChange = [this](EditBox&) { fit(); };
    onReturn = [this](EditBox&) {
      if (text().empty()) spread(kWidest);
    };
  }
  void setText(const std::string& text) override {
    EditBox::setText(text);
    fit();
  }

 private:
  static constexpr const char* kFont = "Helvetica";
  static constexpr float kFontSize = 18;
  static constexpr float kRight = 345, kNarrowest = 120, kWidest = 240, kHeight = 40;

  void fit() {
    const float typed = engine::Label::create(text(), kFont, kFontSize)->size().width;
    spread(std::min(kNarrowest + typed, kWidest));
  }
  void spread(float width) {
    setSize({width, kHeight});
    setX(kRight - width);
  }
};

}  // namespace

CreateInfoLayerNew::CreateInfoLayerNew() {
  onClick("OnBtn_Next_Click", &CreateInfoLayerNew::OnBtn_Next_Click);
  onClick("OnBtn_Random_Click", &CreateInfoLayerNew::OnBtn_Random_Click);
  onClick("OnBtn_EnterGame_Click", &CreateInfoLayerNew::OnBtn_EnterGame_Click);
}

void CreateInfoLayerNew::onNodeLoaded() { Game::textAddStroke(m_lbCreateRole, {0, 0, 0}, 2); }

void CreateInfoLayerNew::onEnter() {
  CGameLayer::onEnter();
  name_ = engine::make<NameInputEditBox>(mName->position());
  name_->setName("roleName");
  name_->setPlaceholder(GameString(kTypeNameText));
  name_->setCharacterLimit(kLongestName);
  name_->setCapitals(true);
  name_->setDoneKey(true);
  addChild(name_);
  if (GameNet::g_szCreateName[0]) {  // the line was lost before the role was there
    name_->setText(GameNet::g_szCreateName);
    selected_ = GameNet::g_CreateRace - 1;
  }
  OnBtn_Select_Role(selected_);
  Sound::preloadMusic(kMusic);
  Sound::playMusic(kMusic);
}

void CreateInfoLayerNew::onExit() {
  name_->removeFromParent();
  CGameLayer::onExit();
}

void CreateInfoLayerNew::OnBtn_Next_Click(engine::Node* sender) {
  playClickSound();
  Data::g_player.ClearPlayBattleData();
  const int index = sender->tag() - 1;
  if (index != selected_) OnBtn_Select_Role(index);
}

void CreateInfoLayerNew::OnBtn_Select_Role(int index) {
  playClickSound();
  const auto* hero = tables().heroBaseDataList.GetHeroBaseByID(index + 1);
  if (!hero || index < 0 || index >= static_cast<int>(m_pIconPet.size())) return;
  selected_ = index;
  m_lbHeroName->setText(hero->name);
  m_lbHeroIntroduce->setText(hero->description);
  for (int i = 0; i < static_cast<int>(m_pIconPet.size()); ++i) {
    m_pIconPet[i]->setPicture(formatText("texture/picture/icon_hero_%d_%s.png", i, i == index ? "light" : "darkness"));
  }
  Sound::playEffect(formatText("sound/createrole/hero_%d.mp3", hero->id - 1));

  const SkeletonFiles& files = g_szTemplateHeroSkeletonFile[index];
  const auto figure = engine::Skeleton::create(formatText(files.data, kLastStage), formatText(files.atlas, kLastStage));
  if (!figure) return;
  figure->setPosition(m_pRole->position());
  figure->setScale(m_pRole->scale());
  figure->play("attack", true);
  addChild(figure, m_pRole->z());
  m_pRole->removeFromParent();
  m_pRole = figure;
}

void CreateInfoLayerNew::OnBtn_Random_Click() {
  playClickSound();
  constexpr int kWoman = 2;  // the last of the three
  const char* name = tables().roleNameBaseData.GetRoleNameBase(selected_ == kWoman ? 0 : 1);
  if (name) name_->setText(name);
}

void CreateInfoLayerNew::OnBtn_EnterGame_Click() {
  playClickSound();
  askForRole(name_->text(), selected_ + 1);
}

}  // namespace Halvorn
