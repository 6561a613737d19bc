#include "framework/ui/widgets/MeshImages.h"

#include "engine/core/Math.h"
#include "engine/ui/CanvasShape.h"

using namespace Engine;

void Orvik::CustomUI::Gradients::SmoothGradient::Describe(TypeBuilder<SmoothGradient>& type) {
    type.Base<Image>()
        .Field<&SmoothGradient::TopLeftColor>("TopLeftColor")
        .Field<&SmoothGradient::TopRightColor>("TopRightColor")
        .Field<&SmoothGradient::BottomLeftColor>("BottomLeftColor")
        .Field<&SmoothGradient::BottomRightColor>("BottomRightColor");
}
void Orvik::CustomUI::Gradients::SmoothGradient::OnPopulateMesh(VertexStream& vertices) {
    Image::OnPopulateMesh(vertices);
    const Rect rect = DrawingRect();
    for (int i = 0; i < vertices.Count(); ++i) {
        CanvasVertex vertex = vertices.Get(i);
        const float x = Math::InverseLerp(rect.x, rect.x + rect.width, vertex.Position.x);
        const float y = Math::InverseLerp(rect.y, rect.y + rect.height, vertex.Position.y);
        const Vec4 bottom = Math::Lerp(Vec4(BottomLeftColor), Vec4(BottomRightColor), x);
        const Vec4 top = Math::Lerp(Vec4(TopLeftColor), Vec4(TopRightColor), x);
        vertex.Color = Engine::Color(Vec4(Engine::Color(vertex.Color)) * Math::Lerp(bottom, top, y));
        vertices.Set(i, vertex);
    }
}

void Assets::Scripts::Orvik::CustomUI::ImageWithOverriddenUvs::Describe(TypeBuilder<ImageWithOverriddenUvs>& type) {
    type.Base<Image>()
        .Field<&ImageWithOverriddenUvs::MinU>("MinU")
        .Field<&ImageWithOverriddenUvs::MaxU>("MaxU")
        .Field<&ImageWithOverriddenUvs::MinV>("MinV")
        .Field<&ImageWithOverriddenUvs::MaxV>("MaxV");
}
void Assets::Scripts::Orvik::CustomUI::ImageWithOverriddenUvs::OnPopulateMesh(VertexStream& vertices) {
    Image::OnPopulateMesh(vertices);
    for (int i = 0; i < vertices.Count(); ++i) {
        CanvasVertex vertex = vertices.Get(i);
        vertex.UV[0].x = TransformU(vertex.UV[0].x);
        vertex.UV[0].y = TransformV(vertex.UV[0].y);
        vertices.Set(i, vertex);
    }
}
