import type { ReactNode } from 'react';
import { t } from '../translator.ts';
import { ClosableTab, TabRow } from './tab-row.tsx';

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
  onClose?: (value: string) => void;
  label: string;
}

/** The views of a column. */
export function ViewTabs({ options, value, onChange, onClose, label }: ViewTabsProps) {
  return (
    <TabRow label={label} selected={value} count={options.length}>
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
                  onClose: () => onClose?.(option.value),
                }
              : undefined
          }
        />
      ))}
    </TabRow>
  );
}
