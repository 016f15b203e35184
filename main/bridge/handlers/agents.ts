import { TOOL_SWITCHES } from '../../agents/messages/agent-tools.ts';
import type { PlanApproved, PlanExclusions } from '../../agents/messages/plan-record.ts';
import { CHANGE_ACTIONS, OUTPUT_ACTIONS } from '../../conversation/files/agent-output.ts';
import { compositionContext } from '../../conversation/message/composition.ts';
import {
  type ConversationProvider,
  isConversationProvider,
} from '../../conversation/threads/agent-providers.ts';
import { OUTPUT_PLACES } from '../../files/output-info.ts';
import { sendRequest, threadOptions, threadRequest } from '../checks/agent-messages.ts';
import {
  acpAgent,
  agentAnswer,
  agentOptionsChange,
  attachmentIdOf,
  computerSessionOf,
  conversationAgent,
  deviceId,
  folderId,
  openedSession,
  outputIdList,
  outputIdOf,
  planExclusions,
  planOptions,
  planProviders,
  reviewTarget,
  stopOptions,
  taskId,
} from '../checks/agents.ts';
import { uploadPaths } from '../checks/files.ts';
import { handedTodo, handOffOf } from '../checks/messages.ts';
import {
  boundedString,
  fail,
  flag,
  matching,
  normalizeAnchor,
  oneOf,
  optional,
  orNull,
  shortText,
  trimmed,
  uuid,
  wholeNumber,
} from '../checks/values.ts';
import { type Handlers, handle, type Later, type ServiceOf } from '../handler.ts';
import { MAX_CHECK_FILES } from '../limits.ts';
import { byContent, changesOf } from '../list-changes.ts';
import type { IpcInvoke } from '../tables/requests.ts';
import type { CoreDeps } from './core.ts';
import { type Onboarding, started, ticked } from './learn.ts';

type Agents = typeof IpcInvoke.agents;
type Operations = ServiceOf<Agents>;
/**
 * Extract narrows an operation to its callable form, because Operations also holds nested groups
 * such as attachments and outputs, which Parameters would not accept.
 */
type Given<Name extends keyof Operations> = Parameters<
  Extract<Operations[Name], (...args: never[]) => unknown>
>;

/**
 * Differs from what windows can ask for in five places. Usage and grants belong to core,
 * conversationChanges is worked out here from listConversations, and the two approvals share the
 * one approvePlan declared below. An operation added to the request table becomes required here
 * unless it is added to this list.
 */
export interface AgentsService
  extends Omit<
    Operations,
    'refreshUsage' | 'revokeGrant' | 'approvePlan' | 'approvePlanWithAgents' | 'conversationChanges'
  > {
  /**
   * Agents come before options here, while a window's approvePlan has options at index 3 and
   * agents at index 4. Both types are taken from that operation by index, so reordering its
   * parameters would change them without a word here.
   */
  approvePlan: (
    planId: string,
    exclusions: PlanExclusions,
    remember: boolean | undefined,
    agents: Given<'approvePlan'>[4],
    options: Given<'approvePlan'>[3],
  ) => Later<PlanApproved>;
}

export interface AgentsDeps {
  agents: AgentsService;
  /**
   * Picked from the core service's own type, so these two operations have to keep the signatures
   * that core gives them.
   */
  core: Pick<CoreDeps['core'], 'refreshUsage' | 'revokeGrant'>;
  learn: Onboarding;
}

/**
 * Builds the whole table at once, but a service method runs only when its handler is called. That
 * is also why the handlers can use OUTSIDE_TASK, a constant declared further down: by the time a
 * request comes in, the module has finished loading.
 */
