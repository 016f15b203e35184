/*
 * Offers a reply button on a message when the reply context allows that message as a target.
 */
import { useMemo } from 'react';
import { replyTargetOf, type ShownMessage } from '../../composer/replies/reply-target.ts';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { t } from '../../kit/translator.ts';
import { useReply } from './reply-context.ts';

export function ReplyButton({ message }: { message?: ShownMessage }) {
  const reply = useReply();
  // Keeps one target object for as long as the message object stays the same.
  const target = useMemo(() => message && replyTargetOf(message), [message]);
  if (!target || !reply?.allows(target)) return null;
  return (
    <IconButton small icon="reply" label={t('proposals.reply.button')} onClick={() => reply.pick(target)} />
  );
}
