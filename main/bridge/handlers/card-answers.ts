/** Checks what a page says of the user's answer on a card of the product AI's chat. */
import { mapOf, present, recordOf, textOf } from '../../base/values/stored-values.ts';
import { type ApprovalAnswer, type CardAnswersDeps, createCardAnswers } from '../../chat/card-answers.ts';
import type { ConnectorResume, EditedTexts } from '../../chat/chat-send.ts';
import { type ApprovalDecision, MAX_EDITED_TEXT } from '../../conversation/cards/ask-cards.ts';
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

/**
 * Both the chat id and the answer arrive as unknown values, and they are checked while the
 * arguments are being built. A refused value therefore stops the request before the cards object
 * is called.
 */
export function cardAnswerHandlers(deps: CardAnswersDeps) {
  const cards = createCardAnswers(deps);
  return {
    answerAsk(chat: unknown, answer: unknown) {
      const { eventId, functionCallId, answer: words } = recordOf(answer);
      return cards.answerAsk(uuid(chat), {
        kind: 'authorization_resume',
        authorizationType: 'ask',
        eventId: uuid(eventId),
        functionCallId: callId(functionCallId),
        answer: answerText(words),
      });
    },
    answerApproval: (chat: unknown, answer: unknown) =>
      cards.answerApproval(uuid(chat), approvalAnswer(answer)),
    resumeAuthorization: (chat: unknown, control: unknown) =>
      cards.resumeAuthorization(...connectorResume(chat, control)),
  };
}

function approvalAnswer(value: unknown): ApprovalAnswer {
  const { eventId, functionCallId, selectedOption, answer, editedArgs } = recordOf(value);
  const card = { eventId: uuid(eventId), functionCallId: callId(functionCallId) };
  // The count below relies on an absent choice being left out of this object. A key kept with the
  // value undefined would be counted too.
  const decision = present<ApprovalDecision>({
    selectedOption: optional(selectedOption, (option) => boundedString(option, 2000, 'option')),
    answer: optional(answer, answerText),
  });
  // Exactly one of the two must be given: neither gives 0 keys and both give 2, and both cases
  // throw.
  if (Object.keys(decision).length !== 1) throw new Error('Choose an option or answer.');
  // The words join option, answer and edits by position, and JSON writes an undefined entry as
  // null. An option "yes" gives ["yes",null,…] and a written answer "yes" gives [null,"yes",…], so
  // the two stay distinct.
  return {
    ...card,
    decision,
    words: JSON.stringify([decision.selectedOption, decision.answer, mapOf(editedArgs, textOf)]),
    // Which references may be edited is known only to the caller, so the edits are kept as given
    // and checked when it passes the set.
    editsAmong: (editable) => optional(editedArgs, (texts) => offeredEdits(texts, editable)),
  };
}

/**
 * Without a set of editable references, edits are refused outright. With one, a single reference
 * outside it refuses them all.
 */
function offeredEdits(value: unknown, editable: ReadonlySet<string> | undefined): EditedTexts {
  if (!editable) return fail('edits');
  return entriesOf(value, Infinity, 'edits', (text, reference) =>
    editable.has(reference) ? [reference, shortText(text, MAX_EDITED_TEXT, 'edits')] : fail('edits'),
  );
}

function connectorResume(chat: unknown, control: unknown): [chatId: string, control: ConnectorResume] {
  const { kind, authorizationType, status, ...given } = recordOf(control);
  // The comparisons also narrow the three values to their literal types, which lets them go into
  // the result unchanged.
  if (kind !== 'authorization_resume' || authorizationType !== 'oauth' || status !== 'connected') {
    return fail('connector resume');
  }
  const chatId = uuid(chat);
  const eventId = uuid(given.eventId);
  const app = connectorSlug(given.app);
  const connectionId = boundedString(given.connectionId, 200, 'connection');
  return [chatId, { kind, authorizationType, status, eventId, app, connectionId }];
}

function callId(value: unknown): string {
  return boundedString(value, 200, 'question');
}

/**
 * Trimming comes first, so spaces around the answer do not count towards the 20,000.
 */
function answerText(value: unknown): string {
  return boundedString(trimmed(value), 20_000, 'answer');
}
