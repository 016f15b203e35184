import { t } from '../../kit/translator.ts';
import styles from './author.module.css';

interface ThreadNameProps {
  name: string;
  agent?: string;
  title?: string;
}

/** Who works in a thread and, more quietly, on what. */
export function ThreadName({ name, agent, title }: ThreadNameProps) {
  if (!agent || !title) return agent || name;
  return (
    <span className={styles.parts}>
      {agent}
      <span className={styles.title}>{t('chat.name-title', { title })}</span>
    </span>
  );
}
