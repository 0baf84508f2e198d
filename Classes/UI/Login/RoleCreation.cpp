/*
 * Leads a new player from an animated showcase to the request for a new role. The page adds the
 * showcase as its child; when the showcase has no figure left to play, it puts the choice layout
 * on the same page and removes itself. There, a tap on a hero changes the selected index and the
 * displayed figure, while the name lives in a text field that resizes itself. Confirming checks
 * the name, copies the choices into the globals of GameNet and only then sends the request.
 */
#include "Classes/UI/Login/RoleCreation.h"

#include <algorithm>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Memory.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Net/Login.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/UI/Login/ForbiddenWords.h"
#include "engine/Audio.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

constexpr int kShowcaseMusic = 8, kCreationMusic = 0;
constexpr const char* kChoiceLayout = "layout/dl/CreateInfoLayerNew.layout";
constexpr int kAboveHost = 333;
constexpr const char* kShowcase[] = {"skeleton/other_effect/show_role_animation/skeleton1",
                                     "skeleton/other_effect/show_role_animation/skeleton"};

constexpr size_t kShortestName = 4, kLongestName = 18;  // bytes
constexpr uint32_t kBadName = 276, kShortName = 448, kLongName = 122, kTypeName = 3;

constexpr int kMaleSex = 1;

}  // namespace

// --- The page ---

const Binding& CCreateInfoLayer::binding() const {
  static const Binding table = Bind<CCreateInfoLayer>()
                                   .member("m_pBtnPet0", &CCreateInfoLayer::m_pBtnPet0)
                                   .member("m_pBtnPet1", &CCreateInfoLayer::m_pBtnPet1)
                                   .member("m_pBtnPet2", &CCreateInfoLayer::m_pBtnPet2)
                                   .member("m_pTitle", &CCreateInfoLayer::m_pTitle);
  return table;
}

// The showcase finds this page through parent(), so it is added as a direct child.
void CCreateInfoLayer::onEnter() {
  CGameLayer::onEnter();
  Game::g_RootScene->HideBars();
  addChild(CStartPicLayer::create());
}

void CCreateInfoLayer::setBtnEnable(bool enabled) {
  for (const auto& pet : pets()) {
    if (pet) pet->setEnabled(enabled);
  }
  setShown(m_pTitle, enabled);
}

// --- The showcase ---

CStartPicLayer::CStartPicLayer() { addChild(engine::ColorLayer::create({0, 0, 0})); }

// Under a parent of another type the cast gives null, and the showcase plays without switching any
// buttons off.
void CStartPicLayer::onEnter() {
  Layer::onEnter();
  if (auto* host = dynamic_cast<CCreateInfoLayer*>(parent())) host->setBtnEnable(false);
  Sound::preloadMusic(kShowcaseMusic);
  Sound::playMusic(kShowcaseMusic);
  show(0);
}

// Plays the first loadable figure from `part` on. The loop has already advanced `part` when it
// ends, so the callback captures the next index: show(0) loads skeleton1 and captures 1, show(1)
// loads the second figure and captures 2, and show(2) finds nothing and hands over to the choice.
void CStartPicLayer::show(size_t part) {
  if (figure_) figure_->removeFromParent();
  figure_.reset();
  // A part without its files counts as seen.
  for (; part < std::size(kShowcase) && !figure_; ++part) {
    const std::string file = kShowcase[part];
    figure_ = engine::Skeleton::create(file + ".json", file + ".atlas");
  }
  if (figure_) {
    figure_->setPosition(size().width / 2, size().height / 2);
    figure_->onComplete([this, part](engine::Skeleton&, const std::string&, int) { show(part); });
    figure_->play("animation");
    addChild(figure_);
    return;
  }
  // The music pauses before the choice is added, because that screen starts its own music when it
  // enters. The removal comes last: after it, parent() would no longer lead to the page.
  engine::audio::pauseMusic();
  if (parent()) parent()->addChild(engine::readLayout(kChoiceLayout), kAboveHost);
  removeFromParent();
}

