import { memo } from 'react';
import { shortcutLabel } from '../../kit/formats/shortcut-label.ts';
import { ClosableTab, TabRow } from '../../kit/right-column/tab-row.tsx';
import { t } from '../../kit/translator.ts';
import { tabLabel, type WindowTab, type WindowTabs } from '../navigation/window-tabs.ts';
import { placeName } from '../places/place-names.tsx';
import type { WindowLists } from '../state/use-window-lists.ts';

interface TabStripProps {
  tabs: WindowTabs;
  lists: WindowLists;
  onSelect: (index: number) => void;
  onClose: (index: number) => void;
}

/** The window's tabs, in its title band. */
export function TabStrip({ tabs: { tabs, active }, lists, onSelect, onClose }: TabStripProps) {
  return (
    <div className="tab-strip">
      <TabRow label={t('tabs.strip')} selected={active} count={tabs.length}>
        {tabs.map((tab, index) => (
          <StripTab
            key={tab.id}
            label={threadName(tab, lists) || tabLabel(tab)}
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

/** A thread may get another name while its tab is behind. */
function threadName({ navigation }: WindowTab, lists: WindowLists): string | undefined {
  const { view } = navigation.page;
  return (view.topic ?? view.conversationId) ? placeName(view, lists) : undefined;
}

interface StripTabProps extends Omit<TabStripProps, 'tabs' | 'lists'> {
  label: string;
  index: number;
  selected: boolean;
}

/** Another tab in front is no reason to draw all of them anew. */
const StripTab = memo(function StripTab({ label, index, selected, onSelect, onClose }: StripTabProps) {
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
