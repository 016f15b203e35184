/**
 * What the user answers on a card of the product AI's chat: a question, an approval, a connected app. Each answer
 * lets the turn go on that waits behind the card, so no card is answered twice: a second tap joins the answer that
 * is on its way, and one that another device has answered is left alone.
 */
import type { AuthState } from '../account/sign-in/auth-state.ts';
import { present } from '../base/values/stored-values.ts';
import { withoutWaiting } from '../base/without-waiting.ts';
import {
  type ApprovalDecision,
  ASK_APPROVE_OPTION,
  ASK_DECLINE_OPTION,
} from '../conversation/cards/ask-cards.ts';
import { isKnownValue } from '../conversation/cards/readable-action.ts';
import {
  type ApprovalAnswered,
  ASK_RESUME_MESSAGE,
  type AskResume,
  type AuthorizationResumed,
  type ChatSendOptions,
  type ChatSendResult,
  type ConnectorResume,
  type EditedTexts,
  type HeldApproval,
  type HeldAuthorization,
  type ResumeControl,
  type ResumeSent,
} from './chat-send.ts';

type Later<Result> = Result | Promise<Result>;

const run = withoutWaiting('[noriva-chat] a refused answer could not be let go:');

export interface CardAnswersDeps {
  chat: {
    send: (
      chatId: string,
      message: string,
      options: ChatSendOptions & { control: ResumeControl },
    ) => Later<ChatSendResult>;
    /** False when this computer no longer holds the message. */
    retry: (taskId: string) => Later<boolean>;
    remove: (chatId: string, taskId: string) => Later<unknown>;
  };
  library: {
    getApproval: (chatId: string, eventId: string, functionCallId: string) => Later<HeldApproval | undefined>;
    getAuthorization: (chatId: string, eventId: string, app: string) => Later<HeldAuthorization | undefined>;
  };
  connectors: { status: (app: string, connectionId: string) => Later<{ state: string }> };
  auth: {
    getState: () => AuthState;
    onChange: (listener: (state: AuthState) => void) => () => void;
  };
}

export interface ApprovalAnswer {
  eventId: string;
  functionCallId: string;
  decision: ApprovalDecision;
  /** What the user decided and wrote, as one text: only an answer that says the same joins one on its way. */
  words: string;
  /** The texts that the user changed. Fails for any that the card, once it is read, doesn't let them change. */
  editsAmong: (editable: ReadonlySet<string> | undefined) => EditedTexts | undefined;
}

export function createCardAnswers({ chat, library, connectors, auth }: CardAnswersDeps) {
  const asks = createRunningAnswers<ResumeSent>();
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

  async function answerAsk(chatId: string, control: AskResume): Promise<ResumeSent> {
    const { eventId, functionCallId, answer = '' } = control;
    return asks.join([chatId, eventId, functionCallId], answer, () => resume(chatId, control));
  }

  function answerApproval(chatId: string, answer: ApprovalAnswer): Promise<ApprovalAnswered> {
    const { eventId, functionCallId, words } = answer;
    return approvals.join([chatId, eventId, functionCallId], words, () =>
      whileSignedIn(async (stillSignedIn) => {
        const card = await library.getApproval(chatId, eventId, functionCallId);
        stillSignedIn();
        return decide(chatId, answer, card);
      }),
    );
  }

  async function decide(
    chatId: string,
    { eventId, functionCallId, decision, editsAmong }: ApprovalAnswer,
    card: HeldApproval | undefined,
  ): Promise<ApprovalAnswered> {
    if (!card) throw new Error('Approval no longer available.');
    if (card.status !== 'pending') return { alreadyAnswered: true };
    mustBeOffered(card, decision);
    const editedArgs = editsAmong(editableTexts(card, decision));
    const decided = present<ApprovalDecision>({ ...decision, editedArgs });
    const { resume: held } = card;
    const isSame = held && isSameDecision(held.decision, decided);
    if (held && !held.refused) {
      if (!isSame) throw new Error('A different decision is already pending.');
      return retried(held, 'Decision no longer pending.');
    }
    if (isSame && (await chat.retry(held.taskId))) return { taskId: held.taskId, kept: true };
    const control: AskResume = {
      kind: 'authorization_resume',
      authorizationType: 'ask',
      eventId,
      functionCallId,
      ...decided,
    };
    const sent = await resume(chatId, control);
    // The refused answer would still be offered to be sent again.
    if (held) run(() => chat.remove(chatId, held.taskId));
    return sent;
  }

  function resumeAuthorization(chatId: string, control: ConnectorResume): Promise<AuthorizationResumed> {
    const { eventId, app, connectionId } = control;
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
        return resume(chatId, control);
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

function mustBeOffered(card: HeldApproval, { selectedOption }: ApprovalDecision): void {
  if (card.previewUnavailable && selectedOption !== ASK_DECLINE_OPTION)
    throw new Error('Approval preview unavailable.');
  const { options, freeText } = card.ask;
  if (selectedOption === undefined) {
    if (!freeText) throw new Error('This approval requires a choice.');
    return;
  }
  const isDeclined = selectedOption === ASK_DECLINE_OPTION && options.includes(ASK_APPROVE_OPTION);
  if (!isDeclined && !options.includes(selectedOption)) throw new Error('Invalid option.');
}

/** The references of the texts that the card offers for a change. Only who approves may change any. */
function editableTexts({ ask }: HeldApproval, { selectedOption }: ApprovalDecision): Set<string> | undefined {
  if (selectedOption !== ASK_APPROVE_OPTION) return undefined;
  const values = (ask.proposal?.actions ?? []).flatMap(({ slots, attributes }) => [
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
