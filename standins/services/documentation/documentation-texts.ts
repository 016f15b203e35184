export interface GuidePage {
  /** Behind "/app/". */
  path: string;
  title: string;
  body: string;
}

/** The first is where the guide begins. */
export const GUIDE_PAGES: readonly GuidePage[] = [
  {
    path: '',
    title: 'Noriva on your computer',
    body: `<h2 id="on-your-computer">On your computer</h2>
<p>Noriva lives in the menu bar or the taskbar. Hold the dictation key anywhere to write by speaking.</p>
<p>When a call begins, Noriva offers to take notes. See <a href="/app/recordings">Recordings and notes</a>.</p>
<p>How much it writes for you depends on <a href="/app/plans">your plan</a>. What changed lately is told in
<a href="/whats-new">What’s new</a>.</p>`,
  },
  {
    path: 'recordings',
    title: 'Recordings and notes',
    body: `<p>Every recording has a transcript, and notes that begin with what was decided.</p>
<h2 id="speakers">Who said what</h2>
<p>Say once who a speaker is. From then on Noriva knows the voice.</p>`,
  },
  {
    path: 'agents',
    title: 'Agents',
    body: `<p>Claude and Codex work in the folders that you share, on your own computers.</p>
<p>What they may do without asking is up to you. Their makers explain the rest on
<a href="https://noriva.example/agents">their own pages</a>.</p>`,
  },
];

/** Newest first. The application has to do without the one that tells no version. */
export const RELEASES = [
  {
    version: '1.4.0',
    date: '2026-09-29',
    highlights: [
      {
        title: 'Notes while you talk',
        body: 'Decisions and next steps appear during the call, and are finished when it ends.',
        image: '/images/live-notes.png',
        alt: 'An evening sky over the sea',
      },
      { title: 'Find a moment', body: 'Search takes you to the second in which something was said.' },
    ],
  },
  {
    date: '2026-09-22',
    highlights: [{ title: 'Nobody knows which', body: 'This release has lost its version.' }],
  },
  {
    version: '1.3.0',
    date: '2026-09-08',
    url: '/app/agents',
    highlights: [
      { title: 'Several agents, one plan', body: 'Hand a larger task to Claude and Codex together.' },
    ],
  },
  {
    version: '1.2.1',
    date: '2026-08-25',
    highlights: [{ title: 'On the phone only', body: 'A new ring tone.', platforms: ['ios'] }],
  },
  {
    version: '1.2.0',
    date: '2026-08-11',
    highlights: [
      { title: 'Dictation in fourteen more languages', body: 'Among them Tamil, Tagalog and Thai.' },
    ],
  },
  {
    version: '1.1.0',
    date: '2026-07-21',
    highlights: [
      { title: 'To-dos from your meetings', body: 'What you promised is on your list before you are.' },
    ],
  },
];
