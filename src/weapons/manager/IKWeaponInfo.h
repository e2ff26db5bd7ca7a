#pragma once

/// How a firearm is held and moved in one of the two views.
struct IKWeaponInfo {
    bool useMeleeAttackShakeInfo = false;     ///< A blow with it shakes the view.
};
