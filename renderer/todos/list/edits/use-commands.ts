/** What can be done with the rows that are chosen: the menu, the selection bar and the keys lead here. */
import { useContext, useState } from 'react';
import { SESSION_SHARE } from '../../../../main/account/feature-flags.ts';
import { COMPOSITION_LIMITS } from '../../../../main/conversation/contract/limits.ts';
import type { InboxSortMode } from '../../../../main/library/settings/todo-settings.ts';
import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import { useMenu } from '../../../kit/menus/use-menu.ts';
import { useAgentsStatus } from '../../../kit/status/agents.ts';
import { useExperiments } from '../../../kit/status/experiments.ts';
import { tagVocabulary } from '../../../kit/tags/tags.ts';
import { useRecentThreads } from '../../../kit/threads/recent-threads.ts';
import { RecipientsContext } from '../../../kit/threads/recipients.ts';
import { resolveOwnership } from '../../../kit/todos/ownership.ts';
import { chooseTodo, type TodoMenuActions, type TodoMenuContext, todoMenu } from '../../menu/todo-menu.ts';
import { moveUnderChoices, sharedParent, subtaskTarget, type TodoCascade } from '../../model/todo-cascade.ts';
import { sortTodos } from '../../model/todo-sort.ts';
import type { TodoEdits } from '../../writes/use-todo-edits.ts';
import type { Completing } from '../done/use-completing.ts';
import type { GroupFolds } from '../use-group-folds.ts';
import type { TodoList } from '../use-todo-list.ts';
import { askItem, type TodosViewProps } from '../view-inputs.ts';
import type { OpenSheet } from './sheets.tsx';

type Rows = readonly LibraryTodo[];

interface CommandsOptions extends Pick<TodosViewProps, 'actions' | 'shownTodos' | 'conversations'> {
  list: TodoList;
  rows: Rows;
  sort: InboxSortMode;
  cascade: TodoCascade;
  completing: Pick<Completing, 'markDone'>;
  folds: Pick<GroupFolds, 'open'>;
  edits: TodoEdits;
}

export type Commands = ReturnType<typeof useCommands>;

export function useCommands(options: CommandsOptions) {
  const { actions, shownTodos, conversations, list, rows, sort, cascade, completing, folds, edits } = options;
  const { groups } = cascade;
  const { persons, layer } = shownTodos;
  const openMenu = useMenu();
  const experiments = useExperiments();
  const agents = useAgentsStatus();
  const recipients = useContext(RecipientsContext);
  const recentThreads = useRecentThreads(undefined, { conversations });
  const [sheet, setSheet] = useState<OpenSheet>();

  const sections = [list.open, list.doneShown ? list.layout.doneTop : []];
  const parentFor = (id: string) => subtaskTarget(groups, sections, id);
  const isPart = ({ id }: LibraryTodo) => groups.parentOf.has(id);
  const canSendTogether = (count: number) =>
    actions.onWorkTogether !== undefined && count <= COMPOSITION_LIMITS.todos;

  function moveUnder(moved: Rows, parentId: string) {
    folds.open(parentId);
    edits.moveTo(
      moved.filter(({ id }) => groups.parentOf.get(id) !== parentId),
      parentId,
    );
  }

  function askDelete(ids: readonly string[]) {
    const all = cascade.cascade(ids).flatMap((id) => groups.byId.get(id) ?? []);
    if (all.length > 0) setSheet({ kind: 'delete', rows: all });
  }

  function menuOf(chosen: Rows): TodoMenuContext {
    const [only, ...others] = chosen;
    const one = others.length === 0 ? only : undefined;
    return {
      todos: chosen,
      vocabulary: tagVocabulary(rows),
      canOpenElsewhere: true,
      canOpenSession: true,
      canAsk: true,
      canMultiSend: canSendTogether(chosen.length),
      canWrite: actions.onWrite !== undefined,
      handTo: recipients?.askChoices(experiments, agents),
      recentThreads: recentThreads(),
      owner: layer.phase1 && one ? resolveOwnership(one.ownerInfo, persons, layer) : undefined,
      shareWith: layer.phase4,
      copySessionLink: experiments.flags[SESSION_SHARE] === true,
      copyTodo: true,
      subtasks: {
        make: one !== undefined && parentFor(one.id) !== undefined,
        out: chosen.every(isPart),
        under: moveUnderChoices(groups, chosen, rows).length > 0,
      },
    };
  }

  function actionsFor(chosen: Rows): TodoMenuActions {
    const [first] = chosen;
    if (!first) return {};
    const items = chosen.map(askItem);
    return {
      open: (how) => actions.onOpenElsewhere(first.id, how),
      openSession: () => first.sourceSessionId && actions.onOpenSession(first.sourceSessionId),
      toggleDone: () => completing.markDone(chosen.map(({ id }) => id)),
      sendTo: (pick) => actions.onSendTo(items, pick),
      due: (day) => edits.due(chosen, day),
      remind: (lead) => edits.remind(chosen, lead),
      priority: (priority) => edits.priority(chosen, priority),
      owner: (choice) =>
        choice === 'someone-else' ? setSheet({ kind: 'owner', row: first }) : edits.owner(first, choice),
      tag: (choice) =>
        choice === 'new' ? setSheet({ kind: 'tag', rows: chosen }) : edits.tag(chosen, choice),
      shareWith: async () => {
        const detail = await edits.detailOf(first);
        if (detail) setSheet({ kind: 'share', detail });
      },
      copySessionLink: () => edits.copyLink(first),
      copyTodo: () => edits.copyTodos(chosen),
      makeSubtask: () => makeSubtask(first),
      moveOut: () => edits.moveTo(chosen, null),
      moveUnder: () =>
        setSheet({
          kind: 'move',
          rows: chosen,
          choices: moveUnderChoices(groups, chosen, sortTodos(rows, sort)),
          current: sharedParent(groups, chosen),
        }),
      delete: () => askDelete(chosen.map(({ id }) => id)),
    };
  }

  /** Answers whether there is a to-do above to make it a step of. */
  function makeSubtask(row: LibraryTodo): boolean {
    const parent = parentFor(row.id);
    if (parent !== undefined) moveUnder([row], parent);
    return parent !== undefined;
  }

  return {
    sheet,
    closeSheet: () => setSheet(undefined),
    actionsFor,
    askDelete,
    moveUnder,
    makeSubtask,
    canSendTogether,
    recentThreads,

    moveOut(row: LibraryTodo): boolean {
      if (isPart(row)) edits.moveTo([row], null);
      return isPart(row);
    },

    share(detail: Extract<OpenSheet, { kind: 'share' }>['detail']) {
      setSheet({ kind: 'share', detail });
    },

    /** At the pointer. */
    openMenu(chosen: Rows) {
      const context = menuOf(chosen);
      openMenu({ currentTarget: null }, todoMenu(context), (id) =>
        chooseTodo(id, context, actionsFor(chosen)),
      );
    },
  };
}
