/** The people of the settings: the list, those who are blocked, or one person. */
import { useState } from 'react';
import type { Person } from '../../../main/library/people/person.ts';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { SettingsSkeleton } from '../../kit/feedback/skeleton.tsx';
import type { ContextLayer } from '../../kit/status/context-layer.ts';
import { t } from '../../kit/translator.ts';
import { BlockedList } from './blocked-list.tsx';
import { PeopleList } from './people-list.tsx';
import { PersonPage } from './person/person-page.tsx';

interface PeoplePageProps {
  people: CachedRead<Person[]>;
  layer: ContextLayer;
  /** Whose page is open. It stands before the blocked list that it may have been opened from. */
  personId?: string;
  blocked: boolean;
  onOpenPerson: (id: string) => void;
  onOpenBlocked: () => void;
  onOpenSession: (id: string) => void;
  /** Back to the list that the person was opened from. */
  onGone: () => void;
}

export function PeoplePage(props: PeoplePageProps) {
  const { people, layer, personId, blocked, onOpenPerson, onOpenBlocked, onOpenSession, onGone } = props;
  /** Whoever comes back from somebody they found finds the others again. */
  const [search, setSearch] = useState('');
  if (people.status === 'loading') return <SettingsSkeleton />;
  if (people.status === 'error')
    return <ErrorNotice message={t('settings.people-load-failed')} onRetry={people.reload} />;

  const person = personId === undefined ? undefined : people.data.find(({ id }) => id === personId);
  if (person)
    return (
      <PersonPage
        key={person.id}
        person={person}
        layer={layer}
        onOpenSession={onOpenSession}
        onGone={onGone}
      />
    );
  if (blocked) return <BlockedList people={people.data} onOpen={onOpenPerson} />;
  return (
    <PeopleList
      people={people.data}
      layer={layer}
      search={search}
      onSearch={setSearch}
      onOpen={onOpenPerson}
      onOpenBlocked={onOpenBlocked}
    />
  );
}
