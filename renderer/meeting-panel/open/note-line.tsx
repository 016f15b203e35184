import type { PanelMeeting } from '../../../main/live/panel/panel-messages.ts';
import { bridge, t } from '../bridge.ts';
import { TextLink } from '../controls/text-link.tsx';
import { sourceWarningCopy } from '../pill/pill-tooltip.ts';
import styles from './open-panel.module.css';

/** Says which sound is missing. It is there while empty, too: only then is a new note read out. */
export function NoteLine({ meeting: { meetingId, note } }: { meeting: PanelMeeting }) {
  const hearAll = () => bridge.meeting({ type: 'meetingAudio', meetingId, meetingAudio: 'all' });
  return (
    <p className={styles.note} data-kind={note?.kind} aria-live="polite">
      {note?.kind === 'sourceUnavailable' && sourceWarningCopy(note, t)}
      {note?.kind === 'noSoundYet' && t('meeting-helper.no-sound-yet')}
      {note?.kind === 'noSoundYet' && note.fix && (
        <>
          {' · '}
          <TextLink text={t('meeting-helper.switch-to-all-sound')} onClick={hearAll} />
        </>
      )}
    </p>
  );
}
