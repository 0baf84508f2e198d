// What players write to those who make the game: a web page, to which their settings lead.
#include "peer/Area.h"
#include "peer/Web.h"

namespace peer {
namespace {

struct Feedback {
  static constexpr const char* kName = "feedback";
  std::vector<std::string> letters;  // the last ones
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Feedback, letters)
};

std::optional<std::string> takeLetter(World& world, const WebPage::Form& form) {
  constexpr size_t kKept = 200;
  const auto text = form.find("text");
  if (text == form.end() || text->second.empty()) {
    return htmlPage("意见反馈",
                    "<form method=\"post\">有什么想说的，写给我们："
                    "<textarea name=\"text\" rows=\"8\" maxlength=\"500\" required></textarea>"
                    "<button>提交</button></form>");
  }
  auto& letters = world.shared<Feedback>().letters;
  if (letters.size() == kKept) letters.erase(letters.begin());
  letters.push_back(text->second);
  return htmlPage("意见反馈", "已经收到，多谢少侠！");
}

const AddArea feedback({.pages = {{"/feedback", takeLetter}}});

}  // namespace
}  // namespace peer
