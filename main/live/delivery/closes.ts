/** What follows the close of a meeting's connection: another at once, later, with the next audio, or none. */
import { backToLive, type LiveMeetingState } from '../meeting/meeting-state.ts';
import { reportable, type ScribeClose } from '../scribe/outcomes.ts';
import { closeLine } from './close-log.ts';
import { judgeLastWords } from './last-words.ts';
import type { Link } from './link.ts';
import type { ConnectionDeps, Opener } from './opener.ts';
import type { Sender } from './sender.ts';

/** After so many connections without a word, the audio that each was given may be what breaks them. */
const NO_PROGRESS_LIMIT = 3;
/**
 * A single refused token may be bad luck, so the first is followed by another try. Finished turns,
 * or a resume, set the count back to zero.
 */
const AUTH_ERROR_LIMIT = 2;

export interface DeliveryParts extends Pick<ConnectionDeps, 'log' | 'report'> {
  meeting: LiveMeetingState;
  sender: Sender;
  opener: Opener;
}

/**
 * The order matters. The link is detached first, then its unanswered frames return to the queue,
 * and only then is the queue judged, kept for the next connection or given up.
 */
export function currentClosed(parts: DeliveryParts, link: Link, close: ScribeClose): void {
  const { meeting, sender, log } = parts;
  const { queue } = sender;
  meeting.link = undefined;
  link.pacer?.cancel();
  logClose(parts, link, close, link.replayedMs);
  queue.putBack(link.pending);
  // An answer that reaches this mark clears it, so a mark that is still set means that no finished
  // turn got that far.
  if (link.tailTrimmedMs !== undefined) meeting.lost = true;
  if (!link.progressed) meeting.noProgress++;
  // Example: three connections close in a row without a finished turn. The third brings the count
  // to 3, and the queue, which now holds the frames put back above, is given up instead of being
  // replayed a fourth time.
  if (meeting.noProgress >= NO_PROGRESS_LIMIT && queue.length() > 0) {
    log(`[live] ${meeting.noProgress} connections in a row finished nothing; dropping the replay`);
    queue.lose();
  }
  if (close.error === 'queue_overflow') sender.slowDown();
  if (close.error === 'auth_error') meeting.authErrors++;
  meeting.grey.clear();

  if (close.outcome === 'down' || meeting.authErrors >= AUTH_ERROR_LIMIT) {
    log('[live] live transcription failed for good; the transcript comes after the meeting');
    meeting.down = true;
    queue.lose();
    backToLive(meeting);
  } else if (meeting.ending || meeting.paused) {
    // While the meeting ends or is paused no other connection follows, so what waits in the queue
    // can't be sent any more.
    if (close.outcome !== 'ended') {
      const waiting = `the audio waiting ${queue.holdsSpeech() ? 'had sound' : 'had none'}`;
      log(`[live] connection ${link.number} closed (${close.reason}) before its commit went out: ${waiting}`);
    }
    queue.lose();
  } else reconnect(parts, link, close);
}

function reconnect({ meeting, opener, log }: DeliveryParts, link: Link, close: ScribeClose): void {
  meeting.state = 'reconnecting';
  if (close.outcome === 'idle') {
    log('[live] connection closed idle; the next audio opens another');
    // A retry_now at the limit also falls through to the delayed reconnection below, so that
    // fruitless connections can't follow each other without a break.
    opener.openOnAudio();
  } else if (close.outcome === 'retry_now' && meeting.noProgress < NO_PROGRESS_LIMIT) {
    log(`[live] connection ${link.number} ended (${close.reason}); opening another now`);
    opener.open();
  } else opener.reconnectLater(`connection closed (${close.reason})`);
}

/**
 * A finishing connection has no replay to hand back, so the close itself decides: unless it ended
 * as finished, the last words are judged, and only words still under way mark the meeting as lost.
 */
export function finishingClosed(parts: DeliveryParts, link: Link, close: ScribeClose): void {
  const { meeting, log } = parts;
  meeting.closing.delete(link);
  logClose(parts, link, close, 0);
  if (close.outcome !== 'ended' || close.reason !== 'finished') {
    const { wordsLeft, evidence } = judgeLastWords(close.reason, link.speech, link.connection.stats());
    const verdict = wordsLeft ? 'before it finished the last words' : 'with no words under way';
    log(`[live] connection ${link.number} closed (${close.reason}) ${verdict}: ${evidence}`);
    if (wordsLeft) meeting.lost = true;
  }
  // With a newer connection in place the grey line belongs to that one and must stay.
  if (!meeting.link) meeting.grey.clear();
}

function logClose({ log, report }: DeliveryParts, link: Link, close: ScribeClose, replayedMs: number): void {
  log(closeLine(link.number, close, link.connection.stats(), replayedMs));
  const failure = close.error ?? close.reason;
  // bad_url is reported even where reportable() says no.
  if (reportable(failure) || failure === 'bad_url') report(`scribe_${failure}`);
}
