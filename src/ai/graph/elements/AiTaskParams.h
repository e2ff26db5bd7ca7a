/*
 * Lets a task choose the candidate with the highest score, whatever type the candidates have. They
 * travel to the scorers as anyValue, and each scorer turns them back into its own T through
 * candidateCast before it rates them. GetBest goes through a whole list in one call; for a choice
 * spread over turns, SetParametersForExecuting comes first and then GetBestDelayed is called until
 * it returns true. Both compare through updateBest, so they treat equal scores alike.
 */
#pragma once
#include "ai/graph/elements/AiTask.h"
#include <limits>
#include <map>
#include <typeinfo>

namespace PlixModules::PlixCognet {

/// Converts what tasks choose among to T.
template <class T>
struct candidateCast {
    // Has no body here, so a type needs its own specialisation before a scorer can use it.
    static T from(const anyValue&);
};

template <>
struct candidateCast<anyValue> {
    static const anyValue& from(const anyValue& a) { return a; }
};

template <>
struct candidateCast<vector3> {
    static vector3 from(const anyValue& a) { return a.kind == anyValue::vector ? a.asVector : throw std::bad_cast(); }
};

template <class T>
struct candidateCast<ref<T>> {
    static ref<T> from(const anyValue& a) {
        // An empty object is passed on as an empty ref. One of the wrong type throws
        // std::bad_cast, because the cast below is to a reference.
        if (!a.asObject) return {};
        return &dynamic_cast<T&>(*a.asObject);
    }
};

/// Rates one candidate.
class IAiScorer {
public:
    virtual ~IAiScorer() = default;
    virtual PlixCognet::ScorerType ScorerType() const = 0;
    virtual float Score_(const anyValue& item) = 0;  ///< Throws for a candidate of another type.
    virtual bool acceptsType(const std::type_info&) const = 0;
};

template <class T>
class AiScorerParams : public AiGraphElement, public IAiScorer {
public:
    PlixCognet::ScorerType scorerType = PlixCognet::ScorerType::Add;
    float score = 1;

    PlixCognet::ScorerType ScorerType() const override { return scorerType; }

    float Score_(const anyValue& item) override { return Score(candidateCast<T>::from(item)); }

    // The type must match exactly: a scorer for refs to a base class does not accept refs to a
    // derived one. A scorer for anyValue accepts everything.
    bool acceptsType(const std::type_info& type) const override { return type == typeid(T) || std::is_same_v<T, anyValue>; }

    virtual float Score(T item) = 0;
};

class IAiTaskParams {
public:
    virtual ~IAiTaskParams() = default;
    virtual std::vector<ref<objectBase>> GetScorers() const = 0;
    virtual void SetScorers(const std::vector<ref<objectBase>>&) = 0;
    virtual bool DrawParamsDebug() const = 0;
    virtual void DrawParamsDebug(bool) = 0;
    virtual bool acceptsScorer(const IAiScorer&) const = 0;
};

/// One candidate as an editor shows it.
template <class T>
struct TaskParamsDebugData {
    T param{};
    std::map<const objectBase*, float> scorers;
    float scoreSum = 0;
};

/// What parameter tasks have in common, whatever they choose among.
class AiTaskParamsBase : public AiTask, public IAiTaskParams {
public:
    std::vector<ref<AiGraphElement>> scorers;                                    ///< They rate the candidates, and follow the children.
    bool showParamsDebug = false, debugValues = false, drawParamsDebug = false;  ///< For editors.

    std::vector<ref<objectBase>> GetScorers() const override { return {scorers.begin(), scorers.end()}; }

    void SetScorers(const std::vector<ref<objectBase>>&) override;

    bool DrawParamsDebug() const override { return drawParamsDebug; }

    void DrawParamsDebug(bool value) override { drawParamsDebug = value; }

    elements ChildGraphElements() const override { return {scorers.begin(), scorers.end()}; }

    void RemoveNulls() override;
    std::vector<const classInfo*> GetAssignableSubElementTypes() const override;
    void AssignSubSelement(ref<IAiGraphElement>) override;

protected:
    void removeFromLists(const ref<IAiGraphElement>&) override;
    float totalScore(const anyValue& item) const;
};

/// A task that chooses the best of many candidates: all at once, or one a call.
template <class T>
class AiTaskParams : public AiTaskParamsBase {
public:
    bool acceptsScorer(const IAiScorer& scorer) const override { return scorer.acceptsType(typeid(T)); }

    /// Of equals the first one; nothing when there is none.
    virtual T GetBest(const std::vector<T>& items) {
        // With scores of 1, 4 and 4 the second item wins, as the third is not greater.
        float bestScore = lowestScore;
        T winner{};
        for (const T& one : items) updateBest(one, bestScore, winner);
        return winner;
    }

    void SetParametersForExecuting(const shared<std::vector<T>>& items) {
        ResetRunningValues();
        // Shares the list instead of copying it, so what its owner adds or clears before the
        // choice is finished counts too.
        lbParameters = items;
    }

    /// Looks at one more; true when there is no further one.
    bool GetBestDelayed(T& best) {
        // Stays empty until the last call. Three existing candidates take four calls: three that
        // rate one each and return false, and a fourth that hands over the winner.
        best = T{};
        while (lbParameters && currentlyCheckedParameterId < lbParameters->size()) {  // a later scan may have refilled it
            const T one = (*lbParameters)[currentlyCheckedParameterId++];
            // Empty refs are passed over within the same call, so they cost no turn.
            if (!exists(one)) continue;
            updateBest(one, highestScoreDelayed, highestScoredParameter);
            return false;
        }
        best = highestScoredParameter;
        currentlyCheckedParameterId = 0;
        highestScoreDelayed = lowestScore;
        return true;
    }

    void ResetRunningValues() {
        highestScoredParameter = T{};
        currentlyCheckedParameterId = 0;
        highestScoreDelayed = lowestScore;
    }

    const std::vector<TaskParamsDebugData<T>>& LastParams() const { return lastParams; }

protected:
    bool hasParameters() const { return lbParameters && !lbParameters->empty(); }

private:
    // Not min(), which is the smallest positive normal float: a candidate with a negative total
    // could then never win.
    static constexpr float lowestScore = std::numeric_limits<float>::lowest();

    static bool exists(const T& one) {
        // Only refs can be empty; a vector or an anyValue counts as existing whatever it holds.
        if constexpr (std::is_base_of_v<refBase, T>) return bool(one);
        else return true;
    }

    void updateBest(const T& one, float& bestScore, T& winner) const {
        if (!exists(one)) return;
        // Not true for NaN, so a candidate with such a score is never chosen.
        if (const float score = totalScore(one); score > bestScore) bestScore = score, winner = one;
    }

    shared<std::vector<T>> lbParameters;
    T highestScoredParameter{};
    std::size_t currentlyCheckedParameterId = 0;
    float highestScoreDelayed = lowestScore;
    std::vector<TaskParamsDebugData<T>> lastParams;
};

}
