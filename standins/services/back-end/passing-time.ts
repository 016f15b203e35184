import { workOnTurns } from './agent-turns.ts';
import { endAutomationRun } from './automations.ts';
import type { Asked } from './call.ts';
import { finishNorivaRuns } from './noriva-runs.ts';
import { workOnPlans } from './plans.ts';
import { checkOff } from './todos.ts';
import { transcribe } from './transcriptions.ts';

/**
 * What goes on by itself: agents and the product AI work, recordings are transcribed. It is caught up with whenever
 * somebody asks, so that it needs no timers, also goes on over a restart, and follows the clock of a test.
 */
export function letTimePass(asked: Asked): void {
  workOnTurns(asked);
  workOnPlans(asked);
  transcribe(asked);
  for (const run of finishNorivaRuns(asked)) {
    if (run.todoId) checkOff(asked, run.todoId);
    if (run.automationId) endAutomationRun(asked, run);
  }
}
