#pragma once
#include "ai/graph/Helpers.h"
#include "ai/graph/elements/AiTask.h"

// Tasks that set or call a member, by name, of whom the graph thinks for.
namespace PlixModules::PlixCognet::Content::AI::ReflectionBased::Tasks {

class CallMethod : public AiTask, public IForceUpdate {
public:
    std::string methodName;  ///< An operation that needs no argument.
    void ForceUpdate() override;
    void Execute(float) override;

private:
    void OnContextUpdated() override { ForceUpdate(); }

    Helpers::method method;
};

class SetProperty : public AiTask, public IForceUpdate {
public:
    std::string property;
    void ForceUpdate() override;
    void Execute(float) override;

protected:
    virtual anyValue Value() const = 0;

    void OnContextUpdated() override { ForceUpdate(); }

private:
    Helpers::setter propertySetter;
};

class SetBool : public SetProperty {
public:
    bool value = false;

private:
    anyValue Value() const override { return value; }
};

class SetInt : public SetProperty {
public:
    int value = 0;

private:
    anyValue Value() const override { return value; }
};

class SetString : public SetProperty {
public:
    std::string value;

private:
    anyValue Value() const override { return value; }
};

}
