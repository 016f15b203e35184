import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { t } from '../../kit/translator.ts';
import { ClosableTab } from '../closable-tab.tsx';
import styles from './right-column.module.css';

export interface ViewTab {
  value: string;
  label: ReactNode;
  count?: number;
  closable?: boolean;
}

interface ViewTabsProps {
  options: readonly ViewTab[];
  value?: string;
  onChange: (value: string) => void;
  onClose: (value: string) => void;
  label: string;
}

/** A row of views, as many as there are: it scrolls to the one that is shown. */
export function ViewTabs({ options, value, onChange, onClose, label }: ViewTabsProps) {
  const row = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: they move the selected tab
  useLayoutEffect(() => {
    const selected = row.current?.querySelector('[aria-selected="true"]')?.parentElement;
    selected?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [value, options.length]);

  return (
    <div ref={row} className={styles.tabs} role="tablist" aria-label={label}>
      {options.map((option) => (
        <ClosableTab
          key={option.value}
          label={option.label}
          count={option.count}
          selected={option.value === value}
          onSelect={() => onChange(option.value)}
          close={
            option.closable
              ? {
                  label: t('agent.close'),
                  joined: true,
                  hint: t('agent.close'),
                  onClose: () => onClose(option.value),
                }
              : undefined
          }
        />
      ))}
    </div>
  );
}
