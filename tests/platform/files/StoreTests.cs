/*
 * Covers what the program keeps on disk: replaced and set-aside files, Prefs, the data lock, JSON,
 * number parsing and the log. Tests of Prefs and the lock point the static Paths.Data to a fresh
 * folder and restore it in a finally block, because the other tests share it. Tests of the log
 * share one file and therefore mostly mark their lines with a new GUID. Log.Flush has to precede
 * reading or changing the log file, so that earlier lines are in it.
 */
using System.Diagnostics;
using System.Numerics;
using System.Text;
using Xunit;

namespace Tovix.Platform.Tests;

/// <summary>Tests of persistent data: files, preferences, JSON and the log.</summary>
public class StoreTests
{
    /// <summary>
    /// The folder with the GUID does not exist yet; Files.Write creates it when needed.
    /// </summary>
    static string UniquePath(string name) => Path.Combine(Paths.Data, Guid.NewGuid().ToString("N"), name);

    [Fact]
    public void A_failed_write_keeps_the_target_and_leaves_no_temporary_file()
    {
        LoggedErrors.Expect("could not be written");
        var path = UniquePath("a.txt");
        Assert.True(Files.Write(path, "old"));
        Assert.True(Files.Write(path, "new"));
        Assert.Equal("new", File.ReadAllText(path));

        var folder = UniquePath("b");
        // A folder that is not empty cannot be replaced by a file, so the write fails at its
        // target. The parent must then hold this folder alone, without a temporary file.
        Directory.CreateDirectory(Path.Combine(folder, "full"));
        Assert.False(Files.Write(folder, "text"));
        Assert.True(Directory.Exists(Path.Combine(folder, "full")));
        Assert.Single(Directory.GetFileSystemEntries(Path.GetDirectoryName(folder)!));
    }

    [Fact]
    public void Corrupt_files_are_set_aside_under_numbered_names()
    {
        LoggedErrors.Expect("could not be set aside");
        var path = UniquePath("poses.txb");
        foreach (var text in (string[])["first", "second"])
        {
            Files.Write(path, text);
            Assert.True(Files.SetAside(path));
            Assert.False(File.Exists(path));
        }
        Assert.Equal("first", File.ReadAllText(path + ".bad"));
        Assert.Equal("second", File.ReadAllText(path + ".2.bad"));
        // The file was moved away by the loop, so there is nothing left to set aside.
        Assert.False(Files.SetAside(path));
    }

    [Fact]
    public void Settings_are_saved_in_the_frame_of_the_change_and_survive_a_broken_file() => Stage.Run(() =>
    {
        var before = Paths.Data;
        try
        {
            Paths.Data = UniquePath("data");
            var file = Path.Combine(Paths.Data, "prefs.json");
            Prefs.Set("size", 1.5f);
            Prefs.Set("name", "蓝色");
            Prefs.Set("count", 3);
            // Prefs writes its file when a frame runs, so it can be read only after this.
            Stage.Frames();
            var saved = File.ReadAllBytes(file);

            Paths.Data = UniquePath("other");
            // The default comes back although count is 3 in the first folder: settings belong to
            // the data folder, not to the process.
            Assert.Equal(7, Prefs.Get("count", 7));
            Directory.CreateDirectory(Paths.Data);
            File.WriteAllBytes(Path.Combine(Paths.Data, "prefs.json"), saved);
            Paths.Data = Path.GetDirectoryName(file)!;
            Assert.Equal((1.5f, "蓝色", 3, 3f),
                (Prefs.Get("size", 0f), Prefs.Get("name", ""), Prefs.Get("count", 0), Prefs.Get("count", 0f)));
            // A stored number of the wrong kind yields the default: 1.5 is no int, and 3 is no
            // string. The int 3 can be read as a float, as shown above.
            Assert.Equal((9, "x"), (Prefs.Get("size", 9), Prefs.Get("count", "x")));

            Paths.Data = UniquePath("broken");
            file = Path.Combine(Paths.Data, "prefs.json");
            // The text breaks off after a valid entry, yet that entry is not used either: Get
            // returns the default 5, not 1.
            File.WriteAllText(file, """{"a": 1, "a": """);
            Assert.Equal(5, Prefs.Get("a", 5));
            Prefs.Set("a", 6);
            Stage.Frames();
            Assert.True(File.Exists(file + ".bad"));
            Assert.Contains("6", File.ReadAllText(file));
        }
        finally { Paths.Data = before; }
    });

