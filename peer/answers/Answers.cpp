/*
 * Searches the tables of the given server in order for a packet's two ids, so game messages find
 * no answer on the login server.
 */
#include "peer/answers/Answers.h"

#include <vector>

namespace peer {

const Answer* answerTo(const Packet& request, ServerKind server) {
  static const std::vector<Answers> kLogin{loginAnswers()};
  static const std::vector<Answers> kGame{enteringAnswers(), hubAnswers(), heroAnswers(), battleAnswers()};
  for (const Answers& table : server == ServerKind::Login ? kLogin : kGame) {
    for (const Answer& answer : table) {
      // The first match wins, so a later line with the same ids is never reached. `asker` isn't
      // checked here.
      if (answer.main == request.main && answer.sub == request.sub) return &answer;
    }
  }
  return nullptr;
}

}  // namespace peer
