#include "Classes/UI/Guild/GHBusinessSkillLayer.h"

#include <algorithm>
#include <array>
#include <optional>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GuildRequests.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t silver = 1353, ingots = 1354, itemName = 1355, cannotLearnSkill = 1356, playerLevelTooLow = 1357,
                   skillLevelOrPriceMissing = 1358;
}

// --- Lessons: each one raises the quality of a trade skill by 1 ---

// All lessons of a trade skill.
using Lessons = _SBusinessSkillLearn;

struct Lesson {
  Lessons::Requirement requirement;
  std::array<Lessons::Cost, 2> costs;
};

// Returns the lesson that raises the hero's skill to its next quality, or nothing if it has the highest quality.
std::optional<Lesson> findNextLesson(const Data::CHero& hero, TradeKind kind) {
  const Lessons* lessons = tables().businessSkillLearnData.GetBusinessSkillLearnData(numberOf(kind));
  const size_t quality = tradeSkillQuality(hero, kind);
  if (!lessons || quality >= lessons->requirements.size()) return {};

  // The array `costs` contains the two costs of the first lesson, then those of the second one, and so on.
  const size_t firstCost = 2 * quality;
  return Lesson{lessons->requirements[quality], {lessons->costs[firstCost], lessons->costs[firstCost + 1]}};
}

// Returns whether the player can pay this part of a lesson's price. Returns true for an unknown item or an unknown kind
// of cost, so that the server decides.
bool canPay(const Lessons::Cost& cost) {
  if (cost.kind == Thing::Silver) return hasSilver(cost.count);
  if (cost.kind == Thing::Ingots) return hasIngots(cost.count);
  const bool isKnownItem = cost.kind == Thing::Item && tables().itemBaseDataList.GetItemBaseByID(cost.id);
  if (!isKnownItem) return true;
  return int64_t{g_player.CountOf(cost.id)} >= cost.count;
}

// Returns "" if the cost is unused or has an unknown kind.
std::string costName(const Lessons::Cost& cost) {
  if (cost.kind == Thing::Silver) return GameString(texts::silver);
  if (cost.kind == Thing::Ingots) return GameString(texts::ingots);
  if (cost.kind != Thing::Item) return "";
  const auto* item = tables().itemBaseDataList.GetItemBaseByID(cost.id);
  return item ? gameText(texts::itemName, item->name) : "";
}

std::string costText(const Lessons::Cost& cost) {
  const std::string name = costName(cost);
  return name.empty() ? "" : formatText("%s %d", name, cost.count);
}

// --- Levels: trips raise the level of a hero's skill, up to the cap of its quality ---

int skillLevel(const Data::CHero& hero, TradeKind kind) { return hero.GetHeroBusinessSkillLevel(numberOf(kind)); }

// Returns 0 if the hero hasn't learned the skill.
int levelCap(const Data::CHero& hero, TradeKind kind) {
  const auto* skill = findTradeSkill(kind);
  const size_t quality = tradeSkillQuality(hero, kind);
  return skill && quality < skill->qualities.size() ? skill->qualities[quality].levelCap : 0;
}

// Returns whether the hero's skill has the level that the next lesson requires: the highest level that the skill's
// present quality allows. Before the first lesson, the level and the cap are both 0, so the function returns true.
bool hasLevelForNextLesson(const Data::CHero& hero, TradeKind kind) {
  return skillLevel(hero, kind) >= levelCap(hero, kind);
}

// --- Heroes who can learn a skill ---

// Returns how many heroes can learn the escort skill. The limit rises with the player's level.
size_t maxEscortLearners() {
  if (g_player.level >= 25) return 4;
  if (g_player.level >= 20) return 3;
  if (g_player.level >= 15) return 2;
  return 1;
}

// Adds a hero to the list, unless he is null or in the list already.
void addHero(std::vector<uint64_t>& heroUids, const Data::CHero* hero) {
  const bool isNew = hero && std::ranges::find(heroUids, hero->uid) == heroUids.end();
  if (isNew) heroUids.push_back(hero->uid);
}

// Returns the uids of the heroes who can learn the escort skill.
std::vector<uint64_t> escortLearners() {
  std::vector<uint64_t> heroUids;
  for (int bagSlot = 0; bagSlot <= lastPartnerSlot() && heroUids.size() < maxEscortLearners(); ++bagSlot) {
    const Data::CHero* hero = g_player.GetBag().getHero(bagSlot);
    if (!hero || !canLearnTradeSkill(*hero, TradeKind::Escort)) continue;

    // If several heroes have the same id, only the first one can have a trade skill, because the server's messages
    // about the skills contain only the id.
    const Data::CHero* firstHeroWithId = g_player.GetHeroById(hero->GetID());
    addHero(heroUids, firstHeroWithId);
  }
  return heroUids;
}

