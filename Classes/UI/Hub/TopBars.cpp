#include "Classes/UI/Hub/TopBars.h"

#include <cstdlib>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Player.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

constexpr float kRight = 980, kGone = -150, kHeight = 5;
constexpr float kSpeed = 60;  // points a second

}  // namespace

CMainTopLayer::CMainTopLayer() { scheduleUpdate(); }

void CMainTopLayer::update(float dt) {
  x_ -= kSpeed * dt;
  if (!mRunLightLabel) return;
  if (x_ + mRunLightLabel->size().width <= std::min(kGone + mRunLightLabel->size().width, 0.0f)) choose();
  mRunLightLabel->setPosition(x_, kHeight);
}

void CMainTopLayer::choose() {
  std::string text;
  if (!Data::g_NormalAnnounce.empty()) {
    text = lastNews_ = std::exchange(Data::g_NormalAnnounce, {});
  } else if (!Data::g_PlayerAnnounce.empty()) {
    text = std::exchange(Data::g_PlayerAnnounce, {});
    newsWaits_ = true;
  } else {
    if (std::exchange(newsWaits_, false)) Data::g_NormalAnnounce = lastNews_;
    const auto& hints = CGameDataManager::Instance->helpAnnounceData;
    const size_t count = hints.rows().size();
    if (count == 0) return;
    hint_ = hint_ == 0 ? static_cast<size_t>(engine::randomInt(1, static_cast<int>(count))) : hint_ % count + 1;
    const auto* hint = hints.GetHelpAnnounceConfigById(static_cast<uint32_t>(hint_));
    text = hint ? hint->text : "";
  }
  mRunLightLabel->setText(text);
  x_ = 480;
}

void CMainTopLayerX::UpdateRoleInfo() {
  const auto show = [](const engine::Ref<engine::Label>& label, uint32_t value, const char* spent) {
    if (!label) return;
    if (value < std::strtoul(label->text().c_str(), nullptr, 10)) Sound::playEffect(std::string(spent));
    label->setText(std::to_string(value));
  };
  setText(mRoleName, Data::g_player.name);
  show(mYuanBao, Data::g_player.ingots, "sound/cost_jewel.mp3");
  show(mSilver, Data::g_player.silver, "sound/cost_gold.mp3");
}

void CMainTopLayerX::updateLabelInfo(int titleText) { setText(m_lb_FuncName, static_cast<uint32_t>(titleText)); }

void CMainTopLayerX::updateBgAndPosition(bool compact) {
  if (m_pNode) m_pNode->setY(compact ? 0 : 25);
  for (const auto& node : {m_pSpritePlus, m_pBtnAddIngots}) {
    if (node) node->setY(compact ? 59 : 84);
  }
}

}  // namespace Halvorn
