#include "tests/support/touched.h"
#include "platform/platform.h"

std::string touched::story;

void touched::note(const char* what) { story += (story.empty() ? "" : " ") + std::string(what) + ":" + object().name; }
