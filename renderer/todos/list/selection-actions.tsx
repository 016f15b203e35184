import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { Popover } from '../../kit/layers/popover.tsx';
import { BarButton, SelectionBar, TagsButton } from '../../kit/lists/selection-bar.tsx';
import { SendToMenuButton } from '../../kit/lists/send-to-menu-button.tsx';
import { t } from '../../kit/translator.ts';
import { DuePicker } from '../detail/properties/due-picker.tsx';
import { allDone } from '../menu/todo-menu.ts';
import type { Commands } from './edits/use-commands.ts';
import { askItem, type TodosViewActions } from './view-inputs.ts';

interface SelectionActionsProps {
  chosen: readonly LibraryTodo[];
  /** The whole list, for its tags. */
  rows: readonly LibraryTodo[];
  commands: Pick<Commands, 'actionsFor' | 'canSendTogether' | 'recentThreads'>;
  actions: Pick<TodosViewActions, 'onSendTo' | 'onWrite'>;
  onClear: () => void;
}

/** What can be done with all the rows that are selected. */
export function SelectionActions({ chosen, rows, commands, actions, onClear }: SelectionActionsProps) {
  const { toggleDone, due, tag, delete: remove } = commands.actionsFor(chosen);
  return (
    <SelectionBar count={chosen.length} onClear={onClear}>
      {commands.canSendTogether(chosen.length) && (
        <SendToMenuButton
          items={() => chosen.map(askItem)}
          targets={(items, pick) => actions.onSendTo([...items], pick)}
          onSent={onClear}
          threads={commands.recentThreads}
          allowWriteFirst={actions.onWrite !== undefined}
        />
      )}
      <BarButton label={t(allDone(chosen) ? 'todos.reopen' : 'todos.mark-as-done')} onClick={toggleDone} />
      <Popover
        above
        label={t('todos.due-date')}
        trigger={({ open, toggle }) => (
          <BarButton label={t('todos.due-date')} pressed={open} onClick={toggle} />
        )}
      >
        {(close) => (
          <DuePicker
            onPick={(day) => {
              close();
              due?.(day);
            }}
          />
        )}
      </Popover>
      <TagsButton among={rows} selected={chosen} onTag={(choice) => tag?.(choice)} />
      <BarButton danger label={t('common.delete')} onClick={remove} />
    </SelectionBar>
  );
}
