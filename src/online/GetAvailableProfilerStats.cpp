#include "online/GetAvailableProfilerStats.h"
#include "online/FileManager.h"
#include "platform/time/counters.h"

void GetAvailableProfilerStats::EnumerateProfilerStats() {
    std::vector<StatInfo> all;
    for (const counterInfo& c : counters()) all.push_back({std::string(c.category), std::string(c.name), std::string(c.unit)});
    // As people sort: capital letters make no difference, unless nothing else does.
    const auto sortKey = [](const StatInfo& s) { return std::tuple(lowerCase(s.category), s.category, lowerCase(s.name), s.name); };
    std::ranges::sort(all, {}, sortKey);
    std::string text = "Available stats:\n";
    for (const StatInfo& s : all) text += s.category + "\t\t - " + s.name + "\t\t - " + s.unit + "\n";
    FileManager::WriteToFile("AvailableStats.txt", text);
    logInformation(text);
}
