import { use } from 'react';
import type { ReadState } from '../../../main/library/records/library-session.ts';
import { useMarkRead } from '../../kit/page/presence.ts';
import { AtEnd } from './at-end.ts';

/** Marks a conversation read while its end is on screen. */
export function MarkRead({ sessionId, read }: { sessionId: string; read: ReadState }) {
  const { shown, now } = use(AtEnd);
  useMarkRead(sessionId, read, shown, now);
  return null;
}
