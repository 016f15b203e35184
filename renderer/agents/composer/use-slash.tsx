import { type KeyboardEvent, type ReactNode, useState } from 'react';
import type { SlashCommand } from '../../../main/agents/messages/agent-tools.ts';
import { writeDraft } from '../../composer/draft/draft-store.ts';
import { marksIn, stripMarks } from '../../composer/draft/pill-marks.ts';
import { pressInOffers } from '../../composer/offers/offer-keys.ts';
import type { FieldRef } from '../../composer/offers/use-active-option.ts';
import {
  isNoriva,
  type NorivaActions,
  slashMatches,
  slashQuery,
  withNoriva,
  withoutCommand,
} from './slash-commands.ts';
import { SlashMenu } from './slash-menu.tsx';

interface SlashOptions {
  key: string;
  text: string;
  field: FieldRef;
  /** Absent where "/" is ordinary text. */
  offered: { commands: readonly SlashCommand[]; noriva: NorivaActions } | undefined;
}

interface Slash {
  list: ReactNode;
  /** What the command that was just typed takes. */
  hint?: string;
  /** Answers whether the list took the key. */
  keyDown: (event: KeyboardEvent) => boolean;
}

/** Offers the commands while the draft is nothing but the beginning of one. */
export function useSlash({ key, text, field, offered }: SlashOptions): Slash {
  const [closedAt, setClosedAt] = useState<string>();
  if (closedAt !== undefined && closedAt !== text) setClosedAt(undefined);

  const typed = stripMarks(text).trimStart();
  const query = offered && text !== closedAt ? slashQuery(typed) : undefined;
  const [moved, setMoved] = useState({ query, index: 0 });
  if (moved.query !== query) setMoved({ query, index: 0 });

  const matches =
    offered && query !== undefined ? slashMatches(withNoriva(offered.noriva, offered.commands), query) : [];
  const active = Math.min(moved.index, matches.length - 1);
  const highlighted = matches[active];
  if (!highlighted) {
    const hint = offered?.commands.find(({ name }) => typed === `/${name} `)?.hint;
    return { list: undefined, hint, keyDown: () => false };
  }

  function pick({ name }: SlashCommand) {
    const action = isNoriva(name) && offered?.noriva[name];
    writeDraft(key, action ? withoutCommand(text) : `${marksIn(text).join('')}/${name} `);
    if (action) action();
    else field.current?.focus();
  }

  const moveTo = (index: number) => setMoved({ query, index });
  return {
    list: <SlashMenu commands={matches} active={active} field={field} onMove={moveTo} onPick={pick} />,
    keyDown: (event) =>
      pressInOffers(event, {
        move: (step) => moveTo((active + step + matches.length) % matches.length),
        pick: () => pick(highlighted),
        dismiss: () => setClosedAt(text),
      }),
  };
}
