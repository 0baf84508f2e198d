#include "Classes/UI/Guild/GHBusinessSkillLayer.h"

#include <algorithm>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t silver = 1353, ingots = 1354, item = 1355, cannot = 1356, lowLevel = 1357, missing = 1358;
}

using Learn = _SBusinessSkillLearn;

// None for a hero who knows everything.
struct NextQuality {
  Learn::Requirement requirement;
  std::array<Learn::Cost, 2> costs;
};
std::optional<NextQuality> nextQuality(const Data::CHero& hero, TradeKind kind) {
  const Learn* row = tables().businessSkillLearnData.GetBusinessSkillLearnData(numberOf(kind));
  const size_t quality = qualityOf(hero, kind);
  if (!row || quality >= row->requirements.size()) return {};
  return NextQuality{row->requirements[quality], {row->costs[2 * quality], row->costs[2 * quality + 1]}};
}

int levelCap(const Data::CHero& hero, TradeKind kind) {
  const auto* row = tradeSkill(kind);
  const size_t quality = qualityOf(hero, kind);
  return row && quality < row->qualities.size() ? row->qualities[quality].levelCap : 0;
}
bool isPractised(const Data::CHero& hero, TradeKind kind) {
  return hero.GetHeroBusinessSkillLevel(numberOf(kind)) >= levelCap(hero, kind);
}

// What this version does not know is left to the server.
bool canPay(const Learn::Cost& cost) {
  if (cost.kind == Thing::Silver) return hasSilver(cost.count);
  if (cost.kind == Thing::Ingots) return hasIngots(cost.count);
  const bool isItem = cost.kind == Thing::Item && tables().itemBaseDataList.GetItemBaseByID(cost.id);
  return !isItem || int64_t{g_player.CountOf(cost.id)} >= cost.count;
}

std::string textOf(const Learn::Cost& cost) {
  const auto* item = cost.kind == Thing::Item ? tables().itemBaseDataList.GetItemBaseByID(cost.id) : nullptr;
  const std::string name = cost.kind == Thing::Silver   ? GameString(texts::silver)
                           : cost.kind == Thing::Ingots ? GameString(texts::ingots)
                           : item                       ? gameText(texts::item, item->name)
                                                        : "";
  return name.empty() ? "" : formatText("%s %d", name, cost.count);
}

// With every few levels one more of the player's heroes may lead escorts.
size_t escortLeaders() { return g_player.level >= 25 ? 4 : g_player.level >= 20 ? 3 : g_player.level >= 15 ? 2 : 1; }

// Of several with one name only the first: the servers tell of no other's trade.
std::vector<uint64_t> heroesFor(TradeKind kind) {
  std::vector<uint64_t> heroes;
  const auto add = [&heroes](uint16_t id) {
    const Data::CHero* hero = g_player.GetHeroById(id);
    if (hero && std::ranges::find(heroes, hero->uid) == heroes.end()) heroes.push_back(hero->uid);
  };
  if (kind == TradeKind::Herbs) {
    std::ranges::for_each(GetCaiyaoHeroVec(), add);
    return heroes;
  }
  const int partners = tables().heroBaseDataList.partnerCount();
  for (int slot = 0; slot <= partners && heroes.size() < escortLeaders(); ++slot) {
    const Data::CHero* hero = g_player.GetBag().getHero(slot);
    if (hero && canLearn(*hero, kind)) add(hero->GetID());
  }
  return heroes;
}

}  // namespace

CGHBusinessSkillItem::CGHBusinessSkillItem() {
  onClick("OnBtn_Comprehend_Click", &CGHBusinessSkillItem::OnBtn_Comprehend_Click);
}

void CGHBusinessSkillItem::Initialize(const Data::CHero& hero, TradeKind kind) {
  hero_ = hero.uid;
  kind_ = kind;
  showHead(m_pHeroIcon, HeroLook::of(hero));
  name->setText(hero.GetItemName());
  m_pBusinessLv->setText(tradeQuality(hero, kind));
  const bool hasLearnt = levelCap(hero, kind) > 0;
  practice->setVisible(hasLearnt);
  m_pBusinessExp->setVisible(hasLearnt);
  m_pBusinessExp->setText(formatText("%d / %d", +hero.GetHeroBusinessSkillLevel(numberOf(kind)), levelCap(hero, kind)));
  setGreenOrRed(m_pBusinessExp, isPractised(hero, kind));
  const auto next = nextQuality(hero, kind);
  setShown(m_pBtn_Comprehend, next.has_value());
  for (size_t i = 0; i < costs_.size(); ++i) {
    costs_[i]->setText(next ? textOf(next->costs[i]) : "");
    if (next) setGreenOrRed(costs_[i], canPay(next->costs[i]));
  }
}

void CGHBusinessSkillItem::OnBtn_Comprehend_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = g_player.GetHero(hero_);
  if (!hero) return;
  if (!canLearn(*hero, kind_)) return showTip(texts::cannot);
  const auto next = nextQuality(*hero, kind_);
  if (next && g_player.level < next->requirement.level) return showTip(texts::lowLevel, next->requirement.level);
  if (!next || !isPractised(*hero, kind_) || !std::ranges::all_of(next->costs, canPay)) return showTip(texts::missing);
  GameNet::Request(24, 2, 9).U64(hero_).U8(numberOf(kind_)).Send(GameNet::Wait::SpinnerAfterSecond);
  ignoreRepeatedTaps();
}

void CGHBusinessSkillLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pContainer, [this](int index) {
    const auto row = createFromLayout<CGHBusinessSkillItem>("layout/gh/GHBusinessSkillItem.layout");
    row->Initialize(*g_player.GetHero(heroes_[static_cast<size_t>(index)]), kind());
    return row;
  });
  tabs_.add(m_pBtn_Plunder);
  tabs_.add(m_pBtn_Herbs);
  tabs_.onChoose([this](int) { updateLayer(); });
  tabs_.choose(0);
}

void CGHBusinessSkillLayer::updateLayer() {
  heroes_ = heroesFor(kind());
  rows_->setCount(static_cast<int>(heroes_.size()));
  setShown(empty, heroes_.empty());
}

}  // namespace Halvorn
