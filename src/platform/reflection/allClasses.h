#pragma once
#include "platform/reflection/classInfo.h"

std::vector<const classInfo*> allClasses();  ///< Interfaces, records and enumerations, too.
/// How well an operation takes an argument: 4 as it is, 3 as a number of another kind, less if something is lost, 0 not at all.
int conversionQuality(const reflection::valueType* parameterType, const anyValue&);
std::vector<const classInfo*> classesOverriding(std::uint64_t callbackBits);  ///< One of these at least, as `reflection::bit` has them.
