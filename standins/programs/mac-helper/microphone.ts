/*
 * Turns the microphone's sound into numbered messages: base64 PCM frames of 20 ms (320 samples at
 * 16,000 a second), framed by a started and a stopped notice.
 */
import { frameLevel } from '../../../main/dictation/windows/dictation-capture.ts';
import { toPcm16 } from '../../speech/pcm.ts';
import { write } from '../helper-link.ts';
import { listenTo } from '../room.ts';

/** Sends what the person says as the frames of that dictation. Gives what stops it. */
export function captureDictation(id: string): () => void {
  const askedAt = performance.now();
  let seq = 0;
  const { stop } = listenTo('microphone', { sampleRate: 16_000, frameSamples: 320 }, (samples) => {
    const frame = Buffer.from(toPcm16(samples));
    const firstFrameMs = Math.round(performance.now() - askedAt);
    // seq is still 0 only for the first frame, so the start is announced once, ahead of audio
    // message 0.
    if (seq === 0) write({ type: 'dictationCapture', id, state: 'started', firstFrameMs });
    write({
      type: 'dictationAudio',
      id,
      seq: seq++,
      data: frame.toString('base64'),
      level: frameLevel(frame),
    });
  });
  return () => {
    // The tap ends first, so that no audio message follows the stopped one.
    stop();
    write({ type: 'dictationCapture', id, state: 'stopped' });
  };
}
