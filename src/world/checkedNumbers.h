#pragma once
#include <string>

class component;

/// Saved games know a mission or a conversation by two numbers. Who of its class has them already, in words: in its scene, or
/// where a way leads from one scene into the other. Another scene may take up on purpose what is called alike.
std::string describeDuplicateIds(const component& subject, const std::string& fields, int scene, int id, const std::string& name = "");
