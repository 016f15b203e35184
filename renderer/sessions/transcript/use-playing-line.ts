import { useCallback, useEffect, useMemo, useSyncExternalStore } from 'react';
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import type { PagedTranscript } from '../../kit/sessions/use-paged-transcript.ts';
import type { SessionAudio } from '../../kit/sessions/use-session-audio.ts';
import { createTimeline } from './playing-line.ts';

const nothing = () => () => {};

/**
 * The place of the line that is heard, or -1. The position changes several times a second: whoever calls this is drawn
 * again only when another line begins.
 */
export function usePlayingLine(turns: readonly TranscriptTurn[], audio: SessionAudio | undefined): number {
  return useAtPlayhead(turns, audio, (timeline, ms) => timeline.currentTurn(ms), -1);
}

/** Reads on before the recording gets to lines that are not there yet, and at once if all are needed. */
export function useReadingAhead(pages: PagedTranscript, audio: SessionAudio | undefined, all: boolean) {
  const { turns, hasMore, loading, error, outdated, loadMore } = pages;
  const isBehind = useAtPlayhead(
    turns,
    audio,
    ({ lastOffset }, ms) => lastOffset !== undefined && lastOffset <= ms,
    false,
  );
  const readsOn = hasMore && !loading && !outdated && error === undefined && (all || isBehind);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page may leave more to read
  useEffect(() => {
    if (readsOn) loadMore();
  }, [readsOn, turns, loadMore]);
}

function useAtPlayhead<Answer extends number | boolean>(
  turns: readonly TranscriptTurn[],
  audio: SessionAudio | undefined,
  read: (timeline: ReturnType<typeof createTimeline>, ms: number) => Answer,
  atRest: Answer,
): Answer {
  const fileId = audio?.fileId;
  const timeline = useMemo(() => createTimeline(turns, fileId), [turns, fileId]);
  const position = audio?.position;
  const playing = audio?.playing;
  const look = useCallback(() => {
    const ms = position?.get() ?? 0;
    return playing || ms > 0 ? read(timeline, ms) : atRest;
  }, [position, playing, timeline, read, atRest]);
  return useSyncExternalStore(position?.subscribe ?? nothing, look);
}
