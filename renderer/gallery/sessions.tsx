/** What a recording goes through, and what stands beside a session's notes. */
import { useState } from 'react';
import type { Processing } from '../../main/library/records/library-session.ts';
import { ApiProvider } from '../kit/api.tsx';
import { PageNotice } from '../kit/feedback/page-notice.tsx';
import { ProcessingLine } from '../kit/sessions/processing-line.tsx';
import { NoNotes, TranscriptionWithConsent } from '../sessions/consent/no-notes.tsx';
import { PanelColumns, type PanelSpec, PanelToggles } from '../sessions/panels/panel-columns.tsx';
import { type PanelMode, usePanels } from '../sessions/panels/use-panels.ts';
import { ProcessingState } from '../sessions/processing/processing-state.tsx';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';
import styles from './sessions.module.css';

const nothing = () => {};

/**
 * Some stages occur more than once and differ by waiting or by reason, so the stage alone doesn't
 * identify an entry.
 */
const STAGES: Processing[] = [
  { stage: 'live' },
  { stage: 'uploading' },
  { stage: 'upload_failed' },
  { stage: 'waiting' },
  { stage: 'transcribing' },
  { stage: 'transcribing', waiting: true },
  { stage: 'writing_notes' },
  { stage: 'failed', reason: 'limit' },
  { stage: 'failed', reason: 'too_large' },
  { stage: 'failed', reason: 'generic' },
];

/**
 * Each entry goes to the short line and to the full state, so the two can be compared. The key is
 * the whole entry as JSON, because transcribing appears twice and failed three times.
 */
function Stages() {
  return (
    <div className={styles.stages}>
      {STAGES.map((processing) => (
        <section key={JSON.stringify(processing)}>
          <ProcessingLine processing={processing} />
          <ProcessingState processing={processing} onStart={nothing} />
        </section>
      ))}
    </div>
  );
}

/** The consent is off, and the first answer to the sheet is lost. */
function consentOff() {
  // Plain variables in the closure: they belong to this one bridge, and changing them renders
  // nothing. The getter reads granted at the time of the call.
  let granted = false;
  let answers = 0;
  return bridgeWith({
    'cache.get': () => null,
    'cache.set': nothing,
    'account.aiDataSharing.get': () => granted,
    'account.aiDataSharing.set': (given) => {
      // The first call counts to 1 and throws before granted is touched, so the consent remains
      // off. The second counts to 2, stores the answer and returns it.
      if (++answers === 1) throw new Error('Offline');
      granted = given === true;
      return { ok: true, value: granted };
    },
  });
}

function WithoutConsent() {
  // The function itself is passed, so React calls it when the component mounts and keeps the
  // bridge. Calling it in each render would make a new bridge after every start, with the consent
  // off and the first answer lost again.
  const [api] = useState(consentOff);
  // Counts the starts that get through, so the output shows whether onStart was called after the
  // consent.
  const [started, setStarted] = useState(0);
  return (
    <ApiProvider api={api}>
      <div className={styles.stages}>
        <NoNotes />
        <TranscriptionWithConsent hasFailed={false} onStart={() => setStarted(started + 1)} />
        <output>{started}</output>
      </div>
    </ApiProvider>
  );
}

/**
 * One panel has a hint and no count, the other a count and no hint.
 */
const PANELS: PanelSpec[] = [
  { id: 'transcript', label: words.title, hint: words.person, body: words.sentence },
  { id: 'follow-ups', label: words.person, count: 3, body: words.longTitle },
];

/**
 * The toggles and the columns read the same open value, so a panel switched on in the header
 * appears below. Closing uses toggle as well, which relies on the panel being open when its close
 * button is pressed.
 */
function Panels({ mode }: { mode: PanelMode }) {
  const { open, focus, show, toggle } = usePanels();
  return (
    <div className={styles.session}>
      <header>
        <PanelToggles panels={PANELS} open={open} onToggle={toggle} />
      </header>
      <div className={styles.columns}>
        <p>{words.sentence}</p>
        <PanelColumns {...{ mode, open, focus }} panels={PANELS} onFocus={show} onClose={toggle} />
      </div>
    </div>
  );
}

function Notices() {
  // Closing the first notice swaps it for one without onClose. Nothing sets the flag back, so the
  // first returns only with a new mount.
  const [hasFailed, setFailed] = useState(true);
  return (
    <div className={styles.notices}>
      {hasFailed ? (
        <PageNotice onClose={() => setFailed(false)}>{words.longTitle}</PageNotice>
      ) : (
        <PageNotice>{words.title}</PageNotice>
      )}
    </div>
  );
}

/**
 * The two panel entries differ in mode alone; the same panels and words make the layouts
 * comparable.
 */
export const specimens: Specimens = {
  'Stages of a recording': Stages,
  'Without consent': WithoutConsent,
  'A column for each panel': () => <Panels mode="columns" />,
  'One column for all panels': () => <Panels mode="shared" />,
  'A notice over the end of a page': Notices,
};
