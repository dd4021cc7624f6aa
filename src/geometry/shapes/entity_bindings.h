// The calls on entities that the graphics toolkit, which doesn't link this library, asks for by name.
#pragma once

// Binds those that nobody else has bound. Returns its argument.
int bind_entutil_functions(int value);
