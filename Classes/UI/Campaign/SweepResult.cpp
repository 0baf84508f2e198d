#include "Classes/UI/Campaign/SweepResult.h"

#include <algorithm>
#include <map>
#include <utility>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/Extern/TipLineColors.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/UI/Campaign/Missions.h"
#include "Classes/UI/Campaign/SaoDangLayer.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t away = 1817, mostAway = 2206, tooHard = 2223, quick = 1617, sweep = 1618;
constexpr uint32_t place = 1041, dropped = 1046;
constexpr uint32_t lasted = 1040, duration = 798, battles = 1818, won = 1042, lost = 1043;
constexpr uint32_t experience = 1044, silver = 1045, times = 1048, count = 1047;
constexpr uint32_t firstTier = 799, pieces = 1838, sold = 805, noEquipment = 1619;
constexpr uint32_t noble = 1166, demons = 1437, river = 1439, trial = 1438, reincarnation = 1535;
}  // namespace texts

// What the bonus of the first days has multiplied is told with it.
auto amount(int64_t value, FirstDaysBonus bonus) {
  return [value, bonus] {
    const int multiplier = bonusMultiplier(bonus);
    return multiplier > 1 ? formatText("%d x %d", value / multiplier, multiplier) : formatText("%d", value);
  };
}
auto fixed(std::string text) {
  return [text = std::move(text)] { return text; };
}

// A line for each name.
template <class Object>
void addEach(SweepResult& result, std::vector<Object*>& finds, engine::Color (*colour)(int quality)) {
  std::map<uint16_t, std::pair<const Object*, int>> found;
  for (const Object* object : std::exchange(finds, {})) {
    auto& [first, count] = found[object->GetID()];
    first = object;
    ++count;
  }
  for (const auto& [id, what] : found) {
    const auto& [object, count] = what;
    result.finds.push_back({{formatText("%s*%d", object->GetItemName(), count), colour(object->GetQuality())}});
  }
}
void addHeroesAndSkills(SweepResult& result) {
  addEach(result, Data::g_drops.DropHero, heroTipLineColor);
  addEach(result, Data::g_drops.DropSkill, tipLineColor);
}

void addEquipment(SweepResult& result) {
  for (const Data::CEquip* piece : std::exchange(Data::g_drops.DropEquip, {})) {
    result.finds.push_back(
        {{formatText("Lv%d %s", piece->GetLevelLimit(), piece->GetItemName()), equipColour(piece->GetItemQuality())}});
  }
}

// A line for each item, however often it was found. The chests have lines of their own.
void addItems(SweepResult& result, const Chests& chests) {
  std::vector<Data::DroppedItem> drops;
  for (const Data::DroppedItem& drop : Data::g_drops.DropItem) {
    const auto same =
        std::ranges::find(drops, drop.item->GetID(), [](const auto& other) { return other.item->GetID(); });
    same == drops.end() ? drops.push_back(drop) : void(same->count += drop.count);
  }
  for (const Data::DroppedItem& drop : drops) {
    const uint32_t told = inChestLines(drop.item->GetID(), chests);
    if (drop.count <= told) continue;
    const int quality = drop.item->GetItemQuality();
    result.finds.push_back({{formatText("%s*%d", drop.item->GetItemName(), drop.count - told), equipColour(quality)}});
  }
  Data::g_drops.DropItem.clear();
}

void addChests(SweepResult& result, const Chests& chests) {
  struct Kind {
    GameNet::_t_SOpenBoxInfo found;
    int chests;
  };
  std::vector<Kind> kinds;  // a line for each, as a night opens hundreds of chests
  for (const GameNet::_t_SOpenBoxInfo& chest : chests) {
    const auto same = std::ranges::find_if(kinds, [&](const Kind& kind) {
      return kind.found.boxId == chest.boxId && kind.found.kind == chest.kind && kind.found.id == chest.id;
    });
    if (same == kinds.end()) {
      kinds.push_back({chest, 1});
    } else {
      same->found.count += chest.count;
      ++same->chests;
    }
  }
  for (const auto& [found, number] : kinds) {
    if (LogLine line = boxLine(found, number); !line.empty()) result.finds.push_back(std::move(line));
  }
}

