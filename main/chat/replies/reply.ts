/**
 * One reply of the product AI, put together from its events as they stream in. A response comes in partial events,
 * each with a few more words, and is closed by one that holds them all again; or it comes in one piece. What is
 * shown is kept ready and only replaced where it changed, so a chunk costs the same however long the reply is.
 */
import { answerAttemptFailed, answerEventFailed, usageStopped } from '../../account/answer-outcomes.ts';
import { isUuid } from '../../base/identifiers.ts';
import { recordOf, spokenText, textOf, unlessEmpty } from '../../base/values/stored-values.ts';
import { type ApprovalCard, approvalsOf } from '../../conversation/cards/ask-cards.ts';
import { type AuthorizationCard, authorizationsOf } from '../../conversation/cards/authorization-card.ts';
import { partsOf, type SessionEvent } from '../../conversation/events/session-event.ts';
import type { ReplyStep } from '../../conversation/steps/reply-step.ts';
import type { ChatArtifact, ChatTurnUpdate } from '../chat-turn.ts';
import { createAnswerRanges } from './answer-ranges.ts';
import { artifactsOf } from './artifacts.ts';
import { createStepReducer, type SteeredWords } from './step-reducer.ts';

const SEPARATOR = '\n\n';

export type ShownReply = Pick<
  ChatTurnUpdate,
  'text' | 'answerRanges' | 'authorizations' | 'approvals' | 'artifacts' | 'steps' | 'messages'
>;

export interface Reply {
  /** Says what the event brought: words, something else worth showing, or nothing. */
  take: (event: SessionEvent) => 'words' | 'news' | undefined;
  steer: (words: Omit<SteeredWords, 'replyAt'>) => void;
  /** The connection broke: some chunks may never come. */
  interrupt: () => void;
  isInterrupted: () => boolean;
  /** The stream itself reported an error. */
  distrust: () => void;
  /** It was stopped. */
  close: () => void;
  hasBegun: () => boolean;
  shown: () => ShownReply;
}

export function createReply(): Reply {
  const work = createStepReducer();
  const ranges = createAnswerRanges();
  const messages: { id: string; text: string }[] = [];
  let text = '';
  let steps: ReplyStep[] = [];
  let approvals: ApprovalCard[] = [];
  let authorizations: AuthorizationCard[] = [];
  let artifacts: ChatArtifact[] = [];
  let segmentStreamed = false;
  let responseIndex = 0;
  let mayHaveGaps = false;

  function take(event: SessionEvent): ReturnType<Reply['take']> {
    const { parts, role } = recordOf(event.content);
    const resultId = event.customMetadata?.queueTaskId;
    const invocationId = spokenText(event.invocationId) ?? spokenText(event.invocation_id);
    const responseFailure = answerEventFailed(event);
    const terminalFailure = answerAttemptFailed(event);
    const hasResponse = Array.isArray(parts) || responseFailure;
    const failed = responseFailure && !event.partial;
    const hasCards = !event.partial && takeCards(event);
    const hasFiles = takeArtifacts(event);

    if (hasResponse && !segmentStreamed) responseIndex += 1;
    if (isUuid(resultId) && (hasResponse || hasCards)) ranges.fold(resultId, event);
    else if (terminalFailure) ranges.distrust();
    if (failed) ranges.failResponse(responseIndex, invocationId);
    const hasSteps = work.take(parts, event.id);
    if (hasSteps) steps = work.shown();
    const isNews = hasSteps || hasCards || hasFiles;
    if (!hasResponse) return isNews ? 'news' : undefined;

    // The notice of a used-up allowance is no part of the response that it cuts short.
    const isSynthetic = usageStopped(event);
    const goesOn = segmentStreamed && !isSynthetic;
    const words = wordsOf(event);
    segmentStreamed = event.partial === true;
    const closes = goesOn && !event.partial;
    const isMended = closes && mayHaveGaps && fillGaps(event.id, words);
    if (closes || !words)
      return isNews || isMended || isUuid(resultId) || terminalFailure ? 'news' : undefined;

    const lengthBefore = text.length;
    const added = (text && !goesOn ? SEPARATOR : '') + words;
    text += added;
    addToMessage(event.id, words, goesOn);
    if (isUuid(resultId) && role === 'model' && !isSynthetic) {
      const end = text.length;
      ranges.add(
        { start: end - words.length, end, resultId, invocationId, responseIndex, failed },
        lengthBefore,
      );
    }
    return 'words';
  }

  function takeCards(event: SessionEvent): boolean {
    const asked = approvalsOf(event);
    const wanted = authorizationsOf(event);
    approvals = mergedBy('functionCallId', approvals, asked);
    authorizations = mergedBy('app', authorizations, wanted);
    return asked.length + wanted.length > 0;
  }

  function takeArtifacts(event: SessionEvent): boolean {
    const made = artifactsOf(event);
    artifacts = mergedBy('fileId', artifacts, made);
    return made.length > 0;
  }

  function addToMessage(id: string, words: string, goesOn: boolean): void {
    const last = goesOn ? messages.length - 1 : -1;
    const at = id ? messages.findLastIndex((message) => message.id === id) : last;
    const held = messages[at];
    if (held) messages[at] = { id: held.id, text: held.text + words };
    else messages.push({ id: id || `unsaved-${messages.length}`, text: words });
  }

  /** The event that closes a response holds all its words, also those that were lost with a connection. */
  function fillGaps(id: string, whole: string): boolean {
    const streamed = messages.at(-1);
    if (streamed?.id !== id || whole.length <= streamed.text.length || !text.endsWith(streamed.text))
      return false;
    const lengthBefore = text.length;
    text = text.slice(0, lengthBefore - streamed.text.length) + whole;
    messages[messages.length - 1] = { id, text: whole };
    ranges.moveEnd(lengthBefore, text.length);
    return true;
  }

  return {
    take,
    steer(words) {
      work.steer({ ...words, replyAt: text.length });
      steps = work.shown();
    },
    interrupt() {
      mayHaveGaps = true;
    },
    isInterrupted: () => mayHaveGaps,
    distrust: ranges.distrust,
    close() {
      work.close();
      steps = work.shown();
    },
    hasBegun: () => messages.length > 0 || steps.length > 0,
    shown: () => ({
      text,
      answerRanges: text ? ranges.shown() : undefined,
      authorizations: unlessEmpty(authorizations),
      approvals: unlessEmpty(approvals),
      artifacts: unlessEmpty(artifacts),
      steps: unlessEmpty(steps),
      messages: unlessEmpty(messages.slice()),
    }),
  };
}

/** Untrimmed: a chunk may end between two words. */
function wordsOf({ content }: SessionEvent): string {
  let words = '';
  for (const part of partsOf(content)) words += (!part.thought && textOf(part.text)) || '';
  return words;
}

/** Two lists as one: each key keeps its first place and has its latest entry. */
function mergedBy<Entry>(key: keyof Entry, held: Entry[], added: Entry[]): Entry[] {
  if (added.length === 0) return held;
  return [...new Map([...held, ...added].map((entry) => [entry[key], entry])).values()];
}
