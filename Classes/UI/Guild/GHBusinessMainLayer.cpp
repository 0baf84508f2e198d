#include "Classes/UI/Guild/GHBusinessMainLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/United.h"
#include "Classes/UI/Guild/Trade.h"

namespace Halvorn {
namespace {

using Data::g_united;

namespace texts {
constexpr uint32_t highest = 1364, price = 1385;
}

}  // namespace

void showCampPrice(const engine::Ref<engine::Label>& caption, const engine::Ref<engine::Label>& price,
                   const engine::Ref<engine::Button>& build, const engine::Ref<engine::Label>& note) {
  const auto* next = nextCamp();
  const bool mayBuild = g_united.post > 0;
  note->setVisible(!mayBuild);
  caption->setVisible(mayBuild);
  price->setVisible(mayBuild && next);
  build->setVisible(mayBuild);
  build->setEnabled(next);
  setText(caption, next ? texts::price : texts::highest);
  if (!next) return;
  price->setText(std::to_string(next->price));
  setGreenOrRed(price, static_cast<int64_t>(g_united.fund) >= next->price);
}

CGHBusinessMainLayer::CGHBusinessMainLayer() {
  onClick("OnBtn_Build_Click", [](engine::Node*) { raiseCamp(); });
  onClick("OnBtn_Escort_Click", [](engine::Node*) {
    playClickSound();
    openEscort();
  });
  onClick("OnBtn_Rob_Click", [](engine::Node*) {
    playClickSound();
    openRobbery();
  });
}

void CGHBusinessMainLayer::updateLayer() {
  m_pSpEscortLv->setPicture(formatText("texture/picture/escort_txt_%d.png", +g_united.campLevel));
  showCampPrice(m_pTtf_Text, m_pTtfContribute, m_pBtnBuild, note);
}

}  // namespace Halvorn
