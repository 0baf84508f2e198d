#pragma once

// What the reply handlers and the screens of an area remember for one another stands in Classes/GameLogic/State, one
// header an area: a struct whose members have their starting values, and its one object.
namespace Halvorn::Data {

// The player leaves for the login screen: every area starts afresh.
void ReInitializeData();

}  // namespace Halvorn::Data
