// A sprite whose colours fade to grey: 1 leaves them as they are, 0 takes them away.
varying vec4 DstColour;
varying vec2 TexCoordOut;
uniform sampler2D Texture;
uniform float saturation;

void main(void)
{
    vec4 colour = texture2D(Texture, TexCoordOut) * DstColour;
    float grey = dot(colour.rgb, vec3(0.299, 0.587, 0.114));
    gl_FragColor = vec4(mix(vec3(grey), colour.rgb, saturation), colour.a);
}
