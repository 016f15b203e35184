/**
 * The floating pill and panel of Windows. It shows the states that the meeting helper gives it and passes on what the
 * person does; by itself it only opens, folds and moves. Its window is made once, then hidden and shown, and its page
 * may load at any time: it is then sent everything again.
 */
import { createListeners } from '../../base/listeners.ts';
import type { Now, Schedule, Scheduled } from '../../base/schedule.ts';
import { isFiniteNumber, oneOf } from '../../base/values/stored-values.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import { createNotesFlush } from './notes-flush.ts';
import { appearanceOf, type PanelAppearance, shownMeetingId } from './panel-appearance.ts';
import { cardSize, isPanelTooltip, meetingAction } from './panel-checks.ts';
import { contentAfter, type PanelContent } from './panel-content.ts';
import { ASK_WIDTH, CARD_WINDOW, OPEN_WIDTH, openSize, PROBLEM_WINDOW, type Size } from './panel-geometry.ts';
import {
  ACTIONS,
  type HelperAction,
  isOwn,
  type MeetingAction,
  type MeetingPanel,
  type OwnAction,
  type PanelState,
  type Rectangle,
} from './panel-messages.ts';
import { keepPlacement } from './panel-placement.ts';
import { createPanelPosition, type Displays } from './panel-position.ts';
import type { PanelWindow, PanelWindows } from './panel-windows.ts';
import { createTooltipWindow } from './tooltip-window.ts';

export interface MeetingPanelDeps {
  windows: PanelWindows;
  displays: Displays;
  /** The picture of a program file, as a data address. */
  iconOf: (path: string) => Promise<string>;
  placementFile?: string;
  /** Whether the person reads the newest line of a meeting in the open panel. */
  readingNewest?: (reading: boolean) => void;
  now: Now;
  schedule: Schedule;
}

export interface ReloadablePanel extends MeetingPanel {
  reload: () => void;
}

/** A page that crashes at once again must not keep the computer busy. */
const REOPEN_MS = 1_000;

/** Who has typed in the panel looks up from it by then. */
const TYPING_PAUSE_MS = 5_000;

const run = withoutWaiting('[meeting] the panel could not be shown:');

