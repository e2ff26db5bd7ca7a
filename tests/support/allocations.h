#pragma once

long allocations();  ///< How often memory was taken since the program began.
