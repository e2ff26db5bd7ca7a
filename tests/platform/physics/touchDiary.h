#pragma once
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"
#include "platform/scene/scene.h"

/// Only for tests. Writes down whom its object touches: "+name" entered, "=name" stayed, "-name" left; collisions in brackets.
class touchDiary : public component {
public:
    std::string text;
    bool stays = false;    ///< Whether it writes down those that stay.
    bool removes = false;  ///< Whether it destroys who comes.
    vector3 relativeVelocity, velocity, normal, point;

    std::string read() { return std::exchange(text, ""); }

private:
    void write(const std::string& what) { text += (text.empty() ? "" : " ") + what; }

    void triggerEntered(ref<collider> c) override {
        write("+" + c->object().name);
        if (removes) world().destroyNow(&c->object());
    }

    void triggerStayed(ref<collider> c) override {
        if (stays) write("=" + c->object().name);
    }

    void triggerLeft(ref<collider> c) override { write("-" + c->object().name); }

    void collisionEntered(const collision& c) override {
        write("[+" + c.otherObject->name + "]");
        relativeVelocity = c.relativeVelocity;
        velocity = c.ownVelocity;
        normal = c.contacts.at(0).normal;
        point = c.contacts.at(0).point;
    }

    void collisionStayed(const collision& c) override {
        if (stays) write("[=" + c.otherObject->name + "]");
    }

    void collisionLeft(const collision& c) override { write("[-" + c.otherObject->name + "]"); }
};
