import type { SessionRun } from '../../../../main/agents/automations/automation.ts';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { AddRow, CaptionedRows, LinkRow } from '../../../kit/lists/link-rows.tsx';
import { t } from '../../../kit/translator.ts';
import { AutomationSheet } from '../adding/automation-sheet.tsx';
import { useAdding } from '../adding/use-adding.ts';
import { describeRun } from '../automation-words.ts';
import { useAutomations } from '../use-automations.ts';
import { useSessionRuns } from './use-session-runs.ts';

interface SessionAutomationsProps {
  sessionId: string;
  /** The session has neither notes nor a summary yet. */
  notesPending: boolean;
  /** The automation whose run is open beside the session. */
  openId?: string;
  onOpen?: (run: SessionRun) => void;
}

/** Under a session's follow-ups: what ran on its notes, and the way to have more run on the next ones. */
export function SessionAutomations({ sessionId, notesPending, openId, onOpen }: SessionAutomationsProps) {
  const { runs, reload } = useSessionRuns(sessionId, notesPending);
  const automations = useAutomations();
  const { sheet, open } = useAdding(automations, reload);
  return (
    <CaptionedRows caption={t('automations.title')}>
      {runs.map((run, place) => (
        <LinkRow
          // biome-ignore lint/suspicious/noArrayIndexKey: an automation that was tried has run more than once
          key={`${run.taskId} ${place}`}
          icon="clock"
          title={run.title}
          current={run.taskId === openId}
          onOpen={onOpen && (() => onOpen(run))}
        >
          {describeRun(run)}
        </LinkRow>
      ))}
      <AddRow label={t('automations.add')} onClick={open} />
      {automations.problem && !sheet?.begun.reason && <InlineError>{automations.problem}</InlineError>}
      {sheet && <AutomationSheet {...sheet} preset="after-session" />}
    </CaptionedRows>
  );
}
