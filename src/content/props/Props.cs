namespace Tovix.Content;

/// <summary>The library's props, backgrounds and basic packages.</summary>
static class Props
{
    public static void Make(Output output)
    {
        output.Library("shader/basic/basic_shader");
    }
}
