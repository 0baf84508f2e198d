#include "Classes/UI/Heroes/HeroJinjieLayer.h"

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/HeroGenHuanLayer.h"
#include "Classes/UI/Heroes/PartnerPanel.h"
#include "Classes/UI/Hub/Markers.h"
#include "engine/Skeleton.h"

namespace Halvorn {
namespace {

using Data::g_player;

constexpr uint32_t kLevel = 227, kEmpty = 1657, kLeadStays = 1691;

// The player's level at which a place opens.
int levelOf(int place) {
  const auto rows = tables().battlePosData.rows();
  return static_cast<size_t>(place) < rows.size() ? rows[static_cast<size_t>(place)].level : 0;
}
bool isOpen(int place) { return g_player.level >= levelOf(place); }

// Tall ones leave the caption above them free.
void fitFigure(const engine::Node& holder) {
  constexpr float kRoom = 150;
  for (const auto& child : holder.children()) {
    auto* figure = dynamic_cast<engine::Skeleton*>(child.get());
    const float height = figure ? figure->figureBox().size.height : 0;
    if (height > kRoom) figure->setScale(figure->scale() * kRoom / height);
  }
}

// The lead hero stays where he is: without a free place it is the one beside him.
int firstFree() {
  constexpr int kPlaces = 6;
  for (int place = 1; place < kPlaces; ++place) {
    if (isOpen(place) && !g_player.GetHeroFromDisplayList(static_cast<size_t>(place))) return place;
  }
  return 1;
}

}  // namespace

CHeroJinjieLayer::CHeroJinjieLayer() {
  static constexpr const char* kHandlers[] = {"OnBtn_Qinglong_Click", "OnBtn_Baihu_Click", "OnBtn_Zhuque_Click",
                                              "OnBtn_Xuanwu_Click",   "OnBtn_Qilin_Click", "OnBtn_Tengshe_Click"};
  for (int place = 0; place < static_cast<int>(kPlaces); ++place) {
    onClick(kHandlers[place], [this, place](engine::Node*) { choose(place); });
  }
  onClick("OnBtn_BuzhenExchange_Click", &CHeroJinjieLayer::OnBtn_BuzhenExchange_Click);
  enableTouch();
}

void CHeroJinjieLayer::onEnter() {
  CGameLayer::onEnter();
  touched_ = -1;  // a thumb may have rested there when the page was left
  if (chosen_ == 0) chosen_ = firstFree();
  if (guideAwaits(GuideAction::OpenLineup)) chosen_ = 0;
  completeGuideAction(GuideAction::OpenLineup);
}

void CHeroJinjieLayer::updateLayer() {
  const int toFill = placeToFill();
  for (size_t i = 0; i < kPlaces; ++i) {
    const int place = static_cast<int>(i);
    const Data::CHero* hero = g_player.GetHeroFromDisplayList(i);
    frames_[i]->setVisible(place == (touched_ < 0 ? chosen_ : touched_));
    m_pBtnShenDian[i]->setTouchable(!isOpen(place));  // else the finger is the page's
    setMarker(m_pBtnShenDian[i], Marker::RedPoint, place > 0 && place == toFill);
    names_[i]->setText(!isOpen(place) ? gameText(kLevel, levelOf(place))
                       : hero         ? formatText("%s Lv.%d", hero->GetItemName(), hero->GetLevel())
                                      : GameString(kEmpty));
    shrinkToWidth(names_[i], 96);
    const int picture = hero ? HeroLook::of(*hero).pictureNumber() : 0;
    if (std::exchange(shown_[i], picture) == picture) continue;
    m_HeroImage[i]->removeAllChildren();
    if (hero) showFigure(m_HeroImage[i], *hero);
    fitFigure(*m_HeroImage[i]);
  }
}

int CHeroJinjieLayer::placeAt(const engine::Touch& touch) const {
  for (size_t i = 0; i < kPlaces; ++i) {
    if (isOpen(static_cast<int>(i)) && isInsideTouch(touch, m_pBtnShenDian[i])) return static_cast<int>(i);
  }
  return -1;
}

bool CHeroJinjieLayer::onTouchBegan(engine::Touch& touch) {
  onMoveSelectFrame(placeAt(touch));
  return touched_ >= 0;
}

void CHeroJinjieLayer::onTouchEnded(engine::Touch& touch) {
  onMoveSelectFrame(-1);
  if (const int place = placeAt(touch); place >= 0) choose(place);
}

void CHeroJinjieLayer::onMoveSelectFrame(int place) {
  if (std::exchange(touched_, place) != place) updateLayer();
}

void CHeroJinjieLayer::choose(int place) {
  playClickSound();
  if (!isOpen(place)) return showTip(kLevel, levelOf(place));
  chosen_ = place;
  updateLayer();
}

void CHeroJinjieLayer::OnBtn_BuzhenExchange_Click() {
  playClickSound();
  if (chosen_ == 0) return showTip(kLeadStays);
  openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Lineup, .place = chosen_});
}

}  // namespace Halvorn
