/*
 * Ties one input to the draft of ask, so its text outlives the element, and hands Enter and pasted
 * files on to ask.
 */
import { type ClipboardEvent, type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { filesToAttach } from '../../kit/attachments/files-to-attach.ts';
import { useStore } from '../../kit/data/store.ts';
import { bridge } from '../bridge.ts';
import { TAKES_KEYS, takeKeys } from '../controls/takes-keys.ts';
import type { PanelAsk } from './panel-ask.ts';

interface QuestionInputProps {
  ask: PanelAsk;
  placeholder: string;
  /** It takes the keys as soon as it is there. */
  focused?: boolean;
  /**
   * The follow-up in the card passes none, so Escape there only takes the focus away.
   */
  onEscape?: () => void;
}

/** One line for a question, which takes pasted files, too. */
export function QuestionInput({ ask, placeholder, focused, onEscape }: QuestionInputProps) {
  const draft = useStore(ask.draft);
  const input = useRef<HTMLInputElement>(null);

  useLayoutEffect(() => {
    // React empties the ref when the input is removed, so the cleanup needs the element kept here.
    const field = input.current;
    if (focused) takeKeys(() => field);
    // A field that is taken away tells of no blur.
    return () => {
      if (document.activeElement === field) bridge.act('blurNotes');
    };
  }, [focused]);

  function press({ key, nativeEvent, currentTarget }: KeyboardEvent<HTMLInputElement>): void {
    // While an input method composes, Enter and Escape belong to it and must not send a
    // half-written word.
    if (nativeEvent.isComposing) return;
    // An empty or too long question answers false, and the input keeps the focus.
    const isAsked = key === 'Enter' && ask.askQuestion(draft);
    if (key === 'Escape') onEscape?.();
    if (isAsked || key === 'Escape') currentTarget.blur();
  }

  function paste(event: ClipboardEvent): void {
    const files = filesToAttach(event.clipboardData, (file) => bridge.pathFor(file) !== '');
    // Without files the browser's own paste goes on, so text lands in the input.
    if (!files) return;
    event.preventDefault();
    void ask.files.add(files);
  }

  return (
    <input
      {...TAKES_KEYS}
      ref={input}
      value={draft}
      placeholder={placeholder}
      aria-label={placeholder}
      onChange={({ target }) => ask.draft.set(target.value)}
      onKeyDown={press}
      onPaste={paste}
    />
  );
}
