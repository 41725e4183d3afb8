// What moves without going anywhere: frames of pictures, turning parts of craft, tumbling rocks.
#pragma once

void AnimateObjects();
