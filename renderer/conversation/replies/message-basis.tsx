/*
 * Draws a line under a reply that names its basis, notes or an agent's conversation or both, and a
 * link that picks this message as the reply target. It draws nothing where replies are off or the
 * message has no basis.
 */
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { replyTargetOf, type ShownMessage } from '../../composer/replies/reply-target.ts';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import styles from './message-basis.module.css';
import { useReply } from './reply-context.ts';

/** Says what a reply stands on, and lets the user answer that it should be otherwise. */
export function MessageBasis({ message }: { message?: ShownMessage }) {
  const reply = useReply();
  if (!reply || !message?.basis) return null;
  const { notes, agent } = message.basis;
  // A part that doesn't apply is falsy and is dropped below; each one kept ends in " · ", so the
  // link always follows a separator.
  const parts = [
    notes && t('proposals.reply.from-notes'),
    agent && t('proposals.reply.continuing', { agent: providerName(agent) }),
  ];
  return (
    <p className={styles.basis}>
      {parts.map((part) => (part ? `${part} · ` : '')).join('')}
      <Button kind="link" onClick={() => reply.pick(replyTargetOf(message))}>
        {t('proposals.reply.change')}
      </Button>
    </p>
  );
}
