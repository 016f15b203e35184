import { shortcutLabel } from '../kit/shortcut-label.ts';
import { t } from '../kit/translator.ts';
import { ClosableTab } from './closable-tab.tsx';
import { tabLabel, type WindowTabs } from './navigation/window-tabs.ts';

interface TabStripProps {
  tabs: WindowTabs;
  onSelect: (index: number) => void;
  onClose: (index: number) => void;
}

/** The window's tabs, in its title band. */
export function TabStrip({ tabs: { tabs, active }, onSelect, onClose }: TabStripProps) {
  return (
    <div className="tab-strip" role="tablist" aria-label={t('tabs.strip')}>
      {tabs.map((tab, index) => {
        const label = tabLabel(tab);
        return (
          <ClosableTab
            key={tab.id}
            label={label}
            hint={label}
            selected={index === active}
            onSelect={() => onSelect(index)}
            close={{
              label: t('tabs.close', { label }),
              hint: t('tabs.close-key', { key: shortcutLabel('⌘W') }),
              onClose: () => onClose(index),
            }}
          />
        );
      })}
    </div>
  );
}
