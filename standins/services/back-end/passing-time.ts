import { workOnTurns } from './agents/agent-turns.ts';
import { endAutomationRun, runDueAutomations } from './agents/automations.ts';
import { workOnPlans } from './agents/plans.ts';
import type { Asked } from './call.ts';
import { finishNorivaRuns } from './chats/noriva-runs.ts';
import { checkOff } from './library/todos.ts';
import { transcribe } from './sessions/transcriptions.ts';

/**
 * What goes on by itself: agents and the product AI work, recordings are transcribed. It is caught up with whenever
 * somebody asks, so that it needs no timers, also goes on over a restart, and follows the clock of a test.
 */
export function letTimePass(asked: Asked): void {
  workOnTurns(asked);
  workOnPlans(asked);
  transcribe(asked);
  runDueAutomations(asked);
  for (const run of finishNorivaRuns(asked)) {
    if (run.todoId) checkOff(asked, run.todoId);
    if (run.automationId) endAutomationRun(asked, run);
  }
}
