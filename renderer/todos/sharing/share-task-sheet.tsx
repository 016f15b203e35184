import { type FormEvent, useState } from 'react';
import { MAX_NAME, MAX_SHARE_CONTEXT } from '../../../main/bridge/limits.ts';
import type { Priority } from '../../../main/library/todos/todo.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { TextArea } from '../../kit/controls/text-area.tsx';
import { TextField } from '../../kit/controls/text-field.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';
import { FormSheet } from '../../kit/layers/form-sheet.tsx';
import { SheetButtons } from '../../kit/layers/sheet.tsx';
import { t } from '../../kit/translator.ts';
import { recipientsOf } from './connection.ts';
import { RecipientPicker } from './recipient-picker.tsx';
import styles from './sheet-fields.module.css';
import { Field, type Problem, ProblemLine } from './sheet-fields.tsx';
import { createTaskKeys, fieldsOf, taskDraft } from './task-draft.ts';

/** What a task for a contact is made from. */
export interface ShareSource {
  title: string;
  message?: string;
  /** With it, also an empty one, the sheet has a field for the context. */
  context?: string;
  sourceSessionId?: string;
  sourceSessionTitle?: string;
  sourceTodoId?: string;
  todo?: { due?: string; priority?: Priority };
}

const newKeys = () => createTaskKeys(() => crypto.randomUUID());

/** Outlives the sheet until a task is shared: one whose answer was lost may have arrived, and is shared again. */
let keyOf = newKeys();

interface ShareTaskSheetProps {
  source: ShareSource;
  /** Picked from the start. */
  recipientPersonId?: string;
  onClose: () => void;
}

export function ShareTaskSheet({ source, recipientPersonId, onClose }: ShareTaskSheetProps) {
  const { people, contacts } = useApi();
  const known = useAsync(
    async () => recipientsOf(...(await Promise.all([people.list(), contacts.list()]))),
    'share-recipients',
    ['people'],
  );
  const [fields, setFields] = useState(() => fieldsOf(source));
  const [pickedId, pick] = useState(recipientPersonId);
  const [refused, setRefused] = useState<ReadonlySet<string>>(new Set());
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState<Problem>();
  const [sharedWith, setSharedWith] = useState<string>();

  const recipient = known.data?.find(
    ({ person, connection }) =>
      person.id === pickedId && connection === 'connected' && !refused.has(person.id),
  )?.person;
  const isReady = !busy && recipient && fields.title.trim() !== '' && fields.message.trim() !== '';

  async function send(event: FormEvent) {
    event.preventDefault();
    if (!isReady) return;
    setBusy(true);
    setProblem(undefined);
    const { id, displayName: name } = recipient;
    const draft = taskDraft(id, fields, source);
    try {
      const { status } = await contacts.share({ ...draft, idempotencyKey: keyOf(draft) });
      if (status === 'shared') {
        keyOf = newKeys();
        return setSharedWith(name);
      }
      setRefused(new Set([...refused, id]));
      setProblem({ text: t('share.cannot-receive-named', { name }), isQuiet: true });
    } catch {
      setProblem({ text: t('share.failed') });
    } finally {
      setBusy(false);
    }
  }

  if (sharedWith !== undefined) return <Shared name={sharedWith} onClose={onClose} />;
  return (
    <FormSheet title={t('share.title')} subtitle={t('share.subtitle')} close={() => !busy && onClose()}>
      <form className={styles.form} onSubmit={send}>
        <Field caption={t('share.to')}>
          <RecipientPicker
            recipients={known.data}
            refused={refused}
            chosenId={recipient?.id}
            disabled={busy}
            onPick={pick}
          />
        </Field>
        <Field caption={t('share.title-field')}>
          <TextField
            label={t('share.title-field')}
            placeholder={t('share.title-placeholder')}
            maxLength={MAX_NAME}
            disabled={busy}
            value={fields.title}
            onChange={(event) => setFields({ ...fields, title: event.currentTarget.value })}
          />
        </Field>
        <Field caption={t('share.message')}>
          <TextArea
            label={t('share.message')}
            placeholder={t('share.message-placeholder')}
            rows={3}
            maxLength={MAX_SHARE_CONTEXT}
            disabled={busy}
            value={fields.message}
            onChange={(event) => setFields({ ...fields, message: event.currentTarget.value })}
          />
        </Field>
        {fields.context !== undefined && (
          <Field caption={t('share.context')} note={t('share.context-note')}>
            <TextArea
              label={t('share.context')}
              rows={4}
              maxLength={MAX_SHARE_CONTEXT}
              disabled={busy}
              value={fields.context}
              onChange={(event) => setFields({ ...fields, context: event.currentTarget.value })}
            />
          </Field>
        )}
        {problem && <ProblemLine problem={problem} />}
        <SheetButtons>
          <Button disabled={busy} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button kind="primary" type="submit" disabled={!isReady}>
            {t('share.send')}
          </Button>
        </SheetButtons>
      </form>
    </FormSheet>
  );
}

function Shared({ name, onClose }: { name: string; onClose: () => void }) {
  return (
    <FormSheet title={t('share.shared')} subtitle={t('share.shared-with', { name })} close={onClose}>
      <SheetButtons>
        <Button kind="primary" autoFocus onClick={onClose}>
          {t('share.done')}
        </Button>
      </SheetButtons>
    </FormSheet>
  );
}
