#include "Classes/UI/Hub/TopBars.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <utility>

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

namespace texts {
constexpr uint32_t congratulations = 1083, hasFound = 1084;
}

// --- Valuable finds of players ---

// An object that a player has found.
struct FoundObject {
  const char* name;
  int32_t quality;  // 2 to 6 for objects that have a colour
};

template <class Row>
std::optional<FoundObject> foundObject(const Row* row) {
  if (!row) return std::nullopt;
  return FoundObject{.name = row->name, .quality = row->quality};
}

// Converts the quality of a hero to the scale of the other objects. The higher qualities of heroes come in pairs: 4 and
// 5 correspond to 4, 6 and 7 to 5, and so on.
int32_t convertedHeroQuality(int32_t quality) { return quality >= 4 ? quality / 2 + 2 : quality; }

// Returns the announced object, or nothing if the tables don't contain it.
std::optional<FoundObject> findObject(const GameNet::_SItemAnnounce& announcement) {
  const auto id = static_cast<int32_t>(announcement.id);
  switch (announcement.objectKind) {
    case ThingKind::Item:
      return foundObject(tables().itemBaseDataList.GetItemBaseByID(id));
    case ThingKind::Equip:
      return foundObject(tables().equipBaseDataList.GetEquipBaseByID(id));
    case ThingKind::Skill:
      return foundObject(tables().skillBaseData.GetSkillBaseDataByID(id));
    case ThingKind::Hero: {
      std::optional<FoundObject> hero = foundObject(tables().heroBaseDataList.GetHeroBaseByID(id));
      if (hero) hero->quality = convertedHeroQuality(hero->quality);
      return hero;
    }
    default:
      return std::nullopt;
  }
}

void showNameInQualityColor(engine::Label& label, const FoundObject& object) {
  constexpr int32_t kLowestQuality = 2, kHighestQuality = 6;
  constexpr engine::Color kColors[] = {{0, 255, 0}, {0, 0, 255}, {255, 0, 255}, {255, 127, 0}, {255, 0, 0}};
  label.setText(object.name);
  const bool hasColor = object.quality >= kLowestQuality && object.quality <= kHighestQuality;
  if (hasColor) label.setColor(kColors[object.quality - kLowestQuality]);
}

// --- Movement of the news line ---

// X coordinate at which the right end of a short text begins to move. A long text begins further to the right.
constexpr float kFirstEnd = 980;
// X coordinate at which the next text begins. The labels behind the text have then left the screen, too.
constexpr float kLastEnd = -150;

}  // namespace

// --- The news line ---

CMainTopLayer::CMainTopLayer() { scheduleUpdate(); }

void CMainTopLayer::update(float) {
  constexpr float kY = 5;
  --textEnd_;  // one point per frame
  if (textEnd_ <= kLastEnd) startNextText();

  // The first label ends at this position, and the second one begins there.
  mRunLightLabel->setPosition(textEnd_, kY);
  mRunLightLabel2->setPosition(textEnd_, kY);
  mRunLightLabel3->setPosition(textEnd_ + mRunLightLabel2->size().width, kY);
}

// Starts the next announcement: first the server's news, then an announcement about players, then a valuable find. If
// no announcement is waiting, starts a hint. If other announcements have run since the news, the news runs once more
// after this hint.
void CMainTopLayer::startNextText() {
  constexpr uint32_t kValuableFind = 3;
  Data::HubState& hub = Data::g_hub;
  if (!hub.NormalAnnounce.empty()) {
    lastNews_ = std::exchange(hub.NormalAnnounce, {});
    mustRepeatNews_ = false;
    startText(lastNews_);
  } else if (!hub.PlayerAnnounce.empty()) {
    mustRepeatNews_ = true;
    startText(std::exchange(hub.PlayerAnnounce, {}));
  } else if (hub.ItemAnnounce.kind == kValuableFind) {
    mustRepeatNews_ = true;
    startValuableFind();
  } else {
    if (mustRepeatNews_) hub.NormalAnnounce = lastNews_;
    startHint();
  }
}