// --- The name field ---

namespace {
// The right edge stays at x = 345, so the left edge moves between 225 (narrow) and 105 (wide).
constexpr float kFieldRight = 345, kNarrowField = 120, kWideField = 240, kFieldHeight = 40;
}

NameInputEditBox::NameInputEditBox(engine::Point corner) {
  setAnchor(0, 0);
  setSize({kWideField, kFieldHeight});
  setPosition(corner);
  onBegin = onChange = [this](engine::EditBox&) { fit(); };
  // A field left empty gets its full width back, which fit() would not do: it makes an empty field
  // narrow.
  onReturn = [this](engine::EditBox&) {
    if (!text().empty()) return;
    setX(kFieldRight - kWideField);
    setSize({kWideField, kFieldHeight});
  };
}

void NameInputEditBox::setText(const std::string& text) {
  EditBox::setText(text);
  fit();
}

// Measures the text with a temporary label and adds its width to the narrow field, up to the wide
// one. A text 50 wide gives a field of 170 at x = 175; one of 200 gives 240 at x = 105. The
// label's font must match the one that CreateInfoLayerNew::onEnter sets.
void NameInputEditBox::fit() {
  const float typed = engine::Label::create(text(), "Helvetica", 18)->size().width;
  const float width = kNarrowField + std::min(typed, kWideField - kNarrowField);
  setSize({width, kFieldHeight});
  setX(kFieldRight - width);
}

// --- The choice ---

const Binding& CreateInfoLayerNew::binding() const {
  static const Binding table = Bind<CreateInfoLayerNew>()
                                   .member("m_pRole", &CreateInfoLayerNew::m_pRole)
                                   .member("mName", &CreateInfoLayerNew::mName)
                                   .member("m_pIconPet0", &CreateInfoLayerNew::m_pIconPet0)
                                   .member("m_pIconPet1", &CreateInfoLayerNew::m_pIconPet1)
                                   .member("m_pIconPet2", &CreateInfoLayerNew::m_pIconPet2)
                                   .member("m_lbCreateRole", &CreateInfoLayerNew::m_lbCreateRole)
                                   .member("m_lbHeroName", &CreateInfoLayerNew::m_lbHeroName)
                                   .member("m_lbHeroIntroduce", &CreateInfoLayerNew::m_lbHeroIntroduce)
                                   .click("OnBtn_EnterGame_Click", &CreateInfoLayerNew::OnBtn_EnterGame_Click)
                                   .click("OnBtn_Random_Click", &CreateInfoLayerNew::OnBtn_Random_Click)
                                   .click("OnBtn_Next_Click", &CreateInfoLayerNew::OnBtn_Next_Click);
  return table;
}

void CreateInfoLayerNew::onNodeLoaded() { Game::textAddStroke(m_lbCreateRole, {0, 0, 0}, 2); }

void CreateInfoLayerNew::onEnter() {
  CGameLayer::onEnter();
  // The layout's mName only supplies the position. onExit() drops the field, so each new entry
  // starts with an empty one.
  if (mName && !nameField_) {
    nameField_ = engine::make<NameInputEditBox>(mName->position());
    nameField_->setName("roleName");
    nameField_->setFont("Helvetica", 18);
    nameField_->setPlaceholder(GameString(kTypeName));
    nameField_->setLimit(kLongestName);
    nameField_->setCapitals(true);
    addChild(nameField_);
  }
  OnBtn_Select_Role(0);
  Sound::preloadMusic(kCreationMusic);
  Sound::playMusic(kCreationMusic);
}

void CreateInfoLayerNew::onExit() {
  if (nameField_) nameField_->removeFromParent();
  nameField_.reset();
  CGameLayer::onExit();
}

