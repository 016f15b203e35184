/*
 * Shows the news section of the bell and lets its buttons bring an announcement, shorten it or
 * take it back. News sets up a bridge that holds one release and remembers what was seen;
 * InTheBell keeps the announcements in state and passes them to the section's hook. The hook gives
 * two parts, the content and a layer, and both must be drawn.
 */
import { useState } from 'react';
import type { Announcement } from '../../main/shell/news/whats-new.ts';
import { ApiProvider } from '../kit/api.tsx';
import { Button } from '../kit/controls/button.tsx';
import { useWhatsNewSection } from '../notifications/whats-new/use-whats-new-section.tsx';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';

const page = (title: string, body: string) => ({ title, body, image: null, alt: null });

/**
 * Three pages, so that one can be lost while more than one remains.
 */
const TIDES: Announcement = {
  key: 'tides',
  date: '2026-11-27',
  title: 'Tides in every call',
  popup: true,
  url: 'https://docs.noriva.example/whats-new',
  highlights: [
    page(
      'Tides in every call',
      'When somebody names a harbour, its next high water stands beside the notes.',
    ),
    page('Harbours by name', 'Say the name as you know it. Noriva finds the harbour that you mean.'),
    page('Your own pier', 'A pier that is in no table takes the tide of its neighbour.'),
  ],
  more: ['Notes of a call open at what was decided.'],
  seen: false,
};

const RELEASE = {
  version: '1.4.0',
  date: '2026-11-02',
  title: 'Notes while you talk',
  url: 'https://docs.noriva.example/app/releases/1.4.0',
  highlights: [page('Notes while you talk', 'They are there before the call ends.')],
};

/** What the bell holds, with an announcement that comes, and changes, when its buttons are pressed. */
function InTheBell() {
  const [announcements, announce] = useState<Announcement[]>([]);
  const section = useWhatsNewSection(announcements);
  // Keeps the key 'tides' and the first 2 of 3 pages, so it is the same announcement changed, not
  // a new one. The slice is a copy, and TIDES stays whole for the next arrival.
  const shortened = { ...TIDES, highlights: TIDES.highlights.slice(0, 2) };
  return (
    <>
      <div style={{ display: 'flex', gap: 8 }}>
        <Button onClick={() => announce([TIDES])}>It arrives</Button>
        <Button onClick={() => announce([shortened])}>It loses a page</Button>
        <Button onClick={() => announce([])}>It is taken back</Button>
      </div>
      {section.content(() => {})}
      {section.layer}
    </>
  );
}

function News() {
  // Made once and kept in state: a new bridge on each render would forget what was seen, and
  // ApiProvider would run its effects again.
  const [api] = useState(() => {
    const seen = new Set<unknown>();
    // Marking answers true the first time for a key and false after that: 'tides' isn't in the
    // set, is added, and the size is then above 0; the second time the first half already fails.
    return bridgeWith({
      'whatsNew.get': () => ({ releases: [RELEASE] }),
      'whatsNew.markSeen': (key) => !seen.has(key) && seen.add(key).size > 0,
    });
  });
  return (
    <ApiProvider api={api}>
      <InTheBell />
    </ApiProvider>
  );
}

export const specimens: Specimens = { 'In the bell': News };
