import { useEffect, useRef, useState } from 'react';
import { useApi } from '../api.tsx';

export interface SessionAudio {
  playing: boolean;
  /** The recording couldn't be fetched or played. */
  failed: boolean;
  playFrom: (atMs: number) => void;
  pause: () => void;
}

/** Plays a session's recording, which is fetched at the first play. None without a recording. */
export function useSessionAudio(fileId: string | undefined): SessionAudio | undefined {
  const { files } = useApi();
  const element = useRef<HTMLAudioElement>(undefined);
  const [playing, setPlaying] = useState(false);
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    if (!fileId) return;
    const audio = new Audio();
    audio.onplay = () => setPlaying(true);
    audio.onpause = () => setPlaying(false);
    element.current = audio;
    return () => {
      audio.pause();
      element.current = undefined;
    };
  }, [fileId]);

  async function play(id: string, atMs: number) {
    const audio = element.current;
    if (!audio) return;
    setFailed(false);
    try {
      if (!audio.src || audio.error) audio.src = (await files.prepare(id)).url;
      if (element.current !== audio) return;
      audio.currentTime = atMs / 1000;
      await audio.play();
    } catch (failure) {
      // A pause that comes before the sound has begun breaks the play off.
      if (failure instanceof DOMException && failure.name === 'AbortError') return;
      setPlaying(false);
      setFailed(true);
    }
  }

  if (!fileId) return undefined;
  return { playing, failed, playFrom: (atMs) => play(fileId, atMs), pause: () => element.current?.pause() };
}
