#pragma once
#include "platform/reflection/classInfo.h"

std::vector<const classInfo*> allClasses();   ///< Interfaces, records and enumerations, too.
std::vector<const classInfo*> classesHearing(std::uint64_t callbacks);    ///< One of these at least, as `reflection::on` has them.
