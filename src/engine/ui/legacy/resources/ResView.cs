namespace RuruzAdi;

/// <summary>A placeholder for a horizontal list of resources. It only shows and hides its template.</summary>
public sealed class ResView : BaseSimpleView;