// Returns the uids of the heroes who can learn the herb skill.
std::vector<uint64_t> herbLearners() {
  std::vector<uint64_t> heroUids;
  for (const Data::CHero* hero : herbGatherers()) {
    addHero(heroUids, hero);
  }
  return heroUids;
}

}  // namespace

// --- A row ---

CGHBusinessSkillItem::CGHBusinessSkillItem() {
  onClick("OnBtn_Comprehend_Click", &CGHBusinessSkillItem::OnBtn_Comprehend_Click);
}

void CGHBusinessSkillItem::Initialize(const Data::CHero& hero, TradeKind kind) {
  heroUid_ = hero.uid;
  kind_ = kind;
  showHead(m_pHeroIcon, HeroLook::of(hero));
  name->setText(hero.GetItemName());
  m_pBusinessLv->setText(tradeSkillQualityName(hero, kind));
  showLevel(hero);
  showNextLesson(hero);
}

void CGHBusinessSkillItem::showLevel(const Data::CHero& hero) {
  const int cap = levelCap(hero, kind_);
  const bool hasLearnedSkill = cap > 0;
  practice->setVisible(hasLearnedSkill);  // caption of the level
  m_pBusinessExp->setVisible(hasLearnedSkill);
  m_pBusinessExp->setText(formatText("%d / %d", skillLevel(hero, kind_), cap));
  setGreenOrRed(m_pBusinessExp, hasLevelForNextLesson(hero, kind_));
}

void CGHBusinessSkillItem::showNextLesson(const Data::CHero& hero) {
  const std::optional<Lesson> lesson = findNextLesson(hero, kind_);
  setShown(m_pBtn_Comprehend, lesson.has_value());
  for (size_t i = 0; i < costs_.size(); ++i) {
    costs_[i]->setText(lesson ? costText(lesson->costs[i]) : "");
    if (lesson) setGreenOrRed(costs_[i], canPay(lesson->costs[i]));
  }
}

void CGHBusinessSkillItem::OnBtn_Comprehend_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (!hero) return;
  if (!canLearnTradeSkill(*hero, kind_)) return showTip(texts::cannotLearnSkill);

  const std::optional<Lesson> lesson = findNextLesson(*hero, kind_);
  if (lesson && g_player.level < lesson->requirement.level) {
    return showTip(texts::playerLevelTooLow, lesson->requirement.level);
  }
  const bool canBuyLesson = lesson && hasLevelForNextLesson(*hero, kind_) && std::ranges::all_of(lesson->costs, canPay);
  if (!canBuyLesson) return showTip(texts::skillLevelOrPriceMissing);

  GameNet::Request(24, TradeSkillRequest::Learn, 9)
      .U64(heroUid_)
      .U8(numberOf(kind_))
      .Send(GameNet::Wait::SpinnerAfterSecond);
  ignoreRepeatedTaps();
}

// --- The popup ---

constexpr int kEscortTab = 0, kHerbTab = 1;

TradeKind CGHBusinessSkillLayer::shownKind() const {
  return tabs_.chosenIndex() == kHerbTab ? TradeKind::Herbs : TradeKind::Escort;
}

void CGHBusinessSkillLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pContainer, [this](int index) {
    const Data::CHero* hero = g_player.GetHero(heroUids_[static_cast<size_t>(index)]);
    const auto row = createFromLayout<CGHBusinessSkillItem>("layout/gh/GHBusinessSkillItem.layout");
    row->Initialize(*hero, shownKind());
    return row;
  });
  tabs_.add(m_pBtn_Plunder);  // kEscortTab
  tabs_.add(m_pBtn_Herbs);    // kHerbTab
  tabs_.onChoose([this](int) { updateLayer(); });
  tabs_.choose(kEscortTab);
}

void CGHBusinessSkillLayer::updateLayer() {
  heroUids_ = shownKind() == TradeKind::Herbs ? herbLearners() : escortLearners();
  rows_->setCount(static_cast<int>(heroUids_.size()));
  setShown(empty, heroUids_.empty());
}

}  // namespace Halvorn
