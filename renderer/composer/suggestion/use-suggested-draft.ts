import { type KeyboardEvent, useState } from 'react';
import type { Suggestion } from './use-next-message.ts';

interface SuggestedDraftInputs {
  suggestion?: Suggestion;
  draft: string;
  setDraft: (text: string) => void;
  blocked: boolean;
}

export interface SuggestedDraft {
  shown?: Required<Suggestion>;
  /** Answers whether it took the key. */
  onKeyDown: (event: KeyboardEvent) => boolean;
  onSent: () => void;
  onFocus: () => void;
  onBlur: () => void;
}

/** Offers a suggestion in an empty field that has the focus, until it is dropped or something is sent. */
export function useSuggestedDraft({
  suggestion,
  draft,
  setDraft,
  blocked,
}: SuggestedDraftInputs): SuggestedDraft {
  const [focused, setFocused] = useState(false);
  const [done, setDone] = useState<string>();
  const isOffered = suggestion?.id !== done && draft === '' && focused && !blocked;
  const shown = isOffered && suggestion?.text ? { id: suggestion.id, text: suggestion.text } : undefined;
  const retire = () => suggestion && setDone(suggestion.id);

  function onKeyDown(event: KeyboardEvent): boolean {
    const { key, shiftKey, altKey, metaKey, ctrlKey, isComposing } = event.nativeEvent;
    if (isComposing) return false;
    if (key === 'Escape' && draft === '') retire();
    if (!shown) return false;

    const takes = (key === 'Tab' || key === 'ArrowRight') && !(shiftKey || altKey || metaKey || ctrlKey);
    if (takes) setDraft(shown.text);
    else if (key === 'Escape') event.stopPropagation();
    else return false;
    event.preventDefault();
    return true;
  }

  return {
    shown,
    onKeyDown,
    onSent: retire,
    onFocus: () => setFocused(true),
    onBlur: () => setFocused(false),
  };
}
