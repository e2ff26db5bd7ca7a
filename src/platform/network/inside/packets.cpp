/*
 * Turns messages into bytes and back, and tests those that arrive. Each write has a read that
 * takes the same fields in the same order, so the two must change together. Whatever does not fit
 * on reading throws damagedPacket, and no half-read value gets out. validatePacket uses the same
 * readers only for their exceptions and drops what they return.
 */
#include "platform/network/inside/packets.h"

namespace network {

// The view points into the packet's own bytes and is good only as long as they are; readText makes
// a copy.
std::string_view packetReader::take(std::size_t count) {
    if (count > remaining.size()) throw damagedPacket("it ends too early");
    const std::string_view taken = remaining.substr(0, count);
    remaining.remove_prefix(count);
    return taken;
}

float packetReader::readFloat() {
    const float n = get<float>();
    if (!std::isfinite(n)) throw damagedPacket("a number in it is none");
    return n;
}

vector3 packetReader::readPosition() {
    const float x = readFloat(), y = readFloat(), z = readFloat();
    // readFloat has already refused what is not finite. That matters here, as a comparison with
    // NaN is false and would let it pass.
    if (std::max({std::fabs(x), std::fabs(y), std::fabs(z)}) > maxCoordinate) throw damagedPacket("a place in it is out of the world");
    return {x, y, z};
}

std::string packetReader::readText(std::size_t longest) {
    const std::size_t length = get<std::uint16_t>();
    // Tested before anything is copied, so the length that was sent cannot ask for more than the
    // caller allows.
    if (length > longest) throw damagedPacket("a text in it is too long");
    return std::string(take(length));
}

packetWriter& packetWriter::putAnyValue(const anyValue& a) {
    put(static_cast<std::uint8_t>(a.kind));
    switch (a.kind) {
    case anyValue::boolean: return put(a.asBool);
    case anyValue::integer: return put(a.asInt);
    case anyValue::real: return put(a.asFloat);
    case anyValue::text: return putText(a.asText);
    case anyValue::vector: return put(a.asVector.x).put(a.asVector.y).put(a.asVector.z);
    default: return *this;
    }
}

anyValue packetReader::readAnyValue() {
    switch (get<std::uint8_t>()) {
    case anyValue::none: return {};
    // Read as a byte, not as a bool: any value but 0 counts as true.
    case anyValue::boolean: return get<std::uint8_t>() != 0;
    case anyValue::integer: return get<std::int32_t>();
    case anyValue::real: return readFloat();
    case anyValue::text: return readText();
    case anyValue::vector: {
        // Read one after the other into variables, since the order of function arguments is not
        // fixed. Unlike in readPosition, the size of the numbers has no limit here.
        const float x = readFloat(), y = readFloat(), z = readFloat();
        return vector3{x, y, z};
    }
    default: throw damagedPacket("a value in it is of no known kind");
    }
}

void objectInfo::write(packetWriter& to) const {
    to.put(number)
            .put(owner)
            .putText(templateName)
            .put(position.x)
            .put(position.y)
            .put(position.z)
            .put(orientation.x)
            .put(orientation.y)
            .put(orientation.z)
            .put(orientation.w);
    to.put(static_cast<std::uint8_t>(calls.size()));
    for (const std::string& c : calls) to.putText(c);
    to.putText(state).putText(poseBytes);
}

objectInfo objectInfo::read(packetReader& from) {
    objectInfo info;
    info.number = from.get<std::uint16_t>();
    info.owner = from.get<std::uint8_t>();
    info.templateName = from.readText(longestName);
    info.position = from.readPosition();
    const float x = from.readFloat(), y = from.readFloat(), z = from.readFloat(), w = from.readFloat();
    // No part of a unit rotation exceeds 1, so 2 leaves ample room for rounding; normalized then
    // brings the length back to 1.
    if (std::max({std::fabs(x), std::fabs(y), std::fabs(z), std::fabs(w)}) > 2) throw damagedPacket("a turn in it is none");
    info.orientation = normalized(rotation{x, y, z, w});
    const int count = from.get<std::uint8_t>();
    if (count > maxCallableOperations) throw damagedPacket("it has too many calls");
    for (int i = 0; i < count; ++i) info.calls.push_back(from.readText(longestName));
    info.state = from.readText();
    info.poseBytes = from.readText();
    return info;
}

// One byte says whether it is active and one how many fields follow, so there may be at most 255.
// An active state with a single integer takes 1 + 1 + 1 + 4 = 7 bytes.
std::string sharedState::write() const {
    packetWriter w;
    w.put(static_cast<std::uint8_t>(active)).put(static_cast<std::uint8_t>(fields.size()));
    for (const anyValue& f : fields) w.putAnyValue(f);
    return w.bytes;
}

sharedState sharedState::read(std::string_view bytes) {
    if (bytes.size() > largestState) throw damagedPacket("it is too heavy");
    packetReader from(bytes);
    sharedState s;
    s.active = from.get<std::uint8_t>() != 0;
    for (int count = from.get<std::uint8_t>(); count > 0; --count) s.fields.push_back(from.readAnyValue());
    // Bytes left over after the last field are an error too.
    from.expectEnd();
    return s;
}

void validatePacket(std::string_view packet) {
    packetReader from(packet);
    const auto kind = from.get<messageType>();
    if (packet.size() > (kind == messageType::poses || kind == messageType::reliablePoses ? largestPosePacket : largestMessage))
        throw damagedPacket("it sends too much at once");
    switch (kind) {
    case messageType::hello: from.take(6), from.readText(longestName), from.readText(); break;
    case messageType::joinRandom: break;
    case messageType::openRoom: from.readText(longestName), from.take(1); break;
    case messageType::createObject: {
        from.take(1);
        const objectInfo made = objectInfo::read(from);
        // The state travels as a text within the object, and objectInfo::read does not look inside
        // it, so it is read here once more by itself.
        sharedState::read(made.state);
        if (!made.poseBytes.empty()) throw damagedPacket("it moves before it is there");
        break;
    }
    case messageType::destroyObject: from.take(2); break;
    case messageType::call: from.take(2), from.readText(longestName), from.readAnyValue(); break;
    // The text is a temporary that lives until the end of this statement, long enough for the
    // reader's view of it.
    case messageType::state: from.take(2), sharedState::read(from.readText()); break;
    case messageType::clock: from.take(4); break;
    // Kinds without a case, poses among them, leave before expectEnd: of these only the size has
    // been tested.
    default: return;
    }
    from.expectEnd();
}

}
