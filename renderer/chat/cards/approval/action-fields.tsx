// biome-ignore-all lint/suspicious/noArrayIndexKey: an action never changes, and its entries may repeat
/** The parts of an action that is to be approved, each under its name. */
import { Fragment, type ReactNode } from 'react';
import { MAX_EDITED_TEXT } from '../../../../main/conversation/cards/ask-cards.ts';
import {
  type ActionValue,
  localize,
  type ReadableAction,
} from '../../../../main/conversation/cards/readable-action.ts';
import { hidesSomething, WholeText } from '../../../conversation/cards/whole-text.tsx';
import { TextArea } from '../../../kit/controls/text-area.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import styles from './approval.module.css';
import { asText, editRefOf, type Slot, type TextValue } from './approval-rules.ts';
import { ApprovalValue } from './approval-value.tsx';
import { slotLabel, warningText } from './approval-words.ts';
import type { Approval } from './use-approval.ts';

export function Warnings({ action }: { action: ReadableAction }) {
  return action.warnings.map((code, place) => (
    <p key={place} className={styles.warning} role="note">
      <Icon name="warning" />
      <span>{warningText(code)}</span>
    </p>
  ));
}

interface ActionFieldsProps {
  approval: Approval;
  action: ReadableAction;
  /** Those of its slots that are shown here, before its attributes. */
  slots: readonly Slot[];
}

export function ActionFields({ approval, action, slots }: ActionFieldsProps) {
  const fields = [
    ...slots.map(([name, value]) => ({ label: slotLabel(name), value })),
    ...action.attributes.map(({ label, value }) => ({ label: localize(label), value })),
  ];
  return (
    <dl className={styles.fields}>
      {fields.map((field, place) => (
        <Field key={place} approval={approval} {...field} />
      ))}
    </dl>
  );
}

function Field({ approval, label, value }: { approval: Approval; label: string; value: ActionValue }) {
  const { text = '' } = asText(value) ?? {};
  const editRef = editRefOf(asText(value));
  return (
    <>
      <dt>{label}</dt>
      <dd>
        {editRef && !hidesSomething(text) ? (
          <EditBox approval={approval} label={label} editRef={editRef} text={text} />
        ) : (
          <ApprovalValue value={value} />
        )}
      </dd>
    </>
  );
}

export function EditBox({
  approval,
  label,
  ...value
}: { approval: Approval; label: string } & Required<TextValue>) {
  return (
    <div className={styles.box}>
      <TextArea
        label={label}
        placeholder=""
        value={approval.shown(value)}
        maxLength={MAX_EDITED_TEXT}
        readOnly={approval.disabled || approval.isHeld}
        onChange={({ target }) => approval.edit(value.editRef, target.value)}
      />
    </div>
  );
}

/** Details that open and close when `open` changes, and in between as the user likes. */
export function DetailsFold({ open, children }: { open?: boolean; children: ReactNode }) {
  return (
    <details className={styles.details} open={open}>
      <summary>
        <Icon name="chevronRight" />
        {t('proposals.approval.details')}
      </summary>
      {children}
    </details>
  );
}

export function DetailFields({ action }: { action: ReadableAction }) {
  return (
    <dl className={styles.fields}>
      {action.details.map(({ param, value }, place) => (
        <Fragment key={place}>
          <dt>{param}</dt>
          <dd>
            <WholeText code>{value}</WholeText>
          </dd>
        </Fragment>
      ))}
    </dl>
  );
}
