#include "platform/animation/animatorController.h"
#include "platform/animation/inside/stateMachine.h"

animatorController::animatorController() : machine_(std::make_unique<stateMachine>()) {}
animatorController::~animatorController() = default;
bool animatorController::load(const std::string&) { return true; }
