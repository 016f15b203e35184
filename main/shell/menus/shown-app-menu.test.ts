import type { MenuItemConstructorOptions } from 'electron';
import { afterEach, expect, test } from 'vitest';
import { chooseLanguage, t } from '../../../catalogs/app-language.ts';
import { createShownAppMenu } from './shown-app-menu.ts';

afterEach(() => chooseLanguage('en-US'));

function menuOf(extra: MenuItemConstructorOptions[] = []): MenuItemConstructorOptions[] {
  return [{ label: t('menu.file'), submenu: [{ label: 'Noriva', click: () => {} }, ...extra] }];
}

function show() {
  const set: MenuItemConstructorOptions[][] = [];
  const items: Record<string, { enabled: boolean; checked: boolean }> = {
    'toggle-list': { enabled: false, checked: false },
    'attach-files': { enabled: false, checked: false },
    'sidebar-rail': { enabled: false, checked: false },
  };
  const front = { hasList: false, rail: null as boolean | null, canAttach: false };
  const menu = createShownAppMenu({
    set: (menu) => set.push(menu),
    item: (id) => items[id],
    front: {
      focusedHasList: () => front.hasList,
      focusedSidebarRail: () => front.rail,
      focusedCanAttach: () => front.canAttach,
    },
  });
  return { menu, set, items, front };
}

test('a menu that would read the same is not set again', () => {
  const { menu, set } = show();
  menu.show(menuOf());
  menu.show(menuOf());
  expect(set).toHaveLength(1);
  menu.show(menuOf([{ label: 'Check for Updates…' }]));
  menu.show(menuOf([{ label: 'Check for Updates…', enabled: false }]));
  chooseLanguage('ja-JP');
  menu.show(menuOf([{ label: 'Check for Updates…', enabled: false }]));
  expect(set).toHaveLength(4);
});

test('what the window in front reports holds for a new menu too', () => {
  const { menu, items, front } = show();
  Object.assign(front, { hasList: true, rail: true });
  menu.show(menuOf());
  expect(items).toEqual({
    'toggle-list': { enabled: true, checked: false },
    'attach-files': { enabled: false, checked: false },
    'sidebar-rail': { enabled: true, checked: true },
  });
  Object.assign(front, { hasList: false, rail: null, canAttach: true });
  menu.followFront();
  expect(items).toEqual({
    'toggle-list': { enabled: false, checked: false },
    'attach-files': { enabled: true, checked: false },
    'sidebar-rail': { enabled: false, checked: false },
  });
});
