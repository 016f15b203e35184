/*
 * Switches the reader between transcript and notes, and counts on the transcript's tab what has
 * come since the notes were opened.
 */
import { SegmentedControl } from '../../kit/controls/segmented-control.tsx';
import { t } from '../bridge.ts';
import type { Reader } from './reader.ts';
import styles from './transcript.module.css';
import { useNewLines, useView } from './use-reader.ts';

export function TabSwitch({ reader, className }: { reader: Reader; className: string | undefined }) {
  const { tab, seenOnNotes } = useView(reader);
  // The reader's showTab fills seenOnNotes when the notes open and clears it on the way back, so
  // the count starts afresh with each visit.
  const count = useNewLines(seenOnNotes);
  const trailing = count > 0 && (
    <span className={styles.count}>{t('meeting-helper.new-lines', { count })}</span>
  );

  return (
    <SegmentedControl
      className={className}
      label={t('live-meeting.tabs-label')}
      options={[
        { value: 'transcript', label: t('live-meeting.transcript'), trailing },
        { value: 'notes', label: t('live-meeting.notes') },
      ]}
      value={tab}
      onChange={reader.showTab}
    />
  );
}
