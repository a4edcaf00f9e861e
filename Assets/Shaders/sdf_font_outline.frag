// The alpha of a page is the distance to the edge of the glyph: 0.5 on the edge, more inside.
//
// The vertices are white along the top of each glyph and black along its bottom, and the gradient runs between them.
// Texts send the colour of the top as ColourBottom and that of the bottom as ColourTop. The margins are the parts of a
// glyph, from 0 to 1, that keep the plain colour at its top and its bottom. Alpha comes with these colours, not with the
// vertices.
//
// The outline goes as far out as the distance falls by OutlineWidth.
varying vec4 DstColour;
varying vec2 TexCoordOut;
uniform sampler2D Texture;
uniform vec4 ColourTop;
uniform vec4 ColourBottom;
uniform float GradMarginTop;
uniform float GradMarginBottom;
uniform vec4 OutlineColour;
uniform float OutlineWidth;

void main(void)
{
    float distance = texture2D(Texture, TexCoordOut).a;
    float soft = max(fwidth(distance) * 0.7, 0.001);
    float range = max(1.0 - GradMarginTop - GradMarginBottom, 0.001);
    vec4 colour = mix(ColourTop, ColourBottom, clamp((DstColour.r - GradMarginBottom) / range, 0.0, 1.0));
    float outer = max(0.5 - OutlineWidth, soft);
    colour = mix(OutlineColour, colour, smoothstep(0.5 - soft, 0.5 + soft, distance));
    gl_FragColor = vec4(colour.rgb, colour.a * smoothstep(outer - soft, outer + soft, distance));
}
