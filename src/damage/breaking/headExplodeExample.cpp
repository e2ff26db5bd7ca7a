/*
 * Shrinks a bone to zero scale so that this part vanishes, with slow motion first if wanted.
 */
#include "damage/breaking/headExplodeExample.h"
#include "core/MVX_Utils.h"

void headExplodeExample::explode() {
    if (useTimeBullet) MVX_Utils::activateTimeBulletXSeconds(timeBulletDuration, timeScale);
    explodeBodyPart(headTransform);
}

void headExplodeExample::explodeBodyPart(ref<transform> objectToExplode) {
    if (objectToExplode) objectToExplode->setLocalScale({});
}