// Shows the hero with this index, which counts from 0 while the ids in the table count from 1. The
// caller must keep the index within g_szTemplateHeroSkeletonFile, as it is not checked here.
// Without a row in the table, the previous hero stays on display.
void CreateInfoLayerNew::OnBtn_Select_Role(int index) {
  click();
  const auto* hero = CGameDataManager::Instance->heroBaseDataList.GetHeroBaseByID(index + 1);
  if (!hero) return;
  setText(m_lbHeroName, hero->name);
  setText(m_lbHeroIntroduce, hero->description);
  int number = 0;
  for (const auto& icon : {m_pIconPet0, m_pIconPet1, m_pIconPet2}) {
    const char* format =
        number == index ? "texture/picture/icon_hero_%d_light.png" : "texture/picture/icon_hero_%d_darkness.png";
    if (icon) icon->setPicture(formatText(format, number));
    ++number;
  }
  Sound::playEffect(formatText("sound/createrole/hero_%d.mp3", hero->id - 1));

  const SkeletonFiles& files = g_szTemplateHeroSkeletonFile[index];
  constexpr int kLastStage = 2;
  const auto figure = engine::Skeleton::create(formatText(files.data, kLastStage), formatText(files.atlas, kLastStage));
  // If the figure can't be loaded, the old one remains. Otherwise the new figure takes over its
  // position and becomes m_pRole, so the placeholder's position passes on from hero to hero.
  if (!figure || !m_pRole) return;
  figure->setPosition(m_pRole->position());
  figure->setScale(1.5f);
  figure->play("attack", true);
  addChild(figure);
  m_pRole->removeFromParent();
  m_pRole = figure;
}

void CreateInfoLayerNew::OnBtn_Next_Click(engine::Node* sender) {
  click();
  Data::g_player.ClearPlayBattleData();
  GameNet::g_CreateRace = static_cast<uint8_t>(sender->tag());
  // Tags count from 1: tag 3 selects index 2. A tap on the hero already selected ends here, so his
  // figure isn't loaded again.
  const int index = sender->tag() - 1;
  if (index == selected_ || index < 0 || index >= static_cast<int>(std::size(g_szTemplateHeroSkeletonFile))) return;
  selected_ = index;
  OnBtn_Select_Role(index);
}

void CreateInfoLayerNew::OnBtn_Random_Click() {
  click();
  const char* name = CGameDataManager::Instance->roleNameBaseData.GetRoleNameBase(GameNet::g_CreateSex);
  // The field's own setText() also adapts its width to the drawn name.
  if (name && nameField_) nameField_->setText(name);
}

void CreateInfoLayerNew::OnBtn_EnterGame_Click() {
  click();
  const std::string name = nameField_ ? nameField_->text() : "";
  // This check also catches an empty name, so that one gets kBadName and not kShortName. The
  // lengths below are in bytes: at three bytes for a Chinese character in UTF-8, 18 bytes hold six
  // of them.
  if (g_IsIncludeForbidWords(name)) return tip(kBadName);
  if (name.size() < kShortestName) return tip(kShortName);
  if (name.size() > kLongestName) return tip(kLongName);

  analytics::event("完成创建角色", {{"accountId", g_TDAccountId}});
  const int race = selected_ + 1;
  // The key combines both values: race 2 with sex 1 gives 2 * 256 + 1 = 513. Without a row for it,
  // the role is requested with pet 0.
  const auto* row = CGameDataManager::Instance->createRoleData.GetCreateRoleDataByID(race * 256 + kMaleSex);
  appStrcpy(GameNet::g_szCreateName, name.c_str());
  GameNet::g_CreateSex = kMaleSex;
  GameNet::g_CreateRace = static_cast<uint8_t>(race);
  GameNet::g_PetId = row ? static_cast<uint32_t>(row->petId) : 0;
  // createRole() takes no arguments, so the name, sex, race and pet must be in the globals before
  // this call. The race comes from selected_ again, whatever the last tap has stored.
  GameNet::createRole();
  Data::g_Loading = 1;
  Data::g_Allsec = 1;
}

}  // namespace Halvorn
