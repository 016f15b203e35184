/**
 * The line that the chat shows for a tool call of the product AI: what it does or did, in the language of the
 * moment. Called again whenever the call's response or approval changes, and dependent on nothing else.
 */
import type { Translate } from '../../../catalogs/translator.ts';
import {
  filledText,
  isRecord,
  listOf,
  present,
  recordOf,
  type StoredRecord,
} from '../../base/values/stored-values.ts';
import { dotted } from '../../base/values/text.ts';
import { CONFIRMATION_CALL, waitsForUser } from '../cards/confirmation-call.ts';
import { appName, type ConnectorAction, parseSlug } from './connector-action.ts';
import { type OwnStep, ownStep, type StepVerb } from './own-tools.ts';
import type { ReplyStep, StepStatus } from './reply-step.ts';
import { firstText, recipient, salient } from './tool-arguments.ts';

/**
 * One call as the chat knows it so far; with no name, the call gets no line unless its response
 * reports a failure.
 */
export interface NorivaToolCall {
  name?: string;
  args?: StoredRecord;
  response?: StoredRecord;
  /** No response has come yet. */
  running?: boolean;
  /** How a confirmation that was asked about this call stands. */
  approval?: 'open' | 'approved' | 'declined';
}

export type StepLine = Pick<ReplyStep, 'title' | 'detail' | 'status'>;

/** Runs several connector actions at once. */
const MULTI_EXECUTE = 'COMPOSIO_MULTI_EXECUTE_TOOL';
/** Asks the user to connect an app. */
const MANAGE_CONNECTIONS = 'COMPOSIO_MANAGE_CONNECTIONS';
/** Calls that concern the user only when they fail. */
const PLUMBING = ['list_desktop_agents', 'list_skills'];
/** The user did not let the call go ahead. */
const NOT_TAKEN = ['declined', 'no_answer', 'revision_requested'];

/**
 * The wording a call gets, picked by kindOf from name, arguments and response without regard to
 * status; describeStep brings the two together.
 */
type Kind =
  | { is: 'hidden' }
  | { is: 'connect'; app?: string }
  | { is: 'own'; step: OwnStep }
  | { is: 'actions'; actions: { action: ConnectorAction; args: StoredRecord }[] }
  | { is: 'other' };

/**
 * Status and kind are found separately, then joined into a tense that picks the words. A hidden
 * call gives undefined, except that a failed one such as list_skills with an error gets a general
 * failure line; a confirmation call stays hidden even then.
 */
export function describeStep(call: NorivaToolCall, t: Translate): StepLine | undefined {
  const status = statusOf(call);
  const kind = kindOf(call);
  if (kind.is === 'hidden') {
    const isFailure = status === 'failed' && call.name !== CONFIRMATION_CALL;
    return isFailure ? { title: t('steps.plumbingFailed'), status } : undefined;
  }
  const { title, detail } = wording(kind, tenseOf(status, kind), t);
  const isAsk = kind.is === 'own' && kind.step.verb === 'ask';
  // While such a call waits for approval, the waiting notice takes the place of its recipient and
  // text. The product AI's own steps keep their detail.
  const waits = status === 'pending' && kind.is !== 'own';
  // A declined action is wrapped as a whole, its inner title in the running tense. A declined
  // question keeps its plain title, since it was in fact asked.
  return present<StepLine>({
    title: status === 'declined' && !isAsk ? t('steps.declined', { action: title }) : title,
    detail: waits ? t('steps.waitingOk') : detail || undefined,
    status,
  });
}

function statusOf({ response = {}, running, approval }: NorivaToolCall): StepStatus {
  const waits = waitsForUser(response);
  // Only a response that has content, no longer runs and doesn't itself wait for the user settles
  // the status; otherwise the approval and the running flag decide below.
  if (!running && !waits && Object.keys(response).length > 0) {
    const { status, error } = response;
    if (NOT_TAKEN.some((word) => word === status)) return 'declined';
    return filledText(error) || status === 'error' || status === 'blocked' ? 'failed' : 'done';
  }
  // The approval comes before the running flag, so a call that is running with an open approval
  // shows as pending.
  if (approval === 'open') return 'pending';
  if (approval === 'declined') return 'declined';
  if (running) return 'running';
  // A waiting response is pending only while no approval is known. Once approved and not running
  // it counts as done, as does a call with an empty response.
  return waits && !approval ? 'pending' : 'done';
}

/**
 * The order matters: the two connector calls with wording of their own must be matched before the
 * COMPOSIO_ prefix hides the rest.
 */
function kindOf({ name, args = {}, response = {} }: NorivaToolCall): Kind {
  if (!name || name === CONFIRMATION_CALL) return { is: 'hidden' };
  if (name === MANAGE_CONNECTIONS) return connectionKind(args, response);
  if (name === MULTI_EXECUTE) return actionsKind(multipleActions(args, response));
  if (name.startsWith('COMPOSIO_') || PLUMBING.includes(name)) return { is: 'hidden' };
  const step = ownStep(name, args, response);
  if (step) return { is: 'own', step };
  // Only capitals and digits in at least two parts joined by underscores pass for a connector
  // action: APP_SEND_MAIL does, send_mail and APP don't. The rest become an empty list, which
  // actionsKind turns into "other".
  return actionsKind(/^[A-Z0-9]+(?:_[A-Z0-9]+)+$/.test(name) ? [{ slug: name, args }] : []);
}

