/*
 * Shows the due day, reminder, priority and owner of a to-do, the first three as rows that open a
 * list of choices. Those three share the same item and `save`: a pick closes the popover and sends
 * a patch. The owner goes through `onOwner` instead, and can be picked only while `phase1` is on;
 * otherwise a plain row names them. No value is held here, so a change shows once the parent
 * passes a new `detail`.
 */
import { PRIORITIES, type TodoDetail, type TodoPatch } from '../../../../main/library/todos/todo.ts';
import type { OwnerChoice } from '../../../../main/library/todos/todo-owner.ts';
import { dueValue } from '../../../kit/formats/due-day.ts';
import {
  dueChange,
  leadOf,
  REMINDER_LEADS,
  remindAtFor,
  remindValue,
} from '../../../kit/formats/reminders.ts';
import { whoLabel } from '../../../kit/live/meeting-words.ts';
import { useToday } from '../../../kit/page/use-today.ts';
import { Properties, Property, PropertyRow } from '../../../kit/properties/property.tsx';
import { useContextLayer } from '../../../kit/status/context-layer.ts';
import { t } from '../../../kit/translator.ts';
import { WhoDoesIt } from '../../owner/who-does-it.tsx';
import { Choice } from './choice.tsx';
import { DuePicker } from './due-picker.tsx';

export interface TodoPropertiesProps {
  detail: TodoDetail;
  /** The detail has arrived: until then it's only what the list knows. */
  read: boolean;
  /** Answers false where it couldn't be kept. */
  save: (patch: TodoPatch) => unknown;
  onOwner: (choice: OwnerChoice) => void;
}

/**
 * Translated once, as the module loads. It is the text of an unset row and also the label of the
 * choice that clears one.
 */
const NONE = t('todos.none');

export function TodoProperties({ detail, read, save, onOwner }: TodoPropertiesProps) {
  const layer = useContextLayer();
  const { owner } = detail;
  // No owner counts as the user, just like an owner with `isSelf`. The plain row waits for `read`,
  // since an owner missing before then may just not have arrived.
  const ownerName = owner && !owner.isSelf ? whoLabel(owner.name) : t('speakers.you');
  return (
    <Properties>
      <Due todo={detail.item} save={save} />
      <Remind todo={detail.item} save={save} />
      <PriorityOf todo={detail.item} save={save} />
      {layer.phase1 ? (
        <WhoDoesIt detail={detail} layer={layer} onPick={onOwner} />
      ) : (
        <PropertyRow name={t('todos.owner-name')}>{read && ownerName}</PropertyRow>
      )}
    </Properties>
  );
}

interface OneProperty {
  todo: TodoDetail['item'];
  save: TodoPropertiesProps['save'];
}

function Due({ todo, save }: OneProperty) {
  const { due, dueTime } = todo;
  const today = useToday();
  return (
    <Property name={t('todos.due')} value={due && dueValue(due, dueTime, today)} unset={NONE}>
      {(close) => (
        <DuePicker
          due={due}
          onPick={(day) => {
            close();
            save(dueChange(todo, day));
          }}
        />
      )}
    </Property>
  );
}

/** A reminder counts back from the day that the to-do is due. */
function Remind({ todo: { due, dueTime, remindAt }, save }: OneProperty) {
  // The choices below compare leads by identity, so `leadOf` has to return the very entry of
  // REMINDER_LEADS for one to be marked.
  const current = due && remindAt ? leadOf(due, dueTime, remindAt) : undefined;
  return (
    <Property
      name={t('todos.remind')}
      value={remindValue(due, dueTime, remindAt)}
      unset={NONE}
      disabled={!due}
    >
      {(close) => {
        // A string sets the reminder and null clears it, while undefined closes the popover and
        // saves nothing. The last is what a lead gives when there is no due day to count from.
        const pick = (at: string | null | undefined) => () => {
          close();
          if (at !== undefined) save({ remindAt: at });
        };
        return (
          <>
            <Choice label={NONE} on={!remindAt} onPick={pick(null)} />
            {REMINDER_LEADS.map((lead) => (
              <Choice
                key={lead.key}
                label={lead.label}
                on={lead === current}
                onPick={pick(due && remindAtFor(due, dueTime, lead))}
              />
            ))}
          </>
        );
      }}
    </Property>
  );
}

/**
 * Null leads the list as the choice for no priority, and is saved as such. A missing priority is
 * turned into null before comparing, or no choice would be marked then.
 */
function PriorityOf({ todo: { priority }, save }: OneProperty) {
  return (
    <Property
      name={t('todos.priority-name')}
      value={priority && t(`todos.priority.${priority}`)}
      unset={NONE}
    >
      {(close) =>
        [null, ...PRIORITIES].map((level) => (
          <Choice
            key={level}
            label={level ? t(`todos.priority.${level}`) : NONE}
            on={level === (priority ?? null)}
            onPick={() => {
              close();
              save({ priority: level });
            }}
          />
        ))
      }
    </Property>
  );
}