// A sweep of a single stage, some times over.
SweepResult missionSweep(const std::string& place, const SweepGain& gain) {
  SweepResult result{.title = GameString(texts::sweep), .place = place};
  result.amounts = {{texts::times, fixed(gameText(texts::count, gain.times))},
                    {texts::experience, fixed(formatText("%d", gain.experience))},
                    {texts::silver, fixed(formatText("%d", gain.silver))}};
  for (const auto& drop : std::exchange(g_player.sweepDrops, {})) {
    const auto* practice = tables().heartPracticeData.find(drop.id);
    const auto* item = practice ? nullptr : tables().itemBaseDataList.GetItemBaseByID(drop.id);
    if (practice) result.finds.push_back({{formatText("%s*%d", practice->name, +drop.count), colours::red}});
    if (item) result.finds.push_back({{formatText("%s*%d", item->name, +drop.count), equipColour(item->quality)}});
  }
  addEquipment(result);
  addHeroesAndSkills(result);
  return result;
}

}  // namespace

// --- The popup ---

CBattleOffLineResultLayer::CBattleOffLineResultLayer() {
  onClick("OnBtn_HighShop_Click", &CBattleOffLineResultLayer::OnBtn_HighShop_Click);
  onClick("OnBtn_Close_Click", [this](engine::Node*) {
    close();
    tellNewFunction();
  });
}

void CBattleOffLineResultLayer::updateLayer() {
  corner->setVisible(false);  // a login opens this while the player taps on the hub's buttons below it already
  m_lbTitle->setText(result_.title);
  m_lbMapName->setText(result_.place.empty() ? "" : GameString(texts::place) + result_.place);
  m_lbFindThing->setText(GameString(result_.findsCaption));
  showAmounts();
  showFinds();
  m_BtnHighShop->setVisible(result_.shop);
  if (result_.shop) m_BtnClose->setX(340);
}

void CBattleOffLineResultLayer::showAmounts() {  // in two columns
  constexpr float kLine = 30;
  m_pAmounts->removeAllChildren();
  const engine::Size room = m_pAmounts->size();
  for (size_t i = 0; i < result_.amounts.size(); ++i) {
    const auto row = engine::readLayout("layout/zd/SweepAmount.layout");
    if (!row) return;
    row->setPosition(i % 2 ? room.width / 2 : 0, room.height - kLine * static_cast<float>(i / 2 + 1));
    setChildText(*row, "caption", GameString(result_.amounts[i].caption));
    setChildText(*row, "value", result_.amounts[i].value());
    m_pAmounts->addChild(row);
  }
}

void CBattleOffLineResultLayer::showFinds() {
  constexpr float kMargin = 14;
  const float width = m_pResultLayer->size().width;
  const auto column = engine::Node::create();
  float height = kMargin;
  for (const LogLine& find : result_.finds) {
    const auto line = writeLine(find, width - 2 * kMargin);
    height += line->size().height;
    line->setPosition(kMargin, -height);
    column->addChild(line);
  }
  m_pResultLayer->content()->removeAllChildren();
  m_pResultLayer->resizeContentKeepingPlace({width, std::max(height + kMargin, m_pResultLayer->size().height)});
  column->setPosition(0, m_pResultLayer->contentSize().height);
  m_pResultLayer->content()->addChild(column);
}

void CBattleOffLineResultLayer::OnBtn_HighShop_Click() {
  close();
  Game::OpenInterface(Page::Mall);
  Screens::openSharedPopup(Screens::SharedPopup::TreasureShop);
}

// --- Who opens it ---