    [Fact]
    public void Settings_that_another_copy_of_the_program_saved_meanwhile_are_kept() => Stage.Run(() =>
    {
        var before = Paths.Data;
        try
        {
            Paths.Data = UniquePath("data");
            Prefs.Set("mine", 1);
            Prefs.Set("removed", 1);
            Stage.Frames();
            var file = Path.Combine(Paths.Data, "prefs.json");
            // Plays the other program by changing the file behind the back of Prefs. Saving must
            // then merge just the changes made here: writing all known values would lose "theirs",
            // and merging without deletions would bring back "removed".
            File.WriteAllText(file, """{"mine": 1, "removed": 1, "theirs": 2}""");
            Prefs.Set("mine", 3);
            Prefs.Remove("removed");
            Stage.Frames();
            Assert.Equal(new() { ["mine"] = 3, ["theirs"] = 2 }, Json.Read<Dictionary<string, int>>(File.ReadAllBytes(file), file));
            Assert.Equal(2, Prefs.Get("theirs", 0));
        }
        finally { Paths.Data = before; }
    });

    [Fact]
    public void The_data_lock_admits_one_at_a_time()
    {
        var (inside, admitted) = (0, 0);
        Parallel.For(0, 50, new() { MaxDegreeOfParallelism = 2 }, _ =>
        {
            using var held = DataLock.Take();
            if (held == null) return;   // The wait can time out on a busy machine.
            // Counts the holders of the lock; a result of 2 would mean that two threads are
            // inside.
            Assert.Equal(1, Interlocked.Increment(ref inside));
            Thread.Yield();
            // Must happen before held is disposed at the end of the block, or the next holder
            // could still count this one.
            Interlocked.Decrement(ref inside);
            Interlocked.Increment(ref admitted);
        });
        // Up to half of the attempts may time out, but a lock that admits hardly anyone fails.
        Assert.InRange(admitted, 25, 50);
    }

    [Fact]
    public void A_data_lock_that_cannot_be_opened_is_not_waited_for()
    {
        const int WaitMs = 2000;
        var before = Paths.Data;
        Paths.Data = UniquePath("data");
        // Opening the link fails however often it is tried, so Take has to give up at once instead
        // of retrying until its time is over.
        File.CreateSymbolicLink(Path.Combine(Paths.Data, "lock"), "lock");   // a loop
        var watch = Stopwatch.StartNew();
        try { Assert.Null(DataLock.Take()); }
        finally { Paths.Data = before; }
        Assert.InRange(watch.ElapsedMilliseconds, 0, WaitMs - 1);
    }

    /// <summary>
    /// The gap between the values tells a number apart from a position in the list.
    /// </summary>
    public enum Kind { None, Round = 4 }
    public sealed class Record
    {
        public string name = "none";
        public Kind kind;
        public Dictionary<Kind, float> sizes = [];
        public Vector3 at;
        public List<Record> parts = [];
        /// <summary>
        /// Throws if it is read, so writing a Record works only as long as Json leaves properties
        /// alone.
        /// </summary>
        public int Computed => throw new InvalidOperationException();
    }

    [Fact]
    public void Json_reads_enums_by_name_or_number_including_dictionary_keys()
    {
        var read = Json.Read<Record>("""
            {"kind": "Round", "sizes": {"Round": 1, "0": 2.5}, "at": {"x": 1, "z": -2}, "more": [1], "parts": [{"kind": 4}]}
            """)!;
        // name is missing in the text and keeps its initial value, just as the missing y stays 0;
        // the unknown "more" is ignored.
        Assert.Equal(("none", Kind.Round, Kind.Round), (read.name, read.kind, read.parts[0].kind));
        Assert.Equal((1, 2.5f), (read.sizes[Kind.Round], read.sizes[Kind.None]));
        Assert.Equal(new(1, 0, -2), read.at);

        // JSON has no NaN; after writing and reading, the coordinate is 0 again and the other two
        // are unchanged.
        read.at.Y = float.NaN;
        var roundTripped = Json.Read<Record>(Json.Write(read))!;
        Assert.Equal((Kind.Round, 2.5f, new Vector3(1, 0, -2)), (roundTripped.kind, roundTripped.sizes[Kind.None], roundTripped.at));
        Assert.Contains("\"kind\":4", Json.Write(read));
    }

    /// <summary>
    /// Besides broken syntax these are a null document, the wrong structure, a number too large for
    /// a float, and unknown enum names as value and as key.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("null")]
    [InlineData("[1]")]
    [InlineData("{\"at\": [1, 2]}")]
    [InlineData("{\"at\": {\"x\": 1e99}}")]
    [InlineData("{\"kind\": \"Square\"}")]
    [InlineData("{\"sizes\": {\"Square\": 1}}")]
    [InlineData("{\"name\": \"")]
    public void Invalid_json_returns_null_and_logs_one_error_naming_the_source(string text)
    {
        var name = Guid.NewGuid().ToString();
        LoggedErrors.Expect(name);
        Assert.Null(Json.Read<Record>(text, name));
        Assert.Single(Log.Recent, l => l.Text.StartsWith(name));
    }

