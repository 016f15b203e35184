import { SegmentedControl } from '../kit/controls/segmented-control.tsx';
import { NOTE_LEVEL_LABEL, NOTE_LEVELS, type NoteLevel } from '../kit/notes/note-levels.ts';
import { t } from '../kit/translator.ts';
import styles from './level-tabs.module.css';

interface LevelTabsProps {
  level: NoteLevel;
  levels: readonly NoteLevel[];
  onChoose: (level: NoteLevel) => void;
}

export function LevelTabs({ level, levels, onChoose }: LevelTabsProps) {
  return (
    <SegmentedControl
      fitted
      className={styles.levels}
      label={t('notes.detail')}
      value={level}
      options={levels.map((value) => ({
        value,
        label: NOTE_LEVEL_LABEL[value],
        leading: <Density level={value} />,
      }))}
      onChange={(chosen) => chosen !== level && onChoose(chosen)}
    />
  );
}

/** A level's mark: as many bars as the text has detail. */
function Density({ level }: { level: NoteLevel }) {
  const most = NOTE_LEVELS.indexOf(level);
  return (
    <span className={styles.density} aria-hidden="true">
      {NOTE_LEVELS.slice(0, most + 1).map((each) => (
        <span key={each} />
      ))}
    </span>
  );
}
