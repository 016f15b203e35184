import { useMemo } from 'react';
import type { LiveLine } from '../../../main/live/live-meeting.ts';
import { useStore } from '../../kit/data/store.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { markCaughtUp } from '../../kit/live/live-meeting.ts';
import { missedMinutes, type UnseenSpeech } from '../../kit/live/unseen-speech.ts';
import { t } from '../../kit/translator.ts';
import type { Follower } from './follower.ts';
import styles from './live-transcript.module.css';

interface MissedButtonsProps {
  follower: Follower;
  lines: readonly LiveLine[];
  unseen: UnseenSpeech;
  /** Asks what was said meanwhile, after much of it. */
  onAskMissed?: () => void;
}

/** Float over the transcript while there is more than it shows. */
export function MissedButtons({ follower, lines, unseen, onAskMissed }: MissedButtonsProps) {
  const { seenAbove } = useStore(follower.view);
  const count = useMemo(
    () => (seenAbove ? lines.filter(({ id }) => !seenAbove.has(id)).length : 0),
    [lines, seenAbove],
  );
  if (!seenAbove && !onAskMissed) return null;
  return (
    <div className={styles.floating}>
      {onAskMissed && (
        <button
          type="button"
          data-raised
          onClick={() => {
            follower.releaseGap();
            onAskMissed();
            markCaughtUp();
          }}
        >
          <Icon name="noriva" />
          {t('live-meeting.what-did-i-miss')}
          <small>{t('live-meeting.missed-gap', { minutes: missedMinutes(lines, unseen) })}</small>
        </button>
      )}
      {seenAbove && (
        <button
          type="button"
          data-raised
          aria-label={t('live-meeting.to-latest')}
          title={t('live-meeting.to-latest')}
          onClick={follower.toNewest}
        >
          <Icon name="chevronDown" />
          {count > 0 && t('meeting-helper.new-lines', { count })}
        </button>
      )}
    </div>
  );
}
