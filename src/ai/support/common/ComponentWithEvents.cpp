#include "ai/support/common/ComponentWithEvents.h"
#include "ai/support/common/switching.h"

namespace PlixModules::PlixCommonGameLibrary::Gameplay {

void CollectionsActions::EnableBehaviours() { setAllEnabled(behaviours, true), onEnableBehaviours(); }

void CollectionsActions::DisableBehaviours() { setAllEnabled(behaviours, false), onDisableBehaviours(); }

void CollectionsActions::ActivateSceneObjects() { setAllActive(sceneObjects, true), onActivateSceneObjects(); }

void CollectionsActions::DeactivateSceneObjects() { setAllActive(sceneObjects, false), onDeactivateSceneObjects(); }

}
