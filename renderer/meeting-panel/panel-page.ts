/**
 * The panel's page without its picture. It decides nothing about a meeting: it holds the last state that the core sent
 * and what the person did since, each in a store of its own, so that a word or a second draws only what shows it.
 */
import type { Translate } from '../../catalogs/translator.ts';
import { repeat } from '../../main/base/repeat.ts';
import type { Now, Schedule, Scheduled } from '../../main/base/schedule.ts';
import type { LivePanelUpdate } from '../../main/live/live-meeting.ts';
import { appearanceOf, type PanelAppearance } from '../../main/live/panel/panel-appearance.ts';
import type { PanelBridge } from '../../main/live/panel/panel-bridge.ts';
import {
  activeSourceWarning,
  MAX_NOTES,
  type PanelEdge,
  type PanelLevel,
  type PanelMeeting,
  type PanelState,
} from '../../main/live/panel/panel-messages.ts';
import { createStore } from '../kit/data/store.ts';
import { createNotesEditor } from '../kit/live/notes-editor.ts';
import { createPanelAsk, type PanelAsk } from './ask/panel-ask.ts';
import { holdsAnew, holdsOf } from './cards/holds.ts';
import { createLiveLevel } from './pill/live-level.ts';
import { pillTooltip } from './pill/pill-tooltip.ts';
import { createReader, type Reader } from './transcript/reader.ts';

const TICK_MS = 250;

export interface Shown {
  state: PanelState;
  appearance: PanelAppearance;
  edge: PanelEdge;
}

/** What the page keeps of one meeting. It outlasts folding, cards and the ending, until another meeting is shown. */
export interface MeetingShown {
  meetingId: string;
  reader: Reader;
  ask: PanelAsk;
}

export interface PanelPageDeps {
  bridge: Omit<PanelBridge, 'language' | 'hourCycle' | 'onTooltip' | 'typed' | 'drag' | 'resize' | 'fit'>;
  t: Translate;
  now: Now;
  schedule: Schedule;
}

/**
 * What the bridge sends is sorted into stores: states go through applyState, live lines to the
 * reader, levels to the bars, notes and answers to their own editors. What the person does goes
 * back over the bridge. The handlers are registered last, once all that they touch exists.
 */
