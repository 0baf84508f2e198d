#include "Classes/UI/Skills/SkillTanSuoLayer.h"

#include <algorithm>
#include <optional>

#include "Classes/Base/Guide.h"
#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/Extern/TipLineColors.h"
#include "Classes/GameLogic/NextExploration.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Skills/SkillJiangLiLayer.h"
#include "Classes/UI/Skills/SkillTanSuoResultLayer.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

namespace act = engine::act;
using Data::g_player;

namespace texts {
constexpr uint32_t tooFewIngots = 78, tooLittleSilver = 191, levelNeeded = 224;
constexpr uint32_t silverExplorations = 110, ingotExplorations = 111, usedUp = 112;
constexpr uint32_t priceInSilver = 119, silver = 108, priceInIngots = 120, ingots = 109;
constexpr uint32_t cooldown = 114, ready = 113;
constexpr uint32_t usualChances = 1748, betterChances = 1747;
constexpr uint32_t found = 177, foundNothing = 1743;
}  // namespace texts

// Arguments for requestExploration.
constexpr bool kForIngots = true;
constexpr bool kForSilver = false;

// Longest cooldown, in seconds, at which the player can still explore. Each exploration for silver makes the cooldown
// some minutes longer.
constexpr int kMaxCooldown = 1800;

// Returns the price of the next exploration for ingots. It depends on the number of explorations that the player has
// left today, in steps of 50. Returns 0 if he has none left, and no price if he has more left than the table covers.
std::optional<int> nextIngotPrice() {
  constexpr int kExplorationsPerPrice = 50;
  const int left = g_player.ingotExplorationsLeft;
  const auto* row = tables().skillTanSuoSpendData.GetSkillTanSuoSpendDataByID(g_player.vipLevel);
  if (!row || left <= 0) return 0;

  // The table has the price of the day's last 50 explorations at index 1, that of the 50 before them at index 2, and so
  // on. The division rounds up.
  const auto priceIndex = static_cast<size_t>((left + kExplorationsPerPrice - 1) / kExplorationsPerPrice);
  if (priceIndex >= row->prices.size()) return std::nullopt;
  return row->prices[priceIndex];
}

// Shows a price in green or red. If the player has no explorations left today, shows that instead.
void showPrice(const engine::Ref<engine::Label>& label, int explorationsLeft, const std::string& price, bool canPay) {
  const bool areUsedUp = explorationsLeft <= 0;
  label->setText(areUsedUp ? GameString(texts::usedUp) : price);
  setGreenOrRed(label, !areUsedUp && canPay);
}

engine::Color cooldownColor(int seconds) {
  constexpr engine::Color kRed{255, 90, 70}, kYellow{255, 225, 90}, kGreen{120, 230, 130};
  if (seconds > kMaxCooldown) return kRed;
  return seconds > 0 ? kYellow : kGreen;
}

// Returns whether the player has room for another item and another skill. If not, opens a popup that says so.
bool requireRoomForRewards() {
  constexpr size_t kMaxItems = 300;
  if (g_player.GetObjects(Data::EType::Item).size() >= kMaxItems) {
    openPopup<CLimitTipsLayer>(CLimitTipsLayer::Items);
    return false;
  }
  return requireRoomForSkill();
}

engine::Ref<engine::Node> makeCave(int index) {
  const auto* cave = tables().skillTanSuoData.GetSkillTanSuoDataByID(index);
  if (!cave) return nullptr;
  const auto cell = createFromLayout<CSkillCave>("layout/skill/SkillCave.layout");
  const bool isNext = index == g_player.explorationCave;
  cell->show(index, cave->name, isNext);
  return cell;
}

}  // namespace

// --- Cell with a cave ---

void CSkillCave::show(int index, const char* caveName, bool isNext) {
  constexpr engine::Color kDimmed{135, 135, 135};
  picture->setPicture(formatText("texture/btn/jn_tansuo_%d_t.png", index));
  if (!isNext) picture->setColor(kDimmed);
  name->setText(caveName);
  name->setColor(tipLineColor(index + 1));  // deeper caves have the colours of higher qualities
  frame->setVisible(isNext);
  if (isNext) showLeadHero();
}

