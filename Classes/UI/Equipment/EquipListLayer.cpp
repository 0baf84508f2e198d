#include "Classes/UI/Equipment/EquipListLayer.h"

#include <algorithm>
#include <array>
#include <span>
#include <utility>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/ExchangeSort.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Hub/Markers.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t owner = 7, level = 227, title = 531, score = 609, kinds = 654;
constexpr std::array<uint32_t, 4> picking = {0, 1721, 1734, 1735};  // by what for
}  // namespace texts

constexpr const char* kRow = "layout/zb/EquipItemLayer.layout";

// What the hero can wear there, or without one all that there is, of any kind for 0. Divine pieces come first, and each
// group by its score.
std::vector<uint64_t> piecesFor(const Data::CHero* hero, uint8_t kind) {
  std::vector<const Data::CEquip*> pieces;
  for (const auto& [uid, object] : g_player.GetObjects(Data::EType::Equip)) {
    const auto& piece = static_cast<const Data::CEquip&>(*object);
    if ((kind == 0 || piece.GetEquipType() == kind) && (!hero || canWear(*hero, piece))) pieces.push_back(&piece);
  }
  const auto others =
      std::ranges::stable_partition(pieces, [](const Data::CEquip* piece) { return piece->divine[0] != 0; });
  std::vector<uint64_t> uids;
  for (std::span group : {std::span(pieces.begin(), others.begin()), std::span(others.begin(), others.end())}) {
    exchangeSort(
        group, [](const Data::CEquip* one, const Data::CEquip* other) { return one->GetScore() > other->GetScore(); });
    for (const Data::CEquip* piece : group) {
      uids.push_back(piece->uid);
    }
  }
  return uids;
}

}  // namespace

// --- A row ---

CEquipItemLayer::CEquipItemLayer() {
  for (const char* handler : {"OnBtn_PeiYang_Click", "OnBtn_Select_Click"}) {
    onClick(handler, [this](engine::Node*) {
      if (wear_) wear_();
    });
  }
}

void CEquipItemLayer::onNodeLoaded() {
  namespace act = engine::act;
  m_pSmeltValue->run(act::forever(act::sequence(act::fadeOut(1), act::fadeIn(1))));
}

void CEquipItemLayer::show(const Data::CEquip& piece, uint64_t hero) {
  const Thing thing = Thing::of(piece);
  const ThingLook look = lookOf(thing);
  showThing(m_pSpriteEquipNode, thing);
  m_Name->setText(look.name);
  m_Name->setColor(nameColor(look));
  m_ZhanLi->setText(formatText("%s%d", GameString(texts::score), piece.GetScore()));
  showAttributes(icons_, attributes_, piece);
  std::string attributes;
  for (const uint16_t id : piece.divine) {
    const auto* stage = id ? tables().artifactBasedata.GetSArtifactBasedataByID(id) : nullptr;
    if (stage) attributes += formatText("%s%s Lv.%d", attributes.empty() ? "" : "  ", stage->name, stage->level);
  }
  m_pGodName->setText(attributes);
  const Data::CHero* owner = piece.GetOwner();
  const Data::CHero* wearer = g_player.GetHero(hero);
  const bool isTooHigh = !owner && wearer && piece.GetRequiredHeroLevel() > wearer->GetLevel();
  m_pOwner->setText(owner       ? formatText("(%s%s)", GameString(texts::owner), owner->GetItemName())
                    : isTooHigh ? gameText(texts::level, piece.GetRequiredHeroLevel())
                                : "");
  if (isTooHigh) setGreenOrRed(m_pOwner, false);
  constexpr float kGap = 8;  // between the name and the score
  m_pOwner->setX(m_Name->x() + m_Name->size().width + kGap);
  shrinkToWidth(m_pOwner, m_ZhanLi->x() - m_ZhanLi->size().width - kGap - m_pOwner->x());
  const bool isHis = owner && owner->uid == hero;
  m_pOwner->setVisible(!isHis);
  m_PeiYang->setVisible(hero && !owner);
  // Divine pieces come first, and may be worse than what he wears.
  const bool isBest = wearer && Data::findRecommendedPiece(*wearer, piece.GetEquipType()) == &piece;
  setMarker(m_PeiYang, Marker::RedPoint, isBest);
  m_CurStatus->setVisible(isHis);
  m_pBtnSelect->setVisible(false);
  m_pSmeltValue->setVisible(false);
}

void CEquipItemLayer::showPicked(bool picked, bool hasRoom, int points) {
  m_PeiYang->setVisible(false);
  m_CurStatus->setVisible(false);
  m_pOwner->setVisible(true);
  m_pBtnSelect->setVisible(picked || hasRoom);
  m_pBtnSelect->setBackground(g_XuanZeFile[picked]);
  m_pSmeltValue->setVisible(points > 0);
  m_pSmeltValue->setText(smeltingGain(points));
}

