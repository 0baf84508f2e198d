#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/Button.h"
#include "engine/Node.h"

namespace engine {

// What a class of the game answers while a layout that contains it is read.
class LayoutOwner {
 public:
  virtual ~LayoutOwner() = default;

  // A node with a name was made. True when it was taken; a refused one simply stays in the tree.
  virtual bool bindMember(const std::string& /*name*/, Node* /*node*/) { return false; }
  // The handler a button, menu item or check box names; empty for an unknown one.
  virtual ClickHandler resolveHandler(const std::string& /*name*/) { return {}; }
  // Everything inside has been made and bound.
  virtual void onLoaded() {}
};

// The classes that layouts may name, each with the function that makes one.
class LayoutClasses {
 public:
  using Create = std::function<Ref<Node>()>;
  void add(const std::string& name, Create create) { creators_[name] = std::move(create); }
  const Create* find(const std::string& name) const;
  const std::map<std::string, Create>& all() const { return creators_; }

 private:
  std::map<std::string, Create> creators_;
};
LayoutClasses& layoutClasses();

// Makes the nodes of a layout file and returns the root; none, and one log line, when the file is missing or broken.
//
// A layout is a small text file, made to be edited by hand:
//
//   <layer class="CLoginLayer">
//     <sprite at="240 400" picture="texture/pic/login.png"/>
//     <label  name="m_pTtfVersion" at="8 780" anchor="0 0.5" size="14"/>
//     <button name="m_pBtnEnter" at="240 250" box="180 56" like="big-button" text="#667" click="OnBtn_Login_Click"/>
//   </layer>
//
// A text "#N" is text N of the string table. `like` takes over the attributes of a look from layout/looks.xml; what
// stands at the node itself wins. A node of a custom class is asked for the names and handlers of everything inside it,
// up to the next custom class. docs/content.md lists all kinds and attributes.
Ref<Node> readLayout(const std::string& file);
// The same with a root that the caller has made, whatever class the file names. False when it cannot be read.
bool readLayoutInto(const Ref<Node>& root, const std::string& file);
Ref<Node> parseLayout(const std::string& xml, const std::string& nameForLog);

// How "#N" becomes a text; set by the game.
void setLayoutTexts(std::function<std::string(int number)> textByNumber);
// The text that a layout, or a tour, means: text N of the string table for "#N", and otherwise itself.
std::string layoutText(const std::string& written);

}  // namespace engine
