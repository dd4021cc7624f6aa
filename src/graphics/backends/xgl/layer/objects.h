// The objects behind xgl.h, for the files of this folder.
#pragma once
#include "graphics/backends/xgl/layer/xgl.h"

#include <memory>

struct xgl_object {
    const xgl_kind kind;

    // It has the attributes that it gets here, and no others.
    xgl_object(xgl_kind kind, xgl_settings defaults);
    virtual ~xgl_object() = default;
    xgl_object(const xgl_object &) = delete;

    const xgl_value &value(xgl_attribute attribute) const;
    template <class T> const T &get(xgl_attribute attribute) const { return std::get<T>(value(attribute)); }
    int number(xgl_attribute attribute) const { return get<int>(attribute); }
    float real(xgl_attribute attribute) const { return static_cast<float>(get<double>(attribute)); }

    void keep(xgl_attribute attribute, const xgl_value &value);
    virtual void set(xgl_attribute attribute, const xgl_value &value) { keep(attribute, value); }

private:
    int first;
    std::vector<xgl_value> values; // by attribute, from the first one on
};

// What was computed from attributes holds as long as this number stays.
unsigned xgl_change_count();

using xgl_matrix = std::array<double, 16>;

struct xgl_transform : xgl_object {
    xgl_matrix matrix;

    xgl_transform();
};

struct xgl_pipeline; // what the transforms of a context lead to
class window_raster;

struct xgl_context : xgl_object {
    xgl_transform model, view;
    std::array<std::unique_ptr<xgl_object>, xgl_max_lights> lights;

    xgl_context();
    ~xgl_context();

    window_raster &raster() const;
    const xgl_pipeline &pipeline() const; // up to date

    void push(std::initializer_list<xgl_attribute> attributes);
    void pop();

private:
    struct kept_setting {
        xgl_attribute attribute;
        xgl_value value;
        xgl_matrix matrix; // of a transform
    };
    std::vector<std::vector<kept_setting>> kept;
    std::unique_ptr<xgl_pipeline> computed;
    mutable unsigned computed_at = 0;
};

inline xgl_context &context_of(xgl_object *object) {
    return *static_cast<xgl_context *>(object);
}
