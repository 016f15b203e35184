import { Chip } from './chip.tsx';
import styles from './filter-chips.module.css';

interface FilterChipsProps<Value extends string> {
  options: readonly { value: Value; label: string }[];
  value: Value;
  onChange: (value: Value) => void;
  label: string;
}

/** Narrows a list to one kind. */
export function FilterChips<Value extends string>(props: FilterChipsProps<Value>) {
  const { options, value, onChange, label } = props;
  return (
    <div className={styles.chips} role="tablist" aria-label={label}>
      {options.map((option) => (
        <Chip
          key={option.value}
          name={option.label}
          role="tab"
          aria-selected={option.value === value}
          onClick={() => onChange(option.value)}
        />
      ))}
    </div>
  );
}
