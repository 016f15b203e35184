/*
 * Builds the "@" list for the open word and handles its keys. Query, setup and recipients give the
 * lines and a default key; the state holds only where the user moved, and the highlight is worked
 * out from both at each render. Arrow keys and the pointer write that same state, while picking
 * and dismissing are passed on to the caller.
 */
import { type KeyboardEvent, type ReactNode, useMemo, useState } from 'react';
import { pressInOffers } from '../offers/offer-keys.ts';
import type { FieldRef } from '../offers/use-active-option.ts';
import type { MentionSetup, MentionTarget } from '../recipients/mention-setup.ts';
import type { Recipient } from '../recipients/recipient.ts';
import { isPickable, mentionLines, stepFrom, type TargetLine, targetKey } from './mention-lines.ts';
import { MentionList } from './mention-list.tsx';
import { defaultTarget, mentionTargets, ownProvider } from './mention-targets.ts';

interface MentionListInput {
  setup: MentionSetup | undefined;
  /** What follows the "@" before the caret. Absent while no such word is open. */
  query: string | undefined;
  addressed: readonly Recipient[];
  field: FieldRef;
  pick: (target: MentionTarget) => void;
  dismiss: () => void;
}

interface MentionListing {
  list: ReactNode;
  /** Answers whether the list took the key. */
  keyDown: (event: KeyboardEvent) => boolean;
}

/** Offers who an open "@" word may mean. */
export function useMentionList(input: MentionListInput): MentionListing {
  const { setup, query, addressed, field, pick, dismiss } = input;
  const { choices, threads, computers } = setup ?? {};

  // Without a single target there is no list: heads and notes alone, as with only an offline
  // computer, don't open it.
  const offer = useMemo(() => {
    if (query === undefined || !choices || !threads) return undefined;
    const targets = mentionTargets(query, choices, threads, addressed, computers);
    const lines = mentionLines(targets);
    const first = defaultTarget(query, targets.fresh, targets.ongoing, ownProvider({ choices, threads }));
    return lines.some(({ kind }) => kind === 'target')
      ? { lines, first: first && targetKey(first) }
      : undefined;
  }, [query, choices, threads, computers, addressed]);

  // By its key, not its place: the lists are read again while the user looks at them.
  const [moved, setMoved] = useState<{ query?: string; key?: string; byKeys?: boolean }>({ query });
  // Set while rendering, so a move made under the former query is dropped before the list is drawn
  // for the new one.
  if (moved.query !== query) setMoved({ query });

  // Hooks have to stay above this return, as it is taken only in some renders.
  if (!offer) return { list: undefined, keyDown: () => false };

  const { lines, first } = offer;
  const lineOf = (key?: string) =>
    key ? lines.find((line): line is TargetLine => line.key === key && isPickable(line)) : undefined;
  // If the line moved to is gone or can no longer be picked, the highlight falls back to the
  // default, which may itself be absent.
  const highlighted = lineOf(moved.key) ?? lineOf(first);

  // Before any move `byKeys` is undefined, which counts as following, so the default row is
  // scrolled into view; only a pointer move turns that off.
  return {
    list: (
      <MentionList
        lines={lines}
        query={query}
        highlighted={highlighted?.key}
        follows={moved.byKeys !== false}
        field={field}
        onMove={(key) => setMoved({ query, key, byKeys: false })}
        onPick={pick}
      />
    ),
    keyDown: (event) =>
      pressInOffers(event, {
        // `highlighted` was found in these same `lines`, as stepFrom needs; without one, down
        // starts at the first pickable line and up at the last.
        move: (step) => setMoved({ query, key: stepFrom(lines, highlighted, step)?.key, byKeys: true }),
        pick: () => highlighted && pick(highlighted.target),
        dismiss,
      }),
  };
}
