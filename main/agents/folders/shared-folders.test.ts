import { symlinkSync } from 'node:fs';
import { expect, test } from 'vitest';
import { emptyHome } from '../state-folder/home.fixture.ts';
import { createPageFolders } from './page-folders.ts';
import type { ListedFolder } from './shared-folder.ts';
import { createSharedFolders } from './shared-folders.ts';

function sharing(list?: unknown) {
  const home = emptyHome();
  if (list !== undefined) home.file('state/workspaces.json', list);
  const folders = createSharedFolders({ ...home, platform: 'darwin', wording: { onThis: (text) => text } });
  return { ...home, folders, stored: () => JSON.parse(home.text('state/workspaces.json')) };
}

/** The default has a star. */
const labels = (folders: ListedFolder[]) =>
  folders.map(({ label, isDefault }) => (isDefault ? `${label}*` : label));

test('the first folder is made once, and a list that was emptied stays empty', async () => {
  const { folders, at } = sharing();
  await folders.ensureNorivaFolder();
  expect(await folders.readFolders()).toEqual([
    { path: at('Noriva'), label: 'Noriva', isDefault: true, noriva: true },
  ]);
  await folders.removeFolder(at('Noriva'));
  await folders.ensureNorivaFolder();
  expect(await folders.readFolders()).toEqual([]);
});

test('a folder is shared by its real path, once, and one of them is always the default', async () => {
  const { folders, folder, at, stored } = sharing([{ path: '~/site', note: 'by hand' }, { path: 7 }]);
  symlinkSync(folder('app'), at('link'), 'junction');
  await Promise.all([folders.addFolder(at('link')), folders.addFolder(at('app'))]);
  expect(labels(await folders.addFolder(folder('docs')))).toEqual(['site*', 'app', 'docs']);
  expect(labels(await folders.renameFolder(at('app'), ' The app '))).toEqual(['site*', 'The app', 'docs']);
  expect(labels(await folders.setDefaultFolder(at('docs')))).toEqual(['site', 'The app', 'docs*']);
  expect(labels(await folders.renameFolder(at('app'), ' '))).toEqual(['site', 'app', 'docs*']);
  await folders.removeFolder(at('docs'));
  expect(stored()).toEqual([{ path: '~/site', note: 'by hand', default: true }, { path: at('app') }]);
});

test('a folder that is used becomes the default only where none was chosen', async () => {
  const { folders, folder } = sharing([{ path: '~/site' }]);
  await folders.useFolder(folder('app'));
  await folders.useFolder(folder('docs'));
  expect(labels(await folders.readFolders())).toEqual(['site', 'app*', 'docs']);
});

test('says why it refuses, and leaves a list that it cannot read as it is', async () => {
  const { folders, file, folder, at, text } = sharing([{ path: '~/site' }]);
  await expect(folders.addFolder('site')).rejects.toThrow('Choose a folder.');
  await expect(folders.addFolder(file('notes.txt'))).rejects.toThrow('That folder is not there any more.');
  await expect(folders.removeFolder('~/site')).rejects.toThrow('That folder is not on the list.');
  await expect(folders.renameFolder(at('site'), 'x'.repeat(61))).rejects.toThrow('That name is too long.');
  file('state/workspaces.json', '[{,]');
  await expect(folders.addFolder(folder('app'))).rejects.toThrow('could not be read');
  expect(text('state/workspaces.json')).toBe('[{,]');
});

test('a page shares no folder that it was not offered', async () => {
  const { folders, folder, at } = sharing([{ path: '~/site' }]);
  const usual = ['site', 'app'].map((label) => ({ path: folder(label), label }));
  const page = createPageFolders({
    folders,
    usualFolders: async () => usual,
    chooseFolder: async () => undefined,
  });
  await expect(page.useUsualFolder(at('app'))).rejects.toThrow('not there any more');
  expect([await page.usualFolders(), await page.addFolder()]).toEqual([usual.slice(1), null]);
  await expect(page.useUsualFolder(folder('.ssh'))).rejects.toThrow('not there any more');
  expect(labels(await page.useUsualFolder(at('app')))).toEqual(['site*', 'app']);
});
