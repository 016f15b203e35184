/*
 * Feeds the dictation view a made-up history, so that its list, paging and selection can be used
 * without recorded dictations. The rows are built once when the module loads, and the bridge made
 * in the component answers both the list and the single-row request from them. The chosen id lives
 * in the component's state and goes back into the view.
 */
import { useState } from 'react';
import type { DictationHistoryRow } from '../../main/dictation/dictation-history.ts';
import { DictationView } from '../dictation/dictation-view.tsx';
import { ApiProvider } from '../kit/api.tsx';
import { ListDividerContext } from '../kit/columns/columns-context.ts';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';

const nothing = () => {};
/**
 * With `min` equal to `max` and handlers that do nothing, the divider keeps its place at 340.
 */
const still = { drag: nothing, step: nothing, reset: nothing, commit: nothing };
const DIVIDER = { value: 340, min: 340, max: 340, ...still };

const HOUR_MS = 3_600_000;
const PAGE = 50;

const TEXTS = [words.sentence, words.longTitle, words.title];

/**
 * Laid over the defaults of a row, so an entry names only what differs. Texts repeat after 3 rows
 * and outcomes after 5, which gives 15 pairings before one comes again.
 */
const OUTCOMES: Partial<DictationHistoryRow>[] = [
  { status: 'inserted' },
  { status: 'failed', text: '', hasAudio: true },
  { status: 'saved', text: '', hasAudio: true },
  { status: 'incomplete', text: '' },
  { status: 'copied', cleanup: 'light' },
];

const ROWS = Array.from({ length: 2 * PAGE + 20 }, (_, place): DictationHistoryRow => {
  const startedAt = Date.now() - place * HOUR_MS;
  const text = TEXTS[place % TEXTS.length] ?? '';
  return {
    id: `dictation ${place}`,
    startedAt,
    endedAt: startedAt + 9_000,
    source: 'mic',
    trigger: 'hold',
    raw: text,
    text,
    inserted: true,
    status: 'inserted',
    cleanup: 'none',
    hasAudio: false,
    audioUntil: null,
    durationMs: 9_000,
    words: 12,
    timings: {},
    ...OUTCOMES[place % OUTCOMES.length],
  };
});

function History() {
  const [selected, select] = useState<string>();
  // Built in the initializer, so choosing a row doesn't hand the provider a new bridge.
  const [api] = useState(() =>
    bridgeWith({
      'dictation.history.list': (asked) => {
        // `Object()` turns a missing request into an empty object, which can be destructured; the
        // list then starts at row 0.
        const { cursor } = Object(asked);
        const from = cursor ? Number(cursor) : 0;
        // The cursor is the index of the next row, as a string. With 120 rows the pages start at
        // 0, 50 and 100; after the last, 150 is past the end and `next` is undefined.
        const next = from + PAGE < ROWS.length ? String(from + PAGE) : undefined;
        return { rows: ROWS.slice(from, from + PAGE), next };
      },
      'dictation.history.get': (id) => ROWS.find((row) => row.id === id) ?? null,
    }),
  );
  return (
    <ApiProvider api={api}>
      <ListDividerContext value={DIVIDER}>
        <div style={{ height: 460 }}>
          <DictationView selectedId={selected} onSelect={select} onOpenSettings={nothing} />
        </div>
      </ListDividerContext>
    </ApiProvider>
  );
}

export const specimens: Specimens = { History };
