// The label beside a field.
#pragma once
#include "uif/xp/app/motif.h"

// Attaches the field to the form, with a label at the side that the placement names: attribute::label_above,
// label_to_left, label_to_right or label_below. The gaps around the field are the offsets less the reduction. Null
// when there is no text or another placement; then the field fills the form.
Widget XpCreatePlacedLabel(Widget form, Widget field, XmString text, int placement, XmFontList fonts,
                           int vertical_offset, int horizontal_offset, int reduction, int foreground, int background);
