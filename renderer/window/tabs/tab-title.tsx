import { type ReactNode, useCallback, useContext } from 'react';
import { TitleContext } from '../../kit/page/page-title.tsx';
import { nameActive } from '../navigation/window-tabs.ts';
import type { ChangeTabs } from './use-window-tabs.ts';

/**
 * The tab in front bears the name of its page. It hears it from the page itself, since two tabs may show the same:
 * what the window is called doesn't change then.
 */
export function TabTitle({ change, children }: { change: ChangeTabs; children: ReactNode }) {
  const report = useContext(TitleContext);
  const reported: typeof report = useCallback(
    (how) => {
      const title = how(undefined)?.title;
      if (title) change((tabs) => nameActive(tabs, title));
      report(how);
    },
    [report, change],
  );
  return <TitleContext value={reported}>{children}</TitleContext>;
}
