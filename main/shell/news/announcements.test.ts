import { mkdirSync, mkdtempSync, rmdirSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createRecordFile } from '../../base/record-file.ts';
import { isTexts } from '../../base/values/stored-values.ts';
import { DOCS_ORIGIN } from '../guide/guide-site.ts';
import { createAnnouncements, parseAnnouncements } from './announcements.ts';

const NEWS = { title: 'Notes while you talk', date: '2026-02-01', more: ['And more.'], popup: true };

function open(file = join(mkdtempSync(join(tmpdir(), 'news-')), 'seen.json')) {
  let generation = 1;
  let userId: string | undefined = 'mika';
  const onChange = vi.fn();
  const announcements = createAnnouncements({
    environment: 'dev',
    seen: createRecordFile(file, isTexts),
    owner: async () => ({ sessionId: 'session', userId }),
    generation: () => generation,
    onChange,
  });
  const signIn = (next?: string) => {
    generation += 1;
    userId = next;
  };
  return { ...announcements, file, onChange, signIn };
}

test('each account claims a popup once, in one window, also after a restart', async () => {
  const first = open();
  await first.update({ news: NEWS }, 1);
  expect(first.markSeen('other')).toBe(false);
  expect([first.markSeen('news'), first.markSeen('news')]).toEqual([true, false]);
  expect(first.onChange).toHaveBeenCalledTimes(2);

  const { update, markSeen, items, signIn } = open(first.file);
  await update({ news: NEWS }, 1);
  expect(items()).toMatchObject([{ key: 'news', seen: true }]);
  expect(markSeen('news')).toBe(false);
  signIn('jonas');
  expect(items()).toEqual([]);
  await update({ news: NEWS }, 2);
  expect(items()).toMatchObject([{ seen: false }]);
  expect(markSeen('news')).toBe(true);
});

test('what was read under an earlier sign-in is nobody’s', async () => {
  const { update, items, signIn, onChange } = open();
  const late = update({ news: NEWS }, 1);
  signIn('jonas');
  await late;
  await update({ news: NEWS }, 1);
  signIn();
  await update({ news: NEWS }, 3);
  expect(items()).toEqual([]);
  expect(onChange).not.toHaveBeenCalled();
});

test('a claim that cannot be kept fails, and may be made again', async () => {
  const { update, markSeen, items, file } = open();
  await update({ news: NEWS }, 1);
  // A folder stands where the file is written first.
  mkdirSync(`${file}.tmp`);
  expect(() => markSeen('news')).toThrow();
  expect(items()).toMatchObject([{ seen: false }]);
  rmdirSync(`${file}.tmp`);
  expect(markSeen('news')).toBe(true);
});

test('announcements are read as far as they say something', () => {
  const [origin, other] = [DOCS_ORIGIN.prod, DOCS_ORIGIN.dev];
  const picture = (image: string) => ({ title: 'T', body: 'B', image, alt: 'A' });
  const shown = parseAnnouncements(
    {
      older: { ...NEWS, date: '2026-01-01', url: '/whats-new/notes', linkLabel: ' Read ', popup: 'yes' },
      empty: { ...NEWS, more: [''], highlights: [{ title: 'T' }] },
      undated: { ...NEWS, date: 'soon' },
      newer: {
        ...NEWS,
        linkLabel: ' ',
        highlights: ['/a.png', `${other}/b.png`, 'https://elsewhere.example/c.png'].map(picture),
        more: undefined,
      },
    },
    origin,
  );
  const none = { title: 'T', body: 'B', image: null, alt: null };
  expect(shown).toEqual([
    {
      key: 'newer',
      title: NEWS.title,
      date: NEWS.date,
      popup: true,
      url: `${origin}/whats-new`,
      highlights: [picture(`${origin}/a.png`), picture(`${other}/b.png`), none],
      more: [],
      seen: false,
    },
    {
      key: 'older',
      title: NEWS.title,
      date: '2026-01-01',
      popup: false,
      url: `${origin}/whats-new/notes`,
      linkLabel: 'Read',
      highlights: [],
      more: ['And more.'],
      seen: false,
    },
  ]);
});
