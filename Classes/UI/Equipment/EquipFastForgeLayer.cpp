#include "Classes/UI/Equipment/EquipFastForgeLayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t kinds = 654, damage = 929, fewPoints = 738, sure = 767, lowForge = 1185, title = 1723,
                   opensAt = 1553, otherOffers = 2182;
}

const _SpecialbuildBaseData* currentOffers() {
  return tables().specialbuildBaseData.GetData(g_player.race, g_player.level);
}

// What a new piece mainly gives: "伤害 12 - 18", or "护甲 +8".
std::string attributeOf(const SEquipBaseData& row) {
  constexpr uint8_t kDamage = 9;
  const auto& [first, second] = row.baseProperties;
  if (first.kind == kDamage) return formatText("%s %d - %d", GameString(texts::damage), first.value, second.value);
  return formatText("%s +%d", GameString(propertyText(first.kind)), first.value);
}

// The server looks up what the number stands for. With a new level that is something else, which costs more.
void forge(const _SpecialbuildBaseData::Offer& agreed, int number) {
  const auto* row = currentOffers();
  const auto now = row ? row->offers[static_cast<size_t>(number)] : _SpecialbuildBaseData::Offer{};
  if (now.equip != agreed.equip || now.price != agreed.price) return showTip(texts::otherOffers);
  report("快速打造", {{"race", std::to_string(g_player.race)}});
  Request(4, 10, 4)
      .U8(g_player.race)
      .U8(static_cast<uint8_t>(g_player.level))
      .U16(static_cast<uint16_t>(number))
      .Send(Wait::SpinnerAfterSecond);
}

}  // namespace

CEquipFastForgeItem::CEquipFastForgeItem() { onClick("OnBtn_Forge_Click", &CEquipFastForgeItem::OnBtn_Forge_Click); }

void CEquipFastForgeItem::Initialize(const _SpecialbuildBaseData::Offer& offer, int number) {
  offer_ = offer;
  number_ = number;
  const Thing thing{.kind = Thing::Equip, .id = offer.equip};
  const ThingLook look = lookOf(thing);
  showThing(m_pEquipIcon, thing);
  m_pTtfEquipName->setText(look.name);
  m_pTtfEquipName->setColor(nameColor(look));
  m_pTtfCondition->setText(std::to_string(offer.forgePoints));
  setGreenOrRed(m_pTtfCondition, static_cast<int64_t>(g_player.forgePoints) >= offer.forgePoints);
  m_pTtfCostSmelt->setText(std::to_string(offer.price));
  setGreenOrRed(m_pTtfCostSmelt, g_player.smeltingPoints >= offer.price);
  const SEquipBaseData* row = tables().equipBaseDataList.GetEquipBaseByID(offer.equip);
  m_pTtfAttrBind->setText(row ? attributeOf(*row) : "");
  m_pTtfEquipType->setText(row ? GameString(texts::kinds + static_cast<uint32_t>(row->type)) : "");
  const auto effect = [&](size_t i) -> std::string {
    const auto* stage =
        row && row->divine[i] > 0 ? tables().artifactBasedata.GetSArtifactBasedataByID(row->divine[i]) : nullptr;
    return stage ? stage->text : "";
  };
  m_pTtfAttrGod->setText(effect(0));
  m_pTtfAttrGodEx->setText(effect(1));
}

void CEquipFastForgeItem::OnBtn_Forge_Click() {
  if (isWaitingForReply() || m_pTtfEquipName->text().empty()) return;  // nobody pays for what he cannot see
  playClickSound();
  if (g_player.smeltingPoints < offer_.price) return showTip(texts::fewPoints);
  if (static_cast<int64_t>(g_player.forgePoints) < offer_.forgePoints) return showTip(texts::lowForge);
  showConfirmationBox({.text = gameText(texts::sure, offer_.price, offer_.forgePoints),
                       .title = GameString(texts::title),
                       .yes = [offer = offer_, number = number_] { forge(offer, number); }});
}

void CEquipFastForgeLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pContentLayer, [this](int index) { return makeRow(index); });
  addScrollArrows(*rows_);
}

void CEquipFastForgeLayer::updateLayer() {
  m_pTtfRealm->setText(std::to_string(g_player.forgePoints));
  m_pTtfSmeltValue->setText(std::to_string(g_player.smeltingPoints));
  constexpr int kOpensAt = 20;  // the first level of the table
  offers_ = currentOffers();
  closed->setText(offers_ ? "" : gameText(texts::opensAt, kOpensAt));
  const auto isOffered = [](const _SpecialbuildBaseData::Offer& offer) { return offer.equip > 0; };
  rows_->setCount(offers_ ? static_cast<int>(std::ranges::count_if(offers_->offers, isOffered)) : 0);
}

engine::Ref<engine::Node> CEquipFastForgeLayer::makeRow(int index) {
  const auto row = createFromLayout<CEquipFastForgeItem>("layout/zb/EquipFastForgeItem.layout");
  row->Initialize(offers_->offers[static_cast<size_t>(index)], index);
  return row;
}

}  // namespace Halvorn
