using System.Text;

namespace Tovix.App;

/// <summary>Reads lines on a thread of its own, so that the window lives while nothing is said.</summary>
static class StandardInput
{
    public static void Feed(Script script) => new Thread(() =>
    {
        try
        {
            using var reader = new StreamReader(Console.OpenStandardInput(), new UTF8Encoding(false), false, 1 << 16);
            while (reader.ReadLine() is { } line) script.Add(line);
        }
        catch (IOException) { }   // as good as its end
        script.Close();
    })
    { IsBackground = true, Name = "Standard input" }.Start();
}
