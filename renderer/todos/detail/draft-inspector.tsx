import { type KeyboardEvent, type Ref, type RefObject, useImperativeHandle, useRef } from 'react';
import { TODO_ATTACHMENTS } from '../../../main/account/feature-flags.ts';
import { MAX_TITLE } from '../../../main/bridge/limits.ts';
import type { TodoDetail, TodoFields, TodoPatch } from '../../../main/library/todos/todo.ts';
import type { OwnerChoice } from '../../../main/library/todos/todo-owner.ts';
import { useTodoAttach } from '../../attachments/use-todo-attach.ts';
import { useTodoFiles } from '../../attachments/use-todo-files.ts';
import { hasOpenLayer } from '../../kit/page/free-keys.ts';
import { isCommandKey } from '../../kit/platform.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { ownerInfoOf } from '../owner/owner-words.ts';
import { EmptyCircle } from './check-circle.tsx';
import styles from './draft-inspector.module.css';
import { InspectorFrame } from './inspector-frame.tsx';
import { TodoBody } from './todo-body.tsx';

/** A to-do that is being written and doesn't exist yet. */
export interface TodoDraft {
  /** Its files are held under it. */
  key: string;
  title: string;
  fields: TodoFields;
  owner?: OwnerChoice;
}

export interface DraftInspectorProps {
  draft: TodoDraft;
  onTitle: (title: string) => void;
  onPatch: (patch: TodoPatch) => void;
  onOwner: (choice: OwnerChoice) => void;
  onAdd: () => void;
  /** Puts the focus on the title in the list. */
  onTitleFocus: () => void;
  ref?: Ref<HTMLElement>;
  /** The title's field in the list: what is pasted there is meant for the draft. */
  titleField: RefObject<HTMLElement | null>;
}

/** All that a new to-do can have from the start. Nothing is written before it is added. */
export function DraftInspector(props: DraftInspectorProps) {
  const { draft, onTitle, onPatch, onOwner, onAdd, onTitleFocus, ref, titleField } = props;
  const root = useRef<HTMLElement>(null);
  useImperativeHandle<HTMLElement | null, HTMLElement | null>(ref, () => root.current, []);
  const enabled = useExperiments().flags[TODO_ATTACHMENTS] === true;
  const files = useTodoFiles(draft.key, { enabled });
  const drop = useTodoAttach(
    files,
    () => root.current,
    () => titleField.current,
  );

  function press(event: KeyboardEvent) {
    // What was opened over it closes first.
    const leaves =
      (event.key === 'Escape' && !hasOpenLayer()) ||
      (event.key === 'Tab' && event.shiftKey && event.target === firstControl(root.current));
    if (!leaves || event.nativeEvent.isComposing) return;
    event.preventDefault();
    onTitleFocus();
  }

  function pressInTitle(event: KeyboardEvent) {
    if (event.key !== 'Enter' || event.shiftKey || isCommandKey(event) || event.nativeEvent.isComposing)
      return;
    event.preventDefault();
    onAdd();
  }

  return (
    <InspectorFrame
      {...drop}
      ref={root}
      label={t('todos.new')}
      onKeyDown={press}
      check={<EmptyCircle />}
      title={
        <textarea
          className={styles.title}
          rows={1}
          spellCheck
          tabIndex={-1}
          aria-label={t('todos.title-field')}
          placeholder={t('todos.new')}
          maxLength={MAX_TITLE}
          value={draft.title}
          onChange={(event) => onTitle(event.currentTarget.value)}
          onKeyDown={pressInTitle}
        />
      }
    >
      <TodoBody detail={detailOf(draft)} read save={onPatch} onOwner={onOwner} files={files} />
    </InspectorFrame>
  );
}

function detailOf({ title, fields: { note, ...fields }, owner }: TodoDraft): TodoDetail {
  const ownerInfo = ownerInfoOf(owner);
  return {
    item: { id: 'draft', type: 'todo', title, state: 'open', executionQueued: false, ownerInfo, ...fields },
    note,
  };
}

/** The first thing to choose, where the focus goes from the title. */
export function firstControl(inspector: HTMLElement | null): HTMLElement | undefined {
  return inspector?.querySelector<HTMLElement>('[data-tags] :is(button, input)') ?? undefined;
}
