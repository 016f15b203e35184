import { Icon } from '../icons/icon.tsx';
import styles from './search-field.module.css';

interface SearchFieldProps {
  className?: string;
  label: string;
  /** What can be searched for, where the label doesn't say it. */
  placeholder?: string;
  value: string;
  onChange: (value: string) => void;
}

export function SearchField(props: SearchFieldProps) {
  const { className, label, placeholder = label, value, onChange } = props;
  return (
    <span className={className ? `${styles.field} ${className}` : styles.field}>
      <Icon name="search" />
      <input
        type="search"
        placeholder={placeholder}
        aria-label={label}
        spellCheck={false}
        value={value}
        onChange={(event) => onChange(event.currentTarget.value)}
      />
    </span>
  );
}
