import { useMemo, useRef, useState } from 'react';
import type { ReferenceKind } from '../../../main/conversation/message/item-reference.ts';
import { useVirtualRows } from '../../kit/lists/use-virtual-rows.ts';
import type { HeldRef } from '../draft/carried-item.ts';
import { connectorsRow, type PlusGroup, type PlusRow, plusGroups } from './plus-groups.ts';
import { useContentHits, usePlusEntries } from './use-plus-library.ts';

export interface PlusListInputs {
  offers: { todos: boolean; mention: boolean; connectors: boolean };
  held: readonly HeldRef[];
  filesFull: boolean;
}

/** A row, or the head of a group. */
export type PlusLine = PlusRow | ({ key: string } & Omit<PlusGroup, 'rows'>);

const ROW_HEIGHT = 30;

/** The state of the open menu: what is searched, what that lists, and which row is lit. */
export function usePlusList({ offers, held, filesFull }: PlusListInputs) {
  const [query, setQuery] = useState('');
  const [focused, setFocused] = useState<ReferenceKind>();
  const [highlight, setHighlight] = useState(0);
  const needle = query.trim();
  const words = useMemo(() => needle.toLowerCase().match(/\S+/g) ?? [], [needle]);
  const entries = usePlusEntries(offers.todos);
  const hits = useContentHits(needle);

  const { lines, keys, foot, choices } = useMemo(() => {
    const groups = plusGroups({ entries, words, hits, focused, held, filesFull, canMention: offers.mention });
    const lines = groups.flatMap(({ head, note, rows }, at): PlusLine[] =>
      head ? [{ key: `head:${at}`, head, note }, ...rows] : rows,
    );
    const foot = offers.connectors ? [connectorsRow()] : [];
    const choices = [...groups.flatMap(({ rows }) => rows), ...foot].filter(({ disabled }) => !disabled);
    return { lines, keys: lines.map(({ key }) => key), foot, choices };
  }, [entries, words, hits, focused, held, filesFull, offers.mention, offers.connectors]);

  const scroller = useRef<HTMLElement>(null);
  const drawn = useVirtualRows({ keys, estimate: ROW_HEIGHT, scroller });
  const place = Math.min(highlight, choices.length - 1);

  function startOver() {
    setHighlight(0);
    scroller.current?.scrollTo({ top: 0 });
  }

  return {
    query,
    words,
    focused,
    lines,
    foot,
    drawn,
    lit: choices[place],
    search(text: string) {
      setQuery(text);
      startOver();
    },
    focusKind(kind: ReferenceKind | undefined) {
      setFocused(kind);
      startOver();
    },
    light: (row: PlusRow) => setHighlight(choices.indexOf(row)),
    step(by: 1 | -1) {
      const next = (place + by + choices.length) % choices.length;
      const row = choices[next];
      if (!row) return;
      setHighlight(next);
      drawn.reveal((next === 0 && keys[0]) || row.key);
    },
  };
}
