/**
 * What the user answers on a card of the product AI's chat: a question, an approval, a connected app. Each answer
 * lets the turn go on that waits behind the card, so no card is answered twice: a second tap joins the answer that
 * is on its way, and one that another device has answered is left alone.
 */
import type { AuthState } from '../../account/sign-in/auth-state.ts';
import { mapOf, present, recordOf, textOf } from '../../base/values/stored-values.ts';
import {
  type ApprovalAnswered,
  ASK_RESUME_MESSAGE,
  type AskResume,
  type AuthorizationResumed,
  type EditedTexts,
  type HeldApproval,
  type ResumeControl,
  type ResumeSent,
} from '../../chat/chat-send.ts';
import {
  type ApprovalDecision,
  ASK_APPROVE_OPTION,
  ASK_DECLINE_OPTION,
  MAX_EDITED_TEXT,
} from '../../conversation/cards/ask-cards.ts';
import { isKnownValue } from '../../conversation/cards/readable-action.ts';
import {
  boundedString,
  connectorSlug,
  entriesOf,
  fail,
  optional,
  shortText,
  trimmed,
  uuid,
} from '../checks/values.ts';
import type { ChatService } from './chat.ts';
import type { ConnectorsDeps } from './connectors.ts';
import type { LibraryService } from './library.ts';

export interface CardAnswerDeps {
  chat: Pick<ChatService, 'send' | 'retry'>;
  library: Pick<LibraryService, 'getApproval' | 'getAuthorization'>;
  connectors: Pick<ConnectorsDeps['connectors'], 'status'>;
  auth: {
    getState: () => AuthState;
    onChange: (listener: (state: AuthState) => void) => () => void;
  };
}

interface ApprovalAnswer {
  eventId: string;
  functionCallId: string;
  decision: ApprovalDecision;
  /** Read once the card is known, which says what may be changed. */
  edits: unknown;
}

export function createCardAnswers({ chat, library, connectors, auth }: CardAnswerDeps) {
  const approvals = createRunningAnswers<ApprovalAnswered>();
  const resumes = createRunningAnswers<AuthorizationResumed>();

  async function resume(chatId: string, control: ResumeControl): Promise<ResumeSent> {
    const { taskId, kept } = await chat.send(chatId, ASK_RESUME_MESSAGE, { accepted: true, control });
    return { taskId, kept: kept === true };
  }

  /** A held message is on its way already; one that failed is sent again. */
  async function retried(
    { taskId, failed }: { taskId: string; failed: boolean },
    goneText: string,
  ): Promise<ResumeSent> {
    if (failed && !(await chat.retry(taskId))) throw new Error(goneText);
    return { taskId, kept: true };
  }

  /** Whoever signs out while a card is being read has not answered it, also when somebody signs in meanwhile. */
  async function whileSignedIn<Answer>(
    answer: (stillSignedIn: () => void) => Promise<Answer>,
  ): Promise<Answer> {
    let hasLeft = auth.getState().status !== 'signed_in';
    const stop = auth.onChange(({ status }) => {
      hasLeft ||= status !== 'signed_in';
    });
    const stillSignedIn = () => {
      if (hasLeft) throw new Error('Signed out.');
    };
    try {
      stillSignedIn();
      return await answer(stillSignedIn);
    } finally {
      stop();
    }
  }

  function answerAsk(chat: unknown, answer: unknown): Promise<ResumeSent> {
    const { eventId, functionCallId, answer: words } = recordOf(answer);
    return resume(uuid(chat), {
      kind: 'authorization_resume',
      authorizationType: 'ask',
      eventId: uuid(eventId),
      functionCallId: callId(functionCallId),
      answer: answerText(words),
    });
  }

  function answerApproval(chat: unknown, answer: unknown): Promise<ApprovalAnswered> {
    const chatId = uuid(chat);
    const given = approvalAnswer(answer);
    const key = [chatId, given.eventId, given.functionCallId];
    const { selectedOption, answer: words } = given.decision;
    const decision = JSON.stringify([selectedOption, words, mapOf(given.edits, textOf)]);
    return approvals.join(key, decision, () =>
      whileSignedIn(async (stillSignedIn) => {
        const card = await library.getApproval(chatId, given.eventId, given.functionCallId);
        stillSignedIn();
        return decide(chatId, given, card);
      }),
    );
  }

  async function decide(
    chatId: string,
    { eventId, functionCallId, decision, edits }: ApprovalAnswer,
    card: HeldApproval | undefined,
  ): Promise<ApprovalAnswered> {
    if (!card) throw new Error('Approval no longer available.');
    if (card.status !== 'pending') return { alreadyAnswered: true };
    mustBeOffered(card, decision);
    const editedArgs = optional(edits, (texts) => offeredEdits(card, decision, texts));
    const decided = present<ApprovalDecision>({ ...decision, editedArgs });
    if (!card.resume) {
      const control: AskResume = {
        kind: 'authorization_resume',
        authorizationType: 'ask',
        eventId,
        functionCallId,
        ...decided,
      };
      return resume(chatId, control);
    }
    if (!isSameDecision(card.resume.decision, decided)) {
      throw new Error('A different decision is already pending.');
    }
    return retried(card.resume, 'Decision no longer pending.');
  }

  function resumeAuthorization(chat: unknown, control: unknown): Promise<AuthorizationResumed> {
    const { kind, authorizationType, status, ...given } = recordOf(control);
    if (kind !== 'authorization_resume' || authorizationType !== 'oauth' || status !== 'connected') {
      return fail('connector resume');
    }
    const chatId = uuid(chat);
    const eventId = uuid(given.eventId);
    const app = connectorSlug(given.app);
    const connectionId = boundedString(given.connectionId, 200, 'connection');
    return resumes.join([chatId, eventId, app, connectionId], '', () =>
      whileSignedIn(async (stillSignedIn) => {
        const card = await library.getAuthorization(chatId, eventId, app);
        stillSignedIn();
        if (!card) throw new Error('Authorization card no longer available.');
        if (card.status === 'connected') return { alreadyConnected: true };
        if (card.resume) return retried(card.resume, 'Resume is no longer pending.');
        const connection = await connectors.status(app, connectionId);
        stillSignedIn();
        if (connection.state !== 'connected') throw new Error('Connection was not confirmed.');
        return resume(chatId, { kind, authorizationType, status, eventId, app, connectionId });
      }),
    );
  }

  return { answerAsk, answerApproval, resumeAuthorization };
}

