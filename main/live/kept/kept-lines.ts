/** Keeping a meeting's lines on this computer is a precaution: where it fails, that is logged and the meeting goes on. */
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import type { LiveSessionView } from '../session/live-view.ts';
import type { MeetingLinesStore } from './meeting-lines.ts';

type Log = (line: string) => void;

export interface KeptLines {
  save: (view: LiveSessionView) => void;
  seal: (view: LiveSessionView) => void;
  forget: (meetingId: string) => void;
  /** Forgets all meetings but these. */
  sweep: (meetingIds: () => string[]) => void;
}

export function createKeptLines({
  lines,
  log,
}: {
  lines: () => MeetingLinesStore | undefined;
  log: Log;
}): KeptLines {
  const logSave = once(log);

  function attempt(complaint: string, work: (store: MeetingLinesStore) => void, tell = log): void {
    try {
      const store = lines();
      if (store) work(store);
    } catch (failure) {
      tell(`[live-session] ${complaint} (${describeError(failure)})`);
    }
  }

  return {
    save(view) {
      if (view.transcript !== 'live') return;
      attempt(
        'the lines are not kept on this Mac',
        (store) => store.save(view.meetingId, view.lines),
        logSave,
      );
    },
    seal(view) {
      if (view.transcript !== 'live') return;
      attempt("the meeting's lines are not sealed", (store) => store.seal(view.meetingId, view.lines));
    },
    forget: (meetingId) => attempt('kept lines were not removed', (store) => store.forget(meetingId)),
    sweep: (meetingIds) =>
      attempt('kept lines were not swept', (store) => store.keepOnly(new Set(meetingIds()))),
  };
}

/** The store, opened when it is first asked for. While it doesn't open, each use tries again. */
export function openedOnDemand(open: () => MeetingLinesStore, log: Log): () => MeetingLinesStore | undefined {
  const logFailure = once(log);
  let store: MeetingLinesStore | undefined;
  return () => {
    try {
      store ??= open();
    } catch (failure) {
      logFailure(`[live-session] the lines file did not open (${describeError(failure)})`);
    }
    return store;
  };
}

/** Logs its first line only: a store that doesn't open is asked for again at every partial. */
function once(log: Log): Log {
  let isSaid = false;
  return (line) => {
    if (!isSaid) log(line);
    isSaid = true;
  };
}
