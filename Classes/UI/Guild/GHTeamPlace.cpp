#include "Classes/UI/Guild/GHTeamPlace.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t nameAndLevel = 1398;
}

// Returns a player's name and, in a second line, his level. A single line with both would be too wide for the place.
std::string nameAndLevelOf(const GameNet::_SConvoyMember& member) {
  std::string text = gameText(texts::nameAndLevel, GameNet::textOf(member.name), member.level);
  const size_t spaceBeforeLevel = text.rfind(' ');
  if (spaceBeforeLevel != std::string::npos) text[spaceBeforeLevel] = '\n';
  return text;
}

}  // namespace

bool isPlaceTaken(const GameNet::_SConvoyMember& member) { return member.roleId != 0 && member.heroIcon != 0; }

CGHTeamPlace::CGHTeamPlace() {
  onClick("OnPlace_Click", [this](engine::Node*) {
    if (onTapped_) onTapped_();
  });
}

void CGHTeamPlace::show(const GameNet::_SConvoyMember& member, const std::string& freeText) {
  constexpr float kNameWidth = 82;
  const bool isTaken = isPlaceTaken(member);
  showHead(head, isTaken ? HeroLook{.icon = member.heroIcon, .reincarnation = member.reincarnation} : HeroLook{});
  name->setText(isTaken ? nameAndLevelOf(member) : "");
  shrinkToWidth(name, kNameWidth);
  status->setText(isTaken ? "" : freeText);
}

}  // namespace Halvorn
