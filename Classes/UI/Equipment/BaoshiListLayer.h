#pragma once

#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Requests/Equipment.h"
#include "engine/Label.h"

namespace Halvorn {

// The gems that can go into a hole: one of each family in a piece. A tap sets the gem.
class CBaoshiListLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/bs/BaoshiXuanzeLayer.layout"};

  void Initialize(GameNet::GemSlot place);
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void choose(int index);

  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};
  Part<engine::Node> empty{this, "empty"};
  engine::Ref<RowList> rows_;
  std::vector<uint64_t> gems_;
  GameNet::GemSlot place_;
};

// Of a gem: its picture, name and effect.
class CBaoshiListItem : public CGameLayer {
 public:
  void show(const Data::CItem& gem);

 private:
  Part<engine::Node> icon{this, "icon"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> effect{this, "effect"};
};

}  // namespace Halvorn
