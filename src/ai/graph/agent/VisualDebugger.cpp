#include "ai/graph/agent/VisualDebugger.h"

namespace PlixModules::PlixCognet::Content {

/// Only now: the copies are made when their `Ai` is created.
void visualDebuggerBase::start() {
    if (const auto ai = object().getBelow<Ai>()) debuggedGraph = ai->MainAiGraph();
}

}
