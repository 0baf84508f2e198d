#include "Classes/Extern/RankPlace.h"

#include "Classes/Core/Strings.h"

namespace Halvorn {

void showRank(const engine::Ref<engine::Sprite>& medal, const engine::Ref<engine::Label>& number, int64_t rank) {
  // If the picture of a medal can't be read, the rank is shown as a number.
  bool hasMedal = false;
  if (rank >= 1 && rank <= 3) {
    hasMedal = medal->setPicture(formatText("texture/kit/medal_%d.png", static_cast<int>(rank)));
  }

  medal->setVisible(hasMedal);
  number->setText(hasMedal ? "" : std::to_string(rank));
}

}  // namespace Halvorn
