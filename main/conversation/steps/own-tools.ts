/** The product AI's own tools: what a call of each does, by the words that the step phrases have for it. */
import type { TextKey } from '../../../catalogs/translator.ts';
import { listOf, type StoredRecord, trimmedText } from '../../base/values/stored-values.ts';
import { nameIn, salient } from './tool-arguments.ts';

/**
 * Takes the catalog's text keys that start with "steps.", the path and a dot, and keeps what
 * follows: steps.object.places gives "places" for the path "object". The keys are tested one at a
 * time, so those elsewhere in the catalog drop out as never.
 */
type NameIn<Key, Path extends string> = Key extends `steps.${Path}.${infer Name}` ? Name : never;
/**
 * Keeps the part of a verb's key before its next dot. The condition tests the union of verb keys
 * as a whole, so a single verb key with nothing behind its name would turn the entire type into
 * never.
 */
export type StepVerb = NameIn<TextKey, 'verb'> extends `${infer Verb}.${string}` ? Verb : never;
export type StepObject = NameIn<TextKey, 'object'>;

export interface OwnStep {
  verb: StepVerb;
  object: StepObject;
  /** The agent that the object's phrase names. */
  agent?: string;
  detail?: string;
}

/**
 * Both records come from the call; of the functions here, only readMemory looks at the response.
 */
type Describe = (args: StoredRecord, response: StoredRecord) => OwnStep;

/**
 * A Map, since a tool name comes from outside: a name such as "toString" would find an inherited
 * member on a plain object.
 */
const OWN = new Map<string, Describe>(
  Object.entries<Describe>({
    memory_search: searchMemory,
    memory_read: readMemory,
    memory_save: (args) => ({ verb: 'save', object: 'yourMemory', detail: salient(args) }),
    todos: changeTodos,
    // The question is kept whole, whereas salient would cut it to its first line and shorten it.
    ask_user: ({ question }) => ({ verb: 'ask', object: 'you', detail: trimmedText(question) }),
    delegate_to_agent: (args) => ({
      verb: 'hand',
      ...withAgent(args, 'handoff', 'handoffAny'),
      detail: salient(args),
    }),
    send_message: (args) => ({
      verb: 'send',
      ...withAgent(args, 'messageAgent', 'messageAgentAny'),
      detail: salient(args),
    }),
    agent_result: (args) => ({ verb: 'check', ...withAgent(args, 'agentWork', 'agentWorkAny') }),
    plan_agent_tasks: () => ({ verb: 'make', object: 'plan' }),
    search_agent: (args) => ({ verb: 'search', object: 'web', detail: salient(args) }),
    generate_image: (args) => ({ verb: 'make', object: 'image', detail: salient(args) }),
    search_places: (args) => ({ verb: 'lookup', object: 'places', detail: salient(args) }),
    noriva_help: () => ({ verb: 'check', object: 'norivaHelp' }),
    load_readable_artifacts: () => ({ verb: 'open', object: 'attachedFile' }),
    automations: () => ({ verb: 'view', object: 'automations' }),
    // The name is read directly, because salient doesn't look at a "filename" argument.
    write_file: ({ filename }) => ({ verb: 'create', object: 'file', detail: trimmedText(filename) }),
    load_skill: openSkill,
    load_skill_resource: openSkill,
    task_plan: () => ({ verb: 'make', object: 'plan' }),
    workspace_run: () => ({ verb: 'run', object: 'command' }),
    workspace_write_to_sandbox: () => ({ verb: 'create', object: 'file' }),
    workspace_push_to_drive: () => ({ verb: 'upload', object: 'file' }),
    computer_shell: () => ({ verb: 'run', object: 'command' }),
    computer_apps: () => ({ verb: 'open', object: 'computerApp' }),
    computer_files: useComputerFiles,
    answer_approval: () => ({ verb: 'answer', object: 'request' }),
  }),
);

/**
 * Undefined means that the name isn't one of these tools.
 */
export function ownStep(name: string, args: StoredRecord, response: StoredRecord): OwnStep | undefined {
  return OWN.get(name)?.(args, response);
}

const SEARCHED = new Map<string, StepObject>([
  ['files', 'memoryFiles'],
  ['conversations', 'memorySessions'],
]);

/**
 * Without a query, the call reads as browsing, whatever its sources are. With one, a single known
 * source picks its own phrase, as ["files"] gives memoryFiles; no source, several or an unknown
 * one give memoryAll.
 */
function searchMemory({ query, sources }: StoredRecord): OwnStep {
  if (!trimmedText(query)) return { verb: 'browse', object: 'memoryRecent' };
  const searched = listOf(sources);
  const only = searched.length === 1 ? trimmedText(searched[0]) : undefined;
  // Passing the query through salient leaves out ids, web addresses and operator searches, so the
  // detail can be missing although there is a query.
  return { verb: 'search', object: SEARCHED.get(only ?? '') ?? 'memoryAll', detail: salient({ query }) };
}

const MEMORY_OBJECTS = new Map<string, StepObject>([
  ['session', 'session'],
  ['file', 'file'],
  ['note', 'note'],
  ['memory', 'remembered'],
  ['profile', 'profile'],
]);

/**
 * The id's part before its first colon tells the kind: "file:x" opens a file. What is remembered
 * and the profile return early, so that no title from the response is shown for them.
 */
function readMemory({ id }: StoredRecord, response: StoredRecord): OwnStep {
  const object = MEMORY_OBJECTS.get(trimmedText(id)?.split(':', 1)[0] ?? '') ?? 'memoryItem';
  if (object === 'remembered' || object === 'profile') return { verb: 'check', object };
  return { verb: 'open', object, detail: nameIn(response) };
}

const TODO_VERBS = new Map<string, StepVerb>([
  ['capture', 'add'],
  ['propose', 'add'],
  ['complete', 'complete'],
  ['edit', 'update'],
  ['reassign', 'update'],
  ['dismiss', 'dismiss'],
]);

/**
 * A missing or unknown action counts as looking at the list, and then the other arguments aren't
 * shown.
 */
function changeTodos(args: StoredRecord): OwnStep {
  const verb = TODO_VERBS.get(trimmedText(args.action)?.toLowerCase() ?? '');
  return verb ? { verb, object: 'aTodo', detail: salient(args) } : { verb: 'view', object: 'todoList' };
}

const FILE_VERBS = new Map<string, StepVerb>([
  ['read', 'open'],
  ['edit', 'update'],
  ['create', 'create'],
]);

function useComputerFiles({ action }: StoredRecord): OwnStep {
  const verb = FILE_VERBS.get(trimmedText(action) ?? '');
  return verb ? { verb, object: 'computerFile' } : { verb: 'search', object: 'computerFiles' };
}

function openSkill({ skill_name }: StoredRecord): OwnStep {
  return { verb: 'open', object: 'skill', detail: trimmedText(skill_name) };
}

/**
 * The agent's own name goes before its provider's. The two objects are separate phrases because
 * only the first has a place for a name.
 */
function withAgent(
  { agent, provider }: StoredRecord,
  named: StepObject,
  unnamed: StepObject,
): Pick<OwnStep, 'object' | 'agent'> {
  const name = trimmedText(agent) ?? trimmedText(provider);
  return name ? { object: named, agent: name } : { object: unnamed };
}
