/*
 * Introduces objects to one another: every registered pass function is tried on each pair of
 * needer and provider, and finds out by casts whether the two fit. Providers come in list order,
 * so a needer that keeps the last one gets the one added latest.
 */
#include "ai/support/tools/InterfaceReferenceSolver.h"

namespace PlixModules::PlixUtilities::PlixInterfaceSolver {

static auto& passFunctions() {
    // Made at first use, because registrations run while static objects are initialised, in no
    // sure order between source files.
    static std::vector<InterfaceReferenceSolver::passFunction> all;
    return all;
}

bool InterfaceReferenceSolver::registerPassFunction(passFunction p) {
    // The result is there only so that a static constant can be initialised by the call.
    passFunctions().push_back(p);
    return true;
}

void InterfaceReferenceSolver::AddObjectsWithIterfaces(const std::vector<ref<objectBase>>& all) {
    for (const auto& one : all)
        if (!one) logInformation("InterfaceReferenceSolver, AddObjectsWithIterfaces: Passed object '' is null!");
    objects.insert(objects.end(), all.begin(), all.end());
}

void InterfaceReferenceSolver::PassInterfaces() {
    // Works on a copy, so that a receiver may add objects meanwhile; they wait for the next call.
    // Null entries stay in the list and are skipped below.
    const std::vector<ref<objectBase>> all = objects;
    for (const auto& needer : all)
        for (const passFunction pass : std::vector(passFunctions()))
            for (const auto& provider : all)
                if (needer && provider) pass(*needer, *provider);
}

}
