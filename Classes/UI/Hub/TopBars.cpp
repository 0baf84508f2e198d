#include "Classes/UI/Hub/TopBars.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/ThingKind.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/UI/Shop/ChargeLayer.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

constexpr float kRight = 980, kGone = -150, kHeight = 5;

struct Found {
  const char* name;
  int32_t quality;  // from 2, as items count it
};

template <class Row>
std::optional<Found> found(const Row* row) {
  return row ? std::optional(Found{row->name, row->quality}) : std::nullopt;
}

std::optional<Found> lookUp(const GameNet::_SItemAnnounce& announcement) {
  const auto id = static_cast<int32_t>(announcement.id);
  switch (announcement.objectKind) {
    case ThingKind::Item:
      return found(tables().itemBaseDataList.GetItemBaseByID(id));
    case ThingKind::Equip:
      return found(tables().equipBaseDataList.GetEquipBaseByID(id));
    case ThingKind::Skill:
      return found(tables().skillBaseData.GetSkillBaseDataByID(id));
    case ThingKind::Hero: {
      auto hero = found(tables().heroBaseDataList.GetHeroBaseByID(id));
      if (hero && hero->quality >= 4) hero->quality = hero->quality / 2 + 2;  // two of a hero's qualities make one
      return hero;
    }
    default:
      return std::nullopt;
  }
}

}  // namespace

// --- The line of news ---

CMainTopLayer::CMainTopLayer() { scheduleUpdate(); }

void CMainTopLayer::update(float) {
  if (--x_ <= kGone) choose();
  mRunLightLabel->setPosition(x_, kHeight);
  mRunLightLabel2->setPosition(x_, kHeight);
  mRunLightLabel3->setPosition(x_ + mRunLightLabel2->size().width, kHeight);
}

void CMainTopLayer::start(const std::string& text) {
  mRunLightLabel->setText(text);
  mRunLightLabel2->setVisible(false);
  mRunLightLabel3->setVisible(false);
  x_ = kRight + 5 * static_cast<float>(text.size());
}

void CMainTopLayer::choose() {
  if (!Data::g_hub.NormalAnnounce.empty()) {
    lastNews_ = std::exchange(Data::g_hub.NormalAnnounce, {});
    newsRan_ = true;
    start(lastNews_);
  } else if (!Data::g_hub.PlayerAnnounce.empty()) {
    newsRan_ = false;
    start(std::exchange(Data::g_hub.PlayerAnnounce, {}));
  } else if (!chooseFound()) {
    if (!newsRan_) Data::g_hub.NormalAnnounce = lastNews_;
    chooseHint();
  }
}

bool CMainTopLayer::chooseFound() {
  constexpr uint32_t kPending = 3, kCongratulations = 1083, kHasFound = 1084;
  constexpr engine::Color kColours[] = {{0, 255, 0}, {0, 0, 255}, {255, 0, 255}, {255, 127, 0}, {255, 0, 0}};
  if (Data::g_hub.ItemAnnounce.kind != kPending) return false;
  const auto announcement = std::exchange(Data::g_hub.ItemAnnounce, {});
  newsRan_ = false;
  const std::string player(announcement.player, strnlen(announcement.player, sizeof announcement.player));
  start(GameString(kCongratulations) + player + GameString(kHasFound));
  if (const auto object = lookUp(announcement)) {
    mRunLightLabel2->setText(object->name);
    if (object->quality >= 2 && object->quality <= 6) mRunLightLabel2->setColor(kColours[object->quality - 2]);
  }
  mRunLightLabel3->setText(formatText("】*%d", announcement.count));
  mRunLightLabel2->setVisible(true);
  mRunLightLabel3->setVisible(true);
  return true;
}

void CMainTopLayer::chooseHint() {
  const HelpAnnounceData& hints = tables().helpAnnounceData;
  const bool isFirst = ++hint_ == 1;
  // Behind the last one they begin anywhere, but not with that one again.
  if (isFirst || hint_ > hints.size()) hint_ = engine::randomInt(1, std::max(1, hints.size() - !isFirst));
  const auto* hint = hints.GetHelpAnnounceConfigById(static_cast<uint32_t>(hint_));
  if (!hint) Logger::LogError("error help announce Index:%d", hint_);
  start(hint ? hint->text : "error");
  x_ = kRight;
}

// --- The currency bar ---

CMainTopLayerX::CMainTopLayerX() {
  onClick("On_AddIngots_Click", [](engine::Node*) {
    playClickSound();
    openRecharge();  // on every page, also on those that lie over the hub
  });
}

void CMainTopLayerX::UpdateRoleInfo() {
  const auto show = [](engine::Label& label, uint32_t value, const char* spent) {
    if (value < std::strtoul(label.text().c_str(), nullptr, 10)) Sound::playEffect(std::string(spent));
    label.setText(std::to_string(value));
  };
  mRoleName->setText(Data::g_player.name);
  shrinkToWidth(mRoleName, 150);
  show(*mYuanBao, Data::g_player.ingots, "sound/cost_jewel.mp3");
  show(*mSilver, Data::g_player.silver, "sound/cost_gold.mp3");
  mVipLevel->setText(std::to_string(Data::g_player.vipLevel));
}

void CMainTopLayerX::updateLabelInfo(int titleText) { setText(m_lb_FuncName, static_cast<uint32_t>(titleText)); }

void CMainTopLayerX::updateBgAndPosition(bool compact) {
  m_pSpriteBg->setPicture("texture/picture/MainTop_Bg1.png");
  m_pSpriteBg->setAnchor(0, 0);
  m_pSpriteBg->setPosition(0, 30);
  m_pNode->setY(compact ? 0 : 25);
  m_pSpritePlus->setY(compact ? 59 : 84);
  m_pBtnAddIngots->setY(compact ? 59 : 84);
}

}  // namespace Halvorn
