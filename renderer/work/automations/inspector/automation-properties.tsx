/*
 * Lists what can be read or changed on an automation: its schedule, the next run, whether it is
 * active, and its instructions. Schedule and instructions go out as patches through onWrite, while
 * the toggle has its own callback. The instructions pass through leftPrompt and savePrompt under
 * the automation's id, together with the prompt they were written over.
 */
import {
  type AutomationPatch,
  type AutomationTask,
  PROMPT_MAX,
} from '../../../../main/agents/automations/automation.ts';
import { Toggle } from '../../../kit/controls/toggle.tsx';
import { EditableText } from '../../../kit/properties/editable-text.tsx';
import { Properties, Property, PropertyRow } from '../../../kit/properties/property.tsx';
import { t } from '../../../kit/translator.ts';
import { isEnded } from '../automation-records.ts';
import { statusName } from '../automation-words.ts';
import { scheduleStart } from '../schedule/schedule-draft.ts';
import { ScheduleEdit } from '../schedule/schedule-edit.tsx';
import { describeSchedule, describeWhen } from '../schedule/schedule-words.ts';
import { leftPrompt, savePrompt } from './unsaved-prompts.ts';

export interface AutomationPropertiesProps {
  task: AutomationTask;
  /**
   * Not used by the rows themselves, just handed on to the schedule editor.
   */
  openAutomations: number;
  /** Answers whether it was saved. */
  onWrite: (patch: AutomationPatch) => Promise<boolean>;
  onSetActive: (active: boolean) => void;
}

export function AutomationProperties(props: AutomationPropertiesProps) {
  const { task, onWrite, onSetActive } = props;
  const { id, prompt } = task;
  const isActive = task.status === 'active';
  // A nextRunAt on a task that isn't active is ignored, so the row never promises a run while the
  // toggle is off.
  const nextRun = isActive && task.nextRunAt && describeWhen(task.nextRunAt, task.timezone);
  return (
    <Properties>
      <ScheduleProperty {...props} />
      {nextRun && <PropertyRow name={t('automations.field.next-run')}>{nextRun}</PropertyRow>}
      <PropertyRow name={t('automations.field.active')}>
        {isEnded(task) ? (
          statusName(task.status)
        ) : (
          <Toggle
            label={t('automations.run-toggle', { title: task.title })}
            checked={isActive}
            onChange={onSetActive}
          />
        )}
      </PropertyRow>
      <PropertyRow name={t('automations.instructions')} stacked>
        <EditableText
          label={t('automations.instructions')}
          multiline
          maxLength={PROMPT_MAX}
          value={prompt}
          left={() => leftPrompt(id, prompt)}
          onCommit={(text) => savePrompt(id, { text, over: prompt }, (saved) => onWrite({ prompt: saved }))}
        />
      </PropertyRow>
    </Properties>
  );
}

function ScheduleProperty({ task, openAutomations, onWrite }: AutomationPropertiesProps) {
  const name = t('automations.field.schedule');
  const schedule = describeSchedule(task);
  // Three kinds of task get plain text in place of the editor: one that has ended, one that runs
  // on a trigger, and one whose recurrence can't be read. "weekly:xyz:09:00", for example, names
  // no weekday, so its draft becomes "custom", for which timingOf has no timing to save.
  if (isEnded(task) || task.trigger || scheduleStart(task).repeat === 'custom')
    return <PropertyRow name={name}>{schedule}</PropertyRow>;
  return (
    <Property name={name} value={schedule}>
      {(close) => (
        <ScheduleEdit
          task={task}
          openAutomations={openAutomations}
          onSave={(timing) => {
            // The editor closes at once and doesn't wait for the answer of onWrite.
            close();
            onWrite(timing);
          }}
        />
      )}
    </Property>
  );
}