void CMainTopLayer::startText(const std::string& text) {
  constexpr float kWidthPerByte = 5;  // roughly
  mRunLightLabel->setText(text);
  mRunLightLabel2->setVisible(false);
  mRunLightLabel3->setVisible(false);
  textEnd_ = kFirstEnd + kWidthPerByte * static_cast<float>(text.size());
}

void CMainTopLayer::startValuableFind() {
  const GameNet::_SItemAnnounce announcement = std::exchange(Data::g_hub.ItemAnnounce, {});
  const std::string player(announcement.player, strnlen(announcement.player, sizeof announcement.player));
  startText(GameString(texts::congratulations) + player + GameString(texts::hasFound));

  const std::optional<FoundObject> object = findObject(announcement);
  if (object) showNameInQualityColor(*mRunLightLabel2, *object);
  mRunLightLabel3->setText(formatText("】*%d", announcement.count));  // texts::hasFound ends with "【"
  mRunLightLabel2->setVisible(true);
  mRunLightLabel3->setVisible(true);
}

// Starts the next hint. The hints run in the order of their ids, beginning with a random one. After the last hint, they
// continue with another random one.
void CMainTopLayer::startHint() {
  const HelpAnnounceData& hints = tables().helpAnnounceData;
  const int hintCount = hints.size();
  const bool isFirst = lastHintId_ == 0;
  const bool wasLastOne = lastHintId_ >= hintCount;
  if (isFirst) {
    lastHintId_ = engine::randomInt(1, std::max(1, hintCount));
  } else if (wasLastOne) {
    lastHintId_ = engine::randomInt(1, std::max(1, hintCount - 1));  // not the last one again
  } else {
    ++lastHintId_;
  }

  const auto* hint = hints.GetHelpAnnounceConfigById(static_cast<uint32_t>(lastHintId_));
  if (!hint) Logger::LogError("error help announce Index:%d", lastHintId_);
  startText(hint ? hint->text : "error");
  textEnd_ = kFirstEnd;  // hints are short
}

// --- The currency bar ---

CMainTopLayerX::CMainTopLayerX() {
  // This button must work on all pages, and also while the season's popup covers the hub. With openFromHub, it
  // wouldn't.
  onClick("On_AddIngots_Click", [](engine::Node*) {
    playClickSound();
    openRecharge();
  });
}

namespace {

// Shows the balance of a currency. If it is lower than the previous balance, plays the sound of a payment.
void showBalance(engine::Label& label, uint32_t balance, const std::string& soundOfPayment) {
  const unsigned long shownBalance = std::strtoul(label.text().c_str(), nullptr, 10);
  if (balance < shownBalance) Sound::playEffect(soundOfPayment);
  label.setText(std::to_string(balance));
}

}  // namespace

void CMainTopLayerX::UpdateRoleInfo() {
  constexpr float kNameWidth = 150;
  mRoleName->setText(Data::g_player.name);
  shrinkToWidth(mRoleName, kNameWidth);
  showBalance(*mYuanBao, Data::g_player.ingots, "sound/cost_jewel.mp3");
  showBalance(*mSilver, Data::g_player.silver, "sound/cost_gold.mp3");
  mVipLevel->setText(std::to_string(Data::g_player.vipLevel));
}

void CMainTopLayerX::updateLabelInfo(int titleText) { setText(m_lb_FuncName, static_cast<uint32_t>(titleText)); }

void CMainTopLayerX::updateBgAndPosition(bool isCompact) {
  m_pSpriteBg->setPicture("texture/picture/MainTop_Bg1.png");
  m_pSpriteBg->setAnchor(0, 0);
  m_pSpriteBg->setPosition(0, 30);

  // In a compact bar, the contents are lower, because the news line is above them.
  constexpr float kButtonY = 59;
  const float offset = isCompact ? 0 : 25;
  m_pNode->setY(offset);
  m_pSpritePlus->setY(kButtonY + offset);
  m_pBtnAddIngots->setY(kButtonY + offset);
}

}  // namespace Halvorn
