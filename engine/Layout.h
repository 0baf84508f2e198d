#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/Button.h"
#include "engine/Node.h"

namespace engine {

// Interface of a screen that is created from a layout. The *owner* of an element is the innermost screen around it. The
// owner receives the element's node, and provides its click handler.
class LayoutOwner {
 public:
  virtual ~LayoutOwner() = default;

  // Receives the node of an element that has a name. Returns whether the screen has a member for this node. The node
  // becomes a part of the screen in any case.
  virtual bool bindMember(const std::string& /*name*/, Node* /*node*/) { return false; }
  // Returns the click handler with this name, or an empty one if there is none. Buttons, check boxes and menu items
  // name their handlers in the attribute `click`.
  virtual ClickHandler resolveHandler(const std::string& /*name*/) { return {}; }
  // Called after all nodes inside the screen were created and passed to bindMember().
  virtual void onLoaded() {}
};

// The classes that a layout can name in the attribute `class`, each with a function that creates a node of this class.
class LayoutClasses {
 public:
  using Create = std::function<Ref<Node>()>;
  void add(const std::string& name, Create create) { creators_[name] = std::move(create); }
  const Create* find(const std::string& name) const;  // null if unknown
  const std::map<std::string, Create>& all() const { return creators_; }

 private:
  std::map<std::string, Create> creators_;
};
LayoutClasses& layoutClasses();

// Creates the nodes of a layout file and returns the root node. Logs one line and returns null if the file is missing
// or damaged.
//
// A layout is a small text file that people edit:
//
//   <layer class="CLoginLayer">
//     <sprite at="240 400" picture="texture/pic/login.png"/>
//     <label  name="m_pTtfVersion" at="8 780" anchor="0 0.5" size="14"/>
//     <button name="m_pBtnEnter" at="240 250" box="180 56" like="big-button" text="#667" click="OnBtn_Login_Click"/>
//   </layer>
//
// The attribute `like` adds the attributes of a *look*, which is a named set of attributes in layout/looks.xml. The
// element's own attributes override those of the look. docs/content.md lists all elements and attributes.
Ref<Node> readLayout(const std::string& file);
// Reads a layout file into an existing node, which receives the attributes and children of the file's root element. The
// class that the file names is ignored. Returns false if the file is missing or damaged.
bool readLayoutInto(const Ref<Node>& root, const std::string& file);
// Creates the nodes of a layout that isn't in a file, but in the text `xml`. Log lines contain `nameForLog` in place of
// the file's name.
Ref<Node> parseLayout(const std::string& xml, const std::string& nameForLog);

// Sets the function that returns a text of the game's string table by its number.
void setLayoutTexts(std::function<std::string(int number)> textByNumber);
// Converts a text of a layout into the text that the player sees: "#N" becomes text N of the string table, and any
// other text stays as it is.
std::string layoutText(const std::string& written);

}  // namespace engine
