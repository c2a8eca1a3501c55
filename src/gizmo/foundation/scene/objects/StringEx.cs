/*
 * Small string queries; the IsSingle tests need a length of exactly one, so empty text gives
 * false.
 */
namespace Zarn;

public static class StringEx
{
    /// <summary>
    /// Gives -1 for empty text, where LastChar throws.
    /// </summary>
    public static int LastCharIndex(this string text) => text.Length - 1;
    public static char LastChar(this string text) => text[^1];
    public static string RemoveTrailingSlashes(this string text) => text.TrimEnd('/', '\\');
    /// <summary>
    /// Null and empty text count as white space too.
    /// </summary>
    public static bool ContainsOnlyWhiteSpace(this string text) => string.IsNullOrWhiteSpace(text);
    public static bool IsSingleDigit(this string text) => text is [var only] && char.IsDigit(only);
    public static bool IsSingleLetter(this string text) => text is [var only] && char.IsLetter(only);
    public static bool IsSingleChar(this string text, char character) => text is [var only] && only == character;
}
