#include "Classes/Replies/Heroes.h"

#include <algorithm>
#include <map>
#include <utility>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/LocalFiles.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/HeroTables.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroChuanGongLayer.h"
#include "Classes/UI/Heroes/HeroJinHuaLayer.h"
#include "Classes/UI/Heroes/HeroJinjieDiLayer.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/HeroPreTuPoLayer.h"
#include "Classes/UI/Heroes/HeroYuanShenLayer.h"
#include "Classes/UI/Heroes/MercenaryOptResult.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

const HeroSnapshot* heroBefore() {
  if (const auto* training = findRequestContext<AptitudeTraining>()) return &training->hero;
  if (const auto* saved = findRequestContext<SavedSpecialTraining>()) return &saved->hero;
  if (const auto* raised = findRequestContext<RaisedMethod>()) return &raised->hero;
  return findRequestContext<HeroSnapshot>();
}

}  // namespace

void showHeroChanges(const std::vector<TipLine>& besides) {
  const HeroSnapshot* before = heroBefore();
  const Data::CHero* hero = before ? g_player.GetHero(before->uid) : nullptr;
  hero ? ShowUpdateProp(*hero, before->properties, besides) : ShowTipLines(besides);
}

namespace {

void removeHeroes(Net::Reader& in, size_t count) {
  for (size_t i = 0; i < count && in.BytesLeft() >= sizeof(uint64_t); ++i) {
    g_player.DestoryAssignItem(in.U64(), Data::EType::Hero, 1);
  }
}

void Recv_NGH_Hero_Evolution(Net::Reader& in) {
  const uint8_t items = in.U8();
  Data::CHero* hero = g_player.GetHero(in.U64());
  const uint8_t evolutions = in.U8();
  constexpr size_t kRecord = 10;
  for (int i = 0; i < items && in.BytesLeft() >= kRecord; ++i) {
    const uint64_t item = in.U64();
    g_player.SetPile(item, in.U16());
  }
  if (hero) hero->Evolve(evolutions);
  if (auto* screen = findWaitingScreen<CHeroJinHuaLayer>()) screen->evolved();
}

// A place of the lineup strengthens whoever stands there.
void place(Data::CHero* hero, int16_t position) {
  if (!hero) return;
  hero->SetHeroBattlePropValue(hero->position, Data::CHero::kSubtract);
  hero->position = position;
  hero->SetHeroBattlePropValue(position, Data::CHero::kAdd);
}

bool wearsAnything(const Data::CHero& hero) {
  for (uint8_t kind = 1; kind <= Data::CHero::kEquipSlots; ++kind) {
    if (hero.GetEquip(kind)) return true;
  }
  return false;
}

// A hero has taken a place of the lineup: from another one, whose hero comes here, or from outside.
void Recv_NGH_Hero_Move(Net::Reader& in) {
  constexpr uint32_t kRests = 2202, kRestsDressed = 2240;
  const int16_t from = in.I16(), to = in.I16();
  const uint64_t uid = in.U64();
  Logger::LogInfo("Recv_NGH_Hero_Move");
  const auto isOpen = [](int16_t position) { return position >= 0 && position <= g_player.openLineupSlots; };
  HALVORN_CHECK(isOpen(to), "Des Pos must between 0 - Data::g_player.GetpermitNum");

  Data::CHero* there = to < 0 ? nullptr : g_player.GetHeroFromDisplayList(static_cast<size_t>(to));
  if (isOpen(from)) {
    Data::CHero* here = g_player.GetHeroFromDisplayList(static_cast<size_t>(from));
    place(here, to);
    if (there != here) place(there, from);
  } else if (Data::CHero* hero = g_player.GetHero(uid)) {
    if (there) {
      there->position = -1;
      showTip(wearsAnything(*there) ? kRestsDressed : kRests, there->GetItemName());
    }
    hero->position = to;
  }
  g_player.resetHeroDisplayList();
  for (const auto& [id, hero] : g_player.GetObjects(Data::EType::Hero)) {
    g_player.initializeHeroDisplayList(static_cast<const Data::CHero&>(*hero));
  }
}

// Another hero's strength goes over to this one.
void Recv_NGH_Hero_Transform(Net::Reader& in) {
  g_player.DestoryAssignItem(in.U64(), Data::EType::Hero, 1);
  Data::CHero* hero = g_player.GetHero(in.U64());
  if (!hero) return;

  hero->ApplySpiritBonus(Data::CHero::kSubtract);
  const uint16_t level = in.U16();
  for (size_t i = 0; i < Data::kGrowingProperties; ++i) {
    hero->properties[i] += hero->GetModifyPropValue(i) * static_cast<float>(level - hero->GetLevel());
  }
  hero->SetLevel(level);
  hero->experience = in.U32();
  hero->spiritLevel = in.U8();
  hero->spiritExperience = in.I32();
  hero->potential = in.U16();
  hero->ApplySpiritBonus(Data::CHero::kAdd);
  for (size_t i = 0; i < Data::CHero::kTrainedProperties.size(); ++i) {
    const uint16_t property = in.U16(), value = in.U16();
    const int gained = value - hero->GetHeroMatureValueByIndex(i);
    hero->SetHeroMatureValueByIndex(value, i);
    if (gained > 0 && property < hero->properties.size()) hero->properties[property] += static_cast<float>(gained);
  }
  if (auto* screen = findWaitingScreen<CHeroChuanGongLayer>()) {
    screen->Initialize(0, screen->material());
    screen->fed();
  }
}

// Cultivation brings a result for each attempt. The training of the aptitude brings none, and no message renews its
// counters before the next day: free trainings go first.
void Recv_NGH_Hero_Mature(Net::Reader& in) {
  constexpr uint8_t kNormal = 1;
  constexpr uint16_t kMost = 500;
  const uint8_t kind = in.U8(), claimed = in.U8();
  const auto results = in.Records<_SHeroMature>(claimed);
  if (const auto* training = findRequestContext<AptitudeTraining>()) {
    const uint16_t free = std::min(g_player.freeAptitudeTrainingsLeft, training->times);
    g_player.freeAptitudeTrainingsLeft -= free;
    g_player.ingotAptitudeTrainingsLeft -=
        std::min<uint16_t>(g_player.ingotAptitudeTrainingsLeft, training->times - free);
    showHeroChanges();
  } else if (kind == kNormal) {
    g_player.silverTrainingsToday =
        static_cast<uint16_t>(std::min<size_t>(g_player.silverTrainingsToday + results.size(), kMost));
  }
  if (in.U8() == 1) {
    const uint64_t uid = in.U64();
    in.U8();
    const uint32_t left = in.U32();
    const Data::CItem* item = g_player.GetItem(uid);
    const std::string name = item ? item->GetItemName() : "";
    if (const uint32_t used = g_player.SetPile(uid, left)) {
      ShowSystemTips(formatText("%s - %d", name, used), TipLine::Loss, 30, true, true);
    }
  }
  const auto* cultivated = findRequestContext<AttributeTraining>();
  if (cultivated && !results.empty()) openOrReplace<CMercenaryOptResult>(cultivated->uid, results);
}

void Recv_NGH_Hero_Aptitude(Net::Reader& in) {
  in.U64();
  const uint64_t item = in.U64();
  HALVORN_CHECK(g_player.GetItem(item), "error Item Data");
  g_player.SetPile(item, in.U16());
  const uint8_t level = in.U8();
  const uint32_t experience = in.U32();
  const auto* raised = findRequestContext<RaisedSpirit>();
  if (Data::CHero* hero = raised ? g_player.GetHero(raised->hero) : nullptr) hero->RaiseSpirit(experience, level);
  if (auto* screen = findWaitingScreen<CHeroYuanShenLayer>()) screen->answered(level);
}

template <class Value>
void renameIn(std::map<uint64_t, Value>& byHero, uint64_t before, uint64_t now) {
  auto entry = byHero.extract(before);
  if (!entry) return;
  entry.key() = now;
  byHero.insert(std::move(entry));
}

constexpr uint16_t kBreakthroughStone = 6001;

// The new hero takes the old one's place in bag and lineup, and whatever he wore and knew.
void Recv_NGH_Hero_Breakthrough(Net::Reader& in) {
  constexpr uint32_t kGained = 188, kFailed = 403;
  const uint16_t failure = in.U16();
  in.Skip(16);
  const uint16_t stonesLeft = in.U16();
  const auto* request = findRequestContext<BreakingThrough>();
  Data::CHero* old = request ? g_player.GetHero(request->hero) : nullptr;
  uint64_t next = 0;
  if (failure) {
    removeHeroes(in, in.U8());
    showTip(kFailed);
  } else if (old && old->GetBase()) {
    next = in.U64();
    in.U16();
    const uint64_t skill = in.U64();
    const Data::CHero* hero = g_player.BreakThrough(*old, next, skill);
    if (hero && g_pHeroPYBaseLayer) g_pHeroPYBaseLayer->brokeThrough(request->hero, next);
    if (hero) {
      renameIn(Data::g_heroes.specialTrainingOffers, request->hero, next);
      renameIn(Data::g_heroes.specialTrainingLocks, request->hero, next);
      renameIn(Data::g_declinedOffers, request->hero, next);
      writeDeclinedOffers();
      ShowSystemTips(formatText("%s%s", GameString(kGained), hero->GetBase()->name));  // the lead hero's, too
    }
  }
  if (const Data::CItem* stones = g_player.GetItemById(kBreakthroughStone)) g_player.SetPile(stones->uid, stonesLeft);
  auto* screen = findWaitingScreen<CHeroPreTuPoLayer>();
  if (screen && next) screen->brokeThrough();
}

void Recv_NGH_Hero_Feed(Net::Reader& in) {
  const uint64_t uid = in.U64();
  removeHeroes(in, in.U8());
  const uint32_t experience = in.U32();
  if (Data::CHero* hero = g_player.GetHero(uid)) hero->LevelUp(experience);
  g_player.silver -= std::min(g_player.silver, experience);
  if (auto* screen = findWaitingScreen<CHeroChuanGongLayer>()) screen->fed();
}

// How strong a hero is, as the server counts it.
void Recv_NGH_Hero_All_Props(Net::Reader& in) {
  Data::CHero* hero = g_player.GetHero(in.U64());
  if (!hero) return;
  for (int32_t& attribute : hero->attributes) {
    attribute = in.I32();
  }
  std::array<float, Data::kHeroProperties> properties{};
  for (float& property : properties) {
    property = in.F32();
  }
  hero->SetProperties(properties);
  Logger::LogInfo("调用NGH_Hero_All_Props 接收接口");
}

// Each login tells of all offers again, also of those that the player did not want.
void Recv_NGH_Hero_Enhance_Preview(Net::Reader& in) {
  const uint64_t uid = in.U64();
  if (!g_player.GetHero(uid)) return;
  std::array<uint8_t, 5> offer;
  for (uint8_t& value : offer) {
    value = in.U8();
  }
  const auto declined = Data::g_declinedOffers.find(uid);
  if (declined == Data::g_declinedOffers.end() || declined->second != offer) {
    Data::g_heroes.specialTrainingOffers[uid] = offer;
  }
}

void Recv_NGH_Hero_Enhance_Ensure(Net::Reader&) {
  if (const auto* saved = findRequestContext<SavedSpecialTraining>()) {
    if (Data::CHero* hero = g_player.GetHero(saved->hero.uid)) hero->specialTraining = saved->values;
    auto& offers = Data::g_heroes.specialTrainingOffers;
    const auto offer = offers.find(saved->hero.uid);
    if (offer != offers.end() && offer->second == saved->values) offers.erase(offer);
  }
  showHeroChanges();
}

// --- Acupoints

void Recv_NET_GS_Acupoint_Info(Net::Reader& in) {
  Data::HeroesState& state = Data::g_heroes;
  state.iAcupointID = in.U16();
  state.iAcupointGroupID = in.U16();
  state.iAcupointLuck = in.U16();
  for (int32_t& value : state.iAcupointProp) {
    value = in.I32();
  }
}

void Recv_NET_GS_Acupoint_Enhance(Net::Reader& in) {
  constexpr uint32_t kFailed = 1240;
  const bool success = in.U8() == 1;
  success ? showHeroChanges() : showTip(kFailed);
  auto* chart = findWaitingScreen<CHeroJinjieDiLayer>();
  if (chart && success) chart->acupointOpened();
}

void Recv_NET_GS_Acupoint_Break(Net::Reader& in) {
  constexpr uint32_t kOpened = 1241;
  Data::g_heroes.iAcupointGroupID = in.U16();
  const uint64_t uid = in.U64();
  const uint32_t used = in.U32();
  if (const Data::CItem* item = g_player.GetItem(uid)) {
    g_player.DestoryAssignItem(uid, Data::EType::Item, std::min(item->GetPileNum(), used));
  }
  showTip(kOpened);
  if (auto* chart = findWaitingScreen<CHeroJinjieDiLayer>()) chart->groupOpened();
}

}  // namespace

