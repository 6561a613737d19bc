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
        const float xRatio = Math::InverseLerp(rect.x, rect.x + rect.width, vertex.Position.x);
        const float yRatio = Math::InverseLerp(rect.y, rect.y + rect.height, vertex.Position.y);

        // Blend the colours of the four corners, and tint the vertex with the result.
        const Vec4 bottomColor = Math::Lerp(Vec4(BottomLeftColor), Vec4(BottomRightColor), xRatio);
        const Vec4 topColor = Math::Lerp(Vec4(TopLeftColor), Vec4(TopRightColor), xRatio);
        const Vec4 gradientColor = Math::Lerp(bottomColor, topColor, yRatio);
        const Vec4 imageColor = Engine::Color(vertex.Color);
        vertex.Color = Engine::Color(imageColor * gradientColor);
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
