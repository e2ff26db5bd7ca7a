#pragma once
#include "platform/math/curve.h"
#include "platform/scene/asset.h"
#include "platform/scene/component.h"

/// Only for tests: settings shared by file, an asset with names that need no file, and who uses them.
class recipe : public asset {
public:
    struct ingredient {
        std::string name;
        float amount = 1;
    };

    std::vector<shared<ingredient>> ingredients;
    curve heat;
    layerMask seenBy;
    ref<recipe> next;
};

class solid3d : public asset {
public:
    bool isBuiltIn() const { return builtIn_; }

protected:
    bool load(const std::string& path) override { return (builtIn_ = file() == "box") || asset::load(path); }

private:
    bool builtIn_ = false;
};

class cook : public component {
public:
    ref<recipe> today;
    ref<solid3d> pot;
    event<> onReady;
    int neighbours = 0;  ///< Cooks in the scene when this one was created.

    void learn(ref<recipe> r) { today = r; }

private:
    void created() override;
};
