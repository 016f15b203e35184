/*
 * Checks what a page sends about agents: their sessions on a computer, options, plans, reviews,
 * answers and launch commands. Small checks of ids and names come first, and the larger ones build
 * fresh records out of them. Some readers start from recordOf, which makes an empty record of a
 * wrong value, so that the first required field refuses it. Fields that merely describe may fall
 * back to a default or be left out, while a wrong id fails the whole request.
 */
import type { AcpAgent } from '../../agents/acp/acp-agent.ts';
import type { ComputerSession, OpenedSession } from '../../agents/computer/computer-session.ts';
import type { StopOptions } from '../../agents/messages/agent-send.ts';
import type {
  AgentOptions,
  PlanAgents,
  PlanExclusions,
  PlanOptions,
} from '../../agents/messages/plan-record.ts';
import { numberOf, present, recordOf, wholeNumber } from '../../base/values/stored-values.ts';
import type { AgentAnswer } from '../../conversation/events/agent-request.ts';
import type { ReviewTarget } from '../../conversation/events/review-target.ts';
import { ATTACHMENT_ID, OUTPUT_ID } from '../../conversation/files/agent-output.ts';
import { type ConversationAgent, isConversationAgent } from '../../conversation/threads/agent-providers.ts';
import { MAX_AGENT_ANSWER, MAX_BATCH, MAX_COMMIT_TITLE } from '../limits.ts';
import {
  boundedString,
  entriesOf,
  fail,
  fieldsOf,
  list,
  matching,
  optional,
  orNull,
  record,
  shortText,
} from './values.ts';

export function conversationAgent(value: unknown): ConversationAgent {
  return isConversationAgent(value) ? value : fail('agent');
}

export function taskId(value: unknown): string {
  return boundedString(value, 100, 'task');
}

export function deviceId(value: unknown): string {
  return boundedString(value, 100, 'device');
}

/** A shared folder by the id that the back end gave it. */
export function folderId(value: unknown): string {
  return boundedString(value, 200, 'folder');
}

export function outputIdOf(value: unknown): string {
  return matching(value, OUTPUT_ID, 'file');
}

export function outputIdList(value: unknown): string[] {
  return list(value, { most: MAX_BATCH }, 'files', outputIdOf);
}

export function attachmentIdOf(value: unknown): string {
  return matching(value, ATTACHMENT_ID, 'file');
}

/**
 * The part that computerSessionOf and openedSession have in common. Both spread it first and add
 * their own fields.
 */
function threadOnComputer(value: unknown) {
  const session = recordOf(value);
  return {
    deviceId: deviceId(session.deviceId),
    provider: conversationAgent(session.provider),
    threadId: threadId(session.threadId),
    title: shortText(session.title, 200, 'title'),
  };
}

function threadId(value: unknown): string {
  return boundedString(value, 200, 'session');
}

export function computerSessionOf(value: unknown): ComputerSession {
  // A session isn't refused for its state: a last activity that is no finite number reads as 0,
  // and busy is true only for exactly true.
  const { folder, workspaceId, lastActive, busy } = recordOf(value);
  return {
    ...threadOnComputer(value),
    folder: shortText(folder, 200, 'folder'),
    workspaceId: folderId(workspaceId),
    lastActive: numberOf(lastActive) ?? 0,
    busy: busy === true,
  };
}

export function openedSession(value: unknown): OpenedSession {
  // A start of -5 or 1.5 is no whole number from 0 on and is left out, but a parent thread with a
  // wrong id fails.
  const { workspaceId, startedAt, parentThreadId } = recordOf(value);
  return present<OpenedSession>({
    ...threadOnComputer(value),
    workspaceId: folderId(workspaceId),
    startedAt: wholeNumber(startedAt, 0),
    parentThreadId: optional(parentThreadId, threadId),
  });
}

export function stopOptions(value: unknown): StopOptions {
  // The field "for" needs another name here, since the language reserves that word.
  const { withdraw, for: instead } = record(value, 'stop');
  // Exactly one of the two may be given. With a withdrawal and a task together this test is false,
  // and the next line fails because withdraw is set. With neither, the missing task id is refused.
  if (withdraw === true && instead === undefined) return { withdraw };
  return withdraw === undefined ? { for: taskId(instead) } : fail('stop');
}

/**
 * One table for a single change and for the options of a plan, so that both keep to the same
 * limits.
 */
