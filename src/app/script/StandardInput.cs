using System.Text;

namespace Tovix.App;

/// <summary>Reads script lines on a background thread, so that waiting for input does not freeze the window.</summary>
static class StandardInput
{
    public static void Feed(Script script) => new Thread(() =>
    {
        try
        {
            using var reader = new StreamReader(Console.OpenStandardInput(), new UTF8Encoding(false), false, 1 << 16);
            while (reader.ReadLine() is { } line) script.Add(line);
        }
        catch (IOException) { }   // Treated as the end of the input.
        script.Close();
    })
    { IsBackground = true, Name = "Standard input" }.Start();
}
