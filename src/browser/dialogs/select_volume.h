// The dialogs in which a person chooses a volume to read, and a product whose volumes there are.
#pragma once
#include <string>
#include <vector>

void lmx_select();
void lmx_product();

std::vector<std::wstring> readable_volume_titles(); // without those of the help volumes

// Makes another product the current one, with its volumes. 0 when it has none; it is the current one all the same.
int change_product(const std::string &name);

// A product that something needs: it becomes the current one, but the one before comes back unless keep is called.
class product_visit {
public:
    explicit product_visit(const std::string &product);
    ~product_visit();
    product_visit(const product_visit &) = delete;
    product_visit &operator=(const product_visit &) = delete;

    int keep(); // answers 1

private:
    const std::string before;
    const bool is_new;
    bool stays = false;

public:
    const int has_volumes;
};
