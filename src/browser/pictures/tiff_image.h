// Pictures from TIFF files for the picture entities of the graphics toolkit. A new picture entity asks for its image by
// the function that is bound as "assign_img_buffer".
#pragma once
#include "geometry/entity.h"

// Keeps the picture of the current buffer for the next entity, and releases the buffer.
void reject_tiff_specific_inf();

// Stores the picture that was kept, which from then on belongs to the caller; null when there is none, or one that
// can't be shown.
void assign_img_buffer(image **out);
