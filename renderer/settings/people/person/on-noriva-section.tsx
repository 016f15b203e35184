import { useState } from 'react';
import type { Person } from '../../../../main/library/people/person.ts';
import { useApi } from '../../../kit/api.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { useProblem } from '../../../kit/data/late-failures.ts';
import { useAsync } from '../../../kit/data/use-cached.ts';
import { ConfirmSheet } from '../../../kit/layers/confirm-sheet.tsx';
import type { ContextLayer } from '../../../kit/status/context-layer.ts';
import { t } from '../../../kit/translator.ts';
import { ConnectSheet } from '../../../todos/sharing/connect-sheet.tsx';
import { type ContactConnection, connectionOf, contactOf } from '../../../todos/sharing/connection.ts';
import { PushRow, Row } from '../../rows/row.tsx';
import { Alert, Rows, Section } from '../../rows/section.tsx';

interface OnNorivaSectionProps {
  person: Person;
  layer: ContextLayer;
}

/** Whether a person is another account's, and how the two stand. A link can be taken back also without the feature. */
export function OnNorivaSection({ person, layer }: OnNorivaSectionProps) {
  const isLinked = person.linkedUserId !== undefined;
  if (person.isSelf || !(layer.phase4 || isLinked)) return null;
  return (
    <Section caption={t('on-noriva.title')}>
      {isLinked ? <Linked person={person} /> : <NotLinked person={person} />}
    </Section>
  );
}

function NotLinked({ person }: { person: Person }) {
  const [isConnecting, setConnecting] = useState(false);
  return (
    <>
      <Rows>
        <PushRow
          title={t('on-noriva.connect')}
          detail={t('on-noriva.connect-body')}
          onOpen={() => setConnecting(true)}
        />
      </Rows>
      {isConnecting && <ConnectSheet person={person} onClose={() => setConnecting(false)} />}
    </>
  );
}

function Linked({ person }: { person: Person }) {
  const { contacts } = useApi();
  const known = useAsync(() => contacts.list(), `on-noriva:${person.linkedUserId ?? ''}`, ['people']).data;
  const [isAsking, setAsking] = useState(false);
  const [problem, setProblem] = useProblem();

  const contact = contactOf(person, known ?? []);
  const name = contact?.name ?? person.displayName;
  const [state, line] = STANDING[connectionOf(contact)](name, contact?.email);

  function unlink() {
    setAsking(false);
    setProblem(undefined);
    contacts.unlink(person.id).catch(() => setProblem(t('on-noriva.unlink-failed')));
  }

  return (
    <>
      <Rows>
        <Row title={state} detail={line}>
          <Button kind="link" onClick={() => setAsking(true)}>
            {t('on-noriva.unlink')}
          </Button>
        </Row>
      </Rows>
      {problem && <Alert>{problem}</Alert>}
      {isAsking && (
        <ConfirmSheet
          title={t('on-noriva.unlink-title', { name })}
          body={t('on-noriva.unlink-body', { name })}
          confirm={t('on-noriva.unlink')}
          onConfirm={unlink}
          onCancel={() => setAsking(false)}
        />
      )}
    </>
  );
}

const STANDING: Record<ContactConnection, (name: string, email?: string) => [state: string, line: string]> = {
  connected: (name, email = name) => [t('on-noriva.connected'), email],
  requested: (name) => [t('on-noriva.request-sent'), t('on-noriva.waiting', { name })],
  none: () => [t('on-noriva.not-connected'), t('on-noriva.not-contact')],
};
