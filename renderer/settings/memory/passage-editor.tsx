import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { isCommandEnter, TextArea, writeOn } from '../../kit/controls/text-area.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';
import { WideRow } from '../rows/row.tsx';
import styles from './memory.module.css';
import type { MemoryDraft } from './memory-editing.ts';
import { memoryFields, onOneLine, type TypedFields, visibleMemory, withTyped } from './memory-text.ts';

interface PassageEditorProps {
  draft: MemoryDraft;
  busy: boolean;
  /** Why it wasn't saved. */
  failure?: string;
  /** Gets the whole text, with the marks that the fields don't show. */
  onChange: (content: string) => void;
  onCancel: () => void;
  onSave: () => void;
}

const CONFLICT_WORDS = {
  retry: 'memory.conflict-description',
  moved: 'memory.target-reorganized',
} as const;

/** A passage in fields: one for each fact, and one for each stretch of text between them. */
export function PassageEditor(props: PassageEditorProps) {
  const { draft, busy, failure, onChange, onCancel, onSave } = props;
  const { original, content, conflict } = draft;
  const isChanged = content !== (original?.content ?? '');
  const problem = conflict ? t(CONFLICT_WORDS[conflict]) : failure;
  const isSavable = original ? isChanged : content.trim() !== '';
  const canSave = isSavable && !busy && conflict !== 'moved';
  const buttons = useRef<HTMLElement>(null);
  // What is disabled loses the focus. Unless it comes back, the next Escape is the settings' own.
  useEffect(() => {
    if (busy) return () => buttons.current?.querySelector<HTMLElement>('button:last-child')?.focus();
  }, [busy]);

  function press(event: KeyboardEvent) {
    if (isCommandEnter(event) && canSave) onSave();
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
    // The settings would step back on it, and what was typed would be gone.
    event.preventDefault();
    if (!isChanged && !busy) onCancel();
  }

  return (
    <WideRow>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the fields and buttons */}
      <div className={styles.editor} onKeyDown={press}>
        <Fields content={content} isNew={!original} busy={busy} onChange={onChange} />
        {problem && <InlineError>{problem}</InlineError>}
        <footer ref={buttons}>
          <Button kind="quiet" size="small" disabled={busy} onClick={onCancel}>
            {t('common.cancel')}
          </Button>
          {conflict === 'moved' ? (
            <Button size="small" onClick={() => void copyText(visibleMemory(content))}>
              {t('memory.copy-draft')}
            </Button>
          ) : (
            <Button kind="primary" size="small" disabled={!canSave} onClick={onSave}>
              {t(conflict ? 'memory.save-again' : 'common.save')}
            </Button>
          )}
        </footer>
      </div>
    </WideRow>
  );
}

interface FieldsProps {
  /** As it was when the editor opened: what is typed never makes a field come or go. */
  content: string;
  isNew: boolean;
  busy: boolean;
  onChange: (content: string) => void;
}

function Fields({ content, isNew, busy, onChange }: FieldsProps) {
  const [fields] = useState(() => memoryFields(content));
  const [typed, setTyped] = useState<TypedFields>(new Map());
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => writeOn(place.current?.querySelector('textarea') ?? null), []);

  function type(index: number, text: string) {
    const next = new Map(typed).set(index, text);
    setTyped(next);
    onChange(withTyped(fields, next));
  }

  return (
    <div ref={place}>
      {fields.map(({ key, value }, index) => {
        const isFact = key !== undefined;
        if (!isFact && value.trim() === '' && fields.length > 1) return null;
        const lead = isFact ? '' : leadOf(value);
        return (
          <TextArea
            // biome-ignore lint/suspicious/noArrayIndexKey: a field is its place in the text
            key={index}
            label={isNew ? t('memory.new-note') : t('memory.passage-line', { n: index + 1 })}
            placeholder=""
            rows={isFact ? 1 : 3}
            disabled={busy}
            value={(typed.get(index) ?? value).slice(lead.length)}
            onChange={({ currentTarget: { value: text } }) =>
              type(index, isFact ? onOneLine(text) : lead + text)
            }
          />
        );
      })}
    </div>
  );
}

/** The blanks and empty lines before a text, which stay out of its field. */
function leadOf(text: string): string {
  return text.slice(0, text.length - text.trimStart().length);
}

function copyText(text: string): Promise<void> {
  return navigator.clipboard.writeText(text).catch(() => {});
}
