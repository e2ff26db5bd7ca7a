#pragma once
#include "tests/support/things.h"

/// Only for tests: values that others ask for, by class templates that derive from class templates.
class valuePart : public component {
public:
    std::string title;
};

template <class T>
class plainValue : public valuePart {
public:
    T value{};
};

template <class T>
class scaledValue : public plainValue<T> {
public:
    float scale = 1;
    ref<valuePart> next;
};

class flagValue : public scaledValue<bool> {};

class lengthValue : public scaledValue<float> {};

class asker : public component {
public:
    ref<valuePart> from;
    std::vector<ref<valuePart>> others;
    bool needsOne = false;

private:
    void dataLoaded() override {
        if (needsOne && !from) logError("there is nobody to ask", this);
    }
};

namespace kin {
/// Shares its short name with an enumeration, which cannot hang on an object.
class relation : public component {
public:
    thing::relation is = thing::relation::enemy;
};
}
