import { CaptionedRows } from '../../kit/lists/link-rows.tsx';
import { t } from '../../kit/translator.ts';
import { Speaker } from '../speakers/speaker.tsx';
import { speakerShades } from '../speakers/speaker-shades.ts';
import styles from './speaker-list.module.css';

/** Who spoke in a session, in the order in which they began. */
export function SpeakerList({ names }: { names: readonly string[] }) {
  if (names.length === 0) return null;
  const shadeOf = speakerShades();
  return (
    <CaptionedRows caption={t('sessions.speakers')}>
      <ul className={styles.speakers}>
        {names.map((name) => (
          <li key={name}>
            <Speaker name={name} shade={shadeOf(name)} />
            <span title={name}>{name}</span>
          </li>
        ))}
      </ul>
    </CaptionedRows>
  );
}
