#include "Classes/UI/Login/CreateInfoLayerNew.h"

#include <algorithm>
#include <string>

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

namespace texts {
constexpr uint32_t typeName = 3;
}

// Input for the role's name. Its right edge is fixed, and it grows to the left with the text. It has its full width
// until the player begins to type, and again if he ends with an empty text.
class NameInputEditBox : public engine::EditBox {
 public:
  explicit NameInputEditBox(engine::Point position) {
    setAnchor(0, 0);
    setPosition(position);
    setFont(kFont, kFontSize);
    setWidth(kMaxWidth);

    onBegin = [this](EditBox&) { fitWidthToText(); };
    onChange = onBegin;
    onReturn = [this](EditBox&) {
      if (text().empty()) setWidth(kMaxWidth);
    };
  }

  void setText(const std::string& text) override {
    EditBox::setText(text);
    fitWidthToText();
  }

 private:
  static constexpr const char* kFont = "Helvetica";
  static constexpr float kFontSize = 18;
  static constexpr float kRightEdge = 345, kMinWidth = 120, kMaxWidth = 240, kHeight = 40;

  void fitWidthToText() {
    const float textWidth = engine::Label::create(text(), kFont, kFontSize)->size().width;
    setWidth(std::min(kMinWidth + textWidth, kMaxWidth));
  }

  void setWidth(float width) {
    setSize({width, kHeight});
    setX(kRightEdge - width);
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
  createNameInput();

  // The client stores the player's choices when he creates the role, and clears the name as soon as the role exists. So
  // if there is a name, the connection was lost before the server could create the role. The player then finds his
  // choices again.
  const bool hasFormerChoices = GameNet::g_szCreateName[0] != '\0';
  if (hasFormerChoices) {
    nameInput_->setText(GameNet::g_szCreateName);
    chosenIndex_ = GameNet::g_CreateRace - 1;
  }
  OnBtn_Select_Role(chosenIndex_);

  Sound::preloadMusic(Sound::kHubMusic);
  Sound::playMusic(Sound::kHubMusic);
}

void CreateInfoLayerNew::onExit() {
  nameInput_->removeFromParent();
  CGameLayer::onExit();
}

// --- Choosing a hero ---

// Chooses the hero whose button was tapped.
void CreateInfoLayerNew::OnBtn_Next_Click(engine::Node* sender) {
  playClickSound();
  Data::g_player.ClearPlayBattleData();  // the scripted battle has changed the player's data
  const int index = sender->tag() - 1;
  if (index != chosenIndex_) OnBtn_Select_Role(index);
}

// Chooses a hero, and shows him. Also called when the screen opens, which therefore plays a click sound, too.
void CreateInfoLayerNew::OnBtn_Select_Role(int index) {
  playClickSound();
  const int heroCount = static_cast<int>(m_pIconPet.size());
  const int heroId = index + 1;  // the lead heroes have the first ids
  const auto* hero = tables().heroBaseDataList.GetHeroBaseByID(heroId);
  if (!hero || index < 0 || index >= heroCount) return;

  chosenIndex_ = index;
  m_lbHeroName->setText(hero->name);
  m_lbHeroIntroduce->setText(hero->description);

  // Highlights the chosen hero's button.
  for (int i = 0; i < heroCount; ++i) {
    const char* state = i == index ? "light" : "darkness";
    m_pIconPet[static_cast<size_t>(i)]->setPicture(formatText("texture/picture/icon_hero_%d_%s.png", i, state));
  }
  Sound::playEffect(formatText("sound/createrole/hero_%d.mp3", index));
  showFigure(index);
}

// Shows the figure of a hero as he looks after his last reincarnation.
void CreateInfoLayerNew::showFigure(int index) {
  constexpr int kLastReincarnation = 2;
  constexpr bool kLoops = true;
  const SkeletonFiles& files = g_szTemplateHeroSkeletonFile[index];
  const auto figure =
      engine::Skeleton::create(formatText(files.data, kLastReincarnation), formatText(files.atlas, kLastReincarnation));
  if (!figure) return;

  // The new figure takes the place of the previous one.
  figure->setPosition(m_pRole->position());
  figure->setScale(m_pRole->scale());
  figure->play("attack", kLoops);
  addChild(figure, m_pRole->z());
  m_pRole->removeFromParent();
  m_pRole = figure;
}

// --- Naming and creating the role ---

void CreateInfoLayerNew::createNameInput() {
  constexpr int kMaxCharacters = 18;
  nameInput_ = engine::make<NameInputEditBox>(mName->position());
  nameInput_->setName("roleName");
  nameInput_->setPlaceholder(GameString(texts::typeName));
  nameInput_->setCharacterLimit(kMaxCharacters);
  nameInput_->setCapitals(true);
  nameInput_->setDoneKey(true);
  addChild(nameInput_);
}

// Proposes a random name.
void CreateInfoLayerNew::OnBtn_Random_Click() {
  playClickSound();
  constexpr int kZitherPlayer = 2;  // index of the only woman among the three heroes
  const int sex = chosenIndex_ == kZitherPlayer ? Sex::Female : Sex::Male;
  const char* name = tables().roleNameBaseData.GetRoleNameBase(sex);
  if (name) nameInput_->setText(name);
}

// Creates the role.
void CreateInfoLayerNew::OnBtn_EnterGame_Click() {
  playClickSound();
  const int characterClass = chosenIndex_ + 1;
  requestNewRole(nameInput_->text(), characterClass);
}

}  // namespace Halvorn
