#pragma once

/// Changes whenever an object gets another parent: for whoever caches what lies above.
extern unsigned hierarchyVersion;
/// Changes whenever an active object gains or loses a callback.
extern unsigned callbacksVersion;