/** The answers on their way, each by what it answers. */
function createRunningAnswers<Answer>() {
  const running = new Map<string, { decision: string; answer: Promise<Answer> }>();

  function join(parts: string[], decision: string, begin: () => Promise<Answer>): Promise<Answer> {
    const key = JSON.stringify(parts);
    const known = running.get(key);
    if (known?.decision === decision) return known.answer;
    if (known) throw new Error('A different decision is already sending.');
    const answer = begin().finally(() => running.delete(key));
    running.set(key, { decision, answer });
    return answer;
  }

  return { join };
}

function approvalAnswer(value: unknown): ApprovalAnswer {
  const { eventId, functionCallId, selectedOption, answer, editedArgs } = recordOf(value);
  const card = { eventId: uuid(eventId), functionCallId: callId(functionCallId) };
  const decision = present<ApprovalDecision>({
    selectedOption: optional(selectedOption, (option) => boundedString(option, 2000, 'option')),
    answer: optional(answer, answerText),
  });
  if (Object.keys(decision).length !== 1) throw new Error('Choose an option or answer.');
  return { ...card, decision, edits: editedArgs };
}

function callId(value: unknown): string {
  return boundedString(value, 200, 'question');
}

function answerText(value: unknown): string {
  return boundedString(trimmed(value), 20_000, 'answer');
}

function mustBeOffered(card: HeldApproval, { selectedOption }: ApprovalDecision): void {
  if (card.previewUnavailable && selectedOption !== ASK_DECLINE_OPTION)
    throw new Error('Approval preview unavailable.');
  const { options, freeText } = card.ask;
  if (selectedOption === undefined) {
    if (!freeText) throw new Error('This approval requires a choice.');
    return;
  }
  const isDeclined = selectedOption === ASK_DECLINE_OPTION && options.includes(ASK_APPROVE_OPTION);
  if (!isDeclined && !options.includes(selectedOption)) fail('option');
}

/** Only texts that the card offers for a change may come back changed, and only with the approval. */
function offeredEdits(card: HeldApproval, { selectedOption }: ApprovalDecision, value: unknown): EditedTexts {
  const editable = editReferences(card);
  if (selectedOption !== ASK_APPROVE_OPTION) return fail('edits');
  return entriesOf(value, Infinity, 'edits', (text, reference) =>
    editable.has(reference) ? [reference, shortText(text, MAX_EDITED_TEXT, 'edits')] : fail('edits'),
  );
}

function editReferences({ ask: { proposal } }: HeldApproval): Set<string> {
  const values = (proposal?.actions ?? []).flatMap(({ slots, attributes }) => [
    ...Object.values(slots),
    ...attributes.map(({ value }) => value),
  ]);
  return new Set(
    values
      .filter(isKnownValue)
      .flatMap((value) => (value.kind === 'text' && value.editRef ? [value.editRef] : [])),
  );
}

function isSameDecision(one: ApprovalDecision, other: ApprovalDecision): boolean {
  const edits = Object.entries(one.editedArgs ?? {});
  const others = new Map(Object.entries(other.editedArgs ?? {}));
  return (
    one.selectedOption === other.selectedOption &&
    one.answer === other.answer &&
    edits.length === others.size &&
    edits.every(([reference, text]) => others.get(reference) === text)
  );
}
