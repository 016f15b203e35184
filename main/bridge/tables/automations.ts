/*
 * Declares the requests that list, create, change, try and delete automations, and that read their
 * past runs. Creating, updating and switching one on or off each answer with the task, so a page
 * can replace its row without listing again.
 */
import type {
  AutomationInput,
  AutomationPatch,
  AutomationRun,
  AutomationTask,
  SessionRun,
} from '../../agents/automations/automation.ts';
import { request } from './operation.ts';

/**
 * `runs` takes an automation id and `sessionRuns` a session id. Both are plain strings, so the
 * type checker won't notice when they are mixed up. `create` needs a full input, while `update`
 * takes a patch.
 */
export const automations = {
  list: request<() => AutomationTask[]>(0),
  create: request<(input: AutomationInput) => AutomationTask>(1),
  setActive: request<(automationId: string, active: boolean) => AutomationTask>(2),
  delete: request<(automationId: string) => void>(1),
  /** The chat of the run. */
  tryNow: request<(automationId: string) => string>(1),
  sessionRuns: request<(sessionId: string) => SessionRun[]>(1),
  runs: request<(automationId: string) => AutomationRun[]>(1),
  update: request<(automationId: string, change: AutomationPatch) => AutomationTask>(2),
  /** The ids of those that are gone. */
  clearEnded: request<() => string[]>(0),
};