export function createMeetingPanel(deps: MeetingPanelDeps): ReloadablePanel {
  const placement = keepPlacement(deps.placementFile);
  const position = createPanelPosition(deps.displays, placement);
  const tooltip = createTooltipWindow(deps.windows.openTooltip);
  const flush = createNotesFlush(deps.schedule);
  const actionListeners = createListeners<[HelperAction]>();
  const meetingListeners = createListeners<[MeetingAction]>();
  let window: PanelWindow | undefined;
  let content: PanelContent = { state: { kind: 'hidden' } };
  // The meeting that the position was last begun afresh for. It outlasts other states, so the same
  // meeting shown again doesn't begin afresh.
  let placedFor: string | undefined;
  let pageInFront = false;
  let wide = false;
  // Whether place() last drew the pill. A new window starts from false, so that the pill's first
  // placing lets the mouse through.
  let showsPill = false;
  let fitted: Size | undefined;
  let pageIsReading = false;
  let readingReported = false;
  /** Runs while somebody types in the panel. */
  let typing: Scheduled | undefined;
  /** What is to take the place of the meeting beside which they type. */
  let waiting: Parameters<MeetingPanel['show']> | undefined;
  /** When that meeting ended: what is typed behind its end makes it no longer. */
  let overSince: number | undefined;

  // The saved choice stays as it is while pageInFront overrules it, so the panel unfolds again
  // once that ends.
  const drawnOpen = () => placement.get().open && !pageInFront;
  const isShown = (meetingId: string) => meetingId === shownMeetingId(content.state, drawnOpen());
  const hasMeeting = () => content.state.kind === 'meeting' || content.state.kind === 'ending';

  /** An ending whose notice is turned off is seen only in the open panel. */
  function appearance(): PanelAppearance {
    const { state } = content;
    const drawn = appearanceOf(state, drawnOpen());
    return drawn === 'card' && state.kind === 'ending' && state.capsuleOff ? 'hidden' : drawn;
  }

  /**
   * Not while somebody types beside the meeting: their next letters would go to the application below, which may send
   * them to others.
   */
  function show(...given: Parameters<MeetingPanel['show']>): void {
    // A newer state of the same meeting passes at once. Anything else waits: beside meeting "a",
    // another meeting or an ending gives a different meetingOf(), since that knows only running
    // meetings.
    const isInUse = typing !== undefined && meetingOf(given[0]) !== meetingOf(content.state);
    // Only the latest state waits: an ending that follows a waiting 'hidden' takes its place, and
    // a state of the meeting itself drops it.
    waiting = isInUse ? given : undefined;
    if (isInUse) {
      // The first moment counts: if the meeting ends at 60 s and a second state comes at 63 s, its
      // length is still taken at 60.
      overSince ??= deps.now();
      if (given[0].kind === 'prompt') actionListeners.tell('holdPrompt');
      return;
    }
    change(...given);
    // Cleared only now, because change() reads it for the meeting's length.
    overSince = undefined;
  }

  function typed(): void {
    typing?.cancel();
    typing = deps.schedule(rest, TYPING_PAUSE_MS);
  }

  function rest(): void {
    // Typing has to be over before show() runs, or the waiting state would be put back to wait.
    // The kind is read beforehand, as show() empties waiting.
    typing?.cancel();
    typing = undefined;
    if (!waiting) return;
    const isQuestion = waiting[0].kind === 'prompt';
    show(...waiting);
    if (isQuestion) actionListeners.tell('releasePrompt');
  }

  function change(next: PanelState, callWindow?: Rectangle, appPath?: string): void {
    const last = content.state;
    content = contentAfter(content, next, () => overSince ?? deps.now());
    // Asked again about the same app, the position isn't begun afresh; that takes another app,
    // another kind of state before it, or a new meeting.
    const isNewPrompt = next.kind === 'prompt' && (last.kind !== 'prompt' || last.app !== next.app);
    const isNewMeeting = next.kind === 'meeting' && next.meetingId !== placedFor;
    if (next.kind !== last.kind) fitted = undefined;
    if (next.kind !== 'meeting' || isNewMeeting) wide = false;
    if (isNewMeeting) placedFor = next.meetingId;
    position.followCall(callWindow);
    if (isNewPrompt || isNewMeeting) position.beginAfresh();

    if (appearance() === 'hidden') {
      // A page that stays loaded behind a hidden window must still learn the state, or it would
      // keep drawing the last one.
      window?.send('state', content.state, placement.get().open, placement.get().edge);
      hide();
    } else run(() => showOnceLoaded(content.state, appPath));
  }

  async function showOnceLoaded(state: PanelState, appPath: string | undefined): Promise<void> {
    window ??= open();
    // Loading takes time, and a later state has its own call by then. Comparing the very object
    // lets only the newest one go on.
    if (!(await window.loaded) || content.state !== state) return;
    if (state.kind !== 'meeting') window?.giveKeysBack();
    sendEverything();
    present();
    if (state.kind !== 'prompt' || !appPath) return;
    // Fetched last, so that the question doesn't wait for its picture; a picture that can't be
    // read is left out. After the wait only the app is compared, since the same question may have
    // been given again as a new object.
    const icon = await deps.iconOf(appPath).catch(() => undefined);
    const isStillAsked = content.state.kind === 'prompt' && content.state.app === state.app;
    if (icon && isStillAsked) window?.send('icon', state.app, icon);
  }

  function open(): PanelWindow {
    // Compared when the time is up, not before: a window that was closed or replaced within that
    // second isn't opened anew.
    const crashed = () => void deps.schedule(() => window === opened && reopen(opened), REOPEN_MS);
    const opened: PanelWindow = deps.windows.open({
      message: (...message) => window === opened && hear(opened, ...message),
      loaded() {
        // A page begins with Ask closed.
        setWide(false);
        if (content.state.kind !== 'hidden') sendEverything();
      },
      crashed,
      closed: () => window === opened && forgetWindow(),
    });
    // A page that doesn't load, or is loaded anew before it has, would never be shown.
    void opened.loaded.then((isLoaded) => isLoaded || crashed());
    if (content.state.kind === 'prompt') holdUntilSeen(opened);
    return opened;
  }

  /** On a slow computer a question would run out while its window is still loading. */
  async function holdUntilSeen({ loaded }: PanelWindow): Promise<void> {
    // The question is released even if the page failed to load; the window that takes its place
    // holds it again while it is still asked.
    actionListeners.tell('holdPrompt');
    await loaded;
    actionListeners.tell('releasePrompt');
  }

  /**
   * Opens the panel anew when its page has gone: the meeting would be recorded unseen, under a window that swallows
   * clicks.
   */
  function reopen(dead: PanelWindow): void {
    // First forgotten, then destroyed, so that its closed callback no longer finds it current. A
    // waiting state may open a new window on the way, which showOnceLoaded() then takes over
    // instead of opening a second.
    forgetWindow();
    dead.destroy();
    if (appearance() !== 'hidden') run(() => showOnceLoaded(content.state, undefined));
  }

  function forgetWindow(): void {
    window = undefined;
    showsPill = false;
    position.forgetGestures();
    tooltip.hide();
    flush.windowClosed();
    setReading(false);
    // Comes last: it may show a waiting state and so open a window, for which all the above must
    // be reset already.
    rest();
  }

  function hide(): void {
    position.forgetGestures();
    tooltip.hide();
    window?.giveKeysBack();
    window?.hide();
    setReading(false);
  }

  function present(): void {
    // Folding an ending whose notice is off turns 'open' into 'hidden', so a fold can end with no
    // window in sight.
    if (appearance() === 'hidden') hide();
    else {
      place();
      window?.show();
    }
  }

  function place(): void {
    if (!window) return;
    const isPill = appearance() === 'pill';
    // Told only when the pill comes or goes. Meanwhile the 'pointer' messages switch it, and
    // telling it at each placing would let clicks fall through the pill while the pointer is on
    // it.
    if (isPill !== showsPill) window.letMouseThrough(isPill);
    showsPill = isPill;
    if (!isPill) tooltip.hide();
    position.place(window, (area) => (isPill ? undefined : sizeIn(area)));
  }

  function sizeIn(area: Rectangle): Size {
    if (appearance() === 'open') return openSize(placement.get(), wide ? ASK_WIDTH : OPEN_WIDTH, area);
    const card = fitted ?? (content.state.kind === 'problem' ? PROBLEM_WINDOW : CARD_WINDOW);
    // A fitted card 600 wide in an area of 500 becomes 500 wide; its height stays as measured.
    return { ...card, width: Math.min(card.width, area.width) };
  }

  function sendEverything(): void {
    const { state, live, notes } = content;
    window?.send('state', state, drawnOpen(), placement.get().edge);
    // Weighed anew, as folding or a new state changes whether the page's last word counts. Folded
    // while reading, the meeting is reported as not read; unfolded, as read again, even if the
    // page says nothing new.
    setReading(pageIsReading);
    if (live && isShown(live.meetingId)) window?.send('live', live);
    if (notes && isShown(notes.meetingId)) window?.send('notes', notes);
  }

  function setReading(reading: boolean): void {
    pageIsReading = reading;
    const readsNewest = reading && content.state.kind === 'meeting' && drawnOpen();
    if (readsNewest === readingReported) return;
    readingReported = readsNewest;
    deps.readingNewest?.(readsNewest);
  }

  function hear(from: PanelWindow, name: unknown, ...[first, second, third]: unknown[]): unknown {
    switch (name) {
      case 'action':
        return act(first);
      case 'meeting': {
        const action = meetingAction(first);
        return action && meetingListeners.tell(action);
      }
      case 'typed':
        return typed();
      case 'reading':
        return typeof first === 'boolean' && setReading(first);
      case 'notesFlushed':
        return flush.acknowledge(first);
      case 'pointer':
        return showsPill && typeof first === 'boolean' && from.letMouseThrough(!first);
      case 'tooltip':
        if (!showsPill || content.state.kind !== 'meeting' || !isPanelTooltip(first)) return tooltip.hide();
        return run(() => tooltip.show(first, () => ({ frame: from.frame(), edge: position.edgeOf(from) })));
      case 'drag':
        return isFiniteNumber(first) && isFiniteNumber(second) && drag(from, first, second, third === true);
      case 'resize':
        return isFiniteNumber(first) && resize(from, first, second === true);
      case 'fit':
        return fitCard(cardSize(first, second));
    }
  }

  const own: Record<OwnAction, () => void> = {
    expand() {
      // Must go first: setOpen() asks drawnOpen(), which would still be false, and the panel would
      // stay folded.
      pageInFront = false;
      setOpen(true);
    },
    fold: () => setOpen(false),
    focusNotes: () => window?.takeKeys(),
    blurNotes() {
      // Leaving the field ends the typing pause at once, so a waiting state needn't sit out the
      // full five seconds.
      rest();
      window?.giveKeysBack();
    },
    askWide: () => setWide(true),
    askNarrow: () => setWide(false),
  };

  function act(name: unknown): void {
    const action = oneOf(ACTIONS, name);
    if (!action) return;
    if (isOwn(action)) own[action]();
    else actionListeners.tell(action);
  }

  function setOpen(isOpen: boolean): void {
    // Saved first, since drawnOpen() and sizeIn() read it back from placement.
    placement.save({ ...placement.get(), open: isOpen });
    if (!drawnOpen()) window?.giveKeysBack();
    if (hasMeeting()) present();
    sendEverything();
  }

  function setWide(isWide: boolean): void {
    if (isWide === wide) return;
    wide = isWide;
    if (content.state.kind === 'meeting') place();
  }

  function drag(dragged: PanelWindow, dx: number, dy: number, done: boolean): void {
    if (content.state.kind === 'hidden') return;
    position.drag(dragged, dx, dy);
    if (!done) return;
    position.drop(dragged);
    place();
    // The drop may have changed the edge, which the page gets with its state.
    sendEverything();
  }

  function resize(resized: PanelWindow, dy: number, done: boolean): void {
    if (appearance() !== 'open' || placement.get().edge === 'bottom') return;
    position.resize(resized, dy);
    if (!done) return;
    position.keepHeight(resized);
    place();
  }

  function fitCard(size: Size | undefined): void {
    if (!size || content.state.kind === 'hidden') return;
    fitted = size;
    place();
  }

  return {
    show,
    pageInFront(front) {
      if (front === pageInFront) return;
      pageInFront = front;
      if (!window || !hasMeeting()) return;
      if (front) window.giveKeysBack();
      present();
      sendEverything();
    },
    placePill(edge, along, display) {
      if (!position.followHost(edge, along, display) || content.state.kind === 'hidden') return;
      place();
      sendEverything();
    },
    live(update) {
      // Kept whatever is on show; sendEverything() sends it once its meeting is shown.
      content.live = update;
      if (isShown(update.meetingId)) window?.send('live', update);
    },
    level(level) {
      if (content.state.kind === 'meeting') window?.send('level', level);
    },
    notes(notes) {
      content.notes = notes;
      if (isShown(notes.meetingId)) window?.send('notes', notes);
    },
    ask(answer) {
      if (isShown(answer.meetingId)) window?.send('ask', answer);
    },
    askAdded(meetingId, requestId, ok) {
      if (isShown(meetingId)) window?.send('askAdded', meetingId, requestId, ok);
    },
    forget() {
      // Drops the last lines and the stopped meeting's length. An ending that follows a hidden
      // state then finds no length and shows as a card, even with the panel open.
      content = { state: content.state, notes: content.notes };
    },
    async flushNotes() {
      // The window is asked for again after the wait, as it may have closed meanwhile. Without one
      // there is nothing to flush, and this resolves at once.
      if ((await window?.loaded) && window) await flush.request((id) => window?.send('flushNotes', id));
    },
    onAction: actionListeners.add,
    onMeeting: meetingListeners.add,
    reload() {
      tooltip.hide();
      window?.reload();
    },
    close() {
      // Emptied first: forgetWindow() calls rest(), which would show the waiting state in a new
      // window.
      waiting = undefined;
      const closing = window;
      forgetWindow();
      closing?.destroy();
      tooltip.close();
    },
  };
}

function meetingOf(state: PanelState): string | undefined {
  return state.kind === 'meeting' ? state.meetingId : undefined;
}
