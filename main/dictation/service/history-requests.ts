/** The history as pages and the bar use it. While no account's dictation is open, it is empty. */
import type { ActivityCapture } from '../../library/records/activity-capture.ts';
import type { SearchHit } from '../../library/records/search-hit.ts';
import { contains, snippetOf } from '../../library/search/snippet.ts';
import type { DeliveredText } from '../controller/controller-deps.ts';
import type { DictationHistoryRow, HistoryPage, HistoryQuery, ReplayTarget } from '../dictation-history.ts';
import { type DictationEntry, toRow } from '../history/dictation-entry.ts';
import { wavOf } from '../history/wav.ts';
import type { OpenDictation } from './open-dictation.ts';
import type { DictationServiceDeps } from './service-deps.ts';

export interface HistoryRequests {
  /** The newest dictation, also where no history is kept. */
  latest: () => DeliveredText | null;
  list: (query?: HistoryQuery & { search?: string }) => HistoryPage;
  search: (text: string) => Promise<SearchHit[]>;
  get: (id: string) => DictationHistoryRow | null;
  delete: (id: string) => void;
  clear: () => void;
  /** Whether it began. */
  retry: (id: string, target: ReplayTarget) => boolean;
  /** Into the application that the person was in before they came to this one. */
  pasteAgain: (id: string) => void;
  copy: (id: string) => void;
  /** The text before it was cleaned up. */
  useOriginal: (id: string) => string | null;
  /** A WAV file. */
  audio: (id: string) => Uint8Array | null;
}

/** For another application to take the focus back. */
export const FOCUS_RETURN_MS = 200;
const SEARCH_RESULTS = 20;

export function createHistoryRequests(
  { releaseFocus, schedule }: DictationServiceDeps,
  opened: () => OpenDictation | undefined,
): HistoryRequests {
  const entry = (id: string) => opened()?.history.get(id);

  return {
    latest() {
      const found = opened()?.latest();
      return found ? { id: found.id, text: found.text, source: found.source } : null;
    },
    list(query) {
      const page = opened()?.history.list(query);
      return { ...page, rows: page?.rows.map(toRow) ?? [] };
    },
    async search(text) {
      const found = (await opened()?.history.search(text, SEARCH_RESULTS)) ?? [];
      return found.map((each) => hitOf(each, text.toLowerCase()));
    },
    get(id) {
      const found = entry(id);
      return found ? toRow(found) : null;
    },
    delete(id) {
      opened()?.audio.remove(id);
      opened()?.history.remove(id);
      opened()?.forgetDelivered(id);
    },
    clear() {
      const open = opened();
      open?.history.clear();
      open?.forgetDelivered();
      open?.audio.removeAll(open.controller.inFlight());
    },
    retry(id, target) {
      const found = entry(id);
      return Boolean(found && opened()?.controller.replay(found, target));
    },
    pasteAgain(id) {
      const open = opened();
      const text = entry(id)?.text;
      if (!open || !text) return;
      const paste = () => opened() === open && open.controller.pasteText(text, id);
      if (releaseFocus()) schedule(paste, FOCUS_RETURN_MS);
      else paste();
    },
    copy(id) {
      const last = opened()?.latest();
      // Its notice offers this also where no history is kept.
      const text = last?.id === id ? last.text : entry(id)?.text;
      if (text) opened()?.controller.copyText(text);
    },
    useOriginal: (id) => entry(id)?.raw ?? null,
    audio(id) {
      const pcm = entry(id)?.audioPath ? opened()?.audio.read(id) : undefined;
      return pcm?.length ? wavOf(pcm) : null;
    },
  };
}

/** The clean-up may have taken out the very words that were looked for. */
function hitOf({ id, text, raw, startedAt }: DictationEntry, needle: string): SearchHit {
  const title = snippetOf(contains(text, needle) ? text : raw, needle);
  return {
    id,
    kind: 'dictation',
    targetId: id,
    title,
    snippet: '',
    createdAt: new Date(startedAt).toISOString(),
  };
}

export function activityMark(firstOfDay: number): ActivityCapture {
  return { key: `dictation:${firstOfDay}`, startMs: firstOfDay, durationMs: 0, kind: 'dictation' };
}