// Shows the lead hero, who bobs up and down.
void CSkillCave::showLeadHero() {
  constexpr float kSecondsPerStep = 0.08f;
  constexpr engine::Point kUp{0, 2}, kDown{0, -2};
  const Data::CHero* leadHero = g_player.FindLeadHero();
  if (!leadHero) return;

  const auto& figure = m_spriteMove;
  showFigure(figure, HeroLook::of(*leadHero));
  figure->run(act::forever(act::sequence(act::moveBy(kSecondsPerStep, kUp), act::moveBy(kSecondsPerStep, kDown))));
}

// --- Page with the caves ---

CSkillTanSuoLayer::CSkillTanSuoLayer() : SkillPage(Page::SkillExploration) {
  onClick("OnBtn_TanSuo_Silver", &CSkillTanSuoLayer::exploreForSilver);
  onClick("OnBtn_TanSuo_Gold", &CSkillTanSuoLayer::exploreForIngots);
  onClick("OnBtn_SuiPianInfo_Click", &CSkillTanSuoLayer::OnBtn_SuiPianInfo_Click);

  // These three badges say that the next exploration will bring more than usual. They are buttons in the layout, but a
  // tap does nothing except for the click sound of the first two.
  onClick("OnBtn_OpenSilver", [](engine::Node*) { playClickSound(); });
  onClick("OnBtn_OpenMood", [](engine::Node*) { playClickSound(); });
  onClick("OnBtn_OpenGold", [](engine::Node*) {});
}

void CSkillTanSuoLayer::onNodeLoaded() {
  constexpr float kCaveWidth = 134;
  constexpr int kCaves = 6;
  // The server chooses the next cave. So the strip has no onChoose, and ignores taps.
  caves_ = Strip::createAt(m_ImageLayer, kCaveWidth, [](int index, bool) { return makeCave(index); });
  caves_->setCount(kCaves);
}

void CSkillTanSuoLayer::onEnter() {
  SkillPage::onEnter();
  schedule(&CSkillTanSuoLayer::onFrame);
  showNextCave();
  completeGuideAction(GuideAction::OpenExploration);
}

void CSkillTanSuoLayer::onExit() {
  unschedule(&CSkillTanSuoLayer::onFrame);
  SkillPage::onExit();
}

// Only swipes that begin below the caves open another page. A swipe over the caves scrolls them.
bool CSkillTanSuoLayer::canSwipeFrom(engine::Point point) const { return point.y < m_ImageLayer->y(); }

void CSkillTanSuoLayer::updateLayer() {
  const auto* nextCave = tables().skillTanSuoData.GetSkillTanSuoDataByID(g_player.explorationCave);
  silverPrice_ = nextCave ? nextCave->price : 0;
  if (nextCave) showPossibleRewards(*nextCave);
  m_SkillSuiPianNum->setText(std::to_string(g_player.CountOf(kSkillPieceItem)));
  showSilverPrice();
  showIngotPrice();
  announceReward();
  showCooldown();
  OpenNewEvent();
}

void CSkillTanSuoLayer::showNextCave() {
  caves_->refresh();
  caves_->choose(g_player.explorationCave);
}

void CSkillTanSuoLayer::showPossibleRewards(const SSkillTanSuoInfo& cave) {
  for (size_t i = 0; i < m_SkillNode.size(); ++i) {
    const auto [kind, id] = cave.finds[i];
    const bool hasReward = id != 0;
    const Thing thing = hasReward ? Thing{.kind = kind, .id = id} : Thing{};
    const ThingLook look = lookOf(thing);
    showThing(m_SkillNode[i], thing);
    names_[i]->setText(look.name);
    names_[i]->setColor(nameColor(look));
  }
}

// Shows how many explorations for silver the player has left today, and the price of the next one.
void CSkillTanSuoLayer::showSilverPrice() {
  const int left = g_player.silverExplorationsLeft;
  const std::string price =
      formatText("%s%d%s", GameString(texts::priceInSilver), silverPrice_, GameString(texts::silver));
  m_SilverTime->setText(formatText("%d%s", left, GameString(texts::silverExplorations)));
  showPrice(m_SpendSilver, left, price, hasSilver(silverPrice_));
}

