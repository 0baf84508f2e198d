/*
 * Registers three shared classes for layout files under their default names.
 */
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
