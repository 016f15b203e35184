/*
 * Drives createPanelAsk with a bridge that records its messages and a picture whose reading the
 * test ends by hand, so that Ask can be pressed while a file is still being read. Nothing may be
 * sent before the reading ends; then the question goes out once or, where something changed
 * meanwhile, not at all.
 */
import { expect, test, vi } from 'vitest';
import { createTranslator } from '../../../catalogs/translator.ts';
import { later } from '../../kit/page.fixture.ts';
import { createPanelAsk } from './panel-ask.ts';

/** A screenshot takes as long to read as the test likes. */
function picture() {
  // read ends the wait with a failure, and the first test shows that the picture is attached all
  // the same.
  const drawn = later<never>();
  vi.stubGlobal('createImageBitmap', () => drawn.promise);
  return { file: new File(['x'], 'image.png', { type: 'image/png' }), read: () => drawn.fail('No picture') };
}

function open() {
  const sent: unknown[] = [];
  // The empty path makes each file go through reading instead of being attached at once.
  const ask = createPanelAsk({
    meetingId: 'one',
    bridge: { act() {}, meeting: (message) => sent.push(message), pathFor: () => '' },
    t: createTranslator('en-US'),
    newId: () => 'id',
  });
  ask.openField();
  return { ask, sent };
}

test('a question waits for the picture that was pasted for it, and is asked once', async () => {
  const { ask, sent } = open();
  const { file, read } = picture();
  const added = ask.files.add([file]);
  expect(ask.hasQuestion()).toBe(true);
  ask.draft.set('What is this?');
  // The second press takes the place of the first, so one question follows and not two.
  for (const _ of ['pressed', 'pressed again']) ask.askQuestion(ask.draft.get());
  expect([sent, ask.draft.get()]).toEqual([[], 'What is this?']);
  read();
  await added;
  expect(sent).toMatchObject([{ question: 'What is this?', files: [{ name: 'Pasted image.png' }] }]);
  expect([ask.draft.get(), ask.files.strip.get().items]).toEqual(['', []]);
});

test.each<[string, (ask: ReturnType<typeof open>['ask']) => unknown]>([
  ['more is written', (ask) => ask.draft.set('What is this? And')],
  ['a file is refused', (ask) => ask.files.add([new File(['x'], 'words.txt')])],
  ['Ask is closed', (ask) => ask.closeAsk()],
])('it is not asked where meanwhile %s', async (_, change) => {
  const { ask, sent } = open();
  const { file, read } = picture();
  const added = ask.files.add([file]);
  ask.draft.set('What is this?');
  ask.askQuestion(ask.draft.get());
  // The refused file ends its own add while the picture is still being read, and its note drops
  // the waiting press.
  await change(ask);
  read();
  await added;
  expect(sent).toEqual([]);
});
