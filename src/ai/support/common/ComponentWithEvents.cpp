#include "ai/support/common/ComponentWithEvents.h"
#include "ai/support/common/switching.h"

namespace PlixModules::PlixCommonGameLibrary::Gameplay {

void CollectionsActions::EnableBehaviours() { enable(behaviours, true), onEnableBehaviours(); }
void CollectionsActions::DisableBehaviours() { enable(behaviours, false), onDisableBehaviours(); }
void CollectionsActions::ActivateSceneObjects() { activate(sceneObjects, true), onActivateSceneObjects(); }
void CollectionsActions::DeactivateSceneObjects() { activate(sceneObjects, false), onDeactivateSceneObjects(); }

}
