namespace Tovix.Content;

/// <summary>The filters: effect profiles with their look-up pictures.</summary>
static class Looks
{
    public static void Make(Output output)
    {
    }
}
