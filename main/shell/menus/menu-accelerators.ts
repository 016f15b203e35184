import { canonicalAccelerator } from '../../dictation/keys/key-spec.ts';
import { buildAppMenu } from './app-menu.ts';
import type { MenuItem } from './menu-row.ts';

/** The keys that the application menu answers to, each with the name of its item: no shortcut may take them. */
export function menuAccelerators(platform: NodeJS.Platform): Map<string, string> {
  const nothing = () => {};
  const menu = buildAppMenu({
    platform,
    appName: 'Noriva',
    isDev: false,
    tovra: false,
    navigate: nothing,
    windows: { tab: nothing, newWindow: nothing },
    toggleSidebar: nothing,
    toggleList: nothing,
    attachFiles: nothing,
    reportProblem: nothing,
  });
  const keys = new Map<string, string>();
  for (const { accelerator, label = '' } of everyItem(menu)) {
    const canonical = accelerator && canonicalAccelerator(accelerator, platform);
    if (canonical && !keys.has(canonical)) keys.set(canonical, label);
  }
  return keys;
}

function everyItem(items: MenuItem[]): MenuItem[] {
  return items.flatMap((item) => [item, ...(Array.isArray(item.submenu) ? everyItem(item.submenu) : [])]);
}
