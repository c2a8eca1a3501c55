using System.Reflection;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using Xunit.Sdk;

// In the root namespace, so that all test projects see it without a using.
namespace Tovix;

/// <summary>
/// The program catches exceptions from callbacks, logs them and carries on, which would hide them from tests.
/// So every error logged on any thread fails the running test, unless the test announces it with <see cref="Expect"/>.
/// </summary>
public static class LoggedErrors
{
    static readonly Lock gate = new();
    static readonly List<string> logged = [];
    static readonly List<string> expected = [];

    /// <summary>
    /// The running test must log at least one error for each of the texts, before or after this call.
    /// A text matches any part of the message or of the exception's message.
    /// </summary>
    public static void Expect(params ReadOnlySpan<string> texts)
    {
        lock (gate) expected.AddRange(texts);
    }

    /// <summary>Throws if the errors logged since the last call differ from the expected ones. Runs after every test.</summary>
    public static void Verify()
    {
        string[] problems;
        lock (gate)
        {
            var unexpected = logged.Where(error => !expected.Any(text => Matches(error, text))).Distinct();
            var missing = expected.Where(text => !logged.Any(error => Matches(error, text)));
            problems =
            [
                .. unexpected.Select(error => $"Unexpected error in the log (see LoggedErrors.Expect): {error}"),
                .. missing.Select(text => $"The expected error was not logged: {text}"),
            ];
            logged.Clear();
            expected.Clear();
        }
        if (problems.Length > 0) throw new XunitException(string.Join('\n', problems.Take(20)));
    }

    // The stack trace is left out: it names the test and many methods, so it would match almost anything.
    static bool Matches(string error, string text) => error.Split("\n   at ")[0].Contains(text);

    // An error that a background thread logs between two tests is reported by the second one.
    [ModuleInitializer]
    internal static void Subscribe() => Log.ErrorLogged += static (text, exception) =>
    {
        lock (gate) logged.Add(exception == null ? text : $"{text}: {exception}");
    };

    [AttributeUsage(AttributeTargets.Assembly)]
    public sealed class FailTestAttribute : BeforeAfterTestAttribute
    {
        public override void After(MethodInfo methodUnderTest) => Verify();
    }
}
