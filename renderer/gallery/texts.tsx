/*
 * Draws Markdown in the situations a text can meet: a chat answer, timed notes, task lists, links
 * and mentions, a narrow pane, and text that is still arriving. The long answer comes from a file
 * chosen by the gallery's language, while the other sources are template strings built from the
 * shared words. What a text can point to reaches Markdown through contexts and a bridge with fixed
 * answers, so the ids, paths and addresses in a source have to match the data set around it.
 */
import { useEffect, useState } from 'react';
import type { PrStatuses } from '../../main/conversation/threads/pull-request.ts';
import type { LiveLine } from '../../main/live/live-meeting.ts';
import { GUIDE_ORIGINS } from '../../main/shell/guide/guide-site.ts';
import { ApiProvider } from '../kit/api.tsx';
import { Button } from '../kit/controls/button.tsx';
import { SettingsLinksContext } from '../kit/guide/settings-links.ts';
import { Collapse } from '../kit/markdown/collapse.tsx';
import {
  FileLinksContext,
  LiveCitesContext,
  PrStatusContext,
  SeekContext,
} from '../kit/markdown/contexts.ts';
import { Markdown } from '../kit/markdown/markdown.tsx';
import { t } from '../kit/translator.ts';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { LOGO } from './frame/logo.ts';
import { view } from './frame/view.ts';
import { words } from './frame/words.ts';
import styles from './texts.module.css';

const nothing = () => {};

/**
 * Eager, so the texts are plain strings as soon as the module has loaded and no specimen has to
 * wait. Vite reads these arguments at build time, so they must stay literals.
 */
const texts = import.meta.glob<string>('./texts/*.md', { query: '?raw', import: 'default', eager: true });
/**
 * A language without a file of its own gives a string all the same, so the length and slice in
 * Growing keep working.
 */
const answer = texts[`./texts/${view.language}.md`] ?? '';

/**
 * Sessions and to-dos get the same title whatever id is asked for. The file 'map' is both listed
 * and reported as gone, and of the two connectors one is connected and the other isn't.
 */
const library = bridgeWith({
  'library.getSession': () => ({ session: { title: words.title } }),
  'library.getTodoItself': () => ({ item: { title: words.longTitle } }),
  'library.listFiles': () => [{ id: 'map', name: 'map.pdf' }],
  'library.gone': () => [{ kind: 'file', id: 'map' }],
  'cache.get': () => null,
  'connectors.logo': () => LOGO,
  'connectors.catalog': () => ({
    popular: [],
    sections: [],
    connectors: [
      {
        name: 'Ferry',
        appUrl: 'https://ferry.example',
        logoUrl: 'ferry',
        connection: { state: 'connected' },
      },
      {
        name: 'GitHub',
        appUrl: 'https://github.com',
        logoUrl: 'github',
        connection: { state: 'not_connected' },
      },
    ],
  }),
});

function Answer() {
  return (
    <ApiProvider api={library}>
      <div className={styles.column}>
        <Markdown kind="chat" source={answer} />
      </div>
    </ApiProvider>
  );
}

/**
 * Three kinds of bullet: a time of minutes and seconds (01:05 is 65 seconds), one with hours
 * (1:02:03 is 3,723 seconds), and none at all. The heading is followed by a span of time outside
 * any list.
 */
const NOTES = `## ${words.title}

12:30-15:00 **${words.title}**

- [01:05] ${words.sentence}
- [1:02:03] ${words.sentence}
- ${words.sentence}`;

function Notes() {
  return (
    <SeekContext value={nothing}>
      <div className={styles.column}>
        <Markdown kind="note" source={NOTES} />
      </div>
    </SeekContext>
  );
}

/**
 * The two spaces before the last item nest it under the open one, so there is a ticked item, an
 * open one and an open child.
 */
const TASKS = `## ${words.title}

- [x] ${words.sentence}
- [ ] ${words.longTitle}
  - [ ] ${words.title}`;

function Tasks() {
  return (
    <div className={styles.column}>
      <Markdown kind="note" tasks source={TASKS} />
    </div>
  );
}

/**
 * Builds both the keys of STATUSES and the links in CHIPS. A status is found by its address, so
 * the two must agree to the letter.
 */
