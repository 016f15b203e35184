import { useState } from 'react';
import type { AutomationPatch, AutomationTask } from '../../../../main/agents/automations/automation.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { t } from '../../../kit/translator.ts';
import { ScheduleChips } from './schedule-chips.tsx';
import { isPastTiming, isPossible, scheduleStart, timingChanged, timingOf } from './schedule-draft.ts';
import styles from './schedule-edit.module.css';

interface ScheduleEditProps {
  task: AutomationTask;
  openAutomations: number;
  /** Never with a zone: the automation keeps its own. */
  onSave: (timing: Pick<AutomationPatch, 'at' | 'recurrence'>) => void;
}

export function ScheduleEdit({ task, openAutomations, onSave }: ScheduleEditProps) {
  const [start] = useState(() => scheduleStart(task));
  const [draft, setDraft] = useState(start);
  const timing = timingOf(draft);
  const isReady =
    isPossible(draft) &&
    timingChanged(draft, start, false) &&
    !isPastTiming(draft, start, task.timezone, true);
  return (
    <form
      className={styles.edit}
      onSubmit={(event) => {
        event.preventDefault();
        if (timing && !('trigger' in timing)) onSave(timing);
      }}
    >
      <ScheduleChips
        draft={draft}
        start={start}
        zone={task.timezone}
        task={task}
        openAutomations={openAutomations}
        onChange={(changed) => setDraft({ ...draft, ...changed })}
      />
      <Button type="submit" kind="primary" size="small" disabled={!isReady}>
        {t('common.save')}
      </Button>
    </form>
  );
}
