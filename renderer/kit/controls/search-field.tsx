import { Icon } from '../icons/icon.tsx';
import styles from './search-field.module.css';

interface SearchFieldProps {
  className?: string;
  label: string;
  value: string;
  onChange: (value: string) => void;
}

export function SearchField({ className, label, value, onChange }: SearchFieldProps) {
  return (
    <span className={className ? `${styles.field} ${className}` : styles.field}>
      <Icon name="search" />
      <input
        type="search"
        placeholder={label}
        aria-label={label}
        spellCheck={false}
        value={value}
        onChange={(event) => onChange(event.currentTarget.value)}
      />
    </span>
  );
}
