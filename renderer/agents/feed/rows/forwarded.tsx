import type { ForwardedMessages } from '../../../../main/conversation/message/handed-context.ts';
import { ForwardCard } from '../../../conversation/rooms/forward-card.tsx';
import { memberName } from '../../../conversation/rooms/member-name.tsx';
import { useFeed, useMembers } from '../feed-context.ts';

/** The lines of another chat that came to this thread with a message. */
export function Forwarded({ forwarded }: { forwarded: ForwardedMessages }) {
  const recipient = memberName(useFeed());
  const { room, whoIs, onOpen } = useMembers();
  return (
    <ForwardCard
      forwarded={forwarded}
      recipient={recipient}
      room={room}
      whoIs={whoIs}
      onOpen={onOpen && ((sessionId, provider) => onOpen(sessionId, provider === 'noriva'))}
    />
  );
}
