#pragma once

class component;

/// What a power does to a character for a while: a dash, a flight, a drain, a blow. Anything may cut it off, so all of it
/// ends in one call.
class lastingPower {
public:
    virtual ~lastingPower() = default;
    virtual void letGo() = 0;  ///< At once, always allowed, twice too; nothing is fired or pushed.

    virtual bool movesBody() const { return false; }
};

/// Only one power moves a body at a time: call this before another begins.
void cancelMovingPowers(const component& nextMover);
/// Ends all powers of a character.
void cancelLastingPowers(const component& anyPart);
