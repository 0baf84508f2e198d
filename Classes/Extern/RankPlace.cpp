#include "Classes/Extern/RankPlace.h"

#include "Classes/Core/Strings.h"

namespace Halvorn {

void showPlace(const engine::Ref<engine::Sprite>& medal, const engine::Ref<engine::Label>& number, int64_t place) {
  const bool hasMedal =
      place >= 1 && place <= 3 && medal->setPicture(formatText("texture/kit/medal_%d.png", static_cast<int>(place)));
  medal->setVisible(hasMedal);
  number->setText(hasMedal ? "" : std::to_string(place));
}

}  // namespace Halvorn
