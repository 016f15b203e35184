import type { ReplyReference } from '../../../main/conversation/message/message-reference.ts';
import type { ShownMessage } from '../../composer/replies/reply-target.ts';
import { ReplyFrame } from '../replies/reply-frame.tsx';
import { ReplyQuote } from '../replies/reply-line.tsx';
import { UserTurnBody, type UserTurnBodyProps } from './user-turn-body.tsx';

export interface UserTurnProps extends UserTurnBodyProps {
  /** The message as a quote elsewhere finds it. */
  reply?: ShownMessage;
  replyTo?: ReplyReference;
}

/** A message of the user as feeds draw it: under the line of what it answers, and ready to be jumped to. */
export function UserTurn({ reply, replyTo = reply?.replyTo, quote, ...body }: UserTurnProps) {
  return (
    <ReplyFrame message={reply}>
      <UserTurnBody {...body} quote={quote ?? (replyTo && <ReplyQuote replyTo={replyTo} />)} />
    </ReplyFrame>
  );
}
