import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { asItStands } from '../../../../main/base/values/text.ts';
import {
  ASK_APPROVE_OPTION,
  ASK_DECLINE_OPTION,
  MAX_EDITED_TEXT,
} from '../../../../main/conversation/cards/ask-cards.ts';
import { DraftFoot } from '../../../conversation/cards/draft-foot.tsx';
import { ToChip } from '../../../conversation/cards/to-chip.tsx';
import { WholeText } from '../../../conversation/cards/whole-text.tsx';
import { ConnectorMarks } from '../../../kit/connectors/connector-marks.tsx';
import { TextField } from '../../../kit/controls/text-field.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import { ActionFields, DetailFields, DetailsFold, EditBox, Warnings } from './action-fields.tsx';
import styles from './approval.module.css';
import { ApprovalFrame, Standing } from './approval-frame.tsx';
import { editRefOf, type Mail, type TextValue } from './approval-rules.ts';
import { slotLabel } from './approval-words.ts';
import type { Approval } from './use-approval.ts';

interface MailPreviewProps {
  approval: Approval;
  mail: Mail;
}

/** A message that waits to be sent, as its recipient would see it. */
export function MailPreview({ approval, mail }: MailPreviewProps) {
  const { editing } = approval;
  const { action, subject, body, attachments, rest } = mail;
  const writable = editing && !approval.disabled;
  const letter = useRef<HTMLDivElement>(null);
  function toggleEdit() {
    flushSync(() => approval.write({ editing: !editing }));
    // The button would keep the keys, and a blank press it again.
    letter.current?.querySelector<HTMLElement>('input, textarea')?.focus();
  }
  return (
    <ApprovalFrame approval={approval} foot={<Foot approval={approval} mail={mail} onEdit={toggleEdit} />}>
      <Recipients mail={mail} />
      <Warnings action={action} />
      <div ref={letter} className={styles.letter}>
        {subject && <Subject approval={approval} value={subject} writable={writable} />}
        {body && <Body approval={approval} value={body} writable={writable} />}
      </div>
      {attachments.length > 0 && <Attachments names={attachments} />}
      {rest.length + action.attributes.length + action.details.length > 0 && (
        <DetailsFold open={approval.card.status === 'pending'}>
          <ActionFields approval={approval} slots={rest} action={action} />
          <DetailFields action={action} />
        </DetailsFold>
      )}
    </ApprovalFrame>
  );
}

/** Who gets the mail, with their addresses: a name can stand for any. */
function Recipients({ mail: { action, to, via, copies } }: { mail: Mail }) {
  return (
    <div className={styles.recipients}>
      <div className={styles.named}>
        <ToChip name={to} logo={<ConnectorMarks slugs={[action.toolkit]} />} />
        <span className={styles.via}>{via}</span>
      </div>
      {copies.map(({ slot, names }) => (
        <p key={slot} className={styles.via}>
          {slotLabel(slot)}: {names}
        </p>
      ))}
    </div>
  );
}

interface TextProps {
  approval: Approval;
  value: TextValue;
  writable: boolean;
}

function Subject({ approval: { shown, edit, isHeld }, value, writable }: TextProps) {
  const editRef = editRefOf(value);
  if (!writable || !editRef) return <strong className={styles.subject}>{asItStands(shown(value))}</strong>;
  return (
    <TextField
      label={slotLabel('subject')}
      value={shown(value)}
      maxLength={MAX_EDITED_TEXT}
      readOnly={isHeld}
      spellCheck
      onChange={({ target }) => edit(editRef, target.value)}
    />
  );
}

function Body({ approval, value, writable }: TextProps) {
  const editRef = editRefOf(value);
  if (!writable || !editRef) return <WholeText>{approval.shown(value)}</WholeText>;
  return <EditBox approval={approval} label={slotLabel('body')} editRef={editRef} text={value.text} />;
}

function Attachments({ names }: { names: string[] }) {
  return (
    <ul className={styles.attachments} aria-label={slotLabel('attachments')}>
      {names.map((name, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never change, and two may have one name
        <li key={place}>
          <ToChip name={name} logo={<Icon name="fileDefault" />} />
        </li>
      ))}
    </ul>
  );
}

function Foot({ approval, mail, onEdit }: MailPreviewProps & { onEdit: () => void }) {
  const { card, phase, isHeld, editing, choose } = approval;
  if (card.status === 'answered' || phase === 'sent' || phase === 'settled')
    return <Standing icon="check">{t('proposals.approval.answered')}</Standing>;
  if (phase === 'queued') return <Standing icon="clock">{t('proposals.approval.queued')}</Standing>;
  const failed = phase === 'failed';
  return (
    <DraftFoot
      busy={phase === 'sending'}
      error={failed ? t('proposals.ask.failed') : undefined}
      onNotNow={isHeld ? undefined : () => choose(ASK_DECLINE_OPTION)}
      onEdit={mail.editable && !isHeld ? onEdit : undefined}
      editing={editing}
      send={{
        label: t(failed ? 'common.try-again' : 'proposals.draft.send'),
        disabled: !isHeld && card.previewUnavailable,
        onSend: isHeld ? approval.sendAgain : () => choose(ASK_APPROVE_OPTION),
      }}
    />
  );
}
