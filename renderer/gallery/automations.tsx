/*
 * Shows the automations that ran on a session, with the pane of the chosen run beside them. An
 * account made up in memory answers the bridge's calls and changes as it is used, so reading again
 * and deleting give different results from one call to the next. The chosen run lives in
 * OfSession, which links list and pane.
 */
import { useState } from 'react';
import type { AutomationTask, SessionRun } from '../../main/agents/automations/automation.ts';
import { ApiProvider } from '../kit/api.tsx';
import { SessionAutomationPane } from '../work/automations/session/session-automation-pane.tsx';
import { SessionAutomations } from '../work/automations/session/session-automations.tsx';
import styles from './automations.module.css';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';

const nothing = () => {};

const RUNS: SessionRun[] = [
  { taskId: 'first', title: words.title, status: 'succeeded' },
  { taskId: 'second', title: words.longTitle, status: 'succeeded', outcome: 'needs_approval' },
  { taskId: 'third', title: words.person, status: 'failed' },
];

/**
 * Turns the one run that has an outcome back to running; it keeps that outcome, since the rest is
 * copied.
 */
const STILL_RUNNING = RUNS.map((run) => (run.outcome ? { ...run, status: 'running' as const } : run));

/** Every place is taken, one run is only about to end, and the first deletion is refused. */
function fullAccount() {
  // Counts the reads of the session's runs: the first gets STILL_RUNNING and later ones RUNS, so
  // the end shows up once the runs are read again.
  let reads = 0;
  let deletions = 0;
  let automations: AutomationTask[] = RUNS.map(({ taskId, title }) => ({
    id: taskId,
    title,
    prompt: words.sentence,
    status: 'active',
    trigger: 'session_notes_ready',
    scheduledAt: null,
    recurrence: null,
    nextRunAt: null,
    timezone: 'UTC',
    lastRun: null,
  }));
  return bridgeWith({
    'automations.list': () => automations,
    'automations.sessionRuns': () => (++reads === 1 ? STILL_RUNNING : RUNS),
    'automations.runs': () => [],
    'automations.delete': (deleted) => {
      // Thrown before the list is touched, so the refused automation is still there; a second try
      // removes it.
      if (++deletions === 1) throw new Error('Offline');
      automations = automations.filter(({ id }) => id !== deleted);
    },
    'window.showMenu': () => 'delete',
  });
}

function OfSession() {
  // React calls the function for the first state and keeps the result. Calling fullAccount in the
  // body would start a new account at each render, with its counts at zero and deleted automations
  // back.
  const [api] = useState(fullAccount);
  const [run, setRun] = useState(RUNS.at(0));
  return (
    <ApiProvider api={api}>
      <div className={styles.session}>
        <SessionAutomations sessionId="session" notesPending={false} openId={run?.taskId} onOpen={setRun} />
        {run && (
          <SessionAutomationPane
            key={run.taskId}
            run={run}
            inTab={false}
            onClose={() => setRun(undefined)}
            onOpenPage={nothing}
            onOpenChat={nothing}
          />
        )}
      </div>
    </ApiProvider>
  );
}

export const specimens: Specimens = { 'What ran on a session': OfSession };
