namespace RuruzAdi;

/// <summary>Blinks every five to ten seconds, because the detector misses most blinks. Afterwards the eyes are as they were.</summary>
sealed class Blinker(FaceProxyWrapper face)
{
    const float ClosingSeconds = 0.33f;
    const float MinPauseSeconds = 5;

    int _closingFrames;
    int _blinkingFrameCount = -1;
    float _nextBlinkWaitFrame = 100;

    /// <param name="mayStart">False holds back the next blink. One that has begun still ends.</param>
    public void UpdateBlink(float seconds, bool mayStart)
    {
        if (_blinkingFrameCount > 0)
        {
            face.Blink(1 - Math.Abs(_blinkingFrameCount - _closingFrames) / (float)_closingFrames);
            _blinkingFrameCount--;
        }
        else if (_blinkingFrameCount == 0)
        {
            Finish();
            _nextBlinkWaitFrame = (1 + Random.Shared.NextSingle()) * MinPauseSeconds / seconds;
        }
        else if (mayStart && _nextBlinkWaitFrame-- < 0)
        {
            _closingFrames = Math.Max(1, (int)(ClosingSeconds / seconds));
            _blinkingFrameCount = 2 * _closingFrames;
        }
    }

    /// <summary>Ends a blink at once, so that a capture never leaves the eyes half closed.</summary>
    public void Finish()
    {
        if (_blinkingFrameCount < 0) return;
        _blinkingFrameCount = -1;
        face.Blink(0);
    }
}
