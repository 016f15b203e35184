/*
 * Shows a summary with the user's own notes inside it, and a plain text, without a real library
 * behind them. The own notes live in React state; noteWith builds the whole markdown around them,
 * and SummaryNote finds the save and update functions through YourNotesContext. A save thus
 * travels from the field to the state and comes back as new text.
 */
import { type MouseEvent, useRef, useState } from 'react';
import { ApiProvider } from '../kit/api.tsx';
import { Button } from '../kit/controls/button.tsx';
import { IconButton } from '../kit/controls/icon-button.tsx';
import { MarkdownText } from '../notes/markdown-text.tsx';
import { SummaryNote } from '../notes/summary-note.tsx';
import { YourNotesContext } from '../notes/your-notes-context.ts';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import styles from './texts.module.css';

/**
 * Made once for the module, so ApiProvider gets the same object at every render.
 */
const library = bridgeWith({ 'cache.get': () => null });

const OWN = 'Ask Jonas about the **berth**.\nBring the old timetable.';

/**
 * The own notes stand between the two your-notes markers and the rest is constant, so a save
 * changes that part alone. The target of the map link is defined before the list and used under
 * the next steps: a reader that splits the text has to carry the definition along.
 */
const noteWith = (own: string) => `The ferry leaves an hour later from Monday.

<!-- noriva:your-notes -->
## Your notes

${own}

<!-- /noriva:your-notes -->

<!--v:bsf-->
[map]: https://harbour.example/map

**3** decisions · **12** open points

● Ferry · Booked
For all of next week, with a cabin for the two who come from Osaka.

◐ Harbour tour · Half done

○ Evening programme · Nobody has it yet

<!--v:sf-->
## Next steps

- [x] Book the ferry
- [ ] Ask the harbour office for the [map][map]

<!--v:f-->
## What was said

Jonas had called the company twice. They keep a place until Friday, and then it goes to the next on the list.`;

/** The first save fails, as without a connection. The notes show its words at once, and a moment longer than that. */
function Summary() {
  const [own, setOwn] = useState(OWN);
  const [tries, setTries] = useState(0);
  // A ref, because the pending timer must outlive renders without causing one.
  const passing = useRef<ReturnType<typeof setTimeout>>(undefined);
  const actions = {
    sessionId: 'gallery',
    editable: true,
    changed: own !== OWN,
    // With tries at 0, the new text is shown, the old one is put back after 100 ms, and the
    // promise rejects. From the next attempt on, tries is above 0 and the text stays.
    async save(text: string) {
      // Without this, a second save within the 100 ms would be overwritten by the first one's
      // timer.
      clearTimeout(passing.current);
      setTries(tries + 1);
      setOwn(text);
      if (tries > 0) return;
      // Here own is still the text of the render that made this function, so the timer restores
      // what stood there before the save. It has to be set before the throw.
      passing.current = setTimeout(() => setOwn(own), 100);
      throw new Error('Offline');
    },
    async update() {
      throw new Error('Offline');
    },
  };
  return (
    <ApiProvider api={library}>
      <YourNotesContext value={actions}>
        <div className={styles.column}>
          <SummaryNote
            text={noteWith(own)}
            tools={<IconButton icon="menuDots" label="More" onClick={() => {}} />}
          />
        </div>
      </YourNotesContext>
    </ApiProvider>
  );
}

/** The notes change, or go, while the field is open: these buttons leave the focus where it is. */
function OwnNotesElsewhere() {
  const [own, setOwn] = useState(OWN);
  const [saved, setSaved] = useState<readonly string[]>([]);
  const [isThere, setThere] = useState(true);
  const actions = {
    sessionId: 'gallery, elsewhere',
    editable: true,
    changed: false,
    async save(text: string) {
      // The updater form appends to the latest list, so two saves from the same render are both
      // kept.
      setSaved((before) => [...before, text]);
      setOwn(text);
    },
    update: async () => {},
  };
  // Preventing the default of mousedown keeps the browser from moving the focus to the button, so
  // an open field isn't blurred. The click still arrives.
  const keepFocus = (event: MouseEvent) => event.preventDefault();
  return (
    <ApiProvider api={library}>
      <div className={styles.column}>
        <Button onMouseDown={keepFocus} onClick={() => setOwn('Jonas knows.')}>
          Write elsewhere
        </Button>
        <Button onMouseDown={keepFocus} onClick={() => setThere(!isThere)}>
          Leave or come back
        </Button>
        <output>{`Saved: ${saved.join(' | ')}`}</output>
        <YourNotesContext value={actions}>{isThere && <SummaryNote text={noteWith(own)} />}</YourNotesContext>
      </div>
    </ApiProvider>
  );
}

/**
 * The double spaces and the asterisks show the difference: markdown would collapse the first and
 * turn the second into emphasis.
 */
function PlainText() {
  return (
    <ApiProvider api={library}>
      <div className={styles.column}>
        <MarkdownText markdown={false} truncated text={'07:10  Setouchi\n07:55  *Naoshima*'} />
      </div>
    </ApiProvider>
  );
}

export const specimens: Specimens = {
  'Summary with own notes': Summary,
  'Own notes, also written elsewhere': OwnNotesElsewhere,
  'Beginning of a plain text': PlainText,
};
