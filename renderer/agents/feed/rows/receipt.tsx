import { type ReactNode, use } from 'react';
import { ReadBy } from '../../../conversation/rooms/read-by.tsx';
import { HandoffBriefRow, NorivaBriefRow } from '../../../work/threads/brief-rows.tsx';
import { BriefsContext, useFeed, useMembers } from '../feed-context.ts';

/** Who has read a message or a turn. */
export function Receipt({ id, got }: { id: string; got?: ReactNode }) {
  const { sessionId } = useFeed();
  const { room } = useMembers();
  return <ReadBy id={id} room={room} got={got ? new Map([[sessionId, got]]) : undefined} />;
}

/** The same, with the brief that the agent got beside the user's words. */
export function BriefedReceipt({ id, words, added }: { id: string; words: string; added?: string }) {
  const { name } = useFeed();
  const brief = use(BriefsContext).get(words);
  if (brief) return <Receipt id={id} got={<HandoffBriefRow brief={brief} agent={name} wordsAbove />} />;
  return <Receipt id={id} got={added && <NorivaBriefRow text={added} agent={name} />} />;
}