// There is no screen for a preview of the training.
constexpr Handler Recv_NGH_NONE = ignore, Recv_NGH_Hero_Mature_Preview = ignore, Recv_NGH_Hero_Mature_Ensure = ignore;

void initialize_NMT_GS_HERO(MessageTable& table) {
  table.Register(0, Recv_NGH_NONE);
  table.Register(1, Recv_NGH_Hero_Evolution);
  table.Register(2, Recv_NGH_Hero_Move);
  table.Register(3, Recv_NGH_Hero_Transform);
  table.Register(4, Recv_NGH_Hero_Mature);
  table.Register(5, Recv_NGH_Hero_Mature_Preview);
  table.Register(6, Recv_NGH_Hero_Mature_Ensure);
  table.Register(7, Recv_NGH_Hero_Aptitude);
  table.Register(8, Recv_NGH_Hero_Breakthrough);
  table.Register(9, Recv_NGH_Hero_Feed);
  table.Register(10, Recv_NGH_Hero_All_Props);
  table.Register(11, Recv_NGH_Hero_Enhance_Preview);
  table.Register(12, Recv_NGH_Hero_Enhance_Ensure);
}

void initialize_NMT_GS_Acupoint(MessageTable& table) {
  table.Register(1, Recv_NET_GS_Acupoint_Info);
  table.Register(2, Recv_NET_GS_Acupoint_Enhance);
  table.Register(3, Recv_NET_GS_Acupoint_Break);
}

}  // namespace Halvorn::GameNet
