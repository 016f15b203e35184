import { expect, test } from 'vitest';
import { buildContextMenu } from './context-menu.ts';
import { foldSublabels } from './fold-sublabels.ts';

test('a page gets the menu that it described, and its choice back', () => {
  const chosen: string[] = [];
  const menu = buildContextMenu(
    [
      { id: 'pin', label: 'Pin', checked: false, accelerator: 'Alt+P' },
      { separator: true },
      {
        id: 'hand',
        label: 'Hand To',
        submenu: [{ id: 'codex', label: 'Codex', sublabel: 'Away', enabled: false }],
      },
    ],
    (id) => chosen.push(id),
  );
  expect(menu).toMatchObject([
    { label: 'Pin', type: 'checkbox', checked: false, accelerator: 'Alt+P', registerAccelerator: false },
    { type: 'separator' },
    { label: 'Hand To', submenu: [{ label: 'Codex', sublabel: 'Away', enabled: false }] },
  ]);
  expect(foldSublabels(menu)).toMatchObject([{}, {}, { submenu: [{ label: 'Codex (Away)' }] }]);
  Reflect.apply(menu[0]?.click ?? (() => {}), undefined, []);
  expect(chosen).toEqual(['pin']);
});
