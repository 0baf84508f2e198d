#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/GuideMask.h"
#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/Screens.h"
#include "Classes/Base/TipsLayer.h"
#include "Classes/Extern/ThingCell.h"

namespace Halvorn {

void Screens::addShared() {
  add<CTipsLayer>();
  add<CTipsMulLayer>();
  add<CThingCell>();
}

}  // namespace Halvorn
