import { useMemo } from 'react';
import type { Contact } from '../../../main/library/people/contact.ts';
import type { Person } from '../../../main/library/people/person.ts';
import { useApi } from '../../kit/api.tsx';
import { SearchField } from '../../kit/controls/search-field.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';
import { LongList } from '../../kit/long-lists/long-list.tsx';
import type { ContextLayer } from '../../kit/status/context-layer.ts';
import { t } from '../../kit/translator.ts';
import { PushRow } from '../rows/row.tsx';
import { Note, Rows, Section } from '../rows/section.tsx';
import styles from './people.module.css';
import { blockedOf, foundIn, type ListedPerson, peopleSections } from './people-sections.ts';
import { PERSON_ROW_HEIGHT, PersonRow } from './person-row.tsx';

interface PeopleListProps {
  people: readonly Person[];
  layer: ContextLayer;
  search: string;
  onSearch: (search: string) => void;
  onOpen: (id: string) => void;
  onOpenBlocked: () => void;
}

/** Everybody whom the user has named in a session, or is connected with. */
export function PeopleList(props: PeopleListProps) {
  const { people, layer, search, onSearch, onOpen, onOpenBlocked } = props;
  const contacts = useContacts(layer.phase4);
  const sections = useMemo(() => peopleSections(people, contacts), [people, contacts]);
  const hasSearch = people.length > 1;
  const { self, connected, named } = useMemo(
    () => foundIn(sections, hasSearch ? search : ''),
    [sections, hasSearch, search],
  );
  const hasBlocked = useMemo(() => blockedOf(people).length > 0, [people]);
  const shared = { tag: layer.phase3 ? t('voice.person.known') : undefined, onOpen };
  return (
    <>
      {hasSearch && <SearchField label={t('people.search')} value={search} onChange={onSearch} />}
      {self && (
        <Rows>
          <PersonRow
            person={self.person}
            title={t('people.you')}
            subtitle={self.person.displayName}
            onOpen={onOpen}
          />
        </Rows>
      )}
      <PeopleSection
        {...shared}
        caption={t('people.on-noriva')}
        people={connected}
        note={t('people.on-noriva-footnote')}
      />
      <PeopleSection
        {...shared}
        caption={t('people.named')}
        people={named}
        note={t('people.named-footnote')}
      />
      {!self && connected.length + named.length === 0 && <Note>{t('people.empty')}</Note>}
      {hasBlocked && (
        <Rows>
          <PushRow
            title={t('people.blocked-people.title')}
            detail={t('people.blocked-people.detail')}
            onOpen={onOpenBlocked}
          />
        </Rows>
      )}
    </>
  );
}

const NOBODY: readonly Contact[] = [];

function useContacts(isNeeded: boolean): readonly Contact[] {
  const { contacts } = useApi();
  const read = useAsync<readonly Contact[]>(
    async () => (isNeeded ? contacts.list() : NOBODY),
    isNeeded ? 'people:contacts' : 'people:no-contacts',
    isNeeded ? ['people'] : [],
  );
  return read.data ?? NOBODY;
}

interface PeopleSectionProps {
  caption: string;
  people: readonly ListedPerson[];
  note: string;
  /** For those whose voice is known. */
  tag?: string;
  onOpen: (id: string) => void;
}

function PeopleSection({ caption, people, note, tag, onOpen }: PeopleSectionProps) {
  if (people.length === 0) return null;
  return (
    <Section caption={caption}>
      <Rows>
        <LongList entries={people} rowHeight={PERSON_ROW_HEIGHT} className={styles.people}>
          {({ person, requested, subtitle }) => (
            <PersonRow
              person={person}
              subtitle={requested ? t('people.request-sent') : subtitle}
              tag={person.voiceSamples > 0 ? tag : undefined}
              onOpen={onOpen}
            />
          )}
        </LongList>
      </Rows>
      <Note>{note}</Note>
    </Section>
  );
}