    [Fact]
    public void Deep_json_is_refused()
    {
        LoggedErrors.Expect("maximum configured depth");
        // The text never closes its brackets, but the depth limit is reached long before its end.
        // Without a limit, this much recursion could overflow the stack, which ends the process.
        Assert.Null(Json.Read<Record>(string.Concat(Enumerable.Repeat("{\"parts\":[", 100_000))));
    }

    /// <summary>
    /// A comma is not skipped as a thousands separator, which would turn "1,5" into 15. 1e99 would
    /// become infinity as a float, and digits of other scripts do not count.
    /// </summary>
    [Theory]
    [InlineData("1.5", 1.5f)]
    [InlineData(" -2e1 ", -20f)]
    [InlineData("1,5", null)]
    [InlineData("NaN", null)]
    [InlineData("1e99", null)]
    [InlineData("", null)]
    [InlineData("٣", null)]
    public void Numbers_are_invariant_and_finite(string text, float? number) => Assert.Equal(number, Text.Number(text));

    [Fact]
    public void A_data_error_is_logged_without_a_stack_trace()
    {
        LoggedErrors.Expect("has no end");
        var name = Guid.NewGuid().ToString();
        // The comparison below is with the whole text, so a type name or a stack trace would make
        // it fail.
        Log.Error(name, new InvalidDataException("has no end"));
        Assert.Single(Log.Recent, l => l.Text == $"{name}: has no end");
    }

    [Fact]
    public void A_repeated_exception_is_written_once_and_counted()
    {
        LoggedErrors.Expect("FormatException");
        Log.Flush();
        var name = Guid.NewGuid().ToString();
        for (var i = 0; i < 50; i++) Log.Error(name, new FormatException());
        Log.Flush();
        var lines = Log.Recent.Where(l => l.Text.StartsWith(name)).ToList();
        Assert.Contains("FormatException", lines[0].Text);
        // The first error has its own line; the other 49 appear only as counts, each standing
        // after the first comma. Their number of lines is not fixed, so the counts are added up.
        Assert.Equal(49, lines.Skip(1).Sum(l => int.Parse(l.Text.Split(", ")[1].Split(' ')[0])));
        Assert.Contains(name, File.ReadAllText(Path.Combine(Paths.Data, "log.txt")));
    }

    [Fact]
    public void Two_programs_that_log_at_the_same_time_lose_no_line()
    {
        const int Lines = 2000;
        var path = Path.Combine(Paths.Data, "two writers.txt");
        var writers = new[] { "first", "second" }.Select(name => new Thread(() =>
        {
            using var log = SharedFile.OpenForAppending(path);
            for (var i = 0; i < Lines; i++) log.Write(Encoding.UTF8.GetBytes($"{name} {i}\n"));
        })).ToArray();
        foreach (var writer in writers) writer.Start();
        foreach (var writer in writers) writer.Join();

        var written = File.ReadAllLines(path);
        // The two writers may alternate in any way, but the lines of each must be complete and in
        // order.
        foreach (var name in new[] { "first", "second" })
            Assert.Equal(Enumerable.Range(0, Lines).Select(i => $"{name} {i}"), written.Where(line => line.StartsWith(name)));
    }

    [Fact]
    public void The_log_keeps_the_lines_of_another_program()
    {
        var name = Guid.NewGuid().ToString();
        var path = Path.Combine(Paths.Data, "log.txt");
        Log.Info(name + " before");
        Log.Flush();
        // Shares reading and writing because Log may have the file open. The line appended here
        // would be overwritten if Log continued at a position it remembers instead of at the end.
        using (var other = new FileStream(path, FileMode.Append, FileAccess.Write, FileShare.ReadWrite))
            other.Write(Encoding.UTF8.GetBytes(name + " from another\n"));
        Log.Info(name + " after");
        Log.Flush();
        var lines = File.ReadAllLines(path).Where(line => line.StartsWith(name));   // Other tests write to the same log.
        Assert.Equal([$"{name} before", $"{name} from another", $"{name} after"], lines);
    }

    [Fact]
    public void A_log_that_has_become_too_long_is_kept_apart_while_the_program_runs()
    {
        var path = Path.Combine(Paths.Data, "log.txt");
        Log.Info("before");
        Log.Flush();
        // One megabyte of empty lines pushes the file over its limit. The next write then moves
        // everything so far to log-old.txt and starts a new file.
        File.AppendAllText(path, new('\n', 1 << 20));
        Log.Info("after");
        Log.Flush();
        var log = File.ReadAllText(path);   // other threads may have written, too
        Assert.Contains("after\n", log);
        Assert.DoesNotContain("before\n", log);
        Assert.Contains("before\n", File.ReadAllText(Path.Combine(Paths.Data, "log-old.txt")));
    }
}
