// The dialogs in which a person chooses a volume to read, and a product whose volumes there are.
#pragma once
#include <string>
#include <vector>

void lmx_select();
void lmx_product();

std::vector<std::wstring> readable_volume_titles(); // without those of the help volumes

// Makes another product the current one, with its volumes. 0 when it has none; it is the current one all the same.
int change_product(const std::string &name);
