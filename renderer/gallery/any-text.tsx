/*
 * Draws typed Markdown as a chat does and puts a bench on the window, by which a script can set
 * the text, collect what its links asked for and time the work. The handlers given to the contexts
 * record requests instead of acting on them. Timed drawings run in React roots of their own, apart
 * from the text on the page.
 */
import MarkdownIt from 'markdown-it';
import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import type { LiveLine } from '../../main/live/live-meeting.ts';
import { ApiProvider } from '../kit/api.tsx';
import { writeClip } from '../kit/clips/clip.ts';
import { notesClip } from '../kit/clips/notes-clip.ts';
import { SettingsLinksContext } from '../kit/guide/settings-links.ts';
import { FileLinksContext, LiveCitesContext, SeekContext } from '../kit/markdown/contexts.ts';
import { Markdown } from '../kit/markdown/markdown.tsx';
import { OpenReferenceContext } from '../kit/references/open-reference.ts';
import styles from './any-text.module.css';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';
import type { TextBench } from './texts/text-bench.ts';

/**
 * Shared by the handlers made below and the bench, which empties it by putting a new array in its
 * place.
 */
let requests: unknown[][] = [];

/**
 * Makes a handler that records its label and arguments: asks('browser') called with a url adds
 * ['browser', url].
 */
function asks(what: string) {
  return (...args: unknown[]) => void requests.push([what, ...args]);
}

const api = bridgeWith({ 'app.openExternal': asks('browser'), 'app.openGuide': asks('guide') });
const line: LiveLine = { id: 'line', who: 'You', text: '', startMs: 0, endMs: 0 };
const cites = { lines: new Map([['14:30', line]]), show: asks('line') };
const files = { outputs: [{ id: 'plan', path: 'out/plan.csv' }], open: asks('file') };
const settings = { opens: () => true, open: asks('settings') };

/** Type here, and see it drawn. */
function AnyText() {
  const [source, setSource] = useState(`## ${words.title}\n\n${words.sentence}`);
  useEffect(() => {
    // flushSync has the text in the DOM by the time show returns. The bench is declared further
    // down, which works because the effect runs after the module has loaded.
    window.textBench = { ...bench, show: (text) => flushSync(() => setSource(text)) };
  }, []);
  return (
    <div className={styles.sides}>
      <textarea aria-label={words.title} value={source} onChange={(event) => setSource(event.target.value)} />
      <ApiProvider api={api}>
        <OpenReferenceContext value={asks('item')}>
          <SeekContext value={asks('moment')}>
            <LiveCitesContext value={cites}>
              <FileLinksContext value={files}>
                <SettingsLinksContext value={settings}>
                  <Markdown kind="chat" source={source} />
                </SettingsLinksContext>
              </FileLinksContext>
            </LiveCitesContext>
          </SeekContext>
        </OpenReferenceContext>
      </ApiProvider>
    </div>
  );
}

/**
 * Times markdown-it by itself, without React. With linkify, bare addresses in the text become
 * links too.
 */
const parser = new MarkdownIt({ linkify: true });

/**
 * Measures synchronous work, in milliseconds; a promise started inside wouldn't be waited for.
 */
function timed(work: () => void): number {
  const begun = performance.now();
  work();
  return performance.now() - begun;
}

/** In a place of its own, as a new reply is. */
function timedDrawing(work: (show: (source: string) => void, place: HTMLElement) => void): number {
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  const drawn = (source: string) => (
    <ApiProvider api={api}>
      <Markdown kind="chat" source={source} />
    </ApiProvider>
  );
  // The clock covers the drawing but not the making of the root or its removal. Without flushSync,
  // React could put the render off until after the clock has stopped.
  const taken = timed(() => work((source) => flushSync(() => root.render(drawn(source))), place));
  root.unmount();
  place.remove();
  return taken;
}

const bench: Omit<TextBench, 'show'> = {
  takeRequests() {
    // The caller keeps this array, and requests that come later go into the new one.
    const taken = requests;
    requests = [];
    return taken;
  },
  copyNotes(title, notes) {
    // writeClip is called at once with a clip that is ready 50 ms later at the earliest, as when
    // notes still have to be fetched.
    const later = new Promise((resolve) => setTimeout(resolve, 50));
    return writeClip(later.then(() => notesClip({ title, when: '' }, notes)));
  },
  parse: (source) => timed(() => void parser.render(source)),
  draw: (source) =>
    timedDrawing((show, place) => {
      show(source);
      // Reading the box makes the browser lay the text out, so that layout is timed along with
      // React's work.
      place.getBoundingClientRect();
    }),
  stream: (source, pieces) =>
    timedDrawing((show) => {
      // Draws ever longer beginnings of the text, as a reply grows. Ten characters in three pieces
      // give lengths 3, 6 and 10, since slice drops the fraction; the last piece is the whole
      // text.
      for (let piece = 1; piece <= pieces; piece++) show(source.slice(0, (source.length * piece) / pieces));
    }),
};

export const specimens: Specimens = { 'Any text': AnyText };
