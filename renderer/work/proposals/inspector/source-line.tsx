import { IconButton } from '../../../kit/controls/icon-button.tsx';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import type { SessionAudio } from '../../../kit/sessions/use-session-audio.ts';
import { t } from '../../../kit/translator.ts';
import type { ProposalMeeting } from '../opened-proposal.ts';
import { momentLabel } from '../rules/proposal-words.ts';
import styles from './source-line.module.css';

interface SourceLineProps {
  meeting: ProposalMeeting;
  /** When in the meeting it came up. */
  atMs?: number;
  audio?: SessionAudio;
  onOpenSession: (sessionId: string, atMs?: number) => void;
}

export function SourceLine({ meeting: { sessionId, title }, atMs, audio, onOpenSession }: SourceLineProps) {
  const open = () => onOpenSession(sessionId, atMs);
  return (
    <div>
      <div className={styles.line}>
        <button type="button" className={styles.meeting} title={title} onClick={open}>
          <Icon name="mic" />
          <span className={styles.title}>{title}</span>
          {atMs !== undefined && <span className={styles.moment}> ({momentLabel(atMs)})</span>}
        </button>
        {audio && atMs !== undefined && (
          <IconButton
            small
            icon={audio.playing ? 'pause' : 'play'}
            label={audio.playing ? t('ui.pause') : t('ui.play-from', { moment: momentLabel(atMs) })}
            onClick={audio.playing ? audio.toggle : () => audio.playFrom(atMs)}
          />
        )}
        <IconButton small icon="chevronRight" label={t('proposals.open-meeting', { title })} onClick={open} />
      </div>
      {audio?.failed && <InlineError>{t('ui.went-wrong')}</InlineError>}
    </div>
  );
}
