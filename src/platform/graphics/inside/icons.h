#pragma once
#include <string>

class texture;

/// Makes it the picture of a template, drawn in the next frame and kept from then on.
void queueIconRender(texture& into, const std::string& templateName);