function connectionKind(args: StoredRecord, response: StoredRecord): Kind {
  const [toolkit] = listOf(args.toolkits);
  // Managing connections is worth a line only when the response names apps or offers a sign-in
  // link.
  if (listOf(response.apps).length === 0 && !holdsLink(response)) return { is: 'hidden' };
  // The response's own apps win over the arguments. A toolkit may be a record with a name or the
  // bare text, so both are tried; without any, the title names no app.
  const app =
    firstText(response.apps) ??
    firstText(args.toolkit_slug) ??
    firstText(recordOf(toolkit).name) ??
    firstText(toolkit);
  return { is: 'connect', app };
}

const LINK_FIELDS = ['redirect_url', 'redirectUrl', 'auth_url'];

/** Whether a response offers a page to sign in to, at most some levels of records and lists down. */
function holdsLink(value: unknown, levels = 4): boolean {
  if (typeof value !== 'object' || value === null) return false;
  if (isRecord(value) && LINK_FIELDS.some((name) => Boolean(value[name]))) return true;
  // The value passed in is checked with 4 levels left and the deepest nested one with 0, so a link
  // four levels down is found and one five down isn't. The bound also ends the walk on a value
  // that contains itself.
  return levels > 0 && Object.values(value).some((nested) => holdsLink(nested, levels - 1));
}

interface NamedAction {
  slug: string;
  args: StoredRecord;
}

function multipleActions({ tools }: StoredRecord, response: StoredRecord): NamedAction[] {
  // A list in the arguments wins even when it is empty; the results in the response serve only
  // where there is no such list. Entries without a slug drop out.
  const entries = Array.isArray(tools) ? tools : listOf(recordOf(response.data).results);
  return entries.map(recordOf).flatMap((entry) => {
    const slug = firstText(entry.tool_slug);
    return slug ? [{ slug, args: recordOf(entry.arguments) }] : [];
  });
}

/**
 * Slugs that can't be parsed are left out, and a call with none left falls back to the general
 * "used a tool" wording.
 */
function actionsKind(named: readonly NamedAction[]): Kind {
  const actions = named.flatMap(({ slug, args }) => {
    const action = parseSlug(slug);
    return action ? [{ action, args }] : [];
  });
  return actions.length > 0 ? { is: 'actions', actions } : { is: 'other' };
}

type Tense = 'running' | 'done' | 'failed';

/** The product AI's own question is asked as soon as it waits, and stays asked when nobody answers. */
function tenseOf(status: StepStatus, kind: Kind): Tense {
  if (status === 'failed' || status === 'done') return status;
  // A pending own step of any verb reads as done, but a declined one only when it asks; a declined
  // own step of another verb reads as running.
  const isAsked =
    kind.is === 'own' && (status === 'pending' || (status === 'declined' && kind.step.verb === 'ask'));
  return isAsked ? 'done' : 'running';
}

interface Wording {
  title: string;
  detail?: string;
}

function wording(kind: Exclude<Kind, { is: 'hidden' }>, tense: Tense, t: Translate): Wording {
  switch (kind.is) {
    case 'connect':
      return { title: kind.app ? t('steps.connect', { app: appName(kind.app) }) : t('steps.connectAny') };
    case 'own':
      return ownWording(kind.step, tense, t);
    case 'actions': {
      // Only a single action has a detail; several share one title, joined by dots, with no room
      // to say which detail belongs to which.
      const [first, ...others] = kind.actions;
      return {
        title: kind.actions.map(({ action }) => actionTitle(action, tense, t)).join(' · '),
        detail: first && others.length === 0 ? actionDetail(first.action, first.args) : undefined,
      };
    }
    case 'other':
      return { title: t('steps.usedTool') };
  }
}

function ownWording({ verb, object, agent, detail }: OwnStep, tense: Tense, t: Translate): Wording {
  const title = t('steps.own', {
    verb: verbPhrase(verb, tense, t),
    object: t(`steps.object.${object}`, { agent }),
  });
  return { title, detail };
}

function verbPhrase(verb: StepVerb, tense: Tense, t: Translate): string {
  // The key is put together here, as in steps.verb.ask.done, so a new verb needs catalog entries
  // that no search for the full key will reveal.
  return t(`steps.verb.${verb}.${tense}`);
}

function actionTitle({ app, verb, object }: ConnectorAction, tense: Tense, t: Translate): string {
  if (!verb) return t('steps.usedApp', { app });
  // The catalog itself holds this switch: a language whose text is "1" shows the object, any other
  // leaves it out.
  const showsObject = object !== '' && t('steps.composio.showObject') === '1';
  // The object brings its own leading space, so that leaving it out leaves no gap in the title.
  return t('steps.composio.title', {
    verb: verbPhrase(verb, tense, t),
    object: showsObject ? ` ${object}` : '',
    app,
  });
}

/** Whom it reaches, where it changes something, and what it says. */
function actionDetail({ verb }: ConnectorAction, args: StoredRecord): string {
  // The recipient is named only for a known verb that does more than look something up.
  const reaches = verb && !['search', 'check', 'open'].includes(verb);
  const parts = [reaches ? recipient(args) : undefined, salient(args)];
  // The set keeps a text once when it is both the recipient and the salient argument.
  return dotted(...new Set(parts));
}
