import type { ReactNode } from 'react';
import { Chip } from '../../kit/controls/chip.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { t } from '../../kit/translator.ts';
import { WhoSheet } from '../naming/who-sheet.tsx';
import type { SpeakerGroup } from './lines.ts';
import styles from './speaker-chips.module.css';

interface SpeakerChipsProps {
  groups: readonly SpeakerGroup[];
  /** The key of the group that is shown alone. */
  selected?: string;
  /** All lines are shown. */
  all: boolean;
  onSelect: (speaker: number | undefined) => void;
  children?: ReactNode;
}

/** Narrows a transcript to one speaker. Pressed again, a speaker's chip asks who that is. */
export function SpeakerChips({ groups, selected, all, onSelect, children }: SpeakerChipsProps) {
  return (
    <div className={styles.row}>
      <fieldset className={styles.chips} aria-label={t('speakers.label')}>
        <Chip all name={t('speakers.all')} aria-pressed={all} onClick={() => onSelect(undefined)} />
        {groups.map((group) => (
          <SpeakerChip
            key={group.key}
            group={group}
            pressed={group.key === selected}
            onSelect={() => onSelect(group.speakerNos[0])}
          />
        ))}
      </fieldset>
      {children}
    </div>
  );
}

interface SpeakerChipProps {
  group: SpeakerGroup;
  pressed: boolean;
  onSelect: () => void;
}

function SpeakerChip({ group, pressed, onSelect }: SpeakerChipProps) {
  const { name, label, speakerNos, person, guess } = group;
  const canBeNamed = pressed && speakerNos.length === 1;
  const action = guess ? t('speakers.check') : t('speakers.add-name');
  const className = person ? styles.chip : `${styles.chip} ${styles.unnamed}`;
  return (
    <span className={className}>
      <Popover
        label={t('speakers.who-is', { name })}
        className={styles.sheet}
        trigger={({ open, toggle }) => (
          <Chip
            name={canBeNamed && !person ? `${label} · ${action}` : label}
            opens={canBeNamed && person !== undefined}
            aria-pressed={pressed}
            aria-expanded={canBeNamed ? open : undefined}
            onClick={canBeNamed || open ? toggle : onSelect}
          />
        )}
      >
        {(close, setLocked) => (
          <WhoSheet speakerNos={speakerNos} entry="speaker_filter" close={close} setLocked={setLocked} />
        )}
      </Popover>
    </span>
  );
}
