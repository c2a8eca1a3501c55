/*
 * Tests the log check itself by logging errors on purpose and calling Verify by hand, which also
 * empties its lists, so the check that runs after each test finds nothing left.
 */
using Xunit;
using Xunit.Sdk;

namespace Tovix.Platform.Tests;

public class LoggedErrorsTests
{
    [Fact]
    public void An_error_from_another_thread_is_reported_even_when_the_log_suppresses_it_as_a_repeat()
    {
        // The second round logs the same error again. Join makes sure that it is logged before
        // Verify looks.
        for (var i = 0; i < 2; i++)
        {
            var thread = new Thread(static () => Log.Error("The worker failed", new FormatException("bad digit")));
            thread.Start();
            thread.Join();
            Assert.Contains("bad digit", Assert.Throws<XunitException>(LoggedErrors.Verify).Message);
        }
    }

    [Fact]
    public void An_expected_error_must_occur_and_does_not_excuse_others()
    {
        LoggedErrors.Expect("first", "second");
        Log.Error("the first error");
        Log.Error("the third error");
        // "first" was logged and expected, so it is not mentioned. "second" is missing and the
        // third error is unexpected, so one report names both.
        var report = Assert.Throws<XunitException>(LoggedErrors.Verify).Message;
        Assert.DoesNotContain("first", report);
        Assert.Contains("not logged: second", report);
        Assert.Contains("the third error", report);
    }
}
