import { afterEach, expect, test } from 'vitest';
import { forgetDrafts } from '../draft/draft-store.ts';
import { moveWholeDraft } from '../draft/move-whole-draft.ts';
import { hold } from '../draft/send-holds.ts';
import { readStrip } from '../draft/strip-store.ts';
import { type CheckingBridge, lookAtFiles } from './look-at-files.ts';
import { addLookedAt, addOnceSeen } from './use-attach.ts';

afterEach(forgetDrafts);

const bridge: CheckingBridge = {
  files: { pathFor: (file) => (file instanceof File && file.type === '' ? file.name : '') },
  agents: {
    attachments: {
      async check(paths) {
        if (paths.includes('broken')) throw new Error('no answer');
        return paths.map((name) =>
          name === 'folder' || name === 'too_large'
            ? { ok: false, name, reason: name }
            : { ok: true, path: name, name, mime: 'x/y', bytes: 1 },
        );
      },
    },
  },
};
const onDisk = (...names: string[]) => names.map((name) => new File([], name));
const screenshot = new File(['png'], 'image.png', { type: 'image/png' });

test.each<[string, File[], string[], string[]]>([
  [
    'each refused file is named, in order',
    [
      ...onDisk('folder', 'a'),
      screenshot,
      new File(['x'], 'page', { type: 'text/html' }),
      ...onDisk('too_large'),
    ],
    ['a', 'Pasted image.png'],
    [
      "folder is a folder, so it wasn't added.",
      "Couldn't read page, so it wasn't added.",
      "too_large is over 500 MB, so it wasn't added.",
    ],
  ],
  [
    'of twelve, ten are added',
    onDisk(...'abcdefghijkl'),
    [...'abcdefghij'],
    ['You can attach up to 10 files per message.'],
  ],
  [
    'a check that fails adds nothing',
    [screenshot, ...onDisk('broken')],
    [],
    ["Couldn't add the files. Try again."],
  ],
])('%s', async (_, files, added, notes) => {
  expect(addLookedAt('k', await lookAtFiles(bridge, files, 'noriva'))).toEqual(notes);
  expect(readStrip('k').map(({ name }) => name)).toEqual(added);
});

test('a draft into which a message is being withdrawn says to wait', async () => {
  hold('k');
  expect(addLookedAt('k', await lookAtFiles(bridge, onDisk('a'), 'agent'))).toEqual([
    'Wait until the withdrawn message is back in the message box.',
  ]);
});

test('a file that was still looked at when its new chat got an id lands in that chat', async () => {
  const adding = addOnceSeen('new chat', lookAtFiles(bridge, onDisk('a'), 'noriva'));
  moveWholeDraft('new chat', 'its id');
  await adding;
  expect([readStrip('new chat'), readStrip('its id').map(({ name }) => name)]).toEqual([[], ['a']]);
});