export function createPanelPage({ bridge, t, now, schedule }: PanelPageDeps) {
  const shown = createStore<Shown>({ state: { kind: 'hidden' }, appearance: 'hidden', edge: 'right' });
  const meetingShown = createStore<MeetingShown | undefined>(undefined);
  // The last update, whichever meeting it is about. Those who read it compare its meetingId first.
  const live = createStore<LivePanelUpdate | undefined>(undefined);
  const time = createStore(now());
  const hovered = createStore(false);
  const quiet = createStore(false);
  const appIcon = createStore<{ app: string; url: string } | undefined>(undefined);
  const more = createStore<'menu' | 'devices' | 'confirm' | undefined>(undefined);
  const choicesOpen = createStore(false);
  const notes = createNotesEditor({ send: bridge.meeting, schedule, most: MAX_NOTES });
  const level = createLiveLevel(Math.random);
  let clock: Scheduled | undefined;
  let pointerOnRoot = false;
  let tooltipShown = false;
  // While a state is being applied, the reader's changes aren't told one by one; onState tells the
  // outcome once at its end.
  let isApplying = false;
  let readingTold = false;

  function meeting(): PanelMeeting | undefined {
    const { state } = shown.get();
    return state.kind === 'meeting' ? state : undefined;
  }

  // Gives nothing unless the state now shown is of that meeting, so lines, notes and answers for
  // another one, or for one that has ended, are dropped.
  const underWay = (meetingId: string) =>
    meeting()?.meetingId === meetingId ? meetingShown.get() : undefined;
  const isOpenMeeting = () => meeting() !== undefined && shown.get().appearance === 'open';

  function applyState(state: PanelState, expanded: boolean, edge: PanelEdge): void {
    const last = shown.get().state;
    // Leaving or folding a meeting sends the notes first, before takeMeeting can reset the editor
    // for another meeting.
    if (last.kind === 'meeting' && (state.kind !== 'meeting' || !expanded)) notes.send();
    if (state.kind === 'meeting') takeMeeting(state, last);
    else live.set(undefined);

    if (state.kind === 'hidden') pointerOnRoot = false;
    // A card can come up under a pointer that is already resting there. Its hold is sent from
    // here, without waiting for point() to be called again.
    const hold = pointerOnRoot && holdsAnew(last, state) && holdsOf(state)?.hold;
    if (hold) bridge.act(hold);
    // The choices stay open just between two prompts for the same app.
    if (last.kind !== 'prompt' || state.kind !== 'prompt' || last.app !== state.app) choicesOpen.set(false);

    const appearance = appearanceOf(state, expanded);
    shown.set({ state, appearance, edge });
    // This comes after shown.set, because hover and takeLevel read the new state. A paused pill
    // drops to level 0 at once, whatever was heard last.
    if (appearance !== 'pill') hover(false);
    else if (meeting()?.paused) takeLevel({ level: 0, quiet: false });
    // Each state replaces the clock, so two never run together. The tick that follows brings the
    // time and the tooltip up to date without waiting 250 ms, and takes the tooltip away if the
    // pill has gone.
    clock?.cancel();
    clock = state.kind === 'hidden' ? undefined : repeat(schedule, tick, TICK_MS);
    tick();

    // The reader learns whether it is in sight after shown has changed, since isOpenMeeting reads
    // that store.
    meetingShown.get()?.reader.setShown(isOpenMeeting());
    if (!isOpenMeeting()) meetingShown.get()?.ask.dropField();
  }

  function takeMeeting(state: PanelMeeting, last: PanelState): void {
    // A pause is marked once, on the step from running to paused: paused at 65 seconds gives one
    // mark of 65, and further paused states add none. A meeting that is already paused when first
    // shown gets no mark.
    if (state.meetingId !== meetingShown.get()?.meetingId) beginMeeting(state.meetingId);
    else if (last.kind === 'meeting' && state.paused && !last.paused) {
      meetingShown.get()?.reader.markPause(state.seconds);
    }
  }

  function beginMeeting(meetingId: string): void {
    const reader = createReader(now);
    const update = live.get();
    // Lines may arrive before the state that shows their meeting. They wait in the live store and
    // are handed over here.
    if (update?.meetingId === meetingId) reader.lines(update.lines);
    // Scrolling and switching tabs can change the view often; the bridge hears of it just when the
    // answer to reading() has changed.
    reader.view.subscribe(() => isApplying || reading() === readingTold || tellReading());
    const ask = createPanelAsk({ meetingId, bridge, t, newId: () => crypto.randomUUID() });
    meetingShown.set({ meetingId, reader, ask });
    notes.reset(meetingId);
    more.set(undefined);
  }

  const reading = () => isOpenMeeting() && meetingShown.get()?.reader.isOnNewest() === true;

  function tellReading(): void {
    // After a state this runs even if the answer is the same, so the core hears it anew each time.
    readingTold = reading();
    bridge.reading(readingTold);
  }

  function tick(): void {
    time.set(now());
    sayTooltip();
  }

  function hover(isHovered: boolean): void {
    if (isHovered === hovered.get()) return;
    hovered.set(isHovered);
    bridge.pointer(isHovered);
    sayTooltip();
  }

  function sayTooltip(): void {
    // Just a pill has a tooltip, while hovered or while a source warning is active. It is sent
    // again on every tick, which keeps its time moving; the null that removes it is sent once.
    const resting = shown.get().appearance === 'pill' ? meeting() : undefined;
    const isWanted = resting !== undefined && (hovered.get() || activeSourceWarning(resting) !== undefined);
    if (isWanted) bridge.tooltip(pillTooltip(resting, live.get(), t, now()));
    else if (tooltipShown) bridge.tooltip(null);
    tooltipShown = isWanted;
  }

  function takeLevel(heard: PanelLevel): void {
    // A level that arrives during a pause counts as silence, but not as quiet.
    const isPaused = meeting()?.paused === true;
    level.set(isPaused ? 0 : heard.level);
    quiet.set(!isPaused && heard.quiet);
  }

  bridge.onState((state, expanded, edge) => {
    isApplying = true;
    applyState(state, expanded, edge);
    isApplying = false;
    tellReading();
  });
  bridge.onLive((update) => {
    live.set(update);
    underWay(update.meetingId)?.reader.lines(update.lines);
    sayTooltip();
  });
  bridge.onLevel(takeLevel);
  bridge.onIcon((app, url) => appIcon.set({ app, url }));
  bridge.onNotes(({ meetingId, rev, text }) => underWay(meetingId) && notes.receive(meetingId, rev, text));
  bridge.onFlushNotes(notes.send);
  bridge.onAsk((answer) => underWay(answer.meetingId)?.ask.receive(answer));
  bridge.onAskAdded((meetingId, requestId, ok) => underWay(meetingId)?.ask.confirmAdded(requestId, ok));

  return {
    shown,
    meetingShown,
    live,
    /** Four times a second, while anything is shown. */
    time,
    hovered,
    quiet,
    appIcon,
    more,
    choicesOpen,
    notes,
    level,
    hover,
    /** A card's time stands still while the pointer is on it. */
    point(isOnRoot: boolean): void {
      // Kept for applyState, which may have to hold the next card.
      pointerOnRoot = isOnRoot;
      const holds = holdsOf(shown.get().state);
      if (holds) bridge.act(isOnRoot ? holds.hold : holds.release);
    },
    closeMore(): void {
      more.set(undefined);
      choicesOpen.set(false);
    },
  };
}
