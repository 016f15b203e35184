import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import type { SessionAudio } from '../../kit/sessions/use-session-audio.ts';
import { t } from '../../kit/translator.ts';
import styles from './who-sheet.module.css';
import { quoted } from './who-subject.ts';

/** Something that the speaker said, to be heard if there is a recording of it. */
export function QuotedLine({ turn, audio }: { turn: TranscriptTurn; audio?: SessionAudio }) {
  const { text, offsetMs, audioId } = turn;
  const canPlay = audio !== undefined && offsetMs !== undefined && audioId === audio.fileId;
  return (
    <div className={styles.quote}>
      {canPlay && (
        <IconButton
          small
          icon="playSolid"
          label={t('speakers.play')}
          onClick={() => audio.playFrom(offsetMs)}
        />
      )}
      <p>{quoted(text)}</p>
    </div>
  );
}
