#pragma once

/// What an animator controller holds, ready to be run.
struct stateMachine {};
