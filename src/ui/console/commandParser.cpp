#include "ui/console/commandParser.h"

static bool isDigit(char letter) { return letter >= '0' && letter <= '9'; }

static std::string without(std::string text, const std::string& word) {
    for (std::size_t at = text.find(word); at != std::string::npos; at = text.find(word, at)) text.erase(at, word.size());
    return text;
}

static std::string withoutAmount(std::string text) {
    while (!text.empty() && isDigit(text.back())) text.pop_back();
    return text;
}

typedAmount readAmount(const std::string& text) {
    typedAmount found;
    for (std::size_t begin = 0; begin < text.size();) {
        std::size_t end = begin;
        while (end < text.size() && isDigit(text[end])) ++end;
        int number = 0;
        if (end > begin && parseInteger(std::string_view(text).substr(begin, end - begin), number)) {
            found.numbers.push_back(number);
            if (end == text.size()) found.value = number;
        }
        begin = end + 1;
    }
    return found;
}

/// "spawnlist" is not "spawn" with something behind it: the whole word goes first, then a word with a blank.
static int findCommand(const std::vector<commandSyntax>& commands, const std::string& line) {
    for (std::size_t i = 0; i < commands.size(); ++i)
        if (lowerCase(commands[i].Name) == line) return static_cast<int>(i);
    for (std::size_t i = 0; i < commands.size(); ++i)
        if (commands[i].takesParameters() && line.starts_with(lowerCase(commands[i].Name) + " ")) return static_cast<int>(i);
    return -1;
}

parsedCommand readCommand(const std::vector<commandSyntax>& commands, const std::string& typed) {
    const std::string line = lowerCase(typed);
    parsedCommand result;
    result.commandIndex = findCommand(commands, line);
    if (result.commandIndex < 0) return result;
    const commandSyntax& command = commands[static_cast<std::size_t>(result.commandIndex)];
    const std::string word = lowerCase(command.Name);
    result.hasValidParameters = true;
    if (command.containsName) {
        result.name = line == word ? "" : without(line, word + " ");
        result.hasValidParameters = !result.name.empty() && std::none_of(line.begin(), line.end(), isDigit);
    }
    if (command.containsAmount) {
        const typedAmount found = readAmount(line);
        result.amount = found.value;
        result.hasValidParameters = !found.numbers.empty();
        if (command.containsName) {
            result.name = withoutAmount(result.name);
            if (!result.name.empty()) result.name.pop_back();  // the blank before the number
        }
    }
    if (command.containsBool) {
        result.state = line.find("true") != std::string::npos;
        result.hasValidParameters = result.state || line.find("false") != std::string::npos;
    }
    return result;
}

spawnRequest readSpawnRequest(const std::string& line) {
    const std::string word = "spawn";
    std::string text = lowerCase(line);
    if (const std::size_t at = text.find(word); at != std::string::npos) text.erase(at, word.size());
    const typedAmount count = readAmount(text);
    text = withoutAmount(text);
    return {text.size() < 3 ? "" : text.substr(1, text.size() - 2), count};
}

std::string commandCompletion::next(const std::vector<commandSyntax>& commands, const std::string& typed) {
    if (typed.empty()) return {};
    const std::string prefix = lowerCase(currentAutocompleteCommandFound.empty() ? typed : currentAutocompleteCommandFound);
    const auto matchFrom = [&](int index) {
        for (int i = index; i < static_cast<int>(commands.size()); ++i)
            if (lowerCase(commands[static_cast<std::size_t>(i)].Name).starts_with(prefix)) return i;
        return -1;
    };
    const int found = matchFrom(autocompletingCommand ? currentAutocompleteCommandIndex + 1 : 0);
    if (found < 0) return {};
    currentAutocompleteCommandFound = prefix;
    currentAutocompleteCommandIndex = found;
    autocompletingCommand = matchFrom(found + 1) >= 0;  // otherwise the next one is the first again
    const commandSyntax& command = commands[static_cast<std::size_t>(found)];
    return command.takesParameters() ? command.Name + " " : command.Name;
}
