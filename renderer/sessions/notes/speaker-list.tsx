import { t } from '../../kit/translator.ts';
import { Speaker } from '../speakers/speaker.tsx';
import { speakerShades } from '../speakers/speaker-shades.ts';
import styles from './session-follow-ups.module.css';

/** Who spoke in a session, in the order in which they began. */
export function SpeakerList({ names }: { names: readonly string[] }) {
  if (names.length === 0) return null;
  const shadeOf = speakerShades();
  return (
    <section className={styles.group}>
      <h3>{t('sessions.speakers')}</h3>
      <ul className={styles.speakers}>
        {names.map((name) => (
          <li key={name}>
            <Speaker name={name} shade={shadeOf(name)} />
            <span title={name}>{name}</span>
          </li>
        ))}
      </ul>
    </section>
  );
}