const OPTION_CHECKS = {
  model: orNull((model) => boundedString(model, 200, 'model')),
  effort: orNull((effort) => boundedString(effort, 50, 'effort')),
};

/** A change of an agent's options, one at a time. */
export function agentOptionsChange(value: unknown): AgentOptions {
  const change = record(value, 'change');
  // The keys are counted as the page sent them, before their names are looked at: a model and an
  // effort together are refused, and so is an empty change.
  return Object.keys(change).length === 1
    ? fieldsOf<AgentOptions>(change, OPTION_CHECKS, 'change')
    : fail('change');
}

function stepId(value: unknown): string {
  return boundedString(value, 100, 'step');
}

export function planExclusions(value: unknown): PlanExclusions {
  return entriesOf(value, Infinity, 'lines', (lines, step) => {
    // The test for a list comes before Array.from, which would make three lines of the text "abc".
    if (!Array.isArray(lines) || lines.length > 40) return fail('lines');
    // The step comes from the page as a key, so it is checked like the lines and returned with
    // them as a pair.
    return [stepId(step), Array.from(lines, (line) => boundedString(line, 40, 'line'))];
  });
}

export function planProviders(value: unknown): PlanAgents<ConversationAgent> {
  return entriesOf(value, 10, 'agents', (agent, step) => [stepId(step), conversationAgent(agent)]);
}

export function planOptions(value: unknown): PlanOptions | undefined {
  return optional(value, (given) =>
    entriesOf(given, 5, 'options', (options, step) => {
      // Here a model and an effort may come together, since the keys aren't counted as in
      // agentOptionsChange.
      const chosen = fieldsOf<AgentOptions>(record(options, 'options'), OPTION_CHECKS, 'change');
      return [stepId(step), chosen];
    }),
  );
}

export function reviewTarget(value: unknown): ReviewTarget {
  const { type, branch, sha, title, instructions } = recordOf(value);
  // Each case returns just the fields of its own type: a sha sent along with a base branch is
  // dropped. A value that is no record has no type and ends in the default.
  switch (type) {
    case 'uncommittedChanges':
      return { type };
    case 'baseBranch':
      return { type, branch: boundedString(branch, 256, 'branch') };
    case 'commit':
      // The title is the one field that may be missing, and present then leaves it out.
      return present<ReviewTarget>({
        type,
        sha: boundedString(sha, 64, 'commit'),
        title: optional(title, (given) => boundedString(given, MAX_COMMIT_TITLE, 'commit title')),
      });
    case 'custom':
      return { type, instructions: boundedString(instructions, 4000, 'instructions') };
    default:
      return fail('review target');
  }
}

export function agentAnswer(value: unknown): AgentAnswer {
  const answer = recordOf(value);
  // Both forms of an answer need the hash, so it is checked before they part.
  const payloadHash = boundedString(answer.payloadHash, 100, 'payloadHash');
  // An option id decides the form, and any answers beside it are ignored. A null counts as given,
  // so it goes to the check and not on to the answers.
  if (answer.optionId !== undefined) {
    const optionId = boundedString(answer.optionId, 100, 'option');
    const text = optional(answer.text, (words) => boundedString(words, MAX_AGENT_ANSWER, 'text'));
    return present<AgentAnswer>({ payloadHash, optionId, text });
  }
  const answers = entriesOf(answer.answers, 4, 'answers', (given, question) => {
    // A question that is named needs from one to ten answers; an empty list doesn't count as
    // skipping it.
    if (!Array.isArray(given) || given.length < 1 || given.length > 10) return fail('answers');
    return [
      boundedString(question, 100, 'question'),
      Array.from(given, (each) => boundedString(each, MAX_AGENT_ANSWER, 'answer')),
    ];
  });
  // With no option chosen and no question answered there is nothing to hand on.
  return Object.keys(answers).length > 0 ? { payloadHash, answers } : fail('answers');
}

export function acpAgent(value: unknown): AcpAgent {
  const { name, command, args } = recordOf(value);
  // The list itself is required, but it may be empty for a command without arguments.
  if (!Array.isArray(args) || args.length > 32) return fail('arguments');
  return {
    name: boundedString(name, 64, 'name'),
    command: boundedString(command, 1024, 'command'),
    args: Array.from(args, (argument) => shortText(argument, 1024, 'argument')),
  };
}