export function agentsHandlers({ agents, core, learn }: AgentsDeps): Handlers<Agents> {
  const { attachments, outputs } = agents;
  return {
    getStatus: handle(() => agents.getStatus()),
    refresh: handle(() => agents.refresh()),
    refreshUsage: handle(() => core.refreshUsage()),

    listConversations: handle(() => agents.listConversations()),
    conversationChanges: changesOf(() => agents.listConversations(), byContent),
    getConversation: handle((id) => agents.getConversation(uuid(id))),
    getConversationNews: handle((id, held) =>
      agents.getConversationNews(uuid(id), wholeNumber(held, 0, 'revision')),
    ),
    setOptions: handle((id, change) => agents.setOptions(uuid(id), agentOptionsChange(change))),
    moveToFolder: handle((id, folder) => agents.moveToFolder(uuid(id), folderId(folder))),
    openInApp: handle((id) => agents.openInApp(uuid(id))),
    warm: handle((id) => agents.warm(uuid(id))),

    listComputerSessions: handle((device) => agents.listComputerSessions(deviceId(device))),
    openComputerSession: handle((session) => agents.openComputerSession(openedSession(session))),
    readComputerThread: handle((session) => agents.readComputerThread(computerSessionOf(session))),
    refreshHistory: handle((id) => agents.refreshHistory(uuid(id))),
    keepFollowing: handle((id) => agents.keepFollowing(uuid(id))),
    keepFollowingThread: handle((session) => agents.keepFollowingThread(computerSessionOf(session))),

    send: handle((id, text, given) => {
      // Text and options are checked together before anything is read from them; the code below
      // relies on the checked options, not on what the window gave.
      const { words, options } = sendRequest(text, given);
      const carriesTodo =
        options?.todo || (options?.composition && compositionContext(options.composition).todos);
      // The send is an argument of ticked, so it has already been called when ticked begins, and a
      // refused id throws before ticked is reached at all.
      return ticked(learn, carriesTodo ? 'todo' : undefined, agents.send(uuid(id), words, options));
    }),
    retry: handle((id, task) => agents.retry(uuid(id), taskId(task))),
    stop: handle((id, task, options) => agents.stop(uuid(id), taskId(task), optional(options, stopOptions))),
    remind: handle((id, task) => agents.remind(uuid(id), taskId(task))),
    tryNow: handle((id, task) => agents.tryNow(uuid(id), taskId(task))),
    stopBackground: handle((id, task) => agents.stopBackground(uuid(id), taskId(task))),
    redeliver: handle((id, task) => agents.redeliver(uuid(id), taskId(task))),
    revokeGrant: handle((id) => core.revokeGrant(boundedString(id, 100, 'grant'))),
    previewUndo: handle((id, task) => agents.previewUndo(uuid(id), taskId(task))),
    undo: handle((id, task, scope) =>
      agents.undo(
        uuid(id),
        taskId(task),
        optional(scope, (given) => boundedString(given, 256, 'scope')),
      ),
    ),
    undoChange: handle((id, device, checkpoint) =>
      agents.undoChange(uuid(id), deviceId(device), boundedString(checkpoint, 200, 'checkpoint')),
    ),
    openChange: handle((id, path, missing, action) => {
      // Leaving the choice out is allowed and stays undefined; the one word accepted is 'fail'.
      // Null, for example, is neither and is refused.
      const rule = missing === undefined || missing === 'fail' ? missing : fail('choice');
      // The action may be left out as well, but one that is given has to be among CHANGE_ACTIONS.
      return agents.openChange(
        uuid(id),
        boundedString(path, 1000, 'path'),
        rule,
        optional(action, (given) => oneOf(given, CHANGE_ACTIONS, 'action')),
      );
    }),
    review: handle((id, target) => agents.review(uuid(id), reviewTarget(target))),
    reviewTargets: handle((id) => agents.reviewTargets(uuid(id))),
    listTools: handle((id) => agents.listTools(uuid(id))),
    setTool: handle((id, given, name, enabled) => {
      // The kind of switch and its state are checked before the conversation id and the name, so
      // with several bad arguments the refusal is about the kind first.
      const kind = oneOf(given, TOOL_SWITCHES, 'tool');
      const on = flag(enabled, 'choice');
      return agents.setTool(uuid(id), kind, boundedString(name, 100, 'tool'), on);
    }),
    answer: handle((id, request, answer, own) =>
      agents.answer(uuid(id), boundedString(request, 100, 'request'), agentAnswer(answer), own === true),
    ),

    attachments: {
      pick: handle((destination) => attachments.pick(norivaOnly(destination))),
      check: handle((paths, destination) =>
        attachments.check(uploadPaths(paths, MAX_CHECK_FILES), norivaOnly(destination)),
      ),
      thumbnail: handle((id, attachment) => attachments.thumbnail(uuid(id), attachmentIdOf(attachment))),
      preview: handle((id, attachment) => attachments.preview(uuid(id), attachmentIdOf(attachment))),
    },
    outputs: {
      info: handle((id, ids) => outputs.info(uuid(id), outputIdList(ids))),
      prepare: handle((id, output) => outputs.prepare(uuid(id), outputIdOf(output))),
      thumbnail: handle((id, output) => outputs.thumbnail(uuid(id), outputIdOf(output))),
      stepThumbnail: handle((id, path) => outputs.stepThumbnail(uuid(id), boundedString(path, 1000, 'path'))),
      act: handle((id, output, action, at) =>
        outputs.act(
          uuid(id),
          outputIdOf(output),
          oneOf(action, OUTPUT_ACTIONS, 'action'),
          normalizeAnchor(at),
        ),
      ),
      opened: handle((id, output, place) =>
        outputs.opened(uuid(id), outputIdOf(output), oneOf(place, OUTPUT_PLACES, 'place')),
      ),
      revealOutside: handle((task) => outputs.revealOutside(matching(task, OUTSIDE_TASK, 'task'))),
    },

    approvePlan: handle((plan, exclusions, remember, options, given) => {
      // Anything but true becomes undefined, so an explicit false reaches the service just like a
      // missing value. The const assertion keeps this a tuple of three, which TypeScript needs to
      // spread it into a method with fixed parameters.
      const approved = [planId(plan), planExclusions(exclusions), remember === true || undefined] as const;
      // Providers may be missing here, whereas approvePlanWithAgents runs the same check without
      // optional.
      const providers = optional(given, planProviders);
      // Here the window's order is turned into the service's: providers go fourth and options
      // fifth.
      return agents.approvePlan(...approved, providers, planOptions(options));
    }),
    approvePlanWithAgents: handle((plan, exclusions, providers, options) =>
      agents.approvePlan(
        planId(plan),
        planExclusions(exclusions),
        undefined,
        planProviders(providers),
        planOptions(options),
      ),
    ),
    runPlanStep: handle((plan, step, agent) =>
      agents.runPlanStep(planId(plan), boundedString(step, 100, 'step'), optional(agent, conversationAgent)),
    ),
    stopPlan: handle((plan) => agents.stopPlan(planId(plan))),
    continueChain: handle((cause, message, source) =>
      agents.continueChain(uuid(cause), uuid(message), uuid(source)),
    ),
    activeChains: handle((id) => agents.activeChains(uuid(id))),
    stopChain: handle((cause) => agents.stopChain(uuid(cause))),

    createConversation: handle((provider, handOff, given, device, options) => {
      const thread = optional(options, threadOptions);
      const agent = conversationProvider(provider);
      const folder = handOffOf(handOff);
      const todo = optional(given, handedTodo);
      // The device is checked while the arguments are being evaluated, so a refused one still
      // stops the call.
      const start = agents.createConversation(agent, folder, todo, optional(device, deviceId), thread);
      return ticked(learn, todo && 'todo', start, started);
    }),
    startThread: handle((given) => {
      const thread = threadRequest(given);
      const carriesTodo = thread.todo || thread.todos;
      return ticked(learn, carriesTodo && 'todo', agents.startThread(thread), started);
    }),
    startInFolder: handle((provider, folder) =>
      ticked(
        learn,
        undefined,
        agents.startInFolder(conversationAgent(provider), orNull(folderPath)(folder)),
        started,
      ),
    ),

    connectThisMac: handle(() => agents.connectThisMac()),
    removeThisMac: handle(() => agents.removeThisMac()),
    removeMac: handle((device) => agents.removeMac(deviceId(device))),
    renameMac: handle((device, name) =>
      agents.renameMac(deviceId(device), boundedString(trimmed(name), 64, 'name')),
    ),
    listFolders: handle(() => agents.listFolders()),
    addFolder: handle(() => agents.addFolder()),
    usualFolders: handle(() => agents.usualFolders()),
    useUsualFolder: handle((path) => agents.useUsualFolder(folderPath(path))),
    removeFolder: handle((path) => agents.removeFolder(folderPath(path))),
    setDefaultFolder: handle((path) => agents.setDefaultFolder(folderPath(path))),
    renameFolder: handle((path, label) =>
      agents.renameFolder(folderPath(path), shortText(label, 200, 'label')),
    ),
    setPaused: handle((provider, given) => {
      // Checked ahead of the provider, so a bad state is what gets refused when both are wrong.
      const paused = flag(given, 'state');
      return agents.setPaused(conversationProvider(provider), paused);
    }),
    listAcp: handle(() => agents.listAcp()),
    addAcp: handle((agent) => agents.addAcp(acpAgent(agent))),
    removeAcp: handle((name) => agents.removeAcp(boundedString(name, 64, 'agent'))),
    signIn: handle((provider) => agents.signIn(conversationAgent(provider))),
    cancelSignIn: handle(() => agents.cancelSignIn()),
    lookAgain: handle((provider) => agents.lookAgain(conversationAgent(provider))),
  };
}

/** Its file names a record of the agents' own, so nothing but plain letters may reach it. */
const OUTSIDE_TASK = /^[A-Za-z0-9_-]{1,128}$/;

/**
 * Plan ids are held to a bound of 100 and, unlike conversation ids, are not required to be UUIDs.
 * The handlers that approve, run or stop a plan share this rule.
 */
function planId(value: unknown): string {
  return boundedString(value, 100, 'plan');
}

/** A folder of this computer. */
function folderPath(value: unknown): string {
  // Tests the value as text with a bound of 4096. Whether such a folder exists is not looked at
  // here.
  return boundedString(value, 4096, 'folder');
}

/**
 * The type guard both tests the value and narrows it, so the result needs no cast. Handlers using
 * conversationAgent instead go by another check.
 */
function conversationProvider(value: unknown): ConversationProvider {
  return isConversationProvider(value) ? value : fail('agent');
}

/**
 * Attachments can be picked or checked for one named destination or for none. A missing value
 * stays undefined, 'noriva' passes, and another word is refused.
 */
function norivaOnly(value: unknown): 'noriva' | undefined {
  return optional(value, (destination) => oneOf(destination, ['noriva'], 'destination'));
}
