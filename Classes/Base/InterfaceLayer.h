#pragma once

#include <array>
#include <vector>

#include "Classes/Base/Pages.h"
#include "engine/Node.h"

namespace Halvorn::Game {

// Cache of the pages, and the node in which the shown page lies. Each page is created once and kept until it is
// released. One page is shown at a time. The battle page is an exception: once it has been loaded it stays in the
// scene, outside the visible area while another page is shown, so that the battles go on.
class CInterfaceLayer : public engine::Layer {
 public:
  // Puts a page into the cache.
  void AddInterfaceLayer(const engine::Ref<engine::Node>& page, int id);
  bool HasInterfaceLayer(int id) const;
  // Returns a cached page, or null.
  engine::Node* InterfaceLayer(int id) const;
  // Removes a page from the cache and the scene, and destroys it.
  void ReleaseLayer(int id);

  // Shows a cached page in place of the present one.
  void switchTo(int id);
  int shownId() const { return _EnabledLayer; }
  // Shows the page from which the player came.
  void goBack();

  // Horizontal position of the battle page while another page is shown.
  static constexpr float kHiddenBattleX = 4800;

 private:
  void addToHistory(int id);
  void hidePage(int id);
  void showBarsOf(int id) const;
  int tabOf(int id) const;

  // Ids of the pages that lead to the shown page, which is the last one. No page occurs twice.
  std::vector<int> history_;

  // Id of the shown page, or 0.
  int _EnabledLayer = 0;

  // Cached pages by id.
  std::array<engine::Ref<engine::Node>, Page::kLastId + 1> _InterfaceLayers;
};

}  // namespace Halvorn::Game
