#pragma once
#include <string>
#include <vector>

/// What the console knows of a command when it reads a line.
struct commandSyntax {
    std::string Name;                                                         ///< The word to type, in any case.
    bool containsAmount = false, containsBool = false, containsName = false;  ///< What follows it: a number, "true" or "false", a name.

    bool takesParameters() const { return containsAmount || containsBool || containsName; }
};

// Lines as the player types them. They know nothing of the game.

/// What a line says, in lower case.
struct parsedCommand {
    int commandIndex = -1;            ///< Its place in the list; -1: there is none of that name.
    bool hasValidParameters = false;  ///< The parameters are there and make sense.
    int amount = 0;
    bool state = false;
    std::string name;
};

parsedCommand readCommand(const std::vector<commandSyntax>&, const std::string& typed);

/// A number within a text. It counts only at the end of the text: "5x" has one, of value 0.
struct typedAmount {
    std::vector<int> numbers;  ///< All that can be read, in order.
    int value = 0;
};

typedAmount readAmount(const std::string& text);

/// "spawn cube 3": the name between the blanks, and the number. Without a number the name loses its last letter.
struct spawnRequest {
    std::string name;
    typedAmount count;
};

spawnRequest readSpawnRequest(const std::string& line);

/// Leafs through the commands that begin with what was typed.
class commandCompletion {
public:
    /// The next command's word, with a blank if more must follow; empty: there is none.
    std::string next(const std::vector<commandSyntax>&, const std::string& typed);

    void reset() { autocompletingCommand = false, currentAutocompleteCommandIndex = 0, currentAutocompleteCommandFound.clear(); }

    bool autocompletingCommand = false;
    int currentAutocompleteCommandIndex = 0;
    std::string currentAutocompleteCommandFound;  ///< What the player typed himself.
};
