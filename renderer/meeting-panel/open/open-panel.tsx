/*
 * Lays out the unfolded panel for a running meeting and for one that has just ended. The page's
 * stores say what is shown, and the parts around the stage come and go with it, while the
 * transcript and the notes field stay mounted and are merely hidden. Questions and answers go to
 * the core through the bridge, and so does the dragging of the resize handle.
 */
import { useEffect, useRef } from 'react';
import type { PanelEnding, PanelMeeting } from '../../../main/live/panel/panel-messages.ts';
import { useStore } from '../../kit/data/store.ts';
import { FloatingAsk } from '../ask/floating-ask.tsx';
import { bridge, t } from '../bridge.ts';
import { Close, endingWords, OtherCall } from '../cards/notices.tsx';
import { followDrag } from '../controls/follow-drag.ts';
import { SmallButton } from '../controls/small-button.tsx';
import { NotesField } from '../notes/notes-field.tsx';
import { page } from '../page.ts';
import { LanguageHint } from '../transcript/live-text-controls.tsx';
import { TabSwitch } from '../transcript/tab-switch.tsx';
import { Transcript } from '../transcript/transcript.tsx';
import { useTab } from '../transcript/use-reader.ts';
import { MoreMenu } from './more-menu.tsx';
import { NoteLine } from './note-line.tsx';
import styles from './open-panel.module.css';
import { EndedTitleRow, TitleRow } from './title-row.tsx';

/** Folding only hides it: the notes keep their caret and their undo, and the transcript its place. */
export function OpenPanel() {
  const { state, appearance, edge } = useStore(page.shown);
  // Kept apart from `state`, and possibly undefined, so the parts that need a reader wait for
  // both.
  const shown = useStore(page.meetingShown);
  const quiet = useStore(page.quiet);
  const tab = useTab(shown?.reader);
  const isOpen = appearance === 'open';
  const meeting = state.kind === 'meeting' ? state : undefined;
  const endedOpen = isOpen && state.kind === 'ending' ? state : undefined;
  // An ended meeting shows its transcript, even if the notes' tab was chosen before.
  const onNotes = tab === 'notes' && !endedOpen;

  // `|| undefined` leaves the attribute out. React would write a `false` as `data-quiet="false"`,
  // which a selector for the bare attribute still matches. The notes field is also told when the
  // panel folds, since being hidden is what makes it give up the keyboard. The key on
  // `FloatingAsk` gives another meeting a component of its own.
  return (
    <div className={styles.panel} hidden={!isOpen} data-quiet={(quiet && meeting && true) || undefined}>
      {isOpen && meeting && shown && (
        <>
          <TitleRow meeting={meeting} openInNoriva={onNotes ? 'openNotes' : 'openTranscript'} />
          {meeting.otherCall && <OtherCall call={meeting.otherCall} className={styles.notice} />}
          <MoreMenu meeting={meeting} />
          <TabSwitch reader={shown.reader} className={styles.tabs} />
          <NoteLine meeting={meeting} />
          <LanguageHint meetingId={meeting.meetingId} className={styles.notice} />
        </>
      )}
      {endedOpen?.meeting && <EndedTitleRow meeting={endedOpen.meeting} />}
      <div className={styles.stage}>
        <Transcript hidden={onNotes} />
        <NotesField hidden={!isOpen || !onNotes} />
        {isOpen && meeting && shown && <FloatingAsk key={shown.meetingId} {...shown} />}
      </div>
      {meeting && <DiscardQuestion meeting={meeting} />}
      {endedOpen && <EndedFooter ending={endedOpen} />}
      {edge !== 'bottom' && <ResizeHandle />}
    </div>
  );
}

/**
 * Asks before a meeting is discarded. It shares the `more` store with the menu, so the question
 * and the menu can't be open together.
 */
function DiscardQuestion({ meeting: { meetingId } }: { meeting: PanelMeeting }) {
  if (useStore(page.more) !== 'confirm') return null;

  function discard(): void {
    // Closes the question first, so it doesn't linger until the core answers.
    page.closeMore();
    bridge.meeting({ type: 'discard', meetingId });
  }

  return (
    <footer className={styles.footer}>
      <p role="alert">{t('meeting-panel.discard-ask')}</p>
      <SmallButton kind="primary" text="meeting-panel.discard" does={discard} />
      <SmallButton text="meeting-panel.cancel" does={page.closeMore} />
    </footer>
  );
}

function EndedFooter({ ending }: { ending: PanelEnding }) {
  return (
    <footer className={styles.footer}>
      <p role="status">{endingWords(ending)}</p>
      <SmallButton text="meeting-panel.open" does="open" />
      <Close size={22} action="closeEnding" />
    </footer>
  );
}

/**
 * Passes vertical dragging on to the core. `dy` is the whole distance since the press and not the
 * step since the last move, and `done` marks the last call.
 */
function ResizeHandle() {
  const handle = useRef<HTMLDivElement>(null);
  useEffect(
    () =>
      handle.current ? followDrag(handle.current, (_dx, dy, done) => bridge.resize(dy, done)) : undefined,
    [],
  );
  // `data-no-drag` is among the things that the window's own dragging excludes. Without it one
  // press here would both resize the window and move it.
  return <div ref={handle} className={styles.handle} data-no-drag />;
}
