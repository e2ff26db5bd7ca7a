#pragma once
#include <string>

class component;

/// Saved games know a mission or a conversation by two numbers. This says which other one has them already, in its scene or in a
/// linked one; empty: none, and it has them from now on. In linked scenes those of the same name may share them.
std::string checkAndRegisterIds(const component& subject, const std::string& fieldNames, int sceneNumber, int id,
        const std::string& subjectName = "");
