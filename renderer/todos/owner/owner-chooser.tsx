import { useEffect, useRef, useState } from 'react';
import type { Person } from '../../../main/library/people/person.ts';
import type { TodoDetail } from '../../../main/library/todos/todo.ts';
import { MAX_DOER_NAME, type OwnerChoice } from '../../../main/library/todos/todo-owner.ts';
import { useApi } from '../../kit/api.tsx';
import { TextField } from '../../kit/controls/text-field.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';
import type { ContextLayer } from '../../kit/status/context-layer.ts';
import { t } from '../../kit/translator.ts';
import { Choice, ChoiceCaption } from '../detail/properties/choice.tsx';
import { candidates, isMine } from './owner-candidates.ts';
import styles from './owner-chooser.module.css';

interface OwnerChooserProps {
  detail: TodoDetail;
  layer: ContextLayer;
  people: readonly Person[];
  onPick: (choice: OwnerChoice) => void;
}

export function OwnerChooser({ detail, layer, people, onPick }: OwnerChooserProps) {
  const speakers = useSessionSpeakers(detail.source?.sessionId);
  const offered = candidates(detail, { people, speakers }, layer);
  const { override } = detail.item.ownerInfo ?? {};
  const typed = override?.kind === 'name' ? override.name : undefined;
  return (
    <div className={styles.chooser}>
      <div>
        <ChoiceCaption>{t('todos.owner.who')}</ChoiceCaption>
        <Choice label={t('todos.owner.me')} on={isMine(detail)} onPick={() => onPick({ kind: 'me' })} />
      </div>
      {offered.length > 0 && (
        <div>
          <ChoiceCaption>{t('todos.owner.in-conversation')}</ChoiceCaption>
          {offered.map(({ key, choice, ...row }) => (
            <Choice key={key} {...row} onPick={() => onPick(choice)} />
          ))}
        </div>
      )}
      <div>
        {typed && <Choice label={typed} on onPick={() => {}} />}
        <SomeoneElse onPick={(name) => onPick({ kind: 'name', name })} />
      </div>
    </div>
  );
}

function SomeoneElse({ onPick }: { onPick: (name: string) => void }) {
  const [isTyping, setTyping] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (isTyping) field.current?.focus();
  }, [isTyping]);

  if (!isTyping) return <Choice label={t('todos.owner.someone-else')} onPick={() => setTyping(true)} />;
  return (
    <TextField
      ref={field}
      label={t('todos.owner.name')}
      placeholder={t('todos.owner.their-name')}
      maxLength={MAX_DOER_NAME}
      onKeyDown={(event) => {
        const name = event.currentTarget.value.trim();
        if (event.key !== 'Enter' || event.nativeEvent.isComposing || !name) return;
        // The focus goes back to the button, which the same key would press.
        event.preventDefault();
        onPick(name);
      }}
    />
  );
}

function useSessionSpeakers(sessionId: string | undefined) {
  const { people } = useApi();
  const read = async () => (sessionId ? people.sessionSpeakers(sessionId) : undefined);
  return useAsync(read, `todo-owner-speakers:${sessionId ?? ''}`, ['people']).data;
}
