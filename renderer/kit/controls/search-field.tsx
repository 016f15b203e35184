import { type Ref, useEffect, useRef } from 'react';
import { Icon } from '../icons/icon.tsx';
import styles from './search-field.module.css';

interface SearchFieldProps {
  ref?: Ref<HTMLInputElement>;
  className?: string;
  label: string;
  /** What can be searched for, where the label doesn't say it. */
  placeholder?: string;
  value: string;
  onChange: (value: string) => void;
}

export function SearchField(props: SearchFieldProps) {
  const { ref, className, label, placeholder = label, value, onChange } = props;
  return (
    <span className={className ? `${styles.field} ${className}` : styles.field}>
      <Icon name="search" />
      <input
        ref={ref}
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

/** The search field of a layer that opens to be searched. */
export function FocusedSearch(props: Omit<SearchFieldProps, 'ref'>) {
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus({ preventScroll: true }), []);
  return <SearchField {...props} ref={field} />;
}
