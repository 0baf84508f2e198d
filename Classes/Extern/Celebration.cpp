#include "Classes/Extern/Celebration.h"

namespace Halvorn {

void playVictoryAnimation(const engine::Node& screen) {
  using namespace engine::act;

  const auto runOn = [&screen](const char* nodeName, const ActionRef& action) {
    if (engine::Node* node = screen.find(nodeName)) node->run(action);
  };
  runOn("m_pSuccessTitle", sequence(scaleTo(0.1f, 1.1f), scaleTo(0.1f, 1)));
  runOn("m_pColorLight", forever(sequence(scaleTo(0.1f, 1.2f), scaleTo(0.5f, 1), delay(2))));
  // Each star has a rhythm of its own, so that the stars don't pulse together.
  runOn("m_pTitleStart0", forever(sequence(scaleTo(1.3f, 1.2f), scaleTo(1, 1))));
  runOn("m_pTitleStart1", forever(sequence(scaleTo(1, 1.2f), scaleTo(1.8f, 1))));
  runOn("m_pTitleStart2", forever(sequence(scaleTo(0.8f, 1.1f), scaleTo(0.8f, 1))));
}

}  // namespace Halvorn
