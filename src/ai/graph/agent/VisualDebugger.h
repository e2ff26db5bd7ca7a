#pragma once
#include "ai/graph/Ai.h"

namespace PlixModules::PlixCognet::Content {

/// What all that show something of somebody's graph have in common.
class visualDebuggerBase : public component {
public:
    color textColor = color::white, backgroundColor = color::black;
    vector3 labelsOffset{0, 0.5f, 0};

    const ref<AiGraph>& DebuggedGraph() const { return debuggedGraph; }

protected:
    void start() override;

private:
    ref<AiGraph> debuggedGraph;
};

/// Says where in the scene a value of a graph is shown, and whether.
template <class T>
class VisualDebugger : public visualDebuggerBase {
public:
    virtual vector3 DataPosition(const T&) const = 0;

    virtual bool ValidateData(const T&) const { return true; }
};

class Vector3AiDebugger : public VisualDebugger<vector3> {
public:
    vector3 DataPosition(const vector3& position) const override { return position; }
};

}
