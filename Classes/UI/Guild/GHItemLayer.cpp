#include "Classes/UI/Guild/GHItemLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "engine/Utf8.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t place = 863, tooWeak = 870;
}

bool isStrongEnough(uint32_t value) { return Data::g_player.LeadHeroCombatPower() >= static_cast<int64_t>(value); }

// There is room for one line.
void showNotice(const engine::Ref<engine::Label>& label, std::string notice) {
  std::ranges::replace(notice, '\n', ' ');
  label->setText(notice);
  if (label->lines().size() < 2) return;
  std::string line = label->lines().front();
  label->setText(line + "…");
  while (label->lines().size() > 1 && !line.empty()) {
    line.resize(engine::utf8::truncated(line, line.size() - 1).size());
    label->setText(line + "…");
  }
}

}  // namespace

CGHItemLayer::CGHItemLayer() { onClick("OnBtn_Join_Click", &CGHItemLayer::OnBtn_Join_Click); }

void CGHItemLayer::Initialize(const GameNet::_SociatyInfo& guild, int place) {
  id_ = guild.id;
  joinBattleValue_ = guild.requiredCombatPower;
  m_pTtfGhID->setText(formatText(place ? "ID:%d" : "%d", +guild.id));
  m_pTtfGhLevel->setText(formatText("Lv:%d", +guild.level));
  m_pTtfGhName->setText(GameNet::textOf(guild.name));
  shrinkToWidth(m_pTtfGhName, place ? 240 : 152);
  showNotice(m_pTtfAnnounce, GameNet::textOf(guild.notice));
  m_pTtfCondition->setText(std::to_string(+guild.requiredCombatPower));
  shrinkToWidth(m_pTtfCondition, 68);
  if (!place) setGreenOrRed(m_pTtfCondition, isStrongEnough(joinBattleValue_));
  const _SUnitedBasedata* level = tables().unitedBasedata.GetSUnitedBasedataByID(guild.level);
  if (level) m_pTtfMemberNum->setText(formatText("%d/%d", +guild.members, level->members));
  if (place) setText(m_pTtfRank, texts::place, place);
}

void CGHItemLayer::OnBtn_Join_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!isStrongEnough(joinBattleValue_)) return showTip(texts::tooWeak);
  GameNet::Request(21, 3, 4).U32(id_).Send(GameNet::Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
