namespace RuruzAdi;

/// <summary>The layers of the editor canvas, from back to front: panels, touch areas, messages.</summary>
public enum TXUILayer { UI, TOUCH, TIPS }
