import type { Person } from '../../../main/library/people/person.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { Avatar } from '../../kit/marks/avatar.tsx';
import { SelfAvatar } from '../../kit/marks/self-avatar.tsx';
import styles from './people.module.css';

/** In pixels: a long list of people draws only those in sight. */
export const PERSON_ROW_HEIGHT = 56;

interface PersonRowProps {
  person: Person;
  title?: string;
  subtitle?: string;
  /** A short word after the title. */
  tag?: string;
  onOpen: (id: string) => void;
}

export function PersonRow(props: PersonRowProps) {
  const { person, title = person.displayName, subtitle, tag, onOpen } = props;
  return (
    <button type="button" className={styles.person} onClick={() => onOpen(person.id)}>
      {person.isSelf ? <SelfAvatar size="small" /> : <Avatar name={person.displayName} />}
      <span className={styles.names}>
        <span>
          <b title={title}>{title}</b>
          {tag && <small className={styles.tag}>{tag}</small>}
        </span>
        {subtitle && <small title={subtitle}>{subtitle}</small>}
      </span>
      <Icon name="chevronRight" />
    </button>
  );
}
