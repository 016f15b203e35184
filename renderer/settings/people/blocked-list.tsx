import type { Person } from '../../../main/library/people/person.ts';
import { useApi } from '../../kit/api.tsx';
import { useOptimisticProp } from '../../kit/data/use-optimistic.ts';
import { Avatar } from '../../kit/marks/avatar.tsx';
import { t } from '../../kit/translator.ts';
import { RowButton } from '../rows/row.tsx';
import { Alert, Note, Rows, Section } from '../rows/section.tsx';
import styles from './people.module.css';
import { blockedOf } from './people-sections.ts';
import { personLane } from './person-patch.ts';

interface BlockedListProps {
  people: readonly Person[];
  onOpen: (id: string) => void;
}

/** The people of whom the user wants to hear nothing. */
export function BlockedList({ people, onOpen }: BlockedListProps) {
  const api = useApi();
  const { shown = people, problem, mutate } = useOptimisticProp(people);
  const blocked = blockedOf(shown);

  function unblock(id: string) {
    void mutate({
      change: (list) => list.map((person) => (person.id === id ? { ...person, blocked: false } : person)),
      send: () => api.people.update(id, { blocked: false }),
      lane: personLane(id, 'blocked'),
      failed: t('people.unblock-failed'),
    });
  }

  return (
    <Section label={t('settings.blocked-people')}>
      {blocked.length === 0 && <Note>{t('people.none-blocked')}</Note>}
      {blocked.length > 0 && (
        <Rows>
          {blocked.map(({ id, displayName: name }) => (
            <div key={id} className={styles.blocked}>
              <button type="button" onClick={() => onOpen(id)}>
                <Avatar name={name} />
                <b title={name}>{name}</b>
              </button>
              <RowButton aria-label={t('people.unblock-named', { name })} onClick={() => unblock(id)}>
                {t('people.unblock')}
              </RowButton>
            </div>
          ))}
        </Rows>
      )}
      {problem && <Alert>{problem}</Alert>}
    </Section>
  );
}
