import { type FormEvent, useState } from 'react';
import { EMAIL } from '../../../main/base/values/ids.ts';
import type { ConnectResult, Contact } from '../../../main/library/people/contact.ts';
import type { Person } from '../../../main/library/people/person.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { TextField } from '../../kit/controls/text-field.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';
import { FormSheet } from '../../kit/layers/form-sheet.tsx';
import { SheetButtons } from '../../kit/layers/sheet.tsx';
import { t } from '../../kit/translator.ts';
import { PersonButton } from './person-button.tsx';
import styles from './sheet-fields.module.css';
import { Field, type Problem, ProblemLine } from './sheet-fields.tsx';

/** Shows what an address looks like; it is nobody's. */
const PLACEHOLDER = 'name@example.com';

interface ConnectSheetProps {
  person: Person;
  onClose: () => void;
}

/** Says which account is a person's: one that is asked by its address, or one that the user knows already. */
export function ConnectSheet({ person, onClose }: ConnectSheetProps) {
  const { contacts, people } = useApi();
  const known = useAsync(
    async () => {
      const [all, persons] = await Promise.all([contacts.list(), people.list()]);
      return { accepted: all.filter(({ status }) => status === 'accepted'), persons };
    },
    'connect-contacts',
    ['people'],
  ).data;
  const [typed, setTyped] = useState(person.emails[0] ?? '');
  const [problem, setProblem] = useState<Problem>();
  const [busy, setBusy] = useState(false);

  const email = typed.trim().toLowerCase();
  const isAddress = EMAIL.test(email);
  const holderOf = ({ contactUserId }: Contact) =>
    known?.persons.find(({ isSelf, linkedUserId }) => !isSelf && linkedUserId === contactUserId)?.displayName;

  function problemOf(outcome: Exclude<ConnectResult, { status: 'done' }>, contact: string): Problem {
    if (outcome.status === 'not-found') return { text: t('on-noriva.not-found', { email }) };
    if (outcome.status === 'held')
      return { text: t('on-noriva.already-linked', { contact, other: outcome.holderName }) };
    return { text: t('on-noriva.cannot-receive', { name: person.displayName }), isQuiet: true };
  }

  async function connect(request: () => Promise<ConnectResult>, contact = t('on-noriva.that-account')) {
    if (busy) return;
    setBusy(true);
    setProblem(undefined);
    try {
      const outcome = await request();
      if (outcome.status === 'done') onClose();
      else setProblem(problemOf(outcome, contact));
    } catch {
      setProblem({ text: t('on-noriva.send-failed') });
    } finally {
      setBusy(false);
    }
  }

  function invite(event: FormEvent) {
    event.preventDefault();
    if (isAddress) connect(() => contacts.connect(person.id, email));
  }

  return (
    <FormSheet
      title={t('on-noriva.connect-title', { name: person.displayName })}
      subtitle={t('on-noriva.connect-subtitle')}
      close={onClose}
    >
      <form className={styles.form} noValidate onSubmit={invite}>
        <Field caption={t('on-noriva.by-email')}>
          <div className={styles.invite}>
            <TextField
              type="email"
              label={t('on-noriva.by-email')}
              placeholder={PLACEHOLDER}
              autoFocus
              disabled={busy}
              value={typed}
              onChange={(event) => {
                setTyped(event.currentTarget.value);
                setProblem(undefined);
              }}
            />
            <Button kind="primary" type="submit" disabled={busy || !isAddress}>
              {t('on-noriva.send')}
            </Button>
          </div>
          {problem && <ProblemLine problem={problem} />}
        </Field>
        <Field
          caption={t('on-noriva.contacts')}
          note={known?.accepted.length === 0 ? t('on-noriva.contacts-empty') : undefined}
        >
          <div className={styles.people}>
            {known?.accepted.map((contact) => {
              const holder = holderOf(contact);
              return (
                <PersonButton
                  key={contact.contactUserId}
                  name={contact.name}
                  line={holder && t('on-noriva.linked-to', { name: holder })}
                  disabled={busy}
                  onClick={() => connect(() => contacts.link(person.id, contact.contactUserId), contact.name)}
                />
              );
            })}
          </div>
        </Field>
        <SheetButtons>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
        </SheetButtons>
      </form>
    </FormSheet>
  );
}
