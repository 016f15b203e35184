import { expect, test } from 'vitest';
import { buildContextMenu } from './context-menu.ts';
import { inSystemTerms } from './system-terms.ts';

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
  Reflect.apply(menu[0]?.click ?? (() => {}), undefined, []);
  expect(chosen).toEqual(['pin']);
});

test('a label is shown as it reads, whatever the system takes signs for', () => {
  const menu = [{ label: 'R&D', submenu: [{ label: 'Codex', sublabel: 'Q&A' }, { role: 'copy' as const }] }];
  expect(inSystemTerms(menu, 'win32')).toEqual([
    { label: 'R&&D', submenu: [{ label: 'Codex (Q&&A)' }, { role: 'copy' }] },
  ]);
  expect(inSystemTerms(menu, 'darwin')[0]?.submenu).toMatchObject([{ label: 'Codex', sublabel: 'Q&&A' }, {}]);
});
