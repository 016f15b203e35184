/** The system's own choosers, small enough to stand in a sentence. */
import { useState } from 'react';
import { Icon } from '../../../kit/icons/icon.tsx';
import styles from './chip-fields.module.css';

interface ChoiceChipProps<Value> {
  label: string;
  value: Value;
  choices: readonly { value: Value; label: string; disabled?: boolean }[];
  onChange: (value: Value) => void;
}

export function ChoiceChip<Value extends string | number>(props: ChoiceChipProps<Value>) {
  const { label, value, choices, onChange } = props;
  return (
    <span className={styles.choice}>
      <select
        className={styles.chip}
        aria-label={label}
        value={value}
        onChange={({ target }) => {
          const chosen = choices[target.selectedIndex];
          if (chosen) onChange(chosen.value);
        }}
      >
        {choices.map((choice) => (
          <option key={choice.value} value={choice.value} disabled={choice.disabled}>
            {choice.label}
          </option>
        ))}
      </select>
      <Icon name="chevronDown" />
    </span>
  );
}

interface ClockChipProps {
  type: 'date' | 'time';
  label: string;
  value: string;
  invalid: boolean;
  onChange: (value: string) => void;
}

/** Without a last day the field takes years of six digits. */
const LAST_DAY = '9999-12-31';

/** Half typed, it has no value. That changes nothing, and what it had comes back when it is left. */
export function ClockChip({ type, label, value, invalid, onChange }: ClockChipProps) {
  const [isEmptied, setEmptied] = useState(false);
  return (
    <input
      className={styles.chip}
      type={type}
      max={type === 'date' ? LAST_DAY : undefined}
      aria-label={label}
      aria-invalid={invalid}
      value={isEmptied ? '' : value}
      onChange={({ target }) => {
        setEmptied(target.value === '');
        if (target.value) onChange(target.value);
      }}
      onBlur={() => setEmptied(false)}
    />
  );
}
