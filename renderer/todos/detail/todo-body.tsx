import type { ReactNode } from 'react';
import { MAX_TODO_NOTE } from '../../../main/bridge/limits.ts';
import { TodoAttachments } from '../../attachments/todo-attachments.tsx';
import type { TodoFiles } from '../../attachments/use-todo-files.ts';
import { EditableText } from '../../kit/properties/editable-text.tsx';
import { TagEditor } from '../../kit/tags/tag-editor.tsx';
import { t } from '../../kit/translator.ts';
import { TodoProperties, type TodoPropertiesProps } from './properties/todo-properties.tsx';
import styles from './todo-body.module.css';

interface TodoBodyProps extends TodoPropertiesProps {
  files?: TodoFiles;
  subtasks?: ReactNode;
  proposal?: ReactNode;
  /** Where the to-do came from. */
  provenance?: ReactNode;
}

/** All that can be said of a to-do besides its title, the same for one that is only being written. */
export function TodoBody(props: TodoBodyProps) {
  const { detail, read, save, files, subtasks, proposal, provenance } = props;
  const { tags = [] } = detail.item;
  return (
    <>
      <div data-tags>
        <TagEditor
          tags={tags}
          onAdd={(name) => save({ tags: [...tags, name] })}
          onRemove={(name) => save({ tags: tags.filter((tag) => tag !== name) })}
        />
      </div>
      <TodoProperties {...props} />
      <hr className={styles.rule} />
      <EditableText
        className={styles.note}
        name="note"
        label={t('todos.note')}
        placeholder={read ? t('todos.add-note') : undefined}
        multiline
        mayBeEmpty
        maxLength={MAX_TODO_NOTE}
        // What would be typed before the note is here would be saved over it.
        readOnly={!read}
        value={detail.note ?? ''}
        onCommit={(note) => save({ note: note || null })}
      />
      {subtasks}
      {proposal}
      {files && <TodoAttachments files={files} />}
      {provenance}
    </>
  );
}
