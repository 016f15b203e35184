import { type ReactNode, useId } from 'react';
import styles from './form-sheet.module.css';
import { Sheet } from './sheet.tsx';

interface FormSheetProps {
  title: string;
  subtitle?: string;
  close: () => void;
  children: ReactNode;
}

/** A modal panel for something to fill in. What it holds decides where the focus begins. */
export function FormSheet({ title, subtitle, close, children }: FormSheetProps) {
  const heading = useId();
  return (
    <Sheet role="dialog" aria-labelledby={heading} className={styles.form} close={close}>
      <header>
        <h2 id={heading}>{title}</h2>
        {subtitle && <p>{subtitle}</p>}
      </header>
      {children}
    </Sheet>
  );
}
