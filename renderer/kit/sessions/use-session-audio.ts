import { useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { useApi } from '../api.tsx';
import { useProductReporter } from '../data/product-reporter.ts';
import { createStore, useStore } from '../data/store.ts';
import { createPlayer, type Playback, type Player, type Speed } from '../playback/player.ts';

export interface SessionAudio
  extends Omit<Playback, 'measuredMs'>,
    Pick<Player, 'toggle' | 'playFrom' | 'seekTo' | 'seek' | 'seekBy' | 'cycleSpeed' | 'position'> {
  /** The file id of the recording. */
  fileId: string;
  /** In milliseconds; 0 while nobody knows. */
  duration: number;
  speed: Speed;
}

/**
 * Plays a session's recording, which is fetched at the first play. None without a recording. `position` is a store:
 * read it with `useStore` where it is shown. With a session, listening is reported.
 */
export function useSessionAudio(
  fileId: string | undefined,
  knownMs?: number,
  sessionId?: string,
): SessionAudio | undefined {
  const { files } = useApi();
  const reportProduct = useProductReporter();
  const [speed] = useState(() => createStore<Speed>(1));

  const player = useMemo(
    () =>
      createPlayer({
        address: async () => (await files.prepare(fileId ?? '')).url,
        speed,
        report({ event, properties }) {
          if (sessionId === undefined) return;
          if (event === 'recording.playback_started')
            reportProduct({ event, properties: { session_id: sessionId, ...properties } });
          else reportProduct({ event, properties: { session_id: sessionId, ...properties } });
        },
      }),
    [files, fileId, sessionId, speed, reportProduct],
  );
  useLayoutEffect(() => player.expectMs(knownMs), [player, knownMs]);
  useEffect(() => player.close, [player]);

  const { measuredMs, ...playback } = useStore(player.state);
  const shownSpeed = useStore(speed);
  const duration = measuredMs ?? knownMs ?? 0;
  const { playing, loading, failed } = playback;
  return useMemo(() => {
    if (fileId === undefined) return undefined;
    const { toggle, playFrom, seekTo, seek, seekBy, cycleSpeed, position } = player;
    const operations = { toggle, playFrom, seekTo, seek, seekBy, cycleSpeed, position };
    return { ...operations, fileId, playing, loading, failed, duration, speed: shownSpeed };
  }, [fileId, player, playing, loading, failed, duration, shownSpeed]);
}
