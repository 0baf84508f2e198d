// Letters from players to the makers of the game. Players write them in a form on a web page, which the settings of the
// client open.
#include <optional>
#include <string>
#include <vector>

#include "peer/Area.h"
#include "peer/Web.h"

namespace peer {
namespace {

// The letters of all players.
struct Feedback {
  static constexpr const char* kName = "feedback";
  std::vector<std::string> letters;  // the latest letters, oldest first
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Feedback, letters)
};

void storeLetter(World& world, const std::string& text) {
  constexpr size_t kMaxLetters = 200;
  std::vector<std::string>& letters = world.shared<Feedback>().letters;
  if (letters.size() == kMaxLetters) letters.erase(letters.begin());
  letters.push_back(text);
}

// Returns the page with the form. If the player has sent the form, stores his letter and returns a page that thanks
// him.
std::optional<std::string> feedbackPage(World& world, const WebPage::Form& form) {
  const auto text = form.find("text");
  const bool hasLetter = text != form.end() && !text->second.empty();
  if (!hasLetter) {
    return htmlPage("意见反馈",
                    "<form method=\"post\">有什么想说的，写给我们："
                    "<textarea name=\"text\" rows=\"8\" maxlength=\"500\" required></textarea>"
                    "<button>提交</button></form>");
  }
  storeLetter(world, text->second);
  return htmlPage("意见反馈", "已经收到，多谢少侠！");
}

const AddArea feedback({.pages = {{"/feedback", feedbackPage}}});

}  // namespace
}  // namespace peer
