#pragma once
#include "platform/scene/component.h"

/// A character's experience, levels and skill points.
class playerExperienceSystem : public component {
public:
    int currentLevel = 1;

    void getExperienceAmount(int newExperienceAmount, ref<transform> objectTransform, bool useTransformAsExpTextPosition, const std::string& extraExperienceText);
    void getSkillPoints(int amountToUse);
    void setExperienceMultiplier(float experienceMultiplierAmount, float experienceMultiplierDuration);
};