void showIdleResult(const SweepAward& award, const Chests& chests, bool isSweep) {
  const bool quick = std::exchange(Data::g_campaign.isFromSweep, false);
  const Data::CStory* story = g_player.GetAStory(g_player.serverIdleChapter);
  const auto* chapter = tables().chapterBaseDataList.GetChapterBaseByID(g_player.serverIdleChapter);
  const uint32_t won = story ? award.battles * story->info.winRate / 100 : 0, lost = story ? award.battles - won : 0;
  const uint32_t seconds = award.seconds;

  const uint32_t title = quick ? texts::quick : isSweep ? texts::sweep : texts::away;
  SweepResult result{.title = GameString(title), .place = chapter ? chapter->name : "", .findsCaption = texts::dropped};
  result.amounts = {
      {texts::lasted, fixed(gameText(texts::duration, seconds / 3600, seconds % 3600 / 60, seconds % 60))},
      {texts::battles, fixed(formatText("%d", award.battles))},
      {texts::won, fixed(formatText("%d", won))},
      {texts::lost, fixed(formatText("%d", lost))},
      {texts::experience, amount(award.experience, ExperienceBonus)},
      {texts::silver, amount(award.silver, SilverBonus)}};
  for (size_t tier = 0; tier < SweepAward::kTiers; ++tier) {
    const auto [dropped, sold] = award.equipment[tier];
    if (dropped < 1) continue;
    const auto text = static_cast<uint32_t>(texts::firstTier + tier);
    LogLine line{{gameText(texts::pieces, GameString(text), dropped), equipColour(static_cast<int>(tier) + 1)}};
    if (sold >= 1) line.push_back({gameText(texts::sold, sold)});
    result.finds.push_back(line);
  }
  if (result.finds.empty()) result.finds.push_back({{GameString(texts::noEquipment)}});
  addHeroesAndSkills(result);
  addItems(result, chests);
  addChests(result, chests);
  const auto* chosen = tables().chapterBaseDataList.GetChapterBaseByID(Data::g_campaign.chapterAtLogin);
  if (title == texts::away && chosen && chosen != chapter) {
    result.finds.insert(result.finds.begin(), {{gameText(texts::tooHard, chosen->name)}});
  }
  constexpr uint32_t kMostAway = 12 * 3600;  // seconds that count
  if (title == texts::away && seconds >= kMostAway) {
    result.finds.insert(result.finds.begin(), {{GameString(texts::mostAway)}});
  }
  openPopup<CBattleOffLineResultLayer>(result);
}

void showBossSweep(int chapter, const SweepGain& gain, const Chests& chests, bool shop) {
  const auto* row = tables().chapterBaseDataList.GetChapterBaseByID(chapter);
  SweepResult result{.title = GameString(texts::sweep), .place = row ? row->name : "", .shop = shop};
  result.amounts = {{texts::experience, amount(gain.experience, ExperienceBonus)},
                    {texts::silver, amount(gain.silver, SilverBonus)}};
  addEquipment(result);
  if (result.finds.empty()) result.finds.push_back({{GameString(texts::noEquipment)}});
  addHeroesAndSkills(result);
  addItems(result, chests);
  addChests(result, chests);
  openPopup<CBattleOffLineResultLayer>(result);
}

void showNobleSweep(int stage, const SweepGain& gain) {
  const auto* row = tables().nobleBattleData.GetNobleBattleById(stage);
  openPopup<CBattleOffLineResultLayer>(
      missionSweep(formatText("%s·%s", GameString(texts::noble), difficultyName(row ? row->difficulty : 1)), gain));
}

void showTrialSweep(const GameNet::TrialSweep* swept, const SweepGain& gain) {
  constexpr int kRiverChapters = 3;  // the heart demons' come behind them
  std::string place;
  if (swept) {
    const bool demons = swept->chapter > kRiverChapters;
    const int chapter = swept->chapter - (demons ? kRiverChapters : 0);
    place = formatText("%s·%s", GameString(demons ? texts::demons : texts::river),
                       gameText(texts::trial, chapter, swept->stage + 1));
  }
  openPopup<CBattleOffLineResultLayer>(missionSweep(place, gain));
}

void showReincarnationSweep(int stage, const SweepGain& gain) {
  const auto* row = tables().reincarnationGuanKaData.getReincarnationGuanKaConfigById(stage);
  openPopup<CBattleOffLineResultLayer>(
      missionSweep(formatText("%s·%s", GameString(texts::reincarnation), row ? row->title : ""), gain));
}

}  // namespace Halvorn
