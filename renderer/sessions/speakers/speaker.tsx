import { Icon } from '../../kit/icons/icon.tsx';
import { speakerInitials } from '../../kit/sessions/session-names.ts';
import styles from './speaker.module.css';
import type { SpeakerShade } from './speaker-shades.ts';

interface SpeakerProps {
  /** As the speaker is labelled beside it. */
  name: string;
  shade: SpeakerShade;
}

/** Who speaks, as a round badge: in a list of a session's speakers, the shades tell neighbours apart. */
export function Speaker({ name, shade }: SpeakerProps) {
  return (
    <span className={styles.speaker} data-shade={shade} aria-hidden="true">
      {speakerInitials(name) ?? <Icon name="userSolid" />}
    </span>
  );
}
