/*
 * Draws where a message went: one recipient becomes a chip with its name, several become a chip
 * with marks and a count that opens a popover with a row for each. `sentRecipients` picks the
 * recipients that the words leave unnamed and hands them to `AddressChip`. Name, deletion and
 * opener of a recipient come from `recipientState`, and the popover's rows add what `progressText`
 * knows of a reading or a reply.
 */
import type { ReactNode } from 'react';
import type { ComposedView } from '../../../../main/conversation/message/composition.ts';
import type { ThreadInfo } from '../../../../main/conversation/message/message-envelope.ts';
import { mentioned, mentionNames } from '../../../composer/recipients/sent-recipients.ts';
import { Popover } from '../../../kit/layers/popover.tsx';
import { AgentMark } from '../../../kit/marks/agent-mark.tsx';
import { t } from '../../../kit/translator.ts';
import list from '../../rooms/read-by.module.css';
import chips from '../sent/chips.module.css';
import { type Address, type Addressee, progressText, recipientState } from './recipient-state.ts';
import styles from './threads.module.css';
import { WhoLine } from './who-line.tsx';

/** The marks on the chip of several threads. */
const STACKED = 3;

interface AddressChipProps extends Address {
  to: readonly Addressee[];
}

/** Where a message went. */
export function AddressChip({ to, ...address }: AddressChipProps) {
  const [first] = to;
  if (!first) return null;
  if (to.length > 1) return <SeveralChip to={to} {...address} />;

  const { who, gone, open } = recipientState(first, address);
  const name = <WhoLine who={who} className={chips.name} />;
  // A deleted thread never has an opener, so the button needs no tag for it. The plain span also
  // serves a recipient without a session id or a provider, and a feed that gives no `onOpen`.
  return open ? (
    <button type="button" className={chips.chip} data-inline title={who.name} onClick={open}>
      {name}
    </button>
  ) : (
    <span className={chips.chip} data-inline data-gone={gone || undefined} title={who.name}>
      {name}
      {gone && <span className={chips.tag}>{t('room.thread-deleted')}</span>}
    </span>
  );
}

/**
 * The marks are cut to `STACKED` before providers are checked. Of five recipients the first three
 * may show a mark; if the second has no provider, two marks are drawn and the fourth doesn't move
 * up, while the label still counts 5.
 */
function SeveralChip({ to, ...address }: AddressChipProps) {
  // The place in the list serves as key where there is no session id, so that two such recipients
  // stay distinct.
  const recipients = to.map((recipient, place) => ({
    key: recipient.sessionId ?? place,
    recipient,
    ...recipientState(recipient, address),
  }));
  return (
    <Popover
      label={t('room.recipients-label')}
      className={list.layer}
      trigger={({ open, toggle }) => (
        <button
          type="button"
          className={chips.chip}
          data-inline
          aria-haspopup="dialog"
          aria-expanded={open}
          onClick={toggle}
        >
          <span className={styles.marks}>
            {recipients
              .slice(0, STACKED)
              .map(
                ({ key, who }) => who.provider && <AgentMark key={key} provider={who.provider} size="xs" />,
              )}
          </span>
          {t('room.threads', { count: to.length })}
        </button>
      )}
    >
      {(close) =>
        recipients.map(({ key, recipient, who, gone, open }) => (
          <button
            key={key}
            type="button"
            className={list.row}
            title={who.name}
            disabled={!open}
            onClick={() => {
              close();
              open?.();
            }}
          >
            <WhoLine who={who} className={list.name} />
            <span className={list.side}>
              {gone ? t('room.thread-deleted') : progressText(recipient, address)}
            </span>
          </button>
        ))
      }
    </Popover>
  );
}

interface SentTo extends Omit<Address, 'named'> {
  thread: ThreadInfo | undefined;
  composed: ComposedView | undefined;
  roomId: string | undefined;
}

/** The chip of the recipients that a message's words don't name already; nothing where there are none. */
export function sentRecipients({ thread, composed, roomId, ...address }: SentTo): ReactNode {
  // If the message went to a and b and its words mention a, only b is left and gets a single chip.
  // Without `composed` nothing is filtered out.
  const to = mentioned(thread, composed, roomId).filter(
    (recipient) => !composed?.mentions.some(({ sessionId }) => sessionId === recipient.sessionId),
  );
  // An `AddressChip` element is truthy even when it draws nothing, so an empty list must give
  // undefined: `UserTurnBody` decides by its `to` whether there is a bubble.
  return to.length > 0 ? <AddressChip {...address} to={to} named={mentionNames(composed)} /> : undefined;
}
