/** Scenes that end with a card for the user, and what follows when the card is answered. */
import { randomUUID } from 'node:crypto';
import { present, recordOf, type StoredRecord, textOf } from '../../../main/base/values/stored-values.ts';
import { requestsOf } from '../../../main/conversation/cards/ask-cards.ts';
import { CONFIRMATION_CALL } from '../../../main/conversation/cards/confirmation-call.ts';
import { beginConnection, CONNECT_PAGES } from '../back-end/account/connectors.ts';
import type { Asked } from '../back-end/call.ts';
import { changeEvent, eventsOf } from '../back-end/sessions/events.ts';
import type { Answer, Cue } from './scenes.ts';

/** The question is one call, and its card confirms it with another. */
const questionOf = (confirmation: unknown) => `${confirmation}:question`;

export function askUser(question: string): Answer {
  const id = randomUUID();
  const asks = { id: questionOf(id), name: 'ask_user', args: { question } };
  const request = {
    type: 'ask',
    functionCallId: id,
    status: 'pending',
    ask: { prompt: question, options: [] },
  };
  return {
    steps: [
      { id: asks.id, tool: asks.name, args: asks.args, result: { status: 'asked' } },
      { id, tool: CONFIRMATION_CALL, args: { originalFunctionCall: asks } },
    ],
    reply: `I need to know one thing first. ${question}`,
    facts: { requestedAuthorizations: [request] },
  };
}

export function askToConnect(asked: Asked, app: string, displayName: string): Answer {
  if (asked.account.connections[app]?.some(({ state }) => state === 'connected')) return posted();
  const { connectionId, authorizationUrl: authUrl, expiresAt } = beginConnection(asked, app);
  const logo = `${CONNECT_PAGES}/logos/${app}`;
  const request = {
    type: 'oauth',
    app,
    displayName,
    status: 'pending',
    authUrl,
    connectionId,
    expiresAt,
    logo,
  };
  return {
    steps: [{ tool: 'COMPOSIO_MANAGE_CONNECTIONS', args: { toolkit_slug: app }, result: { apps: [app] } }],
    reply: `Connect ${displayName}, and I’ll go on.`,
    facts: { requestedAuthorizations: [request] },
  };
}

function posted(): Answer {
  const post = { tool: 'SLACK_SEND_MESSAGE', args: { channel: '#halyard' }, result: { status: 'ok' } };
  return { steps: [post], reply: 'It’s posted in #halyard.' };
}

/** The decision is written into the card's own event, where every device finds it. */
export function resumeAfterCard({ asked, task }: Cue, control: StoredRecord): Answer {
  const { eventId, functionCallId, app, selectedOption, answer, editedArgs } = control;
  const event = eventsOf(asked, task.sessionId).find(({ id }) => id === eventId);
  const requests = event ? requestsOf(event) : [];
  const request = requests.find((each) => (app ? each.app === app : each.functionCallId === functionCallId));
  if (!event || request?.status !== 'pending') return { reply: 'That has been settled already.' };

  const decision = present({ selectedOption, answer, editedArgs });
  const settled = app ? { ...request, status: 'connected' } : { ...request, status: 'answered', decision };
  const requestedAuthorizations = requests.map((each) => (each === request ? settled : each));
  changeEvent(asked, task.sessionId, event.id, {
    customMetadata: { ...event.customMetadata, requestedAuthorizations },
  });

  if (app) return posted();
  const { proposal, options } = recordOf(request.ask);
  if (!proposal) {
    const answered = { id: questionOf(functionCallId), tool: 'ask_user', result: { status: 'ok', answer } };
    return { steps: [answered], reply: `Thank you. I went with “${answer ?? selectedOption}”.` };
  }
  const isApproved = Array.isArray(options) && selectedOption === options[0];
  const send = {
    id: textOf(functionCallId),
    tool: 'GMAIL_SEND_EMAIL',
    args: { recipient_email: 'ingrid@fjordhamn.example' },
    result: { status: isApproved ? 'ok' : 'declined' },
  };
  return {
    steps: [send],
    reply: isApproved ? 'The mail is on its way.' : 'I haven’t sent it.',
    facts: isApproved ? { actionReceipts: recordOf(proposal).actions } : undefined,
  };
}
