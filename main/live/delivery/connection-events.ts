/** What the events of a meeting's connections do to it: of the current one, and of those that are finishing. */
import { NOT_HEARING } from '../meeting/grey-line.ts';
import { backToLive } from '../meeting/meeting-state.ts';
import type { PartialEvent, ScribeEvent, TurnsEvent } from '../scribe/scribe-events.ts';
import { currentClosed, type DeliveryParts, finishingClosed } from './closes.ts';
import type { Link } from './link.ts';
import { endOf, FRAME_MS } from './mixer.ts';

/** Answers whether there is anything to publish. */
export function applyEvent(parts: DeliveryParts, link: Link, event: ScribeEvent): boolean {
  const { meeting } = parts;
  // A link that is neither current nor finishing was dropped, and its late events change nothing
  // and publish nothing.
  if (meeting.link === link) {
    received(parts, link, event);
    return true;
  }
  return meeting.closing.has(link) && finishing(parts, link, event);
}

function received(parts: DeliveryParts, link: Link, event: ScribeEvent): void {
  const { meeting, sender, log } = parts;
  switch (event.type) {
    case 'ready': {
      // Read before replay() below, which sends from this queue.
      const waitingMs = sender.queue.length() * FRAME_MS;
      log(`[live] connection ${link.number} started${waitingMs ? `; replaying ${waitingMs / 1000} s` : ''}`);
      meeting.ready = true;
      backToLive(meeting);
      sender.replay(link);
      break;
    }
    case 'sentence':
      meeting.lines.addSentence(link.number, event);
      break;
    case 'partial':
      // Empty partials don't count as being heard, so the time without words goes on growing
      // through them.
      if (event.text) meeting.unheardMs = 0;
      backToLive(meeting);
      break;
    case 'turns':
      // Finished turns are the proof that a connection works. They release the frames they cover
      // and reset the counters by which currentClosed() would drop the replay or give up live
      // text.
      answered(link, event);
      meeting.noProgress = 0;
      meeting.unheardMs = 0;
      meeting.authErrors = 0;
      backToLive(meeting);
      break;
    case 'closed':
      // The link is detached by now. applyWords() has no case for a close, so the call after the
      // switch does nothing with it.
      currentClosed(parts, link, event);
  }
  applyWords(parts, link, event);
}

function finishing(parts: DeliveryParts, link: Link, event: ScribeEvent): boolean {
  // Noted before the early return below, because finishingClosed() hands this state to the
  // judgement of the last words even when the grey line isn't shown.
  if (event.type === 'partial') link.speech.partialWords = event.text.trim() !== '';
  // The grey line is the newer connection's by now.
  if (parts.meeting.link && (event.type === 'partial' || event.type === 'settling')) return false;
  if (event.type === 'closed') finishingClosed(parts, link, event);
  else applyWords(parts, link, event);
  return true;
}

/** What is the same for both kinds of connection. */
function applyWords({ meeting, log }: DeliveryParts, link: Link, event: ScribeEvent): void {
  const { number, speech, hidesGrey } = link;
  switch (event.type) {
    case 'partial':
      // A connection that hides its grey text still reports here, as not hearing, but its finished
      // turns become lines as usual.
      meeting.grey.hear(hidesGrey ? NOT_HEARING : event, causeOf(event));
      break;
    case 'settling':
      meeting.grey.settle(hidesGrey ? '' : event.text);
      break;
    case 'turns':
      meeting.lines.addLines(number, event);
      // The maximum keeps the mark from moving back when a later event reports an earlier end.
      speech.finishedThroughMs = Math.max(speech.finishedThroughMs ?? 0, event.finishedThroughMs);
      speech.shown = false;
      break;
    case 'relabel':
      if (meeting.lines.relabel(number, event.from, event.to)) {
        log(`[live] two speakers merged on connection ${number}`);
      }
      break;
    case 'dropped':
      log(`[live] connection ${number}: a segment could not be placed`);
      meeting.lost = true;
      break;
    case 'notice':
      log(`[live] connection ${number}: ${event.kind}`);
      if (event.kind === 'input_error') meeting.lost = true;
  }
}

function answered(link: Link, { finishedThroughMs }: TurnsEvent): void {
  // Frames that end at or before the finished time are done. With 2000 ms finished, a frame ending
  // at 2000 goes and one ending at 2100 stays, to be replayed if the connection breaks.
  link.pending = link.pending.filter((frame) => endOf(frame) > finishedThroughMs);
  link.progressed = true;
  if (finishedThroughMs >= (link.tailTrimmedMs ?? 0)) link.tailTrimmedMs = undefined;
}

/**
 * The order decides: a commit explains an empty line before the text is looked at, and 'the rule
 * left nothing' is said only when there were words but none of them steady.
 */
function causeOf({ text, steady, commit }: PartialEvent): string {
  if (commit) return 'a commit cleared it';
  if (!text.trim()) return 'Scribe sent no words';
  return steady ? 'words' : 'the rule left nothing';
}
