/*
 * Sets up the store for unsaved automation instructions and gives its operations names of their
 * own.
 */
import { createUnsavedTexts } from '../../../kit/page/unsaved-texts.ts';

export const {
  kind: unsavedPrompts,
  drop: dropPrompt,
  save: savePrompt,
  left: leftPrompt,
} = createUnsavedTexts('automation-instructions');
