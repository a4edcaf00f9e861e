attribute vec4 Pos;
attribute vec4 SrcColour;
attribute vec2 TexCoordIn;
uniform mat4 ModelViewProj;
varying vec4 DstColour;
varying vec2 TexCoordOut;

void main(void)
{
    DstColour = SrcColour;
    TexCoordOut = TexCoordIn;
    gl_Position = ModelViewProj * Pos;
}
