#include "Classes/UI/Campaign/DreamlandRankLayer.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Adventures.h"
#include "Classes/Requests/People.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t level = 137, power = 519, points = 510, stage = 520;
}

const auto& ranks() { return Data::g_campaign.dreamlandRanks; }

}  // namespace

DreamlandRankLayer::DreamlandRankLayer() {
  onClick("OnBtn_Reward_Click", [](engine::Node*) {
    playClickSound();
    GameNet::Send_NET_GS_RANK_DREAM_AWARD();
  });
}

void DreamlandRankLayer::onNodeLoaded() {
  list_ = RowList::createAt(m_pList, [this](int index) { return makeRow(index); });
}

void DreamlandRankLayer::requestData() { GameNet::Send_NET_GS_RANK_DREAM_DATA(); }

void DreamlandRankLayer::updateLayer() {
  list_->setCount(static_cast<int>(ranks().size()));
  m_pBtnReward->setEnabled(!ranks().empty() && Data::g_player.isDreamlandRewardClaimed == 0);
}

engine::Ref<engine::Node> DreamlandRankLayer::makeRow(int index) {
  const GameNet::_t_SDreamRankInfo& player = ranks()[static_cast<size_t>(index)];
  const auto row = engine::readLayout("layout/hd/DreamlandRankRow.layout");
  if (!row) return nullptr;
  const auto number = [](uint32_t caption, int64_t value) { return formatText("%s %d", GameString(caption), value); };
  // Only the face: nobody tells here what he wears.
  const bool isKnown = player.race >= 1 && player.race <= 3;
  if (auto* head = findChild<engine::Sprite>(*row, "head")) {
    head->setPicture(g_RoleIcon[isKnown ? 2 * (player.race - 1) + (player.sex == 1 ? 0 : 1) : 0]);
  }
  if (engine::Node* own = row->find("own")) own->setVisible(GameNet::textOf(player.name) == Data::g_player.name);
  setChildText(*row, "rank", formatText("%d", index + 1));
  if (auto* name = findChild<engine::Label>(*row, "name")) {
    name->setText(GameNet::textOf(player.name));
    shrinkToWidth(engine::Ref(name), 104);  // up to the stage
  }
  setChildText(*row, "level", number(texts::level, player.level));
  setChildText(*row, "power", number(texts::power, player.combatPower));
  setChildText(*row, "points", number(texts::points, player.soulPoints));
  setChildText(*row, "stage", number(texts::stage, player.bestStage));
  if (auto* view = findChild<engine::Button>(*row, "m_pBtnView")) {
    view->onClick([id = player.roleId](engine::Node*) {
      if (isWaitingForReply()) return;
      playClickSound();
      GameNet::requestPlayerDetails(id);
    });
  }
  return row;
}

}  // namespace Halvorn
