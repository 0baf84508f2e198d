#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Requests/Equipment.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which the player chooses a gem for an empty gem slot. All levels of a gem are one *family*. A piece of
// equipment can have only one gem of each family, so the list shows only gems of other families.
class CBaoshiListLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/bs/BaoshiXuanzeLayer.layout"};

  void Initialize(GameNet::GemSlot gemSlot);
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void onGemTapped(int index);

  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};  // placeholder of the list
  Part<engine::Node> empty{this, "empty"};                           // shown in place of an empty list

  engine::Ref<RowList> list_;
  std::vector<uint64_t> gemPileUids_;  // one pile per row
  GameNet::GemSlot gemSlot_;
};

// Row of the list: a gem with its icon, name and effect.
class CBaoshiListItem : public CGameLayer {
 public:
  void show(const Data::CItem& gem);

 private:
  Part<engine::Node> icon{this, "icon"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> effect{this, "effect"};
};

}  // namespace Halvorn
