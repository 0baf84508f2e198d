#pragma once

#include <array>
#include <vector>

#include "Classes/Base/Pages.h"
#include "engine/Node.h"

namespace Halvorn::Game {

// Parent node of the shown page, and cache of all pages that have been loaded. A page stays in the cache until it is
// released.
//
// Only one page is shown at a time. The other pages aren't in the scene, except for the battle page: once it has been
// loaded it stays in the scene, so that the battles go on. While another page is shown, it lies outside the visible
// area.
class CInterfaceLayer : public engine::Layer {
 public:
  // Puts a page into the cache.
  void AddInterfaceLayer(const engine::Ref<engine::Node>& page, int id);
  bool HasInterfaceLayer(int id) const;
  // Returns a cached page, or null.
  engine::Node* InterfaceLayer(int id) const;
  // Removes a page from the cache and the scene, and destroys it.
  void ReleaseLayer(int id);

  // Shows a cached page in place of the current one.
  void switchTo(int id);
  int shownId() const { return _EnabledLayer; }  // 0 if no page is shown
  // Does the work of Halvorn::goBack.
  void goBack();

  // Horizontal position of the battle page while another page is shown. It is far outside the visible area.
  static constexpr float kHiddenBattleX = 4800;

 private:
  void addToHistory(int id);
  void hidePage(int id);
  void showBarsOf(int id) const;
  int tabOf(int id) const;

  // Ids of the pages to which "back" returns, oldest first. The last id is that of the shown page. No id occurs twice.
  std::vector<int> history_;

  int _EnabledLayer = 0;  // see shownId

  // Cached pages by id.
  std::array<engine::Ref<engine::Node>, Page::kLastId + 1> _InterfaceLayers;
};

}  // namespace Halvorn::Game