// --- The page ---

CEquipListLayer::CEquipListLayer() { onClick("OnBtn_Close_Click", &CEquipListLayer::OnBtn_Close_Click); }

void CEquipListLayer::Initialize(uint64_t hero, uint8_t kind) {
  hero_ = hero;
  kind_ = kind;
  picking_ = {};
  toTop();
}

void CEquipListLayer::Initialize(const Picking& picking) {
  picksOverList_ = isRunning();
  picking_ = picking;
  toTop();
}

void CEquipListLayer::onEnter() {
  CGameLayer::onEnter();
  toTop();
  completeGuideAction(GuideAction::OpenEquipment);
}

void CEquipListLayer::toTop() {
  if (rows_) rows_->setCount(0);
}

void CEquipListLayer::onExit() {
  picking_ = {};  // also when the player leaves by a tab
  CGameLayer::onExit();
}

void CEquipListLayer::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(hero_);
  if (hero_ && !hero && !isPicking()) return goBack();
  const Data::CEquip* worn = hero && !isPicking() ? hero->GetEquip(kind_) : nullptr;
  pieces_ = isPicking() ? pickable(picking_) : piecesFor(hero, kind_);
  showWorn(worn);
  kind->setText(GameString(isPicking() ? texts::picking[picking_.purpose]
                           : kind_     ? texts::kinds + kind_
                                       : texts::title));
  empty->setVisible(pieces_.empty() && !worn);
  rows_->setCount(static_cast<int>(pieces_.size()));
}

// The list has its place, too, while there is none.
void CEquipListLayer::showWorn(const Data::CEquip* piece) {
  m_EquipedLayer->removeAllChildren();
  if (piece) {
    const auto row = createFromLayout<CEquipItemLayer>(kRow);
    row->show(*piece, hero_);
    m_EquipedLayer->addChild(row);
  }
  const float top = m_EquipedLayer->y() + (piece ? 0 : m_EquipedLayer->size().height);
  const engine::Size window{m_ScrollViewLayer->size().width, top - m_ScrollViewLayer->y()};
  if (rows_ && rows_->size() == window) return;
  if (rows_) rows_->removeFromParent();
  m_ScrollViewLayer->setSize(window);
  rows_ = RowList::createAt(m_ScrollViewLayer, [this](int index) { return makeRow(index); });
}

engine::Ref<engine::Node> CEquipListLayer::makeRow(int index) {
  const uint64_t uid = pieces_[static_cast<size_t>(index)];
  const Data::CEquip* piece = g_player.GetEquip(uid);
  if (!piece) return nullptr;
  const auto row = createFromLayout<CEquipItemLayer>(kRow);
  row->show(*piece, isPicking() ? 0 : hero_);
  if (isPicking()) {
    const auto& picked = Data::g_equipment.pSmeltEquip;
    row->showPicked(std::ranges::find(picked, uid) != picked.end(), picked.size() < slotsOf(picking_.purpose),
                    picking_.purpose == Picking::Furnace ? smeltingPoints(*piece) : 0);
    row->onWear([this, uid] { pick(uid); });
  } else {
    row->onWear([this, uid] { wear(uid); });
  }
  return row;
}

void CEquipListLayer::pick(uint64_t uid) {
  auto& picked = Data::g_equipment.pSmeltEquip;
  playClickSound();
  if (std::erase(picked, uid) == 0) {
    const size_t slots = slotsOf(picking_.purpose);
    if (slots == 1) {
      picked = {uid};
      return endPicking();
    }
    if (picked.size() >= slots) return;
    picked.push_back(uid);
  }
  updateLayer();
}

void CEquipListLayer::OnBtn_Close_Click() {
  playClickSound();
  isPicking() ? endPicking() : goBack();
}

void CEquipListLayer::endPicking() {
  const Picking picking = std::exchange(picking_, {});
  if (!picksOverList_) {
    goBack();
  } else {
    toTop();
    updateLayer();
  }
  openAgain(picking);
}

// The list stays when the server will refuse, so that the player can take another one.
void CEquipListLayer::wear(uint64_t uid) {
  const Data::CHero* hero = g_player.GetHero(hero_);
  const Data::CEquip* piece = g_player.GetEquip(uid);
  if (isWaitingForReply() || !hero || !piece || g_guide.GuideId == GuideStep::LookAtPieces) return;
  playClickSound();
  const bool fits = piece->GetRequiredHeroLevel() <= hero->GetLevel();
  if (GameNet::requestPutOn(*hero, *piece) && fits) goBack();
}

}  // namespace Halvorn
