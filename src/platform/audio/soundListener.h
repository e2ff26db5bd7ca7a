#pragma once
#include "platform/scene/component.h"

/// The ears, usually on the camera. The first active one hears; without any, only sounds without a place are heard. Where
/// cameras share the screen, those of the others hear too, switched on or not: each player what is near him.
class soundListener : public component {};

/// Both hold for all sounds and outlive a change of scene.
void setMasterVolume(float);  ///< 0 to 1.
float masterVolume();
void setAllSoundsPaused(bool);
bool allSoundsPaused();

/// The program asks for the loudspeakers when somebody can hear it. False without any: the game plays on in silence.
bool openLoudspeakers();
