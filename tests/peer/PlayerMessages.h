#pragma once

#include "tests/peer/Messages.h"
