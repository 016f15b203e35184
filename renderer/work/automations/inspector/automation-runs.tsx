/*
 * Shows the runs of an automation as rows, each of which opens its session if it has one. A task
 * with a trigger has its runs fetched; for the others the last run kept on the task is enough.
 * Both ways end in Runs, which draws the caption and the rows.
 */
import type { AutomationRun, AutomationTask } from '../../../../main/agents/automations/automation.ts';
import { useApi } from '../../../kit/api.tsx';
import { useAsync } from '../../../kit/data/use-cached.ts';
import { formatListTime } from '../../../kit/formats/time.ts';
import { CaptionedRows, LinkRow } from '../../../kit/lists/link-rows.tsx';
import { t } from '../../../kit/translator.ts';
import { describeAutomationRun } from '../automation-words.ts';

interface AutomationRunsProps {
  task: AutomationTask;
  onOpen: (sessionId: string, cardEventId?: string) => void;
}

/** The runs of an automation. Only what runs after each session has them listed. */
export function AutomationRuns(props: AutomationRunsProps) {
  return props.task.trigger ? <EveryRun {...props} /> : <LastRun {...props} />;
}

function EveryRun(props: AutomationRunsProps) {
  const { id } = props.task;
  const { automations } = useApi();
  // Until the runs arrive the list is empty, and Runs then draws nothing. The id in the key keeps
  // the runs of two automations apart.
  const { status, data = [] } = useAsync(() => automations.runs(id), `automation-runs:${id}`, ['sessions']);
  // If the runs can't be fetched, the last run on the task stands in for them, without an error
  // being shown.
  return status === 'error' ? (
    <LastRun {...props} />
  ) : (
    <Runs {...props} caption={t('automations.runs')} runs={data} />
  );
}

function LastRun(props: AutomationRunsProps) {
  const { lastRun } = props.task;
  return <Runs {...props} caption={t('automations.last-run')} runs={lastRun?.sessionId ? [lastRun] : []} />;
}

function Runs(props: AutomationRunsProps & { caption: string; runs: readonly AutomationRun[] }) {
  const { task, caption, runs, onOpen } = props;
  // No runs means no caption either.
  if (runs.length === 0) return null;
  return (
    <CaptionedRows caption={caption}>
      {runs.map((run, place) => {
        // The key counts from the end, so a run keeps it when a newer one comes in above: the
        // first of three has key 3, and as the second of four it still has 4 - 1 = 3. This holds
        // as long as none drops off the end.
        const { sessionId, cardEventId } = run;
        return (
          <LinkRow
            // biome-ignore lint/suspicious/noArrayIndexKey: a run has no id, and a new one comes first
            key={runs.length - place}
            title={run.sourceSessionTitle || task.title}
            time={formatListTime(run.at ?? undefined)}
            onOpen={sessionId ? () => onOpen(sessionId, cardEventId ?? undefined) : undefined}
          >
            {describeAutomationRun(run)}
          </LinkRow>
        );
      })}
    </CaptionedRows>
  );
}
