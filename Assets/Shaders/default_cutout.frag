// A sprite cut out along its edge: what is more than half transparent is left out, the rest is solid.
varying vec4 DstColour;
varying vec2 TexCoordOut;
uniform sampler2D Texture;

void main(void)
{
    vec4 texel = texture2D(Texture, TexCoordOut);
    if (texel.a < 0.5)
        discard;
    gl_FragColor = vec4(texel.rgb, 1.0) * DstColour;
}
