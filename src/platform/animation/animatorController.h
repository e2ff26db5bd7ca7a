#pragma once
#include "platform/scene/asset.h"
#include <memory>

struct stateMachine;

/// Which clip a body plays when: parameters, layers, states and the ways between them.
/// Written by hand in data/animations; docs/animations.md shows how.
class animatorController : public asset {
public:
    animatorController();
    ~animatorController() override;
    const stateMachine& machine() const { return *machine_; }

protected:
    bool load(const std::string& path) override;

private:
    std::unique_ptr<stateMachine> machine_;
};