const pull = (number: number) => `https://github.com/noriva/harbour/pull/${number}`;

/**
 * Number 42 is open with 2 of its 5 checks failed and a review still required; number 7 is merged
 * with all 3 passed. CHIPS also links number 1, which has no entry here and so shows a pull
 * request of unknown status.
 */
const STATUSES: PrStatuses = {
  [pull(42)]: {
    readAt: 0,
    status: {
      state: 'open',
      draft: false,
      merge: 'clean',
      checks: { passed: 3, failed: 2, running: 0 },
      review: 'required',
    },
  },
  [pull(7)]: {
    readAt: 0,
    status: {
      state: 'merged',
      draft: false,
      merge: 'clean',
      checks: { passed: 3, failed: 0, running: 0 },
      review: 'approved',
    },
  },
};

/**
 * Each kind of reference stands beside a near miss. The session mention comes bare and again
 * inside code; plan.csv is only the end of an output's path, harbour/photo.png is a whole path,
 * and npm test is no file. The closing 14:30 is the key under which Chips files LINE.
 */
const CHIPS = `${words.sentence} @[session:harbour] @[todo:long] @[file:map] \`@[session:harbour]\`

${words.sentence} \`plan.csv\`, \`harbour/photo.png\`, \`npm test\`.

${pull(42)}, [${words.title}](${pull(7)}), ${pull(1)}, [${words.title}](https://ferry.example/).

${GUIDE_ORIGINS[0]}/app/connectors · 14:30`;

const LINE: LiveLine = { id: 'line', who: 'You', text: words.sentence, startMs: 0, endMs: 1 };

/**
 * The same source is drawn twice under the same contexts, in the column and in the narrow pane, so
 * that only the width differs.
 */
function Chips() {
  const outputs = [
    { id: 'plan', path: 'out/plan.csv' },
    { id: 'photo', path: 'harbour/photo.png' },
  ];
  return (
    <ApiProvider api={library}>
      <PrStatusContext value={STATUSES}>
        <FileLinksContext value={{ outputs, open: nothing }}>
          <LiveCitesContext value={{ lines: new Map([['14:30', LINE]]), show: nothing }}>
            <SettingsLinksContext value={{ opens: () => true, open: nothing }}>
              <div className={styles.column}>
                <Markdown kind="chat" source={CHIPS} />
              </div>
              <div className={styles.pane}>
                <Markdown kind="chat" source={CHIPS} />
              </div>
            </SettingsLinksContext>
          </LiveCitesContext>
        </FileLinksContext>
      </PrStatusContext>
    </ApiProvider>
  );
}

/** As it arrives, a few letters at a time. */
function Growing() {
  // Starts at full length, so the whole answer stands there until the button sets it back to 0.
  const [length, setLength] = useState(answer.length);
  // Each new length sets one timer for the next step, so the text grows by 7 characters about
  // every 16 ms: 700 characters take 100 steps, or at least 1.6 seconds.
  useEffect(() => {
    // The last step may overshoot, which slice allows: 10 characters go 0, 7, 14 and then stop.
    if (length >= answer.length) return;
    const next = setTimeout(() => setLength(length + 7), 16);
    // Without this, pressing the button halfway would leave the old timer running, and it would
    // put back the length from before the press.
    return () => clearTimeout(next);
  }, [length]);
  return (
    <div className={styles.column}>
      <Button onClick={() => setLength(0)}>{t('common.try-again')}</Button>
      <Markdown kind="chat" source={answer.slice(0, length)} />
    </div>
  );
}

function Fold() {
  const [open, setOpen] = useState(true);
  return (
    <div className={styles.column}>
      <Button aria-expanded={open} onClick={() => setOpen(!open)}>
        {words.title}
      </Button>
      <Collapse open={open}>{words.sentence}</Collapse>
    </div>
  );
}

export const specimens: Specimens = {
  'An answer': Answer,
  'Notes of a recording': Notes,
  'A list to tick off': Tasks,
  'Things in a text': Chips,
  'In a narrow pane': () => (
    <div className={styles.pane}>
      <Markdown kind="chat" source={answer} />
    </div>
  ),
  'A reply that arrives': Growing,
  'A fold': Fold,
};
