/** How a meeting comes by a connection: the back end mints a session for each, at once or after a while. */
import type { ScribeSession } from '../../account/back-end/product-ai.ts';
import { describeError, isStatus, refusalCode } from '../../account/back-end/quarro-api-error.ts';
import type { Now, Schedule, Scheduled } from '../../base/schedule.ts';
import { numberOf, present } from '../../base/values/stored-values.ts';
import { isSilent, type LiveMeetingState } from '../meeting/meeting-state.ts';
import { companionsOf, previousText } from '../scribe/requests.ts';
import { openScribeConnection, type ScribeSocket } from '../scribe/scribe-connection.ts';
import type { ScribeEvent } from '../scribe/scribe-events.ts';
import type { FrameQueue } from './frame-queue.ts';
import type { Link } from './link.ts';

const RECONNECT_MS = [1000, 2000, 5000, 10_000, 20_000];
const LONGEST_RECONNECT_MS = 30_000;
/** Longer than any meeting. A timer of some weeks overflows and fires at once, again and again. */
const LONGEST_ASKED_MS = 86_400_000;
/** What this application can do with, if the account wants it. */
const HANDLES = ['entities', 'redaction', 'edit', 'turn_prediction'] as const;

export interface MintRequest {
  kind: 'meeting';
  language?: string;
  handles: typeof HANDLES;
}

/** The outside world, as a meeting's connections need it. */
export interface ConnectionDeps {
  mint: (owner: string, request: MintRequest) => Promise<ScribeSession>;
  connect: (url: string) => ScribeSocket;
  /** The signed-in account. */
  account: () => Promise<string | undefined>;
  /** Takes the name of a problem. */
  report: (event: string) => void;
  log: (line: string) => void;
  random: () => number;
  now: Now;
  schedule: Schedule;
}

/** What one meeting's delivery needs of the service that holds the meeting. */
export interface MeetingKeeper {
  isCurrent: () => boolean;
  publish: () => void;
  /** Between the two, any number of changes are published as one. */
  hold: () => void;
  release: () => void;
  withdraw: () => void;
}

export interface Opener {
  open: () => void;
  /** Opens a connection when audio next waits for one. */
  openOnAudio: () => void;
  audioCame: () => void;
  reconnectLater: (reason: string) => void;
  cancelReconnect: () => void;
}

export function createOpener(
  meeting: LiveMeetingState,
  queue: FrameQueue,
  deps: ConnectionDeps & MeetingKeeper & { onEvent: (link: Link, event: ScribeEvent) => void },
): Opener {
  const { log, schedule, publish } = deps;
  let connections = 0;
  let isIdle = false;
  let retry: Scheduled | undefined;

  const wantsConnection = () => deps.isCurrent() && !meeting.ending && !isSilent(meeting) && !meeting.link;

  function open(): void {
    const { owner, language } = meeting;
    if (!wantsConnection() || meeting.opening || !owner) return;
    meeting.opening = true;
    isIdle = false;
    deps
      .mint(owner, present({ kind: 'meeting', language, handles: HANDLES }))
      .then(minted, mintFailed)
      .catch((failure) => log(`[live] a connection could not be opened (${describeError(failure)})`));
  }

  function minted(session: ScribeSession): void {
    meeting.opening = false;
    // The live session waits for an ended meeting's last request.
    if (meeting.ending) publish();
    if (!wantsConnection()) return;
    const link: Link = {
      number: ++connections,
      connection: openScribeConnection({
        session,
        connect: deps.connect,
        previousText: previousText(meeting.lines.lastText()),
        displayThroughMs: meeting.lines.displayThroughMs(),
        now: deps.now,
        schedule,
        onEvent(event) {
          deps.hold();
          deps.onEvent(link, event);
        },
        onSettled: deps.release,
      }),
      hidesGrey: companionsOf(session.url).redacted,
      speech: {},
      pending: [],
      streamedMs: 0,
      replayedMs: 0,
      progressed: false,
    };
    meeting.link = link;
    meeting.unheardMs = 0;
  }

  async function mintFailed(failure: unknown): Promise<void> {
    meeting.opening = false;
    if (meeting.ending) return publish();
    if ((await deps.account()) !== meeting.owner) {
      log("[live] the meeting's account is no longer signed in: no live text");
      return deps.withdraw();
    }
    if (!wantsConnection()) return;
    const error = describeError(failure);
    const { refused, waitMs } = mintFailure(failure);
    if (refused) {
      log(`[live] live text is not served for this meeting (${error}); the transcript comes after it`);
      meeting.refused = true;
      queue.clear();
      meeting.grey.clear();
    } else reconnectLater(`could not mint a connection (${error})`, waitMs);
    publish();
  }

  function reconnectLater(reason: string, askedMs?: number): void {
    if (!wantsConnection()) return;
    const backOff = RECONNECT_MS[meeting.failures] ?? LONGEST_RECONNECT_MS;
    const waitMs = askedMs ?? Math.round(backOff * (0.5 + 0.5 * deps.random()));
    log(`[live] ${reason}; trying again in ${(waitMs / 1000).toFixed(1)} s`);
    retry?.cancel();
    retry = schedule(open, waitMs);
    meeting.failures++;
  }

  return {
    open,
    openOnAudio() {
      isIdle = true;
    },
    audioCame() {
      if (isIdle) open();
    },
    reconnectLater,
    cancelReconnect: () => retry?.cancel(),
  };
}

function mintFailure(failure: unknown): { refused?: true; waitMs?: number } {
  const code = refusalCode(failure);
  if (isStatus(failure, 403) && code === 'live_text_off') return { refused: true };
  if (isStatus(failure, 503) && code === 'scribe_unconfigured') return { refused: true };
  const seconds = (isStatus(failure, 429) && numberOf(failure.detail?.retryAfterSeconds)) || 0;
  return seconds > 0 ? { waitMs: Math.min(seconds * 1000, LONGEST_ASKED_MS) } : {};
}
