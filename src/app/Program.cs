using Silk.NET.OpenGL;
using Tovix.Platform;

if (Window.Open("Tovix", 1280, 800, offscreen: true) is { } why) { Console.Error.WriteLine(why); return 1; }
var gl = GL.GetApi(Window.Function);
Console.WriteLine(gl.GetStringS(StringName.Renderer) + " " + gl.GetStringS(StringName.Version) + " " + Window.SizePx);
Window.Close();
return 0;
