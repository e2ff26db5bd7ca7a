#pragma once
#include "platform/reflection/classInfo.h"

std::vector<const classInfo*> allClasses();   ///< Interfaces, records and enumerations, too.
