/** What a request's card says around the request itself: who asks, and what allowing it would mean. */

import type { TextKey } from '../../../catalogs/translator.ts';
import { dotted } from '../../../main/base/values/text.ts';
import type { AgentRequest, RequestOption } from '../../../main/conversation/events/agent-request.ts';
import { language, t } from '../../kit/translator.ts';
import { asksLeave, commandFolder, quotesCommand } from './request-rules.ts';

export interface Asker {
  agent: string;
  /** The name of the computer that asks. */
  where?: string;
  /** The product AI asks. */
  noriva?: boolean;
}

export interface RequestNote {
  text: string;
  /** It reaches further than the user would assume, or isn't what it seems. */
  warns: boolean;
}

const OUTSIDE_FOLDER_NOTE = 'agent.request.outside-folder';
const HIDDEN_CHARACTERS_NOTE = 'agent.request.hidden-characters';

const outsideSandboxNote = (place = t('agent.request.this-computer')) =>
  t('agent.request.leaves-sandbox', { place });
const scopeNote = (agent: string) => t('agent.request.scope', { agent });

/** A request's head, and the line under it, which may be empty. */
export function requestHead(request: AgentRequest, { agent, where }: Asker): { head: string; line: string } {
  const { kind, title, command, payload, questions = [] } = request;
  const placed = (words?: string) => dotted(words, where);
  if (kind === 'plan')
    return { head: t('chat.has-plan', { agent }), line: placed(t('agent.request.plan-lead')) };
  if (kind === 'question') {
    const lead = questions.length === 1 ? questions[0]?.question : undefined;
    return { head: questionsHead(request, agent), line: lead ? placed(lead) : '' };
  }
  const repeats = command && payload !== undefined && quotesCommand(title, payload);
  return { head: t('chat.needs-ok', { agent }), line: placed(repeats ? undefined : title) };
}

function questionsHead({ questions = [] }: AgentRequest, agent: string): string {
  if (questions.some(({ secret }) => secret)) return t('agent.request.needs-value', { agent });
  return questions.length > 1
    ? t('agent.request.has-questions', { agent, total: questions.length })
    : t('agent.request.has-question', { agent });
}

/** Agents name the options of a request themselves. These names are the same with all of them. */
const KNOWN_LABELS = new Map<string, TextKey>([
  ['Allow once', 'agent.turn.allow-once'],
  ["Don't allow", 'agent.request.dont-allow'],
  ['Don’t allow', 'agent.request.dont-allow'],
  ['Deny', 'agent.turn.deny'],
]);

export function permissionLabel({ label }: RequestOption): string {
  const known = language === 'en-US' ? undefined : KNOWN_LABELS.get(label);
  return known ? t(known) : label;
}

export function requestNotes(request: AgentRequest, { agent, where, noriva }: Asker): RequestNote[] {
  const { kind, title, outsideSandbox, outsideFolder, hiddenCharacters, truncated } = request;
  const folder = asksLeave(request) && noriva && !outsideSandbox ? commandFolder(title) : undefined;
  const notes: RequestNote[] = [];
  // Also for a plan, which would else lack its Approve without a word.
  if (truncated && kind !== 'question') notes.push({ text: t('agent.request.truncated'), warns: true });
  if (asksLeave(request) && outsideSandbox)
    notes.push({ text: outsideSandboxNote(where || undefined), warns: true });
  if (kind === 'scope') notes.push({ text: scopeNote(agent), warns: false });
  if (folder) notes.push({ text: t('agent.request.in-sandbox', { folder }), warns: false });
  if (outsideFolder) notes.push({ text: t(OUTSIDE_FOLDER_NOTE), warns: true });
  if (hiddenCharacters) notes.push({ text: t(HIDDEN_CHARACTERS_NOTE), warns: true });
  return notes;
}
