import { memo } from 'react';
import type { LiveLine } from '../../../main/live/live-meeting.ts';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { clockAt, whoLabel } from '../../kit/live/meeting-words.ts';
import { t } from '../../kit/translator.ts';
import { Speaker } from '../speakers/speaker.tsx';
import type { SpeakerShade } from '../speakers/speaker-shades.ts';
import { partsOf } from './live-lines.ts';
import styles from './live-transcript.module.css';

interface LiveLineRowProps {
  line: LiveLine;
  startedAt: string;
  shade: SpeakerShade;
  onAdd: (lineId: string) => void;
}

/** Drawn once: a line doesn't change while others follow it. */
export const LiveLineRow = memo(function LiveLineRow({ line, startedAt, shade, onAdd }: LiveLineRowProps) {
  const name = whoLabel(line.who) || t('ui.speaker');
  return (
    <div className={styles.line}>
      <Speaker name={name} shade={shade} />
      <div className={styles.words}>
        <header>
          <strong>{name}</strong>
          <time>{clockAt(startedAt, line.startMs)}</time>
        </header>
        <p>
          <LineText line={line} />
        </p>
      </div>
      <span className={styles.add}>
        <IconButton icon="plus" label={t('live-meeting.add-to-notes')} small onClick={() => onAdd(line.id)} />
      </span>
    </div>
  );
});

export function LineText({ line }: { line: Pick<LiveLine, 'text' | 'entities'> }) {
  return partsOf(line).map(({ text, entity }, place) =>
    entity === undefined ? (
      text
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a line stay where they are
      <mark key={place} data-entity={entity}>
        {text}
      </mark>
    ),
  );
}