// Shows how many explorations for ingots the player has left today, and the price of the next one. If the table has no
// price for it, shows "Error!" and keeps the previous price.
void CSkillTanSuoLayer::showIngotPrice() {
  const std::optional<int> nextPrice = nextIngotPrice();
  std::string price = "Error!";
  if (nextPrice) {
    ingotPrice_ = *nextPrice;
    price = formatText("%s%d%s", GameString(texts::priceInIngots), *nextPrice, GameString(texts::ingots));
  }

  const int left = g_player.ingotExplorationsLeft;
  m_GlodTime->setText(formatText("%d%s", left, GameString(texts::ingotExplorations)));
  showPrice(m_SpendGold, left, price, hasIngots(ingotPrice_));
}

// Shows whether the next exploration will bring more than usual.
void CSkillTanSuoLayer::OpenNewEvent() {
  const bool isBetter = Data::isNextExplorationBetter();
  m_OpenSilver->setVisible(isBetter);
  m_OpenGold->setVisible(isBetter);
  m_OpenMood->setVisible(isBetter);
  setText(mTitleDes, isBetter ? texts::betterChances : texts::usualChances);
}

void CSkillTanSuoLayer::onFrame(float) {
  announceReward();
  showCooldown();
}

void CSkillTanSuoLayer::showCooldown() {
  const int seconds = Data::g_skills.iTSCDTime;  // remaining cooldown
  const std::string time = seconds > 0 ? formatText("%02d:%02d", seconds / 60, seconds % 60) : GameString(texts::ready);
  m_TanSuoTime->setText(GameString(texts::cooldown) + time);
  m_TanSuoTime->setColor(cooldownColor(seconds));

  const bool canExplore = seconds <= kMaxCooldown;
  m_SilverBtn->setEnabled(canExplore && g_player.silverExplorationsLeft > 0);
  mGoldBtn->setEnabled(canExplore && g_player.ingotExplorationsLeft > 0);
}

// --- Exploring caves ---

void CSkillTanSuoLayer::exploreForSilver(engine::Node* button) {
  if (isWaitingForReply()) return;
  playClickSound();
  const int requiredLevel = button->tag();
  if (g_player.level < requiredLevel) return showTip(texts::levelNeeded, requiredLevel);
  if (!requireRoomForRewards()) return;
  if (!requireSilver(silverPrice_, texts::tooLittleSilver)) return;
  GameNet::requestExploration(kForSilver);
  report("技能金币探索");
  completeGuideAction(GuideAction::Explore);
}

void CSkillTanSuoLayer::exploreForIngots() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!requireRoomForRewards()) return;
  if (!requireIngots(ingotPrice_, texts::tooFewIngots)) return;
  GameNet::requestExploration(kForIngots);
  ignoreRepeatedTaps();  // a second tap would cost ingots again
  report("技能钻石探索");
}

void CSkillTanSuoLayer::showExplorationResult(const GameNet::Drops& rewards) {
  showNextCave();
  showRewards(rewards);
}

// Opens a popup with the rewards if one of them is valuable. Also stores the name of the last reward, so that
// announceReward can show it in a tip.
void CSkillTanSuoLayer::showRewards(const GameNet::Drops& rewards) {
  constexpr int kLowestValuableQuality = 4;
  if (rewards.empty()) return showTip(texts::foundNothing);

  const auto lookOfReward = [](const GameNet::_t_SDropItemInfo& reward) {
    return lookOf(Thing::fromRecord(reward.kind, reward.id, reward.count));
  };
  const auto isValuable = [&lookOfReward](const GameNet::_t_SDropItemInfo& reward) {
    return lookOfReward(reward).quality >= kLowestValuableQuality;
  };
  if (std::ranges::any_of(rewards, isValuable)) openPopup<CSkillTanSuoResultLayer>(rewards);
  unannouncedReward_ = lookOfReward(rewards.back()).name;
}

// Shows a tip with the name of the last reward, but not before the player has closed the popup with the rewards. To
// notice this, onFrame calls this function in each frame.
void CSkillTanSuoLayer::announceReward() {
  if (unannouncedReward_.empty() || findOpenScreen<CSkillTanSuoResultLayer>()) return;
  showTip(texts::found, unannouncedReward_);
  unannouncedReward_.clear();
}

// Opens the popup with the rewards of all explorations since the login.
void CSkillTanSuoLayer::OnBtn_SuiPianInfo_Click() {
  playClickSound();
  openPopup<CSkillJiangLiLayer>();

  // This is the last step of the beginner's guide on this page, so the guide's mask closes.
  if (guideAwaits(GuideAction::OpenFinds)) g_RemoveGrayLayer();
}

}  // namespace Halvorn
