#include "ai/graph/agent/VisualDebugger.h"

namespace PlixModules::PlixCognet::Content {

/// Only now: an `Ai` copies its graph when it is created.
void visualDebuggerBase::start() {
    if (const auto ai = object().getBelow<Ai>()) debuggedGraph = ai->MainAiGraph();
}

}
