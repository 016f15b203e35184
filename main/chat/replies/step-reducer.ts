/**
 * Turns the tool calls of one reply, as they arrive, into the lines shown under it: one line for each call, which
 * changes in its place as the call is approved, answered or refused. A reply that streams and one that is read from
 * the stored events go through the same bookkeeping, so they look the same.
 */
import { t } from '../../../catalogs/app-language.ts';
import { filledText, isRecord, recordOf, type StoredRecord } from '../../base/values/stored-values.ts';
import {
  approvalOf,
  CONFIRMATION_CALL,
  confirmationTarget,
  waitsForUser,
} from '../../conversation/cards/confirmation-call.ts';
import { type ReplyStep, steeredStep, steerStepId } from '../../conversation/steps/reply-step.ts';
import { describeStep, type NorivaToolCall } from '../../conversation/steps/tool-step.ts';
import { computerStep, isComputerTool } from './computer-step.ts';
import { connectorIdentity } from './connector-identity.ts';

export interface StepReducer {
  /** Takes the parts of one event, and answers whether a step changed. */
  take: (parts: unknown, eventId?: string) => boolean;
  /** Adds the words that the user steered into this reply, once. */
  steer: (steered: SteeredWords) => void;
  /** Copies of the steps, in order. */
  steps: () => ReplyStep[];
  /** The steps themselves, for one who only reads them: a step that changes is replaced by another. */
  shown: () => ReplyStep[];
  /** The reply was stopped: what still runs has failed. */
  close: () => void;
}

export interface SteeredWords {
  /** Of the message that was steered in. */
  taskId: string;
  text: string;
  at?: string;
  ring?: boolean;
  takenAt?: string;
  /** How long the reply was when it took the words. */
  replyAt?: number;
}

type Call = Omit<NorivaToolCall, 'running'>;

/** A call that came without an id, known again only by what it asks. */
interface AnonymousCall {
  name?: string;
  signature: string;
  take: number;
}

export function createStepReducer(): StepReducer {
  const steps = new Map<string, ReplyStep>();
  const calls = new Map<string, Call>();
  /** From a confirmation's id to that of the call it asks about. */
  const confirmations = new Map<string, string>();
  /** Calls to a computer have no line until they are answered. */
  const computing = new Set<string>();
  const anonymous = new Map<string, AnonymousCall>();
  let takes = 0;

  function take(parts: unknown, eventId?: string): boolean {
    if (!Array.isArray(parts)) return false;
    takes += 1;
    const origin = eventId || `take${takes}`;
    let changed = false;
    for (const [index, part] of parts.entries()) {
      const { functionCall, functionResponse } = recordOf(part);
      if (isRecord(functionCall)) changed = takeCall(functionCall, `${origin}-${index}`) || changed;
      else if (isRecord(functionResponse))
        changed = takeResponse(functionResponse, `${origin}-${index}`) || changed;
    }
    return changed;
  }

  function takeCall(sent: StoredRecord, madeUpId: string): boolean {
    const call = callOf(sent);
    const id = filledText(sent.id) ?? nameAnonymous(sent, madeUpId);
    if (id === undefined || calls.has(id) || confirmations.has(id)) return false;

    const target = confirmationTarget(call.name, call.args);
    if (target) {
      confirmations.set(id, target);
      const asked = calls.get(target) ?? callOf(recordOf(call.args?.originalFunctionCall));
      return refresh(target, { ...asked, approval: 'open' });
    }
    if (!isComputerTool(call.name)) return refresh(id, call);
    calls.set(id, call);
    computing.add(id);
    return false;
  }

  /** None when a later event only repeats a call that still runs. */
  function nameAnonymous(sent: StoredRecord, id: string): string | undefined {
    const signature = JSON.stringify([sent.name, recordOf(sent.args)]);
    if (runningAnonymous((call) => call.signature === signature && call.take < takes)) return undefined;
    anonymous.set(id, { name: filledText(sent.name), signature, take: takes });
    return id;
  }

  function runningAnonymous(fits: (call: AnonymousCall) => boolean): string | undefined {
    for (const [id, call] of anonymous) {
      if (fits(call) && calls.has(id) && !calls.get(id)?.response) return id;
    }
  }

  function takeResponse(sent: StoredRecord, madeUpId: string): boolean {
    const response = recordOf(sent.response);
    const name = filledText(sent.name);
    if (name === CONFIRMATION_CALL) return takeDecision(filledText(sent.id), response);

    const id = filledText(sent.id) ?? runningAnonymous((call) => !name || call.name === name) ?? madeUpId;
    const call = calls.get(id);
    if (call && !computing.has(id)) {
      return (!call.response || waitsForUser(call.response)) && refresh(id, { ...call, response });
    }
    // A call to a computer that asked the user has a line already. Only what came of an approval replaces it.
    if (steps.has(id) && (call?.approval !== 'approved' || waitsForUser(response))) return false;
    const tool = name ?? call?.name;
    const line = isComputerTool(tool)
      ? computerStep(tool, call?.args ?? {}, response)
      : describeStep({ name: tool, response }, t);
    computing.delete(id);
    if (call) calls.set(id, { ...call, response });
    if (line) steps.set(id, { id, ...line, ...connectorIdentity({ name: tool, response }) });
    return true;
  }

  function takeDecision(confirmationId: string | undefined, response: StoredRecord): boolean {
    const target = confirmationId && confirmations.get(confirmationId);
    const call = target && calls.get(target);
    return target && call ? refresh(target, { ...call, approval: approvalOf(response) }) : false;
  }

  /** Records how a call stands, and gives it the line for that. */
  function refresh(id: string, call: Call): true {
    calls.set(id, call);
    const line = describeStep({ ...call, running: !call.response }, t);
    if (line) steps.set(id, { id, ...line, ...connectorIdentity(call) });
    else steps.delete(id);
    return true;
  }

  return {
    take,
    steer({ taskId, ...words }) {
      const id = steerStepId(taskId);
      if (!steps.has(id)) steps.set(id, steeredStep({ ...words, id, pending: false }));
    },
    steps: () => Array.from(steps.values(), (step) => ({ ...step })),
    shown: () => [...steps.values()],
    close() {
      for (const [id, call] of calls) {
        if (call.response || computing.has(id) || call.approval === 'open') continue;
        refresh(id, { ...call, response: { error: 'unfinished' } });
      }
    },
  };
}

function callOf({ name, args }: StoredRecord): Call {
  return { name: filledText(name), args: recordOf(args) };
}
