import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { MAX_TAG_LENGTH, MAX_TAGS_PER_ITEM } from '../../../main/library/records/tags.ts';
import { Icon } from '../icons/icon.tsx';
import { useLastWord } from '../page/last-word.ts';
import { t } from '../translator.ts';
import styles from './tag-editor.module.css';
import { isSameTag } from './tags.ts';

interface TagEditorProps extends AddTagProps {
  onRemove: (name: string) => void;
}

/** The tags of one item, to change them. */
export function TagEditor({ tags, onAdd, onRemove }: TagEditorProps) {
  return (
    <div className={styles.tags}>
      {tags.map((name) => (
        <span key={name} className={styles.tag}>
          <span title={name}>{name}</span>
          <button
            type="button"
            aria-label={t('list.remove-tag', { tag: name })}
            onClick={() => onRemove(name)}
          >
            <Icon name="close" />
          </button>
        </span>
      ))}
      {tags.length < MAX_TAGS_PER_ITEM && <AddTag tags={tags} onAdd={onAdd} />}
    </div>
  );
}

interface AddTagProps {
  tags: readonly string[];
  onAdd: (name: string) => void;
}

/** A button that turns into a field. Return and leaving the field, in whatever way, add what was typed; Escape doesn't. */
export function AddTag({ tags, onAdd }: AddTagProps) {
  const [isOpen, setIsOpen] = useState(false);
  const typed = useRef('');
  /** The key that closed the field. The focus then stays here, for the next tag. */
  const leftBy = useRef<string>(undefined);
  const opener = useRef<HTMLButtonElement>(null);
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (isOpen) field.current?.focus();
    else if (leftBy.current) opener.current?.focus();
    leftBy.current = undefined;
  }, [isOpen]);

  function press(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.preventDefault();
    if (event.key === 'Escape') typed.current = '';
    leftBy.current = event.key;
    field.current?.blur();
  }

  function add() {
    const name = typed.current.trim();
    typed.current = '';
    if (name && !tags.some((tag) => isSameTag(tag, name))) onAdd(name);
  }
  useLastWord(add);

  if (!isOpen)
    return (
      <button ref={opener} type="button" className={styles.add} onClick={() => setIsOpen(true)}>
        <Icon name="plus" />
        {t('list.add-tag')}
      </button>
    );
  return (
    <input
      ref={field}
      className={styles.field}
      aria-label={t('list.new-tag')}
      maxLength={MAX_TAG_LENGTH}
      spellCheck={false}
      onChange={(event) => {
        typed.current = event.currentTarget.value;
      }}
      onKeyDown={press}
      onBlur={() => {
        add();
        setIsOpen(false);
      }}
    />
  );
}
