import { memo } from 'react';
import { shortcutLabel } from '../../kit/formats/shortcut-label.ts';
import { ClosableTab, TabRow } from '../../kit/right-column/tab-row.tsx';
import { t } from '../../kit/translator.ts';
import { tabLabel, type WindowTab, type WindowTabs } from '../navigation/window-tabs.ts';

interface TabStripProps {
  tabs: WindowTabs;
  onSelect: (index: number) => void;
  onClose: (index: number) => void;
}

/** The window's tabs, in its title band. */
export function TabStrip({ tabs: { tabs, active }, onSelect, onClose }: TabStripProps) {
  return (
    <div className="tab-strip">
      <TabRow label={t('tabs.strip')} selected={active} count={tabs.length}>
        {tabs.map((tab, index) => (
          <StripTab
            key={tab.id}
            tab={tab}
            index={index}
            selected={index === active}
            onSelect={onSelect}
            onClose={onClose}
          />
        ))}
      </TabRow>
    </div>
  );
}

interface StripTabProps extends Omit<TabStripProps, 'tabs'> {
  tab: WindowTab;
  index: number;
  selected: boolean;
}

/** Another tab in front is no reason to draw all of them anew. */
const StripTab = memo(function StripTab({ tab, index, selected, onSelect, onClose }: StripTabProps) {
  const label = tabLabel(tab);
  return (
    <ClosableTab
      label={label}
      hint={label}
      selected={selected}
      onSelect={() => onSelect(index)}
      close={{
        label: t('tabs.close', { label }),
        hint: t('tabs.close-key', { key: shortcutLabel('⌘W') }),
        onClose: () => onClose(index),
      }}
    />
  );
});
