import { type ReactNode, useRef, useState } from 'react';
import type { Person } from '../../../main/library/people/person.ts';
import { FocusedSearch } from '../../kit/controls/search-field.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { meantChoice, pressAmongChoices } from '../../kit/layers/menu-keys.ts';
import { Avatar } from '../../kit/marks/avatar.tsx';
import { SelfAvatar } from '../../kit/marks/self-avatar.tsx';
import { t } from '../../kit/translator.ts';
import styles from './who-sheet.module.css';
import { peopleChoices } from './who-subject.ts';

interface PeopleListProps {
  people: readonly Person[];
  onSelf: () => void;
  onPerson: (person: Person) => void;
  onNew: (name: string) => void;
}

export function PeopleList({ people, onSelf, onPerson, onNew }: PeopleListProps) {
  const [search, setSearch] = useState('');
  const field = useRef<HTMLDivElement>(null);
  const { people: found, newName } = peopleChoices(people, search);

  function takeMeant() {
    const meant = meantChoice(found, search, ({ displayName }) => displayName);
    if (meant) onPerson(meant);
    else if (newName !== undefined) onNew(newName);
  }

  return (
    <search
      className={styles.people}
      onKeyDown={(event) => pressAmongChoices(event.currentTarget, event.nativeEvent, takeMeant)}
    >
      <div ref={field}>
        <FocusedSearch label={t('people.search')} value={search} onChange={setSearch} />
      </div>
      <div className={styles.choices}>
        <Choice mark={<SelfAvatar size="small" />} onClick={onSelf}>
          {t('speakers.this-is-me')}
        </Choice>
        {found.map((person) => (
          <Choice
            key={person.id}
            mark={<Avatar name={person.displayName} />}
            onClick={() => onPerson(person)}
          >
            {person.displayName}
          </Choice>
        ))}
        {search.trim() === '' && (
          <Choice mark={<AddAvatar />} onClick={() => field.current?.querySelector('input')?.focus()}>
            {t('speakers.add-new-name')}
          </Choice>
        )}
        {newName !== undefined && (
          <Choice mark={<AddAvatar />} onClick={() => onNew(newName)}>
            {t('speakers.add-named', { name: newName })}
          </Choice>
        )}
      </div>
    </search>
  );
}

interface ChoiceProps {
  mark: ReactNode;
  onClick: () => void;
  children: string;
}

function Choice({ mark, onClick, children }: ChoiceProps) {
  return (
    <button type="button" className={styles.choice} data-choice title={children} onClick={onClick}>
      {mark}
      <span className={styles.label}>{children}</span>
    </button>
  );
}

function AddAvatar() {
  return (
    <span className={styles.add}>
      <Icon name="plus" />
    </span>
  );
}
