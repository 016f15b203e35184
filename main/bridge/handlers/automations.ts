/*
 * Translates a window's automation requests into the back end's operations, which go by longer
 * names. Ids, flags and texts are checked on the way. A new automation must have exactly one
 * timing, while a change may leave the timing alone, and the same small field checkers serve both
 * so that their limits cannot drift apart.
 */
import {
  AUTOMATION_TRIGGER,
  type AutomationInput,
  type AutomationPatch,
  type AutomationTiming,
  PROMPT_MAX,
  TITLE_MAX,
} from '../../agents/automations/automation.ts';
import { present, recordOf, type StoredRecord } from '../../base/values/stored-values.ts';
import { boundedString, fail, flag, matching, optional, trimmed, uuid } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Automations = typeof IpcInvoke.automations;
type Operations = ServiceOf<Automations>;

/** Under the names of the back end's operations, which they are but for the list. */
export interface AutomationsDeps {
  /**
   * Each type is borrowed from the window's operation, so a handler's result fits without
   * conversion.
   */
  automations: {
    listAutomations: Operations['list'];
    createAutomation: Operations['create'];
    setAutomationActive: Operations['setActive'];
    deleteAutomation: Operations['delete'];
    tryAutomation: Operations['tryNow'];
    listSessionAutomationRuns: Operations['sessionRuns'];
    listAutomationRuns: Operations['runs'];
    updateAutomation: Operations['update'];
    clearEndedAutomations: Operations['clearEnded'];
  };
}

export function automationsHandlers({ automations }: AutomationsDeps): Handlers<Automations> {
  return {
    list: handle(() => automations.listAutomations()),
    create: handle((input) => automations.createAutomation(automationInput(input))),
    setActive: handle((id, given) => {
      // Checked before the id, so a bad state is refused first.
      const active = flag(given, 'state');
      return automations.setAutomationActive(uuid(id), active);
    }),
    delete: handle((id) => automations.deleteAutomation(uuid(id))),
    tryNow: handle((id) => automations.tryAutomation(uuid(id))),
    sessionRuns: handle((sessionId) => automations.listSessionAutomationRuns(uuid(sessionId))),
    runs: handle((id) => automations.listAutomationRuns(uuid(id))),
    update: handle((id, change) => automations.updateAutomation(uuid(id), automationPatch(change))),
    clearEnded: handle(() => automations.clearEndedAutomations()),
  };
}

/** A local time without a zone. */
const WALL_CLOCK = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}(?::\d{2})?$/;
/**
 * Accepts 'daily:09:30', 'weekly:mon:09:30' and 'monthly:15:09:30'. The day part belongs to the
 * weekly and monthly forms and is refused after daily.
 */
const RECURRENCE = /^(?:daily|weekly:[a-z]{3}|monthly:\d{1,2}):\d{2}:\d{2}$/;

const at = (value: unknown) => matching(value, WALL_CLOCK, 'time');
const recurrence = (value: unknown) => matching(value, RECURRENCE, 'timing');
const timezone = (value: unknown) => boundedString(value, 100, 'timezone');
/**
 * Trimmed before it is measured, so spaces at the ends do not count towards the limit.
 */
const prompt = (value: unknown) => boundedString(trimmed(value), PROMPT_MAX, 'prompt');
const title = (value: unknown) => boundedString(trimmed(value), TITLE_MAX, 'title');

/**
 * Spreading the title and the timing leaves out keys that don't apply, instead of setting them to
 * undefined.
 */
function automationInput(value: unknown): AutomationInput {
  const input = recordOf(value);
  return {
    ...automationTitle(input.title),
    prompt: prompt(input.prompt),
    timezone: timezone(input.timezone),
    ...timingOf(input),
  };
}

/** An automation's title; without one, the back end names it. */
function automationTitle(value: unknown): { title?: string } {
  // A title of spaces alone counts as none, so it is dropped rather than refused.
  return value === undefined || trimmed(value) === '' ? {} : { title: title(value) };
}

function timingOf(input: StoredRecord): AutomationTiming {
  // Counts the timings given. With both at and recurrence the count is 2, with none it is 0, and
  // either is refused; past the next line exactly one is set, so the order of the tests below
  // doesn't matter.
  const given = [input.trigger, input.at, input.recurrence].filter((timing) => timing !== undefined);
  if (given.length !== 1) return fail('timing');
  if (input.at !== undefined) return { at: at(input.at) };
  if (input.recurrence !== undefined) return { recurrence: recurrence(input.recurrence) };
  // Reached when trigger is the one timing given, which must then equal the known constant.
  return input.trigger === AUTOMATION_TRIGGER ? { trigger: input.trigger } : fail('timing');
}

/**
 * The trigger is not listed, so an existing automation can't be switched to it by a change.
 */
const PATCH_FIELDS = ['title', 'prompt', 'at', 'recurrence', 'timezone'];

function automationPatch(value: unknown): AutomationPatch {
  const given = recordOf(value);
  // An unknown field refuses the whole change, where automationInput merely ignores it.
  if (Object.keys(given).some((field) => !PATCH_FIELDS.includes(field))) return fail('change');
  const isTimed = given.at !== undefined || given.recurrence !== undefined;
  if (given.at !== undefined && given.recurrence !== undefined) return fail('timing');
  // A zone goes along with a new time: { timezone } alone is refused, while at with a timezone
  // passes, and so does at alone.
  if (given.timezone !== undefined && !isTimed) return fail('timing');
  const change = present<AutomationPatch>({
    title: optional(given.title, title),
    prompt: optional(given.prompt, prompt),
    at: optional(given.at, at),
    recurrence: optional(given.recurrence, recurrence),
    timezone: optional(given.timezone, timezone),
  });
  // A change that ends up with no fields, such as {}, is refused here and not sent on as an update
  // that does nothing.
  return Object.keys(change).length > 0 ? change : fail('change');
}
