/*
 * Offers two ways in: the whole effect on the set head, or any part without slow motion.
 */
#pragma once
#include "platform/scene/component.h"

/// A head that bursts.
class headExplodeExample : public component {
public:
    bool useTimeBullet = true;
    float timeBulletDuration = 3;  ///< Seconds.
    float timeScale = 0.2f;
    ref<transform> headTransform;

    void explode();
    void explodeBodyPart(ref<transform> objectToExplode);
};
