import { useEffect, useRef, useState } from 'react';
import type { Person, PersonPatch } from '../../../../main/library/people/person.ts';
import { useApi } from '../../../kit/api.tsx';
import { useOptimisticProp } from '../../../kit/data/use-optimistic.ts';
import { ConfirmSheet } from '../../../kit/layers/confirm-sheet.tsx';
import type { ContextLayer } from '../../../kit/status/context-layer.ts';
import { t } from '../../../kit/translator.ts';
import { InView } from '../../rows/in-view.tsx';
import { ActionRow } from '../../rows/row.tsx';
import { Alert, Rows, Section } from '../../rows/section.tsx';
import { personLane, withPatch } from '../person-patch.ts';
import { NotesRow } from './notes-row.tsx';
import { OnNorivaSection } from './on-noriva-section.tsx';
import { PersonSessions } from './person-sessions.tsx';
import { PersonVoiceSection } from './person-voice-section.tsx';
import { RelationshipSuggestion } from './relationship-suggestion.tsx';
import { dropPersonNotes } from './unsaved-notes.ts';
import { ValueRow } from './value-row.tsx';

interface PersonPageProps {
  /** Key the page by their id. */
  person: Person;
  layer: ContextLayer;
  onOpenSession: (id: string) => void;
  onGone: () => void;
}

/** All that the user has noted of somebody. */
export function PersonPage({ person: given, layer, onOpenSession, onGone }: PersonPageProps) {
  const { people } = useApi();
  const { shown: person = given, problem, mutate } = useOptimisticProp(given);
  const { id, displayName: name, isSelf, blocked, emails, notes } = person;
  const editable = layer.phase1;
  const failed = t('people.save-failed');
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const save = (field: keyof PersonPatch) => (text: string) => write(field, { [field]: text || null });
  function write(field: keyof PersonPatch, patch: PersonPatch): Promise<boolean> {
    return mutate({
      change: (shown) => withPatch(shown, patch),
      send: () => people.update(id, patch),
      lane: personLane(id, field),
      failed,
    });
  }

  function answerSuggestion(accept: boolean) {
    void mutate({
      change: ({ relationshipSuggestion, ...shown }) => ({
        ...shown,
        relationship: accept ? relationshipSuggestion : shown.relationship,
      }),
      send: () => people.confirmRelationship(id, accept),
      lane: personLane(id, 'relationship'),
      failed,
    });
  }

  async function remove() {
    const isGone = await mutate({ change: (shown) => shown, send: () => people.delete(id), failed });
    if (isGone) dropPersonNotes(id);
    // The user may have gone elsewhere meanwhile.
    if (isGone && isOpen.current) onGone();
  }

  return (
    <>
      <Rows>
        <ValueRow
          label={t('people.name')}
          value={name}
          editable={editable && !isSelf}
          onSave={async (text) => text === '' || write('displayName', { displayName: text })}
        />
        <ValueRow
          label={t('people.organization')}
          value={person.organization}
          placeholder={t('people.organization-placeholder')}
          editable={editable}
          onSave={save('organization')}
        />
        <ValueRow
          label={t('people.relationship')}
          value={person.relationship}
          placeholder={t('people.relationship-placeholder')}
          editable={editable}
          onSave={save('relationship')}
        />
        {emails.length > 0 && <ValueRow label={t('people.emails')} value={emails.join(', ')} />}
      </Rows>
      {!person.relationship && person.relationshipSuggestion && (
        <RelationshipSuggestion
          suggestion={person.relationshipSuggestion}
          asks={layer.phase2}
          onAnswer={answerSuggestion}
        />
      )}
      <OnNorivaSection person={person} layer={layer} />
      <PersonVoiceSection person={person} layer={layer} />
      <PersonSessions personId={id} onOpen={onOpenSession} />
      {(editable || notes) && (
        <Section caption={t('people.notes')}>
          <NotesRow personId={id} value={notes} editable={editable} onSave={save('notes')} />
        </Section>
      )}
      <Actions
        name={name}
        blocked={blocked}
        mayBlock={!isSelf && (layer.phase3 || layer.phase4 || blocked)}
        problem={problem}
        onBlock={(next) => void write('blocked', { blocked: next })}
        onDelete={() => void remove()}
      />
    </>
  );
}

interface ActionsProps {
  name: string;
  blocked: boolean;
  mayBlock: boolean;
  /** Why the newest change of the page wasn't saved. */
  problem?: string;
  onBlock: (blocked: boolean) => void;
  onDelete: () => void;
}

function Actions({ name, blocked, mayBlock, problem, onBlock, onDelete }: ActionsProps) {
  const [asking, setAsking] = useState<'block' | 'delete'>();
  const close = () => setAsking(undefined);
  const after = (act: () => void) => () => {
    close();
    act();
  };
  return (
    <Section label={name}>
      {problem && (
        <InView>
          <Alert>{problem}</Alert>
        </InView>
      )}
      <Rows>
        {mayBlock && (
          <ActionRow
            title={t(blocked ? 'people.unblock' : 'people.block-ellipsis')}
            onClick={() => setAsking('block')}
          />
        )}
        <ActionRow danger title={t('people.delete-ellipsis')} onClick={() => setAsking('delete')} />
      </Rows>
      {asking === 'block' && (
        <ConfirmSheet
          title={t(blocked ? 'people.unblock-title' : 'people.block-title', { name })}
          body={t(blocked ? 'people.unblock-body' : 'people.block-body')}
          confirm={t(blocked ? 'people.unblock' : 'people.block')}
          tone={blocked ? 'primary' : 'danger'}
          onCancel={close}
          onConfirm={after(() => onBlock(!blocked))}
        />
      )}
      {asking === 'delete' && (
        <ConfirmSheet
          title={t('people.delete-title', { name })}
          body={t('people.delete-body')}
          confirm={t('common.delete')}
          onCancel={close}
          onConfirm={after(onDelete)}
        />
      )}
    </Section>
  );
}
