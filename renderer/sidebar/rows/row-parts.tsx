/** What stands before a thread's name, and after it. */
import { type ReactNode, use } from 'react';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { type RowProps, Tag } from '../blocks/row.tsx';
import { ComputersContext, GroupSignal, Signal } from '../blocks/signal.tsx';
import { isQuiet, signalOf } from '../threads/signals.ts';
import type { ThreadEntry } from '../threads/thread-entries.ts';
import styles from './row-parts.module.css';

/** In a flat list, at the head of a tree, or under one. */
export type RowPlace = 'list' | 'root' | 'kid';

export interface RowFold {
  open: boolean;
  /** The root and its threads. */
  rows: readonly ThreadEntry[];
}

interface PartProps {
  entry: ThreadEntry;
  place: RowPlace;
}

export function ThreadMark({ entry, place }: PartProps) {
  const size = place === 'kid' ? 'xs' : 'sm';
  if (entry.kind !== 'chat') {
    const { provider } = entry.kind === 'agent' ? entry.conversation : entry.session;
    return <AgentMark provider={provider} size={size} label={providerName(provider)} />;
  }
  const { automationId, doer = 'noriva', todoId } = entry.chat;
  if (place === 'root')
    return automationId ? <Icon name="clock" /> : <AgentMark provider={doer} size={size} />;
  if (todoId) return <Icon name="todos" />;
  return place === 'kid' && <AgentMark provider="noriva" size={size} />;
}

export function ThreadEnd({ entry, place }: PartProps) {
  const signal = signalOf([entry], use(ComputersContext));
  return (
    <>
      {entry.kind === 'agent' && entry.main && isQuiet(signal) ? (
        <Tag>{providerName(entry.conversation.provider)}</Tag>
      ) : (
        <Signal {...signal} />
      )}
      {place === 'list' && entry.pinned && <Icon name="pin" className={styles.pin} />}
    </>
  );
}

/** A root with threads gets a chevron; while it is shut, its end speaks for all that it hides. */
export function foldParts(fold: RowFold | undefined, end: ReactNode): Partial<RowProps> {
  if (!fold) return { children: end };
  const summary = (
    <>
      <Tag>{fold.rows.length - 1}</Tag>
      <GroupSignal entries={fold.rows} />
    </>
  );
  return {
    'aria-expanded': fold.open,
    adornment: (
      <span className={styles.chevron} data-fold>
        <Icon name="chevronDown" />
      </span>
    ),
    children: fold.open ? end : summary,
  };
}
