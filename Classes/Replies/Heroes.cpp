#include "Classes/Replies/Heroes.h"

#include <algorithm>
#include <array>
#include <map>
#include <string>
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
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/HeroPreTuPoLayer.h"
#include "Classes/UI/Heroes/HeroYuanShenLayer.h"
#include "Classes/UI/Heroes/MercenaryOptResult.h"

// Replies about the lineup and the training of heroes: main id 5.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

// Returns the hero in the request's context, with his properties when the request was sent. Returns null if the context
// has no hero.
const HeroBefore* findHeroBefore() {
  if (const auto* training = findRequestContext<AptitudeTraining>()) return &training->hero;
  if (const auto* training = findRequestContext<SavedSpecialTraining>()) return &training->hero;
  if (const auto* method = findRequestContext<RaisedMethod>()) return &method->hero;
  return findRequestContext<HeroBefore>();
}

}  // namespace

void showHeroChanges(const std::vector<TipLine>& furtherLines) {
  const HeroBefore* before = findHeroBefore();
  const Data::CHero* hero = before ? g_player.GetHero(before->uid) : nullptr;
  if (hero) {
    ShowUpdateProp(*hero, before->properties, furtherLines);
  } else {
    ShowTipLines(furtherLines);
  }
}

namespace {

// --- The lineup ---

bool isOpenSlot(int16_t slot) { return slot >= 0 && slot <= g_player.openLineupSlots; }

Data::CHero* findHeroInSlot(int16_t slot) {
  return slot < 0 ? nullptr : g_player.GetHeroFromDisplayList(static_cast<size_t>(slot));
}

bool wearsEquipment(const Data::CHero& hero) {
  for (uint8_t kind = 1; kind <= Data::CHero::kEquipSlots; ++kind) {
    if (hero.GetEquip(kind)) return true;
  }
  return false;
}

// Moves a hero of the lineup to another slot, and updates the bonuses that he has as a member of the lineup. Does
// nothing for a null pointer.
void moveToSlot(Data::CHero* hero, int16_t slot) {
  if (!hero) return;
  hero->SetHeroBattlePropValue(hero->position, Data::CHero::kSubtract);
  hero->position = slot;
  hero->SetHeroBattlePropValue(slot, Data::CHero::kAdd);
}

// Removes a hero from the lineup, and shows a tip about it.
void moveToReserve(Data::CHero& hero) {
  constexpr uint32_t kRestsText = 2202, kRestsWithEquipmentText = 2240;
  hero.position = -1;
  showTip(wearsEquipment(hero) ? kRestsWithEquipmentText : kRestsText, hero.GetItemName());
}

void updateLineup() {
  g_player.resetHeroDisplayList();
  for (const auto& [uid, hero] : g_player.GetObjects(Data::EType::Hero)) {
    g_player.initializeHeroDisplayList(static_cast<const Data::CHero&>(*hero));
  }
}

// Handles the move of a hero to a slot of the lineup. If he comes from another slot, he changes places with the hero in
// the new one. If he comes from the reserve, he replaces that hero.
void Recv_NGH_Hero_Move(Net::Reader& in) {
  const int16_t formerSlot = in.I16();  // -1 for the reserve
  const int16_t newSlot = in.I16();
  const uint64_t heroUid = in.U64();
  Logger::LogInfo("Recv_NGH_Hero_Move");
  HALVORN_CHECK(isOpenSlot(newSlot), "Des Pos must between 0 - Data::g_player.GetpermitNum");

  Data::CHero* otherHero = findHeroInSlot(newSlot);
  if (isOpenSlot(formerSlot)) {
    Data::CHero* movedHero = findHeroInSlot(formerSlot);
    moveToSlot(movedHero, newSlot);
    if (otherHero != movedHero) moveToSlot(otherHero, formerSlot);
  } else if (Data::CHero* newHero = g_player.GetHero(heroUid)) {
    if (otherHero) moveToReserve(*otherHero);
    newHero->position = newSlot;
  }
  updateLineup();
}

// --- Evolution and the primordial spirit ---

// Handles the next evolution of a hero.
void Recv_NGH_Hero_Evolution(Net::Reader& in) {
  struct [[gnu::packed]] Material {
    uint64_t pileUid;
    uint16_t countLeft;
  };
  const uint8_t materialCount = in.U8();
  const uint64_t heroUid = in.U64();
  const uint8_t evolutions = in.U8();

  for (const Material& material : in.Records<Material>(materialCount)) {
    g_player.SetPile(material.pileUid, material.countLeft);
  }
  if (Data::CHero* hero = g_player.GetHero(heroUid)) hero->Evolve(evolutions);
  if (auto* screen = findWaitingScreen<CHeroJinHuaLayer>()) screen->evolved();
}

// Handles the feeding of a hero's primordial spirit. The hero is taken from the request's context.
void Recv_NGH_Hero_Aptitude(Net::Reader& in) {
  in.Skip(sizeof(uint64_t));
  const uint64_t foodUid = in.U64();
  const uint16_t foodLeft = in.U16();
  const uint8_t spiritLevel = in.U8();
  const uint32_t gainedExperience = in.U32();

  HALVORN_CHECK(g_player.GetItem(foodUid), "error Item Data");
  g_player.SetPile(foodUid, foodLeft);

  const auto* request = findRequestContext<RaisedSpirit>();
  Data::CHero* hero = request ? g_player.GetHero(request->hero) : nullptr;
  if (hero) hero->RaiseSpirit(gainedExperience, spiritLevel);
  if (auto* screen = findWaitingScreen<CHeroYuanShenLayer>()) screen->answered(spiritLevel);
}

// --- Breakthroughs ---

// Reads a list of heroes whom a request has used up, and deletes them.
void deleteUsedHeroes(Net::Reader& in) {
  const uint8_t count = in.U8();
  for (int i = 0; i < count && in.Left() >= sizeof(uint64_t); ++i) {
    const uint64_t heroUid = in.U64();
    g_player.DestoryAssignItem(heroUid, Data::EType::Hero);
  }
}

// Moves the entry of a hero in the map to the unique id of the hero who has replaced him.
template <class Value>
void changeHeroUid(std::map<uint64_t, Value>& valuesByHero, uint64_t formerUid, uint64_t newUid) {
  auto entry = valuesByHero.extract(formerUid);
  if (!entry) return;
  entry.key() = newUid;
  valuesByHero.insert(std::move(entry));
}

// Replaces a hero by the hero of the next quality, who takes over the old one's slots, equipment and skills.
void replaceHero(Data::CHero& oldHero, uint64_t newUid, uint64_t innateSkillUid) {
  constexpr uint32_t kNewHeroText = 188;
  const uint64_t oldUid = oldHero.uid;
  const Data::CHero* newHero = g_player.BreakThrough(oldHero, newUid, innateSkillUid);
  if (!newHero) return;

  if (g_pHeroPYBaseLayer) g_pHeroPYBaseLayer->brokeThrough(oldUid, newUid);
  changeHeroUid(Data::g_heroes.specialTrainingOffers, oldUid, newUid);
  changeHeroUid(Data::g_heroes.specialTrainingLocks, oldUid, newUid);
  changeHeroUid(Data::g_declinedOffers, oldUid, newUid);
  writeDeclinedOffers();

  // For the lead hero, GetItemName() would return the player's name instead of what the hero has become.
  const char* newHeroName = newHero->GetBase()->name;
  ShowSystemTips(formatText("%s%s", GameString(kNewHeroText), newHeroName));
}

// Handles a breakthrough, which can fail. A failure uses up the stones and the copies of the hero, too.
void Recv_NGH_Hero_Breakthrough(Net::Reader& in) {
  constexpr uint16_t kBreakthroughStone = 6001;  // item id
  constexpr uint32_t kFailedText = 403;
  const bool hasFailed = in.U16() != 0;
  in.Skip(16);
  const uint16_t stonesLeft = in.U16();

  const auto* request = findRequestContext<BreakingThrough>();
  Data::CHero* oldHero = request ? g_player.GetHero(request->hero) : nullptr;
  uint64_t newUid = 0;  // 0 without a new hero
  if (hasFailed) {
    deleteUsedHeroes(in);
    showTip(kFailedText);
  } else if (oldHero && oldHero->GetBase()) {
    newUid = in.U64();
    in.Skip(2);
    const uint64_t innateSkillUid = in.U64();
    replaceHero(*oldHero, newUid, innateSkillUid);
  }

  const Data::CItem* stones = g_player.GetItemById(kBreakthroughStone);
  if (stones) g_player.SetPile(stones->uid, stonesLeft);
  auto* screen = findWaitingScreen<CHeroPreTuPoLayer>();
  if (screen && newUid != 0) screen->brokeThrough();
}

// --- Power transfer: a hero gets the experience of others, who are used up ---

// Handles a power transfer. It costs as much silver as it gives experience.
void Recv_NGH_Hero_Feed(Net::Reader& in) {
  const uint64_t receiverUid = in.U64();
  deleteUsedHeroes(in);
  const uint32_t experience = in.U32();

  if (Data::CHero* receiver = g_player.GetHero(receiverUid)) receiver->LevelUp(experience);
  g_player.silver -= std::min(g_player.silver, experience);
  if (auto* screen = findWaitingScreen<CHeroChuanGongLayer>()) screen->fed();
}

// Handles another form of power transfer: the message contains the receiver's new values. The client doesn't request
// this form.
void Recv_NGH_Hero_Transform(Net::Reader& in) {
  const uint64_t usedHeroUid = in.U64();
  const uint64_t receiverUid = in.U64();
  g_player.DestoryAssignItem(usedHeroUid, Data::EType::Hero);
  Data::CHero* receiver = g_player.GetHero(receiverUid);
  if (!receiver) return;

  // The spirit's bonuses are subtracted while its values change.
  receiver->AddSpiritBonus(Data::CHero::kSubtract);
  const uint16_t newLevel = in.U16();
  const auto gainedLevels = static_cast<float>(newLevel - receiver->GetLevel());
  for (size_t property = 0; property < Data::kTemplateProperties; ++property) {
    receiver->properties[property] += receiver->GetModifyPropValue(property) * gainedLevels;
  }
  receiver->SetLevel(newLevel);
  receiver->experience = in.U32();
  receiver->spiritLevel = in.U8();
  receiver->spiritExperience = in.I32();
  receiver->potential = in.U16();
  receiver->AddSpiritBonus(Data::CHero::kAdd);

  for (size_t i = 0; i < Data::CHero::kTrainedAttributes.size(); ++i) {
    const uint16_t property = in.U16();
    const uint16_t newValue = in.U16();
    const int gained = newValue - receiver->GetHeroMatureValueByIndex(i);
    receiver->SetHeroMatureValueByIndex(newValue, i);

    const bool isKnownProperty = property < receiver->properties.size();
    if (gained > 0 && isKnownProperty) receiver->properties[property] += static_cast<float>(gained);
  }

  if (auto* screen = findWaitingScreen<CHeroChuanGongLayer>()) {
    constexpr uint64_t kNoReceiver = 0;
    screen->Initialize(kNoReceiver, screen->material());
    screen->fed();
  }
}

// --- Attribute and aptitude training ---

// Subtracts aptitude trainings from those left today, free ones first. The reply doesn't contain these numbers.
void countAptitudeTrainings(uint16_t trainings) {
  const uint16_t freeTrainings = std::min(g_player.freeAptitudeTrainingsLeft, trainings);
  const uint16_t ingotTrainings =
      std::min<uint16_t>(g_player.ingotAptitudeTrainingsLeft, static_cast<uint16_t>(trainings - freeTrainings));
  g_player.freeAptitudeTrainingsLeft -= freeTrainings;
  g_player.ingotAptitudeTrainingsLeft -= ingotTrainings;
}

void countSilverTrainings(size_t trainings) {
  constexpr size_t kMostADay = 500;
  const size_t sum = g_player.silverTrainingsToday + trainings;
  g_player.silverTrainingsToday = static_cast<uint16_t>(std::min(sum, kMostADay));
}

// Reads the new size of a pile whose items have paid for a training, and shows how many of them were used.
void readUsedItems(Net::Reader& in) {
  const uint64_t pileUid = in.U64();
  in.Skip(1);
  const uint32_t itemsLeft = in.U32();

  // SetPile deletes an empty pile, so the name is copied before.
  const Data::CItem* pile = g_player.GetItem(pileUid);
  const std::string name = pile ? pile->GetItemName() : "";
  const uint32_t usedItems = g_player.SetPile(pileUid, itemsLeft);
  if (usedItems == 0) return;

  constexpr int kFontSize = 30;
  constexpr bool kHasBackground = true, kIsOutlined = true;
  ShowSystemTips(formatText("%s - %d", name, usedItems), TipLine::Loss, kFontSize, kHasBackground, kIsOutlined);
}

// Handles a training of a hero's aptitude, or one or ten trainings of his attributes. Only trainings of attributes have
// results: one for each attempt.
void Recv_NGH_Hero_Mature(Net::Reader& in) {
  constexpr uint8_t kForSilver = 1;
  const uint8_t mode = in.U8();
  const uint8_t attempts = in.U8();
  const auto results = in.Records<_SHeroMature>(attempts);

  if (const auto* aptitudeTraining = findRequestContext<AptitudeTraining>()) {
    countAptitudeTrainings(aptitudeTraining->times);
    showHeroChanges();
  } else if (mode == kForSilver) {
    countSilverTrainings(results.size());
  }

  const bool wereItemsUsed = in.U8() == 1;
  if (wereItemsUsed) readUsedItems(in);

  const auto* attributeTraining = findRequestContext<AttributeTraining>();
  if (attributeTraining && !results.empty()) openOrReplace<CMercenaryOptResult>(attributeTraining->uid, results);
}

// --- Special training ---

// Handles an offer of special training: new values of five properties. Each login brings all offers again, so the
// client ignores those that the player has declined.
void Recv_NGH_Hero_Enhance_Preview(Net::Reader& in) {
  const uint64_t heroUid = in.U64();
  if (!g_player.GetHero(heroUid)) return;

  std::array<uint8_t, 5> offer{};
  for (uint8_t& value : offer) {
    value = in.U8();
  }
  const auto declinedOffer = Data::g_declinedOffers.find(heroUid);
  const bool wasDeclined = declinedOffer != Data::g_declinedOffers.end() && declinedOffer->second == offer;
  if (!wasDeclined) Data::g_heroes.specialTrainingOffers[heroUid] = offer;
}

// Handles the reply after the player has accepted an offer.
void Recv_NGH_Hero_Enhance_Ensure(Net::Reader&) {
  if (const auto* accepted = findRequestContext<SavedSpecialTraining>()) {
    if (Data::CHero* hero = g_player.GetHero(accepted->hero.uid)) hero->specialTraining = accepted->values;

    // A newer offer may have arrived in the meantime. It stays.
    auto& offers = Data::g_heroes.specialTrainingOffers;
    const auto offer = offers.find(accepted->hero.uid);
    if (offer != offers.end() && offer->second == accepted->values) offers.erase(offer);
  }
  showHeroChanges();
}

// --- Properties ---

// Handles the properties of a hero. The server sends them whenever they have changed.
void Recv_NGH_Hero_All_Props(Net::Reader& in) {
  const uint64_t heroUid = in.U64();
  Data::CHero* hero = g_player.GetHero(heroUid);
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

// The client has no screen for the messages about previews of a training.
constexpr Handler Recv_NGH_NONE = ignore;
constexpr Handler Recv_NGH_Hero_Mature_Preview = ignore;
constexpr Handler Recv_NGH_Hero_Mature_Ensure = ignore;

}  // namespace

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

}  // namespace Halvorn::GameNet
